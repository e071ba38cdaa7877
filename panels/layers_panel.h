#pragma once

#include "toolkit/dialog.h"
#include "workspace/workspace_view.h"

class CRV_VexoWorkspaceUI;

// The window with the rows of the current page.
class CRV_VexoLayersDialog : public CRV_Dialog, public WorkspaceView {
public:
    explicit CRV_VexoLayersDialog(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoLayersDialog() override;

    void Refresh(unsigned parts) override;

private:
    CRV_VexoWorkspaceUI& workspace_;
};
