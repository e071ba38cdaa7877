#pragma once

#include <map>
#include <span>

#include "toolkit/resources/command_ids.h"

class CRV_Menu;
class CRV_VexoPage;
class CRV_VexoWorkspaceUI;

// What stands behind a menu item, a key or a button of the main window: one row of a table. Its
// functions get the number when the row serves a range of them.
struct WorkspaceCommand {
    using Condition = bool (*)(const CRV_VexoWorkspaceUI& workspace, int id);

    // Changes the current page, and the table makes an undo step of that name out of it.
    constexpr WorkspaceCommand(CommandId::Id number, Condition when, const char* step,
                               void (*changes)(CRV_VexoPage& page))
        : id(number), enabled(when), step_label(step), change(changes) {}
    // The same where nothing may come of it. It gives the text that tells why, or 0.
    constexpr WorkspaceCommand(CommandId::Id number, Condition when, const char* step,
                               int (*tries)(CRV_VexoPage& page))
        : id(number), enabled(when), step_label(step), try_change(tries) {}
    // The same without an undo step, for what is hidden or locked.
    constexpr WorkspaceCommand(CommandId::Id number, Condition when,
                               void (*changes)(CRV_VexoPage& page))
        : id(number), enabled(when), change(changes) {}
    // Anything else.
    constexpr WorkspaceCommand(CommandId::Id number, Condition when,
                               void (*runs)(CRV_VexoWorkspaceUI& workspace),
                               Condition shows_check = nullptr)
        : id(number), enabled(when), run(runs), checked(shows_check) {}
    constexpr WorkspaceCommand(CommandId::Id number, Condition when,
                               void (*runs)(CRV_VexoWorkspaceUI& workspace, int id),
                               Condition shows_check = nullptr, CommandId::Id last = {})
        : id(number), last_id(last), enabled(when), run_numbered(runs), checked(shows_check) {}

    CommandId::Id id;
    CommandId::Id last_id{};  // of a range
    Condition enabled;
    const char* step_label = nullptr;
    void (*change)(CRV_VexoPage& page) = nullptr;
    int (*try_change)(CRV_VexoPage& page) = nullptr;
    void (*run)(CRV_VexoWorkspaceUI& workspace) = nullptr;
    void (*run_numbered)(CRV_VexoWorkspaceUI& workspace, int id) = nullptr;
    Condition checked = nullptr;  // none: no check mark
    bool leaves_work = false;     // what is being drawn goes on all the same
};

namespace When {
// Even while something is being drawn on the mat; all other conditions end that first.
inline constexpr WorkspaceCommand::Condition Always = nullptr;
}  // namespace When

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
    void ShowStates(const CRV_VexoWorkspaceUI& workspace, CRV_Menu& menu) const;

private:
    std::map<int, WorkspaceCommand> commands_;  // by their first number
};

// Enters the commands of the whole program.
void AddAllCommands(CRV_CommandTable& table);
