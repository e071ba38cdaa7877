#include "workspace/commands/path_commands.h"

#include <algorithm>

#include "dialogs/path_details_dialog.h"
#include "dialogs/simplify_dialog.h"
#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/outline/simplify.h"
#include "document/page/merge_commands.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "geometry/boolean_operation.h"
#include "geometry/path_split.h"
#include "geometry/shown_outline.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

// ---- combining areas

// Letters are often joined small, and then made many times larger: what is left out of a small
// outline would show there as bumps.
OutlineSmoothing GetSmoothing(const ObjectList& objects) {
    constexpr double kLarge = 10;  // inches
    CRV_Bounds box;
    if (!ObjectListGetPathBounds(objects, box)) return {};
    const double share = std::min(1.0, std::max(box.Width(), box.Height()) / kLarge);
    return {AppSettings.auto_simplify, share * AppSettings.auto_simplify_thresh / 100.0};
}

// Null when nothing is left of the areas.
std::unique_ptr<CRV_VexoObject> MakeShape(const CRV_VexoObject* outlines) {
    if (!outlines || outlines->sub_paths.empty()) return nullptr;
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->CopyContentFrom(*outlines, true);
    shape->UpdateGeometry();
    return shape;
}

// Puts the shape in front of the layer, like which it is called and coloured, and removes the
// objects that it was made of.
void ReplaceObjects(CRV_VexoPage& page, const ObjectList& objects,
                    std::unique_ptr<CRV_VexoObject> shape, CRV_VexoLayer& place) {
    CRV_VexoObject& made = *shape;
    auto layer = std::make_unique<CRV_VexoLayer>(page, false, LayerStype::Shape);
    layer->color = place.color;
    layer->AddObject(std::move(shape));
    LayerSetName(*layer, place.name);
    PageInsertLayerAfter(page, std::move(layer), &place);
    SelectionClear(page.selection);
    PageDeleteParts(page, objects);
    SelectionAddMarked(page.selection, made);
}

// Mere lines have no area that could be united with others, and hidden objects take no part.
bool CanBeUnited(CRV_VexoObject& object) {
    ObjectList parts;
    ObjectCollectParts(object, parts);
    bool has_lines = false;
    for (const CRV_VexoObject* part : parts) {
        for (const CRV_VexoSubPath* line : GetShownOutline(*part, PathListFlags::Lattice)) {
            if (!EnclosesNothing(*line)) return true;
            has_lines = true;
        }
    }
    return !parts.empty() && !has_lines;
}

ObjectList Listed(const std::vector<std::unique_ptr<CRV_VexoObject>>& parts) {
    ObjectList list;
    for (const auto& part : parts) list.push_back(part.get());
    return list;
}

// The union of the objects with the lines that some of them hold beside their areas.
std::unique_ptr<CRV_VexoObject> MakeUnion(const ObjectList& objects) {
    const UncountedEdits making;
    std::vector<std::unique_ptr<CRV_VexoObject>> parts;
    for (CRV_VexoObject* object : objects) CollectLeafShapes(*object, parts);
    std::unique_ptr<CRV_VexoObject> shape =
        MakeShape(UnionObjects(Listed(parts), GetSmoothing(objects)).get());
    if (!shape) return nullptr;
    for (const auto& part : parts) AppendLinesWithoutArea(*part, *shape);
    shape->UpdateGeometry();
    return shape;
}

void Unite(CRV_VexoPage& page) {
    ObjectList objects = PageTopmostSelected(page);
    std::erase_if(objects, [](CRV_VexoObject* object) { return !CanBeUnited(*object); });
    if (objects.empty() || !objects.front()->layer) return;
    const ObjectList areas = PickObjects(objects, CanBeUnited);
    std::unique_ptr<CRV_VexoObject> shape = MakeUnion(areas);
    if (!shape) return;
    ObjectCopyAppearance(*objects.front(), *shape);
    ReplaceObjects(page, areas, std::move(shape), *objects.front()->layer);
}

// What the object covers: letters and members that run into each other are one area, without holes
// where they do.
std::unique_ptr<CRV_VexoObject> MakeArea(CRV_VexoObject& object) {
    std::vector<std::unique_ptr<CRV_VexoObject>> parts;
    CollectLeafShapes(object, parts);
    return parts.size() == 1 ? std::move(parts.front()) : UnionObjects(Listed(parts), {});
}

std::unique_ptr<CRV_VexoObject> Combined(CRV_VexoObject& object, CRV_VexoObject& other,
                                         BooleanOp op) {
    const UncountedEdits making;
    const auto area = MakeArea(object), other_area = MakeArea(other);
    if (!area || !other_area) return nullptr;
    const OutlineSmoothing smoothing = GetSmoothing({&object, &other});
    return MakeShape(BooleanOperation(*area, *other_area, op, smoothing).get());
}

// Whose fill, name and place the result of two objects takes.
enum class TakesAfter { First, Front, Back };

void CombineTwo(CRV_VexoPage& page, BooleanOp op, TakesAfter model) {
    const ObjectList objects = page.selection.Objects();
    if (objects.size() != 2 || !objects[0]->layer || !objects[1]->layer) return;
    CRV_VexoObject* const back = PageFirstInStackOrder(*objects[0], *objects[1]);
    CRV_VexoObject* const front = back == objects[0] ? objects[1] : objects[0];

    std::unique_ptr<CRV_VexoObject> shape = Combined(*back, *front, op);
    if (!shape) return;
    const CRV_VexoObject& source = model == TakesAfter::First   ? *objects[0]
                                   : model == TakesAfter::Front ? *front
                                                                : *back;
    ObjectCopyStyle(*shape, *objects[0], StyleParts::Stroke);
    ObjectCopyStyle(*shape, source, StyleParts::Fill);
    ReplaceObjects(page, objects, std::move(shape), *source.layer);
}

void Intersect(CRV_VexoPage& page) {
    CombineTwo(page, BooleanOp::Intersection, TakesAfter::First);
}
void Exclude(CRV_VexoPage& page) {
    CombineTwo(page, BooleanOp::Exclusion, TakesAfter::First);
}
void FrontMinusBack(CRV_VexoPage& page) {
    CombineTwo(page, BooleanOp::ReverseDifference, TakesAfter::Front);
}
void BackMinusFront(CRV_VexoPage& page) {
    CombineTwo(page, BooleanOp::Difference, TakesAfter::Back);
}

// ---- outlines

void ReversePaths(CRV_VexoPage& page) {
    SelectionReversePaths(page.selection);
}
void ClosePaths(CRV_VexoPage& page) {
    SelectionClosePaths(page.selection);
}

void ObjectsToPaths(CRV_VexoPage& page) {
    const ObjectList objects = InStackOrder(PageTopmostSelected(page));
    ObjectList paths;
    for (const CRV_VexoObject* object : objects) {
        auto shape = object->ToShape(false);
        if (!shape) continue;
        paths.push_back(shape.get());
        PageAddObjectBehind(page, std::move(shape), *object);
        LayerPaletteAdvance(page);
    }
    if (paths.empty()) return;
    SelectionClear(page.selection, true);
    PageDeleteParts(page, objects);
    for (CRV_VexoObject* path : paths) SelectionAddMarked(page.selection, *path);
}

void SplitPaths(Workspace& workspace) {
    int problem = 0;
    WorkspaceCommandStep(workspace, "Path Split", [&](CRV_VexoPage& page) {
        const ObjectList objects = InStackOrder(page.selection.Objects());
        std::vector<SplitPath> parts;
        for (const CRV_VexoObject* object : objects) {
            const UncountedEdits making;
            const PathSplitResult result = SplitPathAtSelectedNodes(object, parts.emplace_back());
            if (result == PathSplitResult::Done) continue;
            problem = result == PathSplitResult::TooShort ? TextId::PathCannotBeSplit
                                                          : TextId::PickTwoNodes;
            return;
        }
        CRV_VexoObject& last = *parts.back().between;
        for (std::size_t i = 0; i < parts.size(); ++i) {
            for (auto* const part : {&parts[i].outer, &parts[i].between}) {
                PageAddObjectBehind(page, std::move(*part), *objects[i]);
                LayerPaletteAdvance(page);
            }
        }
        PageDeleteSelection(page);
        PageMakeLayerCurrent(page, last.layer);
        SelectionAddMarked(page.selection, last);
    });
    if (problem != 0) ErrorBoxFromResources(workspace.window, TextId::Error, problem);
    WorkspaceUpdateForSelection(workspace);
}

void Simplify(Workspace& workspace) {
    WorkspaceCommandStep(workspace, "Simplify", [&](CRV_VexoPage& page) {
        CRV_VexoSimplifyDialog dialog(page.selection);
        if (!dialog.Ask(workspace.window)) return;
        const WaitCursor wait;
        SimplifyRunOnObjects(page.selection.Objects(), dialog.GetTolerance());
    });
    WorkspaceUpdateForSelection(workspace);
}

void ShowPathDetails(Workspace& workspace) {
    CRV_VexoPathDetailDialog(workspace.GetPage()->selection, workspace.document.units)
        .Run(workspace.window);
}

// ---- nodes

template <NodeSmoothness Kind>
void ConvertNodes(CRV_VexoPage& page) {
    if (page.selection.nodes.empty()) return;
    {
        // An outline that only goes through its transform is no change.
        const UncountedEdits baking;
        NodeSelectionRefreshObjects(page.selection.nodes);
    }
    NodeSelectionConvertNodes(page.selection.nodes, Kind);
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::Union, When::SelectionCanBeUnited, "Union", Unite},
    {CommandId::Intersection, When::TwoAreSelected, "Intersection", Intersect},
    {CommandId::Exclude, When::TwoAreSelected, "Exclude", Exclude},
    {CommandId::FrontMinusBack, When::TwoAreSelected, "Front minus back", FrontMinusBack},
    {CommandId::BackMinusFront, When::TwoAreSelected, "Back minus front", BackMinusFront},
    {CommandId::Simplify, When::ObjectIsSelected, Simplify},
    {CommandId::PathDetails, When::ObjectIsSelected, ShowPathDetails},
    {CommandId::SplitPath, When::ObjectIsSelected, SplitPaths},
    {CommandId::ReversePath, When::ObjectIsSelected, "Reverse path", ReversePaths},
    {CommandId::ClosePath, When::OpenPathIsSelected, "Close path", ClosePaths},
    {CommandId::ObjectToPath, When::ObjectIsSelected, "Object to path", ObjectsToPaths},
    {CommandId::TextToOutlines, When::TextsAreSelected, "Text to path", PageSelectionTextToPath},
    {CommandId::NodeToCorner, When::NodesArePicked, "Convert Node to Corner",
     ConvertNodes<NodeSmoothness::Corner>},
    {CommandId::NodeToCusp, When::NodesArePicked, "Convert Node to Cusp",
     ConvertNodes<NodeSmoothness::Cusp>},
    {CommandId::NodeToSmooth, When::NodesArePicked, "Convert Node to Smooth",
     ConvertNodes<NodeSmoothness::Smooth>},
    {CommandId::NodeToSymmetric, When::NodesArePicked, "Convert Node to Symmetric",
     ConvertNodes<NodeSmoothness::Symmetric>},
};

}  // namespace

std::span<const WorkspaceCommand> PathCommands() {
    return kCommands;
}
