#pragma once

#include "toolkit/windows/form.h"
#include "workspace/workspace_view.h"

class CRV_VexoWorkspaceUI;

// A window beside the mat that can be closed: it is only hidden then, and its menu item brings it
// back.
class ClosablePanel : public Form, public WorkspaceView {
public:
    // The command is that of the menu item.
    ClosablePanel(int template_id, int command, CRV_VexoWorkspaceUI& workspace);
    ~ClosablePanel() override;

    void Refresh(unsigned /*parts*/) override {}

protected:
    // The panel is about to show: what it has missed while it was hidden.
    virtual void CatchUp() = 0;

    bool OnClose() final;
    bool OnShowWindow(bool shown) final;

    // What is let go there wasn't pulled out of the panel: a finger has only swiped over it.
    [[nodiscard]] bool Covers(const POINT& screen) const;

    CRV_VexoWorkspaceUI& workspace_;

private:
    int command_;
};
