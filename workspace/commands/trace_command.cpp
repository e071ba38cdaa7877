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

// What an import or an earlier trace has left where the picture lies, with the same picture.
std::vector<CRV_VexoObject*> FindEarlierTraces(const CRV_VexoPage& page,
                                               const CRV_VexoObjectImage& picture,
                                               const CRV_VexoObject& made) {
    std::vector<CRV_VexoObject*> earlier;
    for (const CRV_VexoObject* const object : PageCollectPrintObjects(page)) {
        CRV_VexoObject* const group = object->parent;
        if (!group || group == &made || ObjectTopGroup(*object)->locked) continue;
        const CRV_VexoObjectImage* const other = GetPrintAndCutPicture(*group);
        if (other == object && LieOnEachOther(picture, *other)) earlier.push_back(group);
    }
    return earlier;
}

// Or the knife would go along the old outlines too, which nobody sees any more.
void TakePlaceOfEarlierTraces(CRV_VexoPage& page, CRV_VexoObject& made,
                              const CRV_VexoObjectImage* selected) {
    const CRV_VexoObjectImage* const printed = GetPrintAndCutPicture(made);
    const CRV_VexoObjectImage* const picture = printed ? printed : selected;
    if (!picture) return;
    for (CRV_VexoObject* const earlier : FindEarlierTraces(page, *picture, made)) {
        if (!printed) {
            earlier->GetChild(1)->SetCutDrawType(CutDrawType::PrintCutPrint);
            continue;
        }
        PageInsertLayerAfter(page, made.layer->Detach(), earlier->layer);
        PageDeleteObject(page, *earlier);
    }
    if (CRV_VexoObject* const group = ObjectTopGroup(made)) {
        SelectionClear(page.selection);
        SelectionAddMarked(page.selection, *group);
    }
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
        TakePlaceOfEarlierTraces(page, *page.selection.Objects().front(),
                                 dialog.IsFromSelection() ? selected : nullptr);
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
