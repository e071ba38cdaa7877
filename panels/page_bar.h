#pragma once

#include "toolkit/control.h"
#include "workspace/workspace_view.h"

class CRV_VexoWorkspaceUI;

// The tabs of the pages above the mat.
class CRV_VexoControlPageBar : public CRV_Control, public WorkspaceView {
public:
    explicit CRV_VexoControlPageBar(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoControlPageBar() override;

    void Refresh(unsigned parts) override;

private:
    CRV_VexoWorkspaceUI& workspace_;
};
