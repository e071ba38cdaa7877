#include "workspace/arrange_commands.h"
#include "workspace/clipboard_commands.h"
#include "workspace/command_table.h"
#include "workspace/edit_command.h"
#include "workspace/layers.h"
#include "workspace/pages.h"
#include "workspace/path_commands.h"
#include "workspace/transform_commands.h"
#include "workspace/view_commands.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr WorkspaceCommand kHistoryCommands[] = {
    {57643, [](CRV_VexoWorkspaceUI& workspace, int) { WorkspaceUndo(workspace); },
     [](const CRV_VexoWorkspaceUI& workspace, int) { return workspace.undo.CanUndo(); }},
    {57644, [](CRV_VexoWorkspaceUI& workspace, int) { WorkspaceRedo(workspace); },
     [](const CRV_VexoWorkspaceUI& workspace, int) { return workspace.undo.CanRedo(); }},
};

}  // namespace

// Each subject gives its table here: add the line of yours.
void AddAllCommands(CRV_CommandTable& table) {
    table.Add(kHistoryCommands);
    table.Add(ClipboardCommands());
    table.Add(ArrangeCommands());
    table.Add(TransformCommands());
    table.Add(PathCommands());
    table.Add(LayerCommands());
    table.Add(PageCommands());
    table.Add(ViewCommands());
}
