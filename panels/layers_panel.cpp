#include "panels/layers_panel.h"

#include "workspace/workspace_ui.h"

CRV_VexoLayersDialog::CRV_VexoLayersDialog(CRV_VexoWorkspaceUI& workspace) : workspace_(workspace) {
    workspace_.AddView(*this);
}

CRV_VexoLayersDialog::~CRV_VexoLayersDialog() {
    workspace_.RemoveView(*this);
}

void CRV_VexoLayersDialog::Refresh(unsigned) {}
