#pragma once

#include "toolkit/windows/window_ref.h"

class CRV_VexoWorkspaceUI;

// Adds and deletes pages, and goes to any of them. The owner waits while the menu is open at that
// point of the screen.
void ShowPagesMenu(CRV_VexoWorkspaceUI& workspace, WindowRef owner, int x, int y);
