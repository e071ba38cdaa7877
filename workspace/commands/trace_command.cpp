#include "workspace/commands/trace_command.h"

#include <algorithm>

#include "dialogs/trace_dialog.h"
#include "document/page/page.h"
#include "workspace/app_settings.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/importing/placement.h"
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

void TraceImage(CRV_VexoWorkspaceUI& workspace) {
    constexpr int kHint = 11;
    workspace.hint = kHint;
    workspace.Refresh(WorkspacePart::Hint);
    TraceSettings& settings = workspace.trace_settings;
    settings.colorMode = AppSettings.tracebitmap_mode;
    CRV_VexoAutotraceDialog dialog(settings, FindSelectedImage(*workspace.GetPage()));
    const bool accepted = dialog.Ask(workspace.window);
    AppSettings.tracebitmap_mode = settings.colorMode;
    if (!accepted) return;

    unsigned flags = PlaceFlags::IntoFolder;
    if (settings.colorMode == TraceMode::Monochrome) flags |= PlaceFlags::RowColors;
    if (!dialog.IsFromSelection())
        flags |= settings.addImageLayer ? PlaceFlags::AtInsertionPoint : PlaceFlags::AtOrigin;
    WorkspacePlaceObject(workspace, dialog.TakeResult(), flags);
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::TraceImage, When::PageIsOpen, TraceImage},
};

}  // namespace

std::span<const WorkspaceCommand> TraceCommands() {
    return kCommands;
}
