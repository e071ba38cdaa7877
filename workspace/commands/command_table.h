#pragma once

#include <map>
#include <span>

#include "platform/windows/window_types.h"

class CRV_VexoWorkspaceUI;

// What stands behind a menu item, a key or a button of the main window. One entry may serve a range
// of numbers; its functions get to know which of them is meant.
struct WorkspaceCommand {
    int id;
    void (*run)(CRV_VexoWorkspaceUI& workspace, int id);
    bool (*enabled)(const CRV_VexoWorkspaceUI& workspace, int id) = nullptr;  // none: always
    bool (*checked)(const CRV_VexoWorkspaceUI& workspace, int id) = nullptr;  // none: no check mark
    int last_id = 0;                                                          // of a range
    // What is being drawn on the mat goes on; every other command with a condition ends it first.
    bool leaves_work = false;
};

// All commands of the program. Each subject has its table in a file of its own; command_tables.cpp
// brings them together.
class CRV_CommandTable {
public:
    void Add(std::span<const WorkspaceCommand> commands);

    // Null for a number that does nothing (yet): its menu item is grey.
    [[nodiscard]] const WorkspaceCommand* Find(int id) const;
    [[nodiscard]] bool IsEnabled(const CRV_VexoWorkspaceUI& workspace, int id) const;
    // False when there is no such command, or it can't be chosen now.
    bool Run(CRV_VexoWorkspaceUI& workspace, int id) const;

    // Greys and checks the items of the menu and its submenus.
    void ShowStates(const CRV_VexoWorkspaceUI& workspace, HMENU menu) const;

private:
    std::map<int, WorkspaceCommand> commands_;  // by their first number
};

// Enters the commands of the whole program.
void AddAllCommands(CRV_CommandTable& table);
