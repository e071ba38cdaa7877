#include "geometry/card_window.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "document/object/dash_object.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/merge_commands.h"
#include "geometry/shown_outline.h"

Purpose GetPurpose(const CRV_VexoObject& part) {
    CutDrawType type = CutDrawType::Cut;
    part.GetCutDrawType(type);
    if (type != CutDrawType::Cut && type != CutDrawType::PrintCutCut) return Purpose::Drawn;
    return IsDashed(part) ? Purpose::Dashed : Purpose::Cut;
}

std::unique_ptr<CRV_VexoObject> MakeShape(const CRV_VexoObject* outlines) {
    if (!outlines || outlines->sub_paths.empty()) return nullptr;
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->CopyContentFrom(*outlines, true);
    shape->UpdateGeometry();
    return shape;
}

namespace {

// Names and other drawings stay whole, so that they can be moved: the pen is there before the
// knife.
bool EndsAtEdges(const CRV_VexoObject& part) {
    return part.kind != ObjectKind::Glyph && !part.decorations.InPlaceOfOutline() &&
           (GetPurpose(part) != Purpose::Drawn || !HasArea(part));
}

LaidDashes GetDashes(const CRV_VexoObjectDash* dashes, std::size_t line,
                     const CRV_VexoLineStyle* style) {
    if (!dashes) return {};
    return {dashes, line > 0 ? dashes->ends[line - 1] : 0, dashes->ends[line], style};
}

}  // namespace

bool CardWindow::Reaches(const CRV_VexoObject& part) const {
    const UncountedEdits trying;
    return part.OverlapsBoundsOf(&area_) &&
           MakeShape(BooleanOperation(part, area_, BooleanOp::Intersection, {}).get());
}

// A fold on an edge stays: two panels may hang together there.
bool CardWindow::Takes(const CRV_VexoObject& part) const {
    if (GetPurpose(part) != card_ || !HasArea(part)) {
        return std::ranges::all_of(CutOffEach(part),
                                   [](const auto& left) { return left && left->empty(); });
    }
    const UncountedEdits trying;
    return (edges_.Covers(part) || Reaches(part)) &&
           !MakeShape(BooleanOperation(part, area_, BooleanOp::Difference, {}).get());
}

std::vector<std::optional<SubPathList>> CardWindow::CutOffEach(const CRV_VexoObject& part) const {
    const UncountedEdits making;
    std::unique_ptr<CRV_VexoObjectDash> own;
    const CRV_VexoObjectDash* dashes = nullptr;
    if (const auto shared = shared_dashes_.find(&part); shared != shared_dashes_.end()) {
        dashes = shared->second.get();
    } else if (!part.decorations.InPlaceOfOutline()) {
        own = MakeDashes(part);
        dashes = own.get();
    }
    std::vector<std::optional<SubPathList>> left;
    for (const CRV_VexoSubPath* const line : GetCutOutline(part))
        left.push_back(edges_.CutOff(*line, GetDashes(dashes, left.size(), part.GetDashPattern())));
    return left;
}

// None for lines that the window doesn't reach.
std::unique_ptr<CRV_VexoObject> CardWindow::CutOffLines(const CRV_VexoObject& part) const {
    auto left = std::make_unique<CRV_VexoObjectShape>();
    left->AppendPathsFrom(part);
    SubPathList outline;
    bool is_cut = false;
    auto line = left->sub_paths.begin();
    for (auto& pieces : CutOffEach(part)) {
        if (pieces) {
            is_cut = true;
            std::ranges::move(*pieces, std::back_inserter(outline));
        } else {
            outline.push_back(std::move(*line));
        }
        ++line;
    }
    left->sub_paths = std::move(outline);
    return is_cut ? std::move(left) : nullptr;
}

void CardWindow::AppendLines(const ObjectList& areas, CRV_VexoObject& shape) const {
    for (const CRV_VexoObject* const area : areas) {
        CRV_VexoObjectShape lines;
        AppendLinesWithoutArea(*area, lines);
        lines.SetDashPattern(shape.GetDashPattern());
        const auto left = CutOffLines(lines);
        std::ranges::move((left ? *left : lines).sub_paths, std::back_inserter(shape.sub_paths));
    }
    shape.UpdateGeometry();
}

ObjectList CardWindow::KeepAround(const ObjectList& objects,
                                  OutlineSmoothing (*smoothing_of)(const ObjectList&)) const {
    ObjectList kept = PickObjects(objects, [&](CRV_VexoObject& object) {
        ObjectList parts;
        ObjectCollectParts(object, parts);
        return parts.empty() ||
               !std::ranges::all_of(parts, [&](auto* part) { return Takes(*part); });
    });
    // None where nothing of it is taken.
    const auto without_window = [&](CRV_VexoObject& part) -> std::unique_ptr<CRV_VexoObject> {
        const UncountedEdits making;
        if (GetPurpose(part) != card_ || !HasArea(part)) return CutOffLines(part);
        if (!Reaches(part)) return nullptr;
        auto left = MakeShape(
            BooleanOperation(part, area_, BooleanOp::Difference, smoothing_of({&part})).get());
        if (!left) return nullptr;
        left->SetDashPattern(part.GetDashPattern());
        BeginAsBefore(*left, part.DisplayedOutline());
        AppendLines({&part}, *left);
        return left;
    };
    ObjectList parts;
    for (CRV_VexoObject* const object : kept) ObjectCollectParts(*object, parts);
    for (CRV_VexoObject* const part : parts) {
        const auto left = EndsAtEdges(*part) ? without_window(*part) : nullptr;
        if (!left) continue;
        ObjectSettleOutline(*part);
        part->pen = {};
        part->sub_paths = std::move(left->sub_paths);
        part->UpdateGeometry();
        part->CountEdit();
    }
    return kept;
}
