#include "workspace/commands/command_table.h"

#include <algorithm>

#include "toolkit/controls/menu.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/commands/layers.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

void CRV_CommandTable::Add(std::span<const WorkspaceCommand> commands) {
    for (const WorkspaceCommand& command : commands)
        commands_.insert_or_assign(command.id, command);
}

const WorkspaceCommand* CRV_CommandTable::Find(int id) const {
    auto after = commands_.upper_bound(id);
    if (after == commands_.begin()) return nullptr;
    const WorkspaceCommand& command = std::prev(after)->second;
    return id <= std::max<int>(command.id, command.last_id) ? &command : nullptr;
}

bool CRV_CommandTable::IsEnabled(const CRV_VexoWorkspaceUI& workspace, int id) const {
    const WorkspaceCommand* const command = Find(id);
    return command && (!command->enabled || command->enabled(workspace, id));
}

bool CRV_CommandTable::Run(CRV_VexoWorkspaceUI& workspace, int id) const {
    if (!Find(id)) return false;
    workspace.FinishTyping();
    if (!IsEnabled(workspace, id)) return false;
    const WorkspaceCommand& command = *Find(id);
    if (command.enabled && !command.leaves_work) {
        // With the unfinished work may go what the command was meant for.
        workspace.FinishWork();
        if (!IsEnabled(workspace, id)) return false;
    }
    if (command.step_label) {
        int problem = 0;
        const auto change = [&](CRV_VexoPage& page) {
            if (command.change)
                command.change(page);
            else
                problem = command.try_change(page);
        };
        if (WorkspaceCommandStep(workspace, command.step_label, change))
            WorkspaceUpdateForSelection(workspace);
        if (problem != 0) ErrorBoxFromResources(workspace.window, TextId::Error, problem);
    } else if (command.change) {
        WorkspaceChangeStates(workspace, command.change);
    } else if (command.run) {
        command.run(workspace);
    } else {
        command.run_numbered(workspace, id);
    }
    return true;
}

void CRV_CommandTable::ShowStates(const CRV_VexoWorkspaceUI& workspace, CRV_Menu& menu) const {
    menu.SetStates([&](int id) {
        MenuItemState state{IsEnabled(workspace, id), std::nullopt};
        const WorkspaceCommand* const command = Find(id);
        if (command && command->checked) state.checked = command->checked(workspace, id);
        return state;
    });
}
