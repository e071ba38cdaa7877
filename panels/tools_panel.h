#pragma once

#include "toolkit/dialog.h"
#include "workspace/workspace_view.h"

class CRV_VexoWorkspaceUI;

// The window with the tools of the mat.
class CRV_VexoToolsDialog : public CRV_Dialog, public WorkspaceView {
public:
    explicit CRV_VexoToolsDialog(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoToolsDialog() override;

    void Refresh(unsigned parts) override;

private:
    CRV_VexoWorkspaceUI& workspace_;
};
