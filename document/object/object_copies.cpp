#include <algorithm>
#include <utility>

#include "document/object/object.h"
#include "document/object/object_makers.h"
#include "document/object/path_object.h"
#include "document/object/pattern_object.h"
#include "document/object/shape_object.h"

namespace {

enum class Positions { Source, OnMat };

std::unique_ptr<CRV_VexoSubPath> CopySubPath(const CRV_VexoSubPath& source, Positions positions) {
    auto copy = std::make_unique<CRV_VexoSubPath>();
    copy->colour = source.colour;
    copy->kind = source.kind;
    copy->closed = source.closed;
    copy->nodes.reserve(source.nodes.size());
    for (const CRV_VexoPathNode& node : source.nodes) {
        const CRV_Point point = positions == Positions::Source ? node.Source() : node.Position();
        copy->nodes.push_back(MakePathNode(point, node.kind, node.smoothness));
        copy->nodes.back().handle_enabled = node.handle_enabled;
    }
    return copy;
}

void AppendCopies(SubPathList& target, const SubPathList& source, Positions positions) {
    target.reserve(target.size() + source.size());
    for (const auto& sub_path : source) target.push_back(CopySubPath(*sub_path, positions));
}

// Groups tell what their members share, but dashes, patterns and stones are those of the first.
const CRV_VexoObject& DecoratedObject(const CRV_VexoObject& object) {
    return object.children.empty() ? object : *object.children.front();
}

void CopyFill(const CRV_VexoObject& source, CRV_VexoObject& target) {
    FillType type = source.appearance.fill_type;
    ObjectColor color = source.appearance.fill_color;
    source.GetFillType(type);
    source.GetFillColor(color);
    target.SetFillType(type);
    target.SetFillColor(color);
}

void CopyStroke(const CRV_VexoObject& source, CRV_VexoObject& target) {
    StrokeType type = source.appearance.stroke_type;
    double width = source.appearance.stroke_width;
    const CRV_VexoStrokePen* stroke_pen = source.appearance.Pen();
    ObjectColor color = source.appearance.stroke_color;
    source.GetStrokeType(type);
    if (!source.children.empty()) source.GetStrokeColor(color);
    source.GetStrokeWidth(width);
    source.GetStrokePen(stroke_pen);
    target.SetStrokeType(type);
    if (!stroke_pen)
        target.appearance.stroke_pen.reset();  // which the type alone may have brought along
    target.SetStrokePen(stroke_pen);           // it brings a color of its own
    target.SetStrokeColor(color);
    target.SetStrokeWidth(width);
}

void CopyDashPattern(const CRV_VexoObject& source, CRV_VexoObject& target) {
    target.SetDashPattern(DecoratedObject(source).GetDashPattern());
}

void CopyPatternFill(const CRV_VexoObject& source, CRV_VexoObject& target) {
    const CRV_VexoPatternFill* const fill = DecoratedObject(source).GetPatternFillSource();
    if (fill) target.SetPatternFill(fill);
}

void CopyCutDrawType(const CRV_VexoObject& source, CRV_VexoObject& target) {
    CutDrawType type = source.appearance.cutdraw_type;
    source.GetCutDrawType(type);
    target.SetCutDrawType(type);
}

// What this machine lacks goes along, so that the copy is stored with it too.
void CopyMissing(const CRV_VexoObject& source, CRV_VexoObject& target, unsigned parts) {
    const CRV_VexoMissingSettings* const from = DecoratedObject(source).missing.get();
    if (!from) return;
    if (!target.missing) target.missing = std::make_unique<CRV_VexoMissingSettings>();
    if (parts & StyleParts::Stroke) {
        target.missing->pen = from->pen;
        target.missing->dash_pattern = from->dash_pattern;
    }
    if (parts & StyleParts::Fill) target.missing->pattern_fill_xml = from->pattern_fill_xml;
    if (parts & StyleParts::Rhinestones) target.missing->rhinestone_xml = from->rhinestone_xml;
}

}  // namespace

std::unique_ptr<CRV_VexoObject> CRV_VexoObject::CreateEmpty() const {
    return std::make_unique<CRV_VexoObject>();
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObject::CloneGeometry(bool apply) const {
    std::unique_ptr<CRV_VexoObject> copy = CreateEmpty();
    copy->CopyPathsFrom(*this, 0);
    if (apply) copy->ApplyMatrixToGeometry(transform, true);
    copy->content_ids = content_ids;
    copy->SetFillType(appearance.fill_type);
    copy->SetFillColor(appearance.fill_color);
    copy->SetStrokeType(appearance.stroke_type);
    copy->SetStrokeColor(appearance.stroke_color);
    copy->bounds = bounds;
    return copy;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObject::Clone(bool apply) const {
    std::unique_ptr<CRV_VexoObject> copy = CreateEmpty();
    copy->CopyContentFrom(*this, true);
    copy->content_ids = content_ids;
    if (apply) copy->ApplyMatrixToGeometry(transform, true);
    ObjectCopyStyle(*copy, *this, StyleParts::All);
    copy->keep_aspect_ratio = keep_aspect_ratio;
    copy->rotate_type = rotate_type;
    return copy;
}

void CRV_VexoObject::CopyContentFrom(const CRV_VexoObject& source, bool clear) {
    if (clear) Clear();
    AppendCopies(sub_paths, source.sub_paths, Positions::Source);
}

void CRV_VexoObject::CopyPathsFrom(const CRV_VexoObject& source, int path_list_flags) {
    if (source.decorations.lattice_object)
        return CopyPathsFrom(*source.decorations.lattice_object, path_list_flags);
    Clear();
    AppendCopies(sub_paths, ObjectGetPathList(source, path_list_flags), Positions::Source);
}

void CRV_VexoObject::ReplaceOutlineFrom(const CRV_VexoObject& source) {
    pen = {};
    SubPathList& outline = DisplayedOutline();
    outline.clear();
    AppendCopies(outline, source.DisplayedOutline(), Positions::Source);
}

void CRV_VexoObject::AppendPathsFrom(const CRV_VexoObject& source) {
    if (source.decorations.lattice_object)
        return AppendPathsFrom(*source.decorations.lattice_object);
    for (const auto& sub_path : source.DisplayedOutline()) {
        if (!IsFilledHole(source, *sub_path)) {
            sub_paths.push_back(CopySubPath(*sub_path, Positions::OnMat));
        }
    }
}

void CRV_VexoObject::ExpandToObjects(std::vector<std::unique_ptr<CRV_VexoObject>>& list) const {
    if (decorations.rhinestone_object) {
        const RhinestoneBuilder* const builder = GetRhinestoneBuilder();
        const int stones =
            static_cast<int>(decorations.rhinestone_object->DisplayedOutline().size());
        const CRV_VexoRhinestoneSettings settings = decorations.rhinestone_settings
                                                        ? *decorations.rhinestone_settings
                                                        : CRV_VexoRhinestoneSettings{};
        for (int i = 0; builder && i < stones; ++i) {
            auto stone = builder->SingleStone(*decorations.rhinestone_object, i, settings);
            if (stone) list.push_back(std::move(stone));
        }
        return;
    }
    if (decorations.lattice_object) return decorations.lattice_object->ExpandToObjects(list);

    const SubPathList& outline = DisplayedOutline();
    const auto add = [&](std::unique_ptr<CRV_VexoObject> copy) {
        ObjectCopyAppearance(*this, *copy);
        copy->library = library;
        copy->RecomputeBounds();
        list.push_back(std::move(copy));
    };
    if (outline.size() < 2) return add(ObjectToShapeCopy(*this));
    for (const auto& sub_path : outline) {
        if (sub_path->nodes.size() < 2 || IsFilledHole(*this, *sub_path)) continue;
        auto copy = std::make_unique<CRV_VexoObjectShape>();
        copy->sub_paths.push_back(CopySubPath(*sub_path, Positions::OnMat));
        add(std::move(copy));
    }
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObject::ToShape(bool without_holes) const {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    ObjectAppendOutlineCopy(*shape, *this);
    shape->RecomputeBounds();
    const bool is_built = decorations.InPlaceOfOutline() != nullptr;  // with holes of its own
    if (without_holes || (FillsHoles(*this) && !is_built)) {
        ClassifySubPaths(shape->sub_paths);
        RemoveInnerSubPaths(shape->sub_paths);
    }
    ObjectCopyAppearance(*this, *shape);
    if (is_built) shape->SetDashPattern(nullptr);
    shape->SetWeld(weld);
    shape->name = name;
    shape->library = library;
    return shape;
}

void ObjectCopyStyle(CRV_VexoObject& target, const CRV_VexoObject& source, unsigned parts) {
    const CRV_VexoObject& decorated = DecoratedObject(source);
    if (parts & StyleParts::Fill) CopyFill(source, target);
    if (parts & StyleParts::Stroke) {
        CopyStroke(source, target);
        CopyDashPattern(source, target);
    }
    if (parts & StyleParts::Names) {
        target.library = source.library;
        target.name = source.name;
    }
    if (parts & StyleParts::Shadow) {
        double size = source.appearance.shadow_size;
        ShadowType type = source.appearance.shadow_type;
        source.GetShadowSize(size);
        source.GetShadowType(type);
        target.SetShadowSize(size);
        target.SetShadowType(type, false);
    }
    if (parts & StyleParts::Style) {
        ObjectStyle style = source.appearance.style;
        source.GetStyle(style);
        target.SetStyle(style, false);
    }
    bool weld = source.weld;
    source.GetWeld(weld);
    target.SetWeld(weld);
    CopyCutDrawType(source, target);
    if (parts & StyleParts::Rhinestones) {
        target.SetRhinestoneSettings(decorated.GetRhinestoneSettings(), false);
    }
    if (parts & StyleParts::Lattice) {
        target.SetLatticeSettings(decorated.GetLatticeSettings(), false);
    }
    if (parts & StyleParts::Fill) CopyPatternFill(source, target);
    CopyMissing(source, target, parts);
    constexpr unsigned kBuilt =
        StyleParts::Shadow | StyleParts::Style | StyleParts::Rhinestones | StyleParts::Lattice;
    // Not left to the end of the step: copies are placed by the size that they have with a border.
    if (parts & kBuilt) target.RebuildDecorations();
}

void LatticeTakeStyle(CRV_VexoObject& strips, const CRV_VexoObject& object) {
    ObjectCopyStyle(strips, object, StyleParts::Stroke | StyleParts::Fill);
    strips.SetDashPattern(nullptr);
}

void ObjectCopyAppearance(const CRV_VexoObject& source, CRV_VexoObject& target) {
    CopyFill(source, target);
    CopyStroke(source, target);
    CopyCutDrawType(source, target);
    CopyDashPattern(source, target);
    CopyPatternFill(source, target);
    CopyMissing(source, target, StyleParts::Stroke | StyleParts::Fill);
}

std::unique_ptr<CRV_VexoObject> ObjectCopyAsItLies(const CRV_VexoObject& source) {
    std::unique_ptr<CRV_VexoObject> copy = source.CreateEmpty();
    copy->transform = ObjectGetWorldMatrix(source);
    copy->bounds = source.bounds;
    const SubPathList& shown = source.DisplayedOutline();
    copy->sub_paths.clear();
    copy->sub_paths.reserve(shown.size());
    for (const auto& sub_path : shown) {
        copy->sub_paths.push_back(std::make_unique<CRV_VexoSubPath>(*sub_path));
    }
    copy->appearance = source.appearance;
    copy->appearance.style = FillsHoles(source) ? ObjectStyle::Blackout : ObjectStyle::Normal;
    CopyPatternFill(source, *copy);
    copy->name = source.name;
    copy->library = source.library;
    copy->weld = source.weld;
    copy->visible = source.visible;
    const auto part = [](const std::unique_ptr<CRV_VexoObject>& object) {
        return object ? ObjectCopyAsItLies(*object) : nullptr;
    };
    copy->decorations.rhinestone_object = part(source.decorations.rhinestone_object);
    copy->decorations.lattice_object = part(source.decorations.lattice_object);
    return copy;
}

void ObjectCopyDecorations(const CRV_VexoObject& source, CRV_VexoObject& target) {
    const CRV_VexoObject& decorated = DecoratedObject(source);
    target.SetRhinestoneSettings(decorated.GetRhinestoneSettings(), true);
    target.SetLatticeSettings(decorated.GetLatticeSettings(), true);
}

std::unique_ptr<CRV_VexoObject> ObjectToShapeCopy(const CRV_VexoObject& source) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    ObjectAppendOutlineCopy(*shape, source);
    shape->RecomputeBounds();
    shape->SetFillColor(source.appearance.fill_color);
    return shape;
}

void ObjectAppendOutlineCopy(CRV_VexoObject& target, const CRV_VexoObject& source) {
    ObjectBuildShapeFromPathList(
        ObjectGetPathList(source, PathListFlags::Stones | PathListFlags::Lattice), target);
}

void ObjectBuildShapeFromPathList(const SubPathList& list, CRV_VexoObject& target) {
    AppendCopies(target.sub_paths, list, Positions::OnMat);
}

bool ObjectKeepOnlySubPath(CRV_VexoObject& object, int index) {
    SubPathList& list = object.sub_paths;
    if (list.size() < 2 || index < 0 || index >= static_cast<int>(list.size())) return false;
    object.pen = {};
    std::swap(list.front(), list[static_cast<std::size_t>(index)]);
    list.resize(1);
    object.RecomputeBounds();
    return true;
}
