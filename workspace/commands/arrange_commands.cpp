#include "workspace/commands/arrange_commands.h"

#include "document/object/shape_object.h"
#include "document/page/layer_commands.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "document/page/selection_style.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/commands/layers.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

// A command that makes one undo step out of a change of the page.
struct PageStep {
    int id;
    const char* label;
    void (*change)(CRV_VexoPage& page);
};

void Group(CRV_VexoPage& page) {
    PageGroupSelection(page, false);
}

void Merge(CRV_VexoPage& page) {
    if (CRV_VexoObjectShape* const merged = PageMergeSelection(page))
        SelectionAddMarked(page.selection, *merged);
}

constexpr PageStep kSteps[] = {
    {32969, "Send to front", PageBringToFront},
    {33108, "Send to front", PageBringToFront},
    {32973, "Send Forward", PageBringForward},
    {33106, "Send Forward", PageBringForward},
    {32971, "Send Backward", PageSendBackward},
    {33107, "Send Backward", PageSendBackward},
    {32972, "Send to back", PageSendToBack},
    {33109, "Send to back", PageSendToBack},
    {32885, "Group", Group},
    {32886, "Ungroup", PageUngroupSelection},
    {32967, "Break Apart", PageBreakApartSelection},
    {33116, "Break Apart", PageBreakApartSelection},
    {33055, "Merge", Merge},
};

void RunStep(Workspace& workspace, int id) {
    for (const PageStep& step : kSteps) {
        if (step.id == id && WorkspaceCommandStep(workspace, step.label, step.change))
            WorkspaceUpdateForSelection(workspace);
    }
}

// What is hidden or locked isn't selected any more.
void Hide(CRV_VexoPage& page) {
    SelectionHide(page.selection);
    SelectionClear(page.selection);
}

void Lock(CRV_VexoPage& page) {
    SelectionLock(page.selection);
    SelectionClear(page.selection);
}

void ShowAll(CRV_VexoPage& page) {
    PageSetAllLayersVisible(page, true);
}

template <void (*Change)(CRV_VexoPage& page)>
void ChangeStates(Workspace& workspace, int) {
    WorkspaceChangeStates(workspace, Change);
}

constexpr WorkspaceCommand kCommands[] = {
    {32969, RunStep, When::ObjectIsSelected},
    {32973, RunStep, When::ObjectIsSelected},
    {32971, RunStep, When::ObjectIsSelected},
    {32972, RunStep, When::ObjectIsSelected},
    {33106, RunStep, When::LayerIsCurrent, nullptr, 33109},
    {32885, RunStep, When::SeveralAreSelected},
    {32886, RunStep, When::GroupIsSelected},
    {32967, RunStep, When::ObjectIsSelected},
    {33116, RunStep, When::ObjectIsSelected},
    {33055, RunStep, When::SeveralAreSelected},
    {32888, ChangeStates<Hide>, When::ObjectIsSelected},
    {32891, ChangeStates<Lock>, When::ObjectIsSelected},
    {32893, ChangeStates<ShowAll>, When::PageIsOpen},
    {32894, ChangeStates<PageUnlockAllLayers>, When::PageIsOpen},
};

}  // namespace

std::span<const WorkspaceCommand> ArrangeCommands() {
    return kCommands;
}
