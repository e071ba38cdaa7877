#pragma once

#include <array>

#include "panels/panel_ids.h"
#include "toolkit/windows/form.h"
#include "workspace/tools/mat_tool.h"
#include "workspace/workspace_view.h"

// The tools panel: a button for each tool of the mat, the current one pressed.
class CRV_VexoToolsDialog : public Form, public WorkspaceView {
public:
    static constexpr int kTemplate = PanelId::Tools;

    explicit CRV_VexoToolsDialog(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoToolsDialog() override;

    void SelectTool(MatToolId tool);

    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    bool OnChosen(int command) override;
    // The tools stay: nothing else brings them back.
    bool OnClose() override { return true; }

private:
    CRV_VexoWorkspaceUI& workspace_;
};
