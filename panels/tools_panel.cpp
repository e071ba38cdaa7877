#include "panels/tools_panel.h"

#include "workspace/workspace_ui.h"

CRV_VexoToolsDialog::CRV_VexoToolsDialog(CRV_VexoWorkspaceUI& workspace) : workspace_(workspace) {
    workspace_.AddView(*this);
}

CRV_VexoToolsDialog::~CRV_VexoToolsDialog() {
    workspace_.RemoveView(*this);
}

void CRV_VexoToolsDialog::Refresh(unsigned) {}
