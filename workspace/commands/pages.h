#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// What the user does with the pages of the project. Everything but going to another page can be
// taken back.
[[nodiscard]] std::span<const WorkspaceCommand> PageCommands();

// Asks for the new page's name and colour first.
void WorkspaceAddPage(CRV_VexoWorkspaceUI& workspace);
// Deletes the current page, if the user confirms it. The last one leaves an empty page.
void WorkspaceDeletePage(CRV_VexoWorkspaceUI& workspace);
// An index that no page has leaves the current one.
void WorkspaceSelectPage(CRV_VexoWorkspaceUI& workspace, int index);
// Puts the page before the one that stands at `to`; `to` may be the number of pages.
void WorkspaceMovePage(CRV_VexoWorkspaceUI& workspace, int from, int to);
void WorkspacePageProperties(CRV_VexoWorkspaceUI& workspace);
// Asks for the page that the layers of what is selected go to, or else the current one.
void WorkspaceSendLayerToPage(CRV_VexoWorkspaceUI& workspace);
