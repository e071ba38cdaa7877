#include "workspace/commands/trace_command.h"

#include <vector>

#include "dialogs/trace_dialog.h"
#include "document/page/page.h"
#include "objects/pictures/print_and_cut.h"
#include "workspace/app_settings.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/importing/placement.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

// Also one that is a member of a selected group.
const CRV_VexoObjectImage* FindSelectedImage(const CRV_VexoPage& page) {
    std::vector<CRV_VexoObject*> leaves;
    for (CRV_VexoObject* const object : page.selection.Objects())
        ObjectCollectLeaves(*object, leaves);
    for (const CRV_VexoObject* const leaf : leaves)
        if (const auto* const image = dynamic_cast<const CRV_VexoObjectImage*>(leaf)) return image;
    return nullptr;
}

// Those that an import or an earlier trace has left where the new outlines lie.
std::vector<const CRV_VexoObjectImage*> FindSamePictures(const CRV_VexoPage& page,
                                                         const CRV_VexoObjectImage& picture) {
    std::vector<const CRV_VexoObjectImage*> same;
    for (const CRV_VexoObject* const object : PageCollectPrintObjects(page)) {
        const CRV_VexoObject* const top = ObjectTopGroup(*object);
        if ((top ? top : object)->locked) continue;
        const auto* const other = dynamic_cast<const CRV_VexoObjectImage*>(object);
        if (other && FindCutLine(*other) && LieOnEachOther(picture, *other)) same.push_back(other);
    }
    return same;
}

// Or the knife would go along the old outlines too, which nobody sees any more.
void TakePlaceOfEarlierTraces(CRV_VexoPage& page, CRV_VexoObject& made,
                              const CRV_VexoObjectImage* selected) {
    const CRV_VexoObjectImage* const printed = GetPrintAndCutPicture(made);
    const CRV_VexoObjectImage* const picture = printed ? printed : selected;
    if (!picture) return;
    for (const CRV_VexoObjectImage* const same : FindSamePictures(page, *picture)) {
        if (same == printed) continue;
        CRV_VexoObject* const group = same->parent;
        if (printed && group && GetPrintAndCutPicture(*group) == same) {
            PageInsertLayerAfter(page, made.layer->Detach(), group->layer);
            PageDeleteObject(page, *group);
        } else {
            FindCutLine(*same)->SetCutDrawType(CutDrawType::PrintCutPrint);
        }
    }
    if (CRV_VexoObject* const group = ObjectTopGroup(made)) {
        SelectionClear(page.selection);
        SelectionAddMarked(page.selection, *group);
    }
}

// Right in front of the picture, with its group or its cut line: what lies on it stays in sight.
void PlaceInFrontOf(CRV_VexoPage& page, const CRV_VexoObject& made,
                    const CRV_VexoObjectImage& picture) {
    const CRV_VexoObject* last = ObjectTopGroup(picture);
    if (!last) last = FindCutLine(picture);
    if (!last) last = &picture;
    PageInsertLayerAfter(page, made.layer->Detach(), last->layer);
}

void TraceImage(CRV_VexoWorkspaceUI& workspace) {
    constexpr int kHint = 11;
    workspace.hint = kHint;
    workspace.Refresh(WorkspacePart::Hint);
    TraceSettings& settings = workspace.trace_settings;
    settings.colorMode = AppSettings.tracebitmap_mode;
    const CRV_VexoObjectImage* const selected = FindSelectedImage(*workspace.GetPage());
    CRV_VexoAutotraceDialog dialog(settings, selected);
    const bool accepted = dialog.Ask(workspace.window);
    AppSettings.tracebitmap_mode = settings.colorMode;
    if (!accepted) return;

    unsigned flags = PlaceFlags::IntoFolder;
    if (settings.colorMode == TraceMode::Monochrome) flags |= PlaceFlags::RowColors;
    if (!dialog.IsFromSelection())
        flags |= settings.addImageLayer ? PlaceFlags::AtInsertionPoint : PlaceFlags::AtOrigin;
    WorkspaceCommandStep(workspace, "Add shape", [&](CRV_VexoPage& page) {
        WorkspacePlaceObject(workspace, dialog.TakeResult(),
                             flags | PlaceFlags::InStep | PlaceFlags::NoRefresh);
        CRV_VexoObject& made = *page.selection.Objects().front();
        if (dialog.IsFromSelection()) PlaceInFrontOf(page, made, *selected);
        TakePlaceOfEarlierTraces(page, made, dialog.IsFromSelection() ? selected : nullptr);
        PageMarkSelected(page);
    });
    WorkspaceUpdateForSelection(workspace);
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::TraceImage, When::PageIsOpen, TraceImage},
};

}  // namespace

std::span<const WorkspaceCommand> TraceCommands() {
    return kCommands;
}
