#include "workspace/commands/layers.h"

#include <utility>

#include "dialogs/layer_properties_dialog.h"
#include "document/page/layer_commands.h"
#include "document/page/page.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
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

// Gives all layers beside the current one the opposite of the state that a layer has at first. What
// the current one lies in, and what lies in it, stays as it is.
void ChangeOthers(const CRV_VexoLayerList& layers, const CRV_VexoLayer& current, SetLayerState set,
                  bool value) {
    for (const auto& layer : layers) {
        if (layer.get() == &current) continue;
        if (current.IsDescendantOf(*layer)) {
            ChangeOthers(layer->children, current, set, value);
        } else {
            (*layer.*set)(value);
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

template <CRV_VexoLayer* (CRV_VexoLayer::*Neighbour)() const>
void Merge(CRV_VexoPage& page) {
    CRV_VexoLayer* const other = (page.current_layer->*Neighbour)();
    if (other) page.current_layer->MergeWith(page, *other);
}

template <CRV_VexoLayer* (CRV_VexoLayer::*Neighbour)() const>
bool CanMerge(const Workspace& workspace, int id) {
    if (!When::LayerIsCurrent(workspace, id)) return false;
    const CRV_VexoLayer& layer = *workspace.GetPage()->current_layer;
    const CRV_VexoLayer* const other = (layer.*Neighbour)();
    return other && layer.CanMergeWith(*other);
}

void ToggleVisible(Workspace& workspace) {
    CRV_VexoLayer& layer = *workspace.GetPage()->current_layer;
    WorkspaceSetLayerVisible(workspace, layer, !layer.visible);
}

void ToggleLocked(Workspace& workspace) {
    CRV_VexoLayer& layer = *workspace.GetPage()->current_layer;
    WorkspaceSetLayerLocked(workspace, layer, !layer.locked);
}

void AddLayer(CRV_VexoPage& page) {
    PageAddLayerAfterCurrent(page, std::make_unique<CRV_VexoLayer>(page, false));
}

void AddFolder(CRV_VexoPage& page) {
    const int number = page.next_layer.number;
    auto folder = std::make_unique<CRV_VexoLayer>(page, true, LayerStype::Folder);
    LayerSetName(*folder, "Folder " + std::to_string(number));
    PageAddLayerAfterCurrent(page, std::move(folder));
}

void DuplicateLayer(CRV_VexoPage& page) {
    PageDuplicateLayer(page, *page.current_layer);
}

void DeleteLayer(Workspace& workspace) {
    const int answer = MessageBoxFromResources(workspace.window, MB_YESNO | MB_ICONEXCLAMATION,
                                               TextId::DeleteLayer, TextId::DeleteLayerQuestion,
                                               workspace.GetPage()->current_layer->name.c_str());
    if (answer != IDYES) return;
    WorkspaceCommandStep(workspace, "Delete Layer",
                         [](CRV_VexoPage& page) { PageDeleteCurrentLayer(page); });
    WorkspaceUpdateForSelection(workspace);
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

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::AddLayer, When::PageIsOpen, "Add Layer", AddLayer},
    {CommandId::AddLayerFolder, When::PageIsOpen, "Add Layer Folder", AddFolder},
    {CommandId::DuplicateLayer, When::LayerIsCurrent, "Duplicate Layer", DuplicateLayer},
    {CommandId::DeleteLayer, When::LayerIsCurrent, DeleteLayer},
    {CommandId::LayerProperties, When::LayerIsCurrent, WorkspaceEditLayerProperties},
    {CommandId::RemoveEmptyLayers, When::PageIsOpen, "Remove Empty Layers", PageRemoveEmptyLayers},
    {CommandId::MergeLayerUp, CanMerge<&CRV_VexoLayer::GetNextSibling>, "Merge Up",
     Merge<&CRV_VexoLayer::GetNextSibling>},
    {CommandId::MergeLayerDown, CanMerge<&CRV_VexoLayer::GetPreviousSibling>, "Merge Down",
     Merge<&CRV_VexoLayer::GetPreviousSibling>},

    {CommandId::ShowLayer, When::LayerIsCurrent, ToggleVisible},
    {CommandId::HideOtherLayers, When::LayerIsCurrent, HideOthers},
    {CommandId::ShowAllLayers, When::PageIsOpen, ShowAllLayers},
    {CommandId::HideAllLayers, When::PageIsOpen, HideAllLayers},
    {CommandId::ToggleAllLayersVisible, When::PageIsOpen, PageToggleAllLayersVisible},

    {CommandId::LockLayer, When::LayerIsCurrent, ToggleLocked},
    {CommandId::LockOtherLayers, When::LayerIsCurrent, LockOthers},
    {CommandId::LockAllLayers, When::PageIsOpen, LockAllLayers},
    {CommandId::UnlockAllLayers, When::PageIsOpen, PageUnlockAllLayers},
    {CommandId::ToggleAllLayersLocked, When::PageIsOpen, PageToggleAllLayersLocked},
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
    if (std::exchange(VexoModificationCounter, 0) != 0) {
        workspace.MarkChanged();
        // What was hidden would be cut after a crash.
        workspace.undo.KeepForRecovery(workspace.document);
        workspace.TellIfNotRecoverable();
    }
    WorkspaceUpdateForSelection(workspace);
    workspace.Refresh(WorkspacePart::Canvas | WorkspacePart::Layers);
}

void WorkspaceSetLayerVisible(Workspace& workspace, CRV_VexoLayer& layer, bool visible) {
    WorkspaceChangeStates(workspace, [&](CRV_VexoPage& page) {
        layer.SetVisible(visible);
        ClearSelectionIf(page, !visible);
    });
}

void WorkspaceSetLayerLocked(Workspace& workspace, CRV_VexoLayer& layer, bool locked) {
    WorkspaceChangeStates(workspace, [&](CRV_VexoPage& page) {
        layer.SetLocked(locked);
        ClearSelectionIf(page, locked);
    });
}

void WorkspaceSetLayerColor(Workspace& workspace, CRV_VexoLayer& layer, std::uint32_t color) {
    if (color == layer.color) return;  // what lies in the layer may have colors of its own
    WorkspaceCommandStep(workspace, "Layer Color", [&](CRV_VexoPage&) { layer.SetColor(color); });
}

void WorkspaceEditLayerProperties(Workspace& workspace) {
    if (!When::LayerIsCurrent(workspace, 0)) return;
    CRV_VexoLayerPropertiesDialog dialog(*workspace.GetPage()->current_layer);
    if (!dialog.Ask(workspace.window)) return;
    WorkspaceCommandStep(workspace, "Layer Properties",
                         [&](CRV_VexoPage& page) { dialog.Apply(*page.current_layer); });
    WorkspaceChangeStates(workspace, [&](CRV_VexoPage& page) {
        CRV_VexoLayer& layer = *page.current_layer;
        if (dialog.ApplyStates(layer)) ClearSelectionIf(page, !layer.visible || layer.locked);
    });
}
