#pragma once

#include "panels/closable_panel.h"
#include "panels/panel_ids.h"
#include "toolkit/controls/static_texts.h"

// A small window that tells what can be done now: a page of text for each tool and some dialogs.
class CRV_VexoHintsDialog : public ClosablePanel {
public:
    static constexpr int kTemplate = PanelId::Hints;

    explicit CRV_VexoHintsDialog(CRV_VexoWorkspaceUI& workspace);

    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    void CatchUp() override { ShowHint(); }

private:
    void ShowHint();

    CRV_ControlTextViewBox text_;
};
