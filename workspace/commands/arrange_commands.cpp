#include "workspace/commands/arrange_commands.h"

#include "document/object/shape_object.h"
#include "document/page/layer_commands.h"
#include "document/page/merge_commands.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "document/page/selection_style.h"
#include "workspace/commands/command_conditions.h"

namespace {

void Group(CRV_VexoPage& page) {
    PageGroupSelection(page, false);
}

void Merge(CRV_VexoPage& page) {
    if (CRV_VexoObjectShape* const merged = PageMergeSelection(page))
        SelectionAddMarked(page.selection, *merged);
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

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::BringToFront, When::ObjectIsSelected, "Send to front", PageBringToFront},
    {CommandId::BringForward, When::ObjectIsSelected, "Send Forward", PageBringForward},
    {CommandId::SendBackward, When::ObjectIsSelected, "Send Backward", PageSendBackward},
    {CommandId::SendToBack, When::ObjectIsSelected, "Send to back", PageSendToBack},
    {CommandId::LayerToTop, When::LayerIsCurrent, "Send to front", PageBringToFront},
    {CommandId::RaiseLayer, When::LayerIsCurrent, "Send Forward", PageBringForward},
    {CommandId::LowerLayer, When::LayerIsCurrent, "Send Backward", PageSendBackward},
    {CommandId::LayerToBottom, When::LayerIsCurrent, "Send to back", PageSendToBack},
    {CommandId::Group, When::SeveralAreSelected, "Group", Group},
    {CommandId::Ungroup, When::GroupIsSelected, "Ungroup", PageUngroupSelection},
    {CommandId::BreakApart, When::ObjectIsSelected, "Break Apart", PageBreakApartSelection},
    {CommandId::BreakApartLayer, When::ObjectIsSelected, "Break Apart", PageBreakApartSelection},
    {CommandId::Merge, When::ShapesAreSelected, "Merge", Merge},
    {CommandId::Hide, When::ObjectIsSelected, Hide},
    {CommandId::Lock, When::ObjectIsSelected, Lock},
    {CommandId::ShowAll, When::PageIsOpen, ShowAll},
    {CommandId::UnlockAll, When::PageIsOpen, PageUnlockAllLayers},
};

}  // namespace

std::span<const WorkspaceCommand> ArrangeCommands() {
    return kCommands;
}
