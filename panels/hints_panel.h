#pragma once

#include "panels/panel_ids.h"
#include "toolkit/form.h"
#include "toolkit/static_texts.h"
#include "workspace/workspace_view.h"

class CRV_VexoWorkspaceUI;

// A small window that tells what can be done now: a page of text for each tool and some dialogs.
class CRV_VexoHintsDialog : public Form, public WorkspaceView {
public:
    static constexpr int kTemplate = PanelId::Hints;

    explicit CRV_VexoHintsDialog(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoHintsDialog() override;

    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    bool OnClose() override;

private:
    void ShowHint();

    CRV_VexoWorkspaceUI& workspace_;
    CRV_ControlTextViewBox text_;
};
