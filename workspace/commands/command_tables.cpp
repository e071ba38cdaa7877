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

using Label = const std::string* (*)(const CRV_VexoWorkspaceUI& workspace);

// Both end by themselves what is going on, but for a path that is being drawn.
template <Label GetLabel>
constexpr WorkspaceCommand HistoryRow(CommandId::Id id, void (*run)(CRV_VexoWorkspaceUI&)) {
    WorkspaceCommand row(
        id,
        [](const CRV_VexoWorkspaceUI& workspace, int) { return GetLabel(workspace) != nullptr; },
        run);
    row.leaves_work = true;
    return row;
}

constexpr WorkspaceCommand kHistoryCommands[] = {
    HistoryRow<WorkspaceGetUndoLabel>(CommandId::Undo, WorkspaceUndo),
    HistoryRow<WorkspaceGetRedoLabel>(CommandId::Redo, WorkspaceRedo),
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
