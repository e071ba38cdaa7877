#include "workspace/commands/extrude_command.h"

#include "dialogs/extrude_dialog.h"
#include "document/page/page.h"
#include "geometry/selection_effects.h"
#include "toolkit/cursor.h"
#include "toolkit/message_boxes.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

void Extrude(CRV_VexoWorkspaceUI& workspace) {
    CRV_VexoSelection& selection = workspace.GetPage()->selection;
    CRV_Bounds bounds;
    if (!SelectionBounds(selection, bounds)) return;
    std::unique_ptr<CRV_VexoObject> solid;
    const auto show = [&](const ExtrudeSettings& settings) {
        const WaitCursor wait;
        auto changed = SelectionBuildExtrusion(selection, settings);
        if (workspace.canvas)
            workspace.canvas->ShowPreviews(changed ? ObjectList{changed.get()} : ObjectList());
        solid = std::move(changed);
    };
    CRV_VexoFxExtrudeDialog dialog(bounds, show);
    const bool accepted = dialog.Ask(workspace.window);
    if (workspace.canvas) workspace.canvas->ShowPreviews({});
    if (!accepted) return;
    // The last value may have come with Enter.
    solid = SelectionBuildExtrusion(selection, dialog.GetSettings());
    if (!solid) return Beep();
    solid->name = "3D Extrude";
    WorkspaceCommandStep(workspace, "3D Extrude", [&](CRV_VexoPage& page) {
        PageAddObject(page, std::move(solid), PageAddAtBack);
    });
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::Extrude, When::ObjectIsSelected, Extrude},
};

}  // namespace

std::span<const WorkspaceCommand> ExtrudeCommands() {
    return kCommands;
}
