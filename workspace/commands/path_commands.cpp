#include "workspace/commands/path_commands.h"

#include "dialogs/path_details_dialog.h"
#include "dialogs/simplify_dialog.h"
#include "document/object/shape_object.h"
#include "document/outline/simplify.h"
#include "document/page/merge_commands.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "geometry/path_split.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/commands/area_commands.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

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

int SplitPaths(CRV_VexoPage& page) {
    const ObjectList objects = InStackOrder(page.selection.Objects());
    std::vector<SplitPath> parts;
    for (const CRV_VexoObject* object : objects) {
        const UncountedEdits making;
        const PathSplitResult result = SplitPathAtSelectedNodes(object, parts.emplace_back());
        if (result == PathSplitResult::TooShort) return TextId::PathCannotBeSplit;
        if (result != PathSplitResult::Done) return TextId::PickTwoNodes;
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
    return 0;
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
    {CommandId::Union, When::SelectionCanBeUnited, "Union", UniteAreas},
    {CommandId::Intersection, When::TwoAreSelected, "Intersection", IntersectAreas},
    {CommandId::Exclude, When::TwoAreSelected, "Exclude", ExcludeAreas},
    {CommandId::FrontMinusBack, When::TwoAreSelected, "Front minus back", FrontMinusBack},
    {CommandId::BackMinusFront, When::TwoAreSelected, "Back minus front", BackMinusFront},
    {CommandId::Simplify, When::ObjectIsSelected, Simplify},
    {CommandId::PathDetails, When::ObjectIsSelected, ShowPathDetails},
    {CommandId::SplitPath, When::ObjectIsSelected, "Path Split", SplitPaths},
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
