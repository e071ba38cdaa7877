#include "workspace/commands/arrange_commands.h"
#include "workspace/commands/clipboard_commands.h"
#include "workspace/commands/command_table.h"
#include "workspace/commands/extrude_command.h"
#include "workspace/commands/filling_commands.h"
#include "workspace/commands/layers.h"
#include "workspace/commands/pages.h"
#include "workspace/commands/path_commands.h"
#include "workspace/commands/text_commands.h"
#include "workspace/commands/trace_command.h"
#include "workspace/commands/transform_commands.h"
#include "workspace/commands/view_commands.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr WorkspaceCommand kHistoryCommands[] = {
    {CommandId::Undo,
     [](const CRV_VexoWorkspaceUI& workspace, int) { return workspace.undo.CanUndo(); },
     WorkspaceUndo},
    {CommandId::Redo,
     [](const CRV_VexoWorkspaceUI& workspace, int) { return workspace.undo.CanRedo(); },
     WorkspaceRedo},
};

}  // namespace

// Each subject gives its table here: add the line of yours.
void AddAllCommands(CRV_CommandTable& table) {
    table.Add(kHistoryCommands);
    table.Add(ClipboardCommands());
    table.Add(ArrangeCommands());
    table.Add(TraceCommands());
    table.Add(ExtrudeCommands());
    table.Add(TransformCommands());
    table.Add(FillingCommands());
    table.Add(PathCommands());
    table.Add(LayerCommands());
    table.Add(PageCommands());
    table.Add(ViewCommands());
    table.Add(TextCommands());
}
