#include "workspace/commands/layers.h"

#include <utility>

#include "dialogs/layer_properties_dialog.h"
#include "document/page/layer_commands.h"
#include "document/page/page.h"
#include "toolkit/message_boxes.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

// What is hidden or locked isn't selected.
void ClearSelectionIf(CRV_VexoPage& page, bool condition) {
    if (condition) SelectionClear(page.selection);
}

using LayerState = bool CRV_VexoLayer::*;
using SetLayerState = void (CRV_VexoLayer::*)(bool);

// Gives all rows beside the current one the opposite of the state that a row has at first. What the
// current row lies in, and what lies in it, stays as it is.
void ChangeOthers(const CRV_VexoLayerList& rows, const CRV_VexoLayer& current, SetLayerState set,
                  bool value) {
    for (const auto& row : rows) {
        if (row.get() == &current) continue;
        if (current.IsDescendantOf(*row)) {
            ChangeOthers(row->children, current, set, value);
        } else {
            (*row.*set)(value);
        }
    }
}

void HideOthers(CRV_VexoPage& page) {
    ChangeOthers(page.layers, *page.current_layer, &CRV_VexoLayer::SetVisible, false);
    SelectionClear(page.selection);
}

void LockOthers(CRV_VexoPage& page) {
    ChangeOthers(page.layers, *page.current_layer, &CRV_VexoLayer::SetLocked, true);
    SelectionClear(page.selection);
}

void MergeWithNeighbour(Workspace& workspace, const char* label,
                        CRV_VexoLayer* (CRV_VexoLayer::*neighbour)() const) {
    WorkspaceCommandStep(workspace, label, [&](CRV_VexoPage& page) {
        CRV_VexoLayer* const other = (page.current_layer->*neighbour)();
        if (other) page.current_layer->MergeWith(page, *other);
    });
    WorkspaceUpdateForSelection(workspace);
}

bool HasLayerAbove(const Workspace& workspace, int id) {
    return When::LayerIsCurrent(workspace, id) &&
           workspace.GetPage()->current_layer->GetNextSibling();
}

bool HasLayerBelow(const Workspace& workspace, int id) {
    return When::LayerIsCurrent(workspace, id) &&
           workspace.GetPage()->current_layer->GetPreviousSibling();
}

// One entry for each change of what is hidden or locked.
template <void (*Change)(CRV_VexoPage& page)>
void Run(Workspace& workspace, int) {
    WorkspaceChangeStates(workspace, Change);
}

template <void (*Command)(Workspace& workspace)>
void Run(Workspace& workspace, int) {
    Command(workspace);
}

void ToggleVisible(Workspace& workspace) {
    CRV_VexoLayer& node = *workspace.GetPage()->current_layer;
    WorkspaceSetLayerVisible(workspace, node, !node.visible);
}

void ToggleLocked(Workspace& workspace) {
    CRV_VexoLayer& node = *workspace.GetPage()->current_layer;
    WorkspaceSetLayerLocked(workspace, node, !node.locked);
}

void RemoveEmptyLayers(Workspace& workspace) {
    WorkspaceCommandStep(workspace, "Remove Empty Layers", PageRemoveEmptyLayers);
}

void MergeUp(Workspace& workspace) {
    MergeWithNeighbour(workspace, "Merge Up", &CRV_VexoLayer::GetNextSibling);
}

void MergeDown(Workspace& workspace) {
    MergeWithNeighbour(workspace, "Merge Down", &CRV_VexoLayer::GetPreviousSibling);
}

void ShowAllLayers(CRV_VexoPage& page) {
    PageSetAllLayersVisible(page, true);
}
void HideAllLayers(CRV_VexoPage& page) {
    PageSetAllLayersVisible(page, false);
}
void LockAllLayers(CRV_VexoPage& page) {
    PageSetAllLayersLocked(page, true);
}
void UnlockAllLayers(CRV_VexoPage& page) {
    PageSetAllLayersLocked(page, false);
}

constexpr WorkspaceCommand kCommands[] = {
    {32859, Run<WorkspaceAddLayer>, When::PageIsOpen},
    {32861, Run<WorkspaceAddLayerFolder>, When::PageIsOpen},
    {33059, Run<WorkspaceDuplicateLayer>, When::LayerIsCurrent},
    {32860, Run<WorkspaceDeleteLayer>, When::LayerIsCurrent},
    {32940, Run<WorkspaceEditLayerProperties>, When::LayerIsCurrent},
    {33292, Run<RemoveEmptyLayers>, When::PageIsOpen},
    {33064, Run<MergeUp>, HasLayerAbove},
    {33065, Run<MergeDown>, HasLayerBelow},

    {33117, Run<ToggleVisible>, When::LayerIsCurrent},
    {33332, Run<HideOthers>, When::LayerIsCurrent},
    {33110, Run<ShowAllLayers>, When::PageIsOpen},
    {33111, Run<HideAllLayers>, When::PageIsOpen},
    {33112, Run<PageToggleAllLayersVisible>, When::PageIsOpen},

    {33102, Run<ToggleLocked>, When::LayerIsCurrent},
    {33333, Run<LockOthers>, When::LayerIsCurrent},
    {33113, Run<LockAllLayers>, When::PageIsOpen},
    {33114, Run<UnlockAllLayers>, When::PageIsOpen},
    {33115, Run<PageToggleAllLayersLocked>, When::PageIsOpen},
};

}  // namespace

std::span<const WorkspaceCommand> LayerCommands() {
    return kCommands;
}

void WorkspaceChangeStates(Workspace& workspace,
                           const std::function<void(CRV_VexoPage& page)>& change) {
    if (!workspace.GetPage()) return;
    workspace.FinishWork();
    VexoModificationCounter = 0;
    change(*workspace.GetPage());
    if (std::exchange(VexoModificationCounter, 0) != 0) workspace.MarkChanged();
    WorkspaceUpdateForSelection(workspace);
    workspace.Refresh(WorkspacePart::Canvas | WorkspacePart::Layers);
}

void WorkspaceSetLayerVisible(Workspace& workspace, CRV_VexoLayer& node, bool visible) {
    WorkspaceChangeStates(workspace, [&](CRV_VexoPage& page) {
        node.SetVisible(visible);
        ClearSelectionIf(page, !visible);
    });
}

void WorkspaceSetLayerLocked(Workspace& workspace, CRV_VexoLayer& node, bool locked) {
    WorkspaceChangeStates(workspace, [&](CRV_VexoPage& page) {
        node.SetLocked(locked);
        ClearSelectionIf(page, locked);
    });
}

void WorkspaceSetLayerColor(Workspace& workspace, CRV_VexoLayer& node, COLORREF color) {
    WorkspaceChangeStates(workspace, [&](CRV_VexoPage&) { node.SetColor(color); });
}

void WorkspaceEditLayerProperties(Workspace& workspace) {
    if (!When::LayerIsCurrent(workspace, 0)) return;
    CRV_VexoLayerPropertiesDialog dialog(*workspace.GetPage()->current_layer);
    if (!dialog.Ask(workspace.window)) return;
    WorkspaceCommandStep(workspace, "Layer Properties", [&](CRV_VexoPage& page) {
        dialog.Apply(*page.current_layer);
        ClearSelectionIf(page, !page.current_layer->visible || page.current_layer->locked);
    });
    WorkspaceUpdateForSelection(workspace);
}

void WorkspaceAddLayer(Workspace& workspace) {
    WorkspaceCommandStep(workspace, "Add Layer", [](CRV_VexoPage& page) {
        PageAddLayerAfterCurrent(page, std::make_unique<CRV_VexoLayer>(false));
    });
}

void WorkspaceAddLayerFolder(Workspace& workspace) {
    WorkspaceCommandStep(workspace, "Add Layer Folder", [](CRV_VexoPage& page) {
        const int number = LayerNameCounter;
        auto folder = std::make_unique<CRV_VexoLayer>(true, LayerStype::Folder);
        LayerSetName(*folder, "Folder " + std::to_string(number));
        PageAddLayerAfterCurrent(page, std::move(folder));
    });
}

void WorkspaceDuplicateLayer(Workspace& workspace) {
    WorkspaceCommandStep(workspace, "Duplicate Layer", [](CRV_VexoPage& page) {
        if (page.current_layer) PageDuplicateLayer(page, *page.current_layer);
    });
    WorkspaceUpdateForSelection(workspace);
}

void WorkspaceDeleteLayer(Workspace& workspace) {
    if (!When::LayerIsCurrent(workspace, 0)) return;
    const int answer =
        MessageBoxFormat(workspace.window, MB_YESNO | MB_ICONEXCLAMATION, "Delete Layer",
                         "Are you sure you want to delete the layer \"%s\"",
                         workspace.GetPage()->current_layer->name.c_str());
    if (answer != IDYES) return;
    WorkspaceCommandStep(workspace, "Delete Layer",
                         [](CRV_VexoPage& page) { PageDeleteCurrentLayer(page); });
    WorkspaceUpdateForSelection(workspace);
}
