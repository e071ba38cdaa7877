#pragma once

#include "toolkit/control.h"
#include "workspace/workspace_ui.h"

// The cutting mat in the main window: it shows the current page on the machine's mat, and hands the
// mouse and the keys to the tool in use.
class CRV_VexoControlMat : public CRV_Control, public WorkspaceView {
public:
    explicit CRV_VexoControlMat(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoControlMat() override;

    void DocumentReplaced() override;
    void FinishWork() override;
    void Refresh(unsigned parts) override;

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    CRV_VexoWorkspaceUI& workspace_;
};
