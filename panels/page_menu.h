#pragma once

#include "platform/windows/window_types.h"

class CRV_VexoWorkspaceUI;

// Adds and deletes pages, and goes to any of them. The owner waits while the menu is open at that
// point of the screen.
void ShowPagesMenu(CRV_VexoWorkspaceUI& workspace, HWND owner, POINT place);
