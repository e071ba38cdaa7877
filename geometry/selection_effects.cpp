#include "geometry/selection_effects.h"

#include <algorithm>

#include "document/object/group.h"
#include "document/page/page.h"

namespace {

constexpr ObjectColor kShadowGrey = 0x888888;

void MakeGrey(CRV_VexoObject& object) {
    object.SetFillType(FillType::Color);
    object.SetFillColor(kShadowGrey);
    object.SetStrokeType(StrokeType::Color);
    object.SetStrokeColor(kShadowGrey);
}

std::vector<std::unique_ptr<CRV_VexoObject>> ShadowsOf(const CRV_VexoSelection& selection,
                                                       double size, bool without_holes) {
    std::vector<CRV_VexoObject*> parts;
    for (CRV_VexoObject* const object : selection.Objects()) ObjectCollectParts(*object, parts);
    parts.erase(std::unique(parts.begin(), parts.end()), parts.end());

    std::vector<std::unique_ptr<CRV_VexoObject>> shadows;
    for (const CRV_VexoObject* const part : parts) {
        auto shadow = part->ToShape(false);
        if (!shadow) continue;
        // There is nothing around mere lines.
        std::erase_if(shadow->sub_paths, [](const auto& line) { return EnclosesNothing(*line); });
        if (shadow->sub_paths.empty()) continue;
        if (without_holes) shadow->RemoveHoles();
        shadow->SetWeld(false);  // or it would take in what it lies under
        // Around a seam that is dashed, or drawn with a pen, lies an edge that is cut.
        shadow->SetDashPattern(nullptr);
        if (shadow->appearance.cutdraw_type == CutDrawType::Draw)
            shadow->SetCutDrawType(CutDrawType::Cut);
        shadow->SetShadowType(ShadowType::Pointed, false);
        shadow->SetShadowSize(size);
        shadow->SetStyle(ObjectStyle::Shadow, true);
        if (!shadow->decorations.shadow_outline) continue;  // the bare line would only be cut twice
        shadows.push_back(std::move(shadow));
    }
    return shadows;
}

}  // namespace

std::unique_ptr<CRV_VexoObject> SelectionBuildShadow(const CRV_VexoSelection& selection,
                                                     double size,
                                                     const SelectionShadowOptions& options) {
    const UncountedEdits making;
    auto shadows = ShadowsOf(selection, size, options.without_holes);
    if (shadows.empty()) return nullptr;
    std::unique_ptr<CRV_VexoObject> shadow;
    if (shadows.size() == 1) {
        shadow = std::move(shadows.front());
    } else {
        std::vector<CRV_VexoObject*> all;
        for (const auto& one : shadows) all.push_back(one.get());
        const auto united = UnionObjects(all, options.smoothing);
        if (!united) return nullptr;
        shadow = united->ToShape(options.without_holes);
    }
    MakeGrey(*shadow);
    return shadow;
}

bool SelectionBounds(const CRV_VexoSelection& selection, CRV_Bounds& bounds) {
    bounds = EmptyBounds;
    for (const CRV_VexoObject* const object : selection.Objects()) {
        const CRV_Point corner = object->GetPosition();
        BoundsExtend(bounds, corner.x, corner.y);
        const CRV_Point far = corner + object->GetSize();
        BoundsExtend(bounds, far.x, far.y);
    }
    return !selection.Objects().empty();
}

bool SelectionDuplicateGrid(const CRV_VexoSelection& selection,
                            std::vector<std::unique_ptr<CRV_VexoObject>>& output,
                            const DuplicateGridSettings& settings) {
    const UncountedEdits making;
    CRV_Bounds bounds;
    if (!SelectionBounds(selection, bounds)) return false;
    const ObjectList objects = InStackOrder(selection.Objects());
    auto group = settings.asGroup ? std::make_unique<CRV_VexoObjectGroup>() : nullptr;
    for (int row = 0; row < settings.rows; row++) {
        for (int column = 0; column < settings.columns; column++) {
            for (const CRV_VexoObject* const object : objects) {
                auto copy = CloneInPlace(*object);
                copy->Translate(column * (bounds.Width() + settings.horizontalGap),
                                row * (bounds.Height() + settings.verticalGap));
                if (group) {
                    group->AddChild(std::move(copy));
                } else {
                    output.push_back(std::move(copy));
                }
            }
        }
    }
    if (group) output.push_back(std::move(group));
    return true;
}
