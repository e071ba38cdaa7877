#include "workspace/commands/extrude_command.h"

#include "dialogs/extrude_dialog.h"
#include "document/page/page.h"
#include "geometry/selection_effects.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/mat/live_preview.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

void Extrude(CRV_VexoWorkspaceUI& workspace) {
    CRV_VexoSelection& selection = workspace.GetPage()->selection;
    CRV_Bounds bounds;
    if (!SelectionBounds(selection, bounds)) return;
    LivePreview preview(workspace);
    const auto show = [&](const ExtrudeSettings& settings) {
        const WaitCursor wait;
        std::vector<std::unique_ptr<CRV_VexoObject>> solids;
        if (auto solid = SelectionBuildExtrusion(selection, settings))
            solids.push_back(std::move(solid));
        preview.Show(std::move(solids));
    };
    CRV_VexoFxExtrudeDialog dialog(bounds, show);
    const bool accepted = dialog.Ask(workspace.window);
    preview.Show({});
    if (!accepted) return;
    // The last value may have come with Enter.
    auto solid = SelectionBuildExtrusion(selection, dialog.GetSettings());
    if (!solid) return Beep();
    solid->name = "3D Extrude";
    WorkspaceCommandStep(workspace, "3D Extrude", [&](CRV_VexoPage& page) {
        PageAddObject(page, std::move(solid), PageAddBehindSelected);
    });
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::Extrude, When::ObjectIsSelected, Extrude},
};

}  // namespace

std::span<const WorkspaceCommand> ExtrudeCommands() {
    return kCommands;
}
