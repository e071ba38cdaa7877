#pragma once

#include <memory>
#include <vector>

#include "objects/text/glyph.h"
#include "panels/closable_panel.h"
#include "panels/panel_ids.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/drawing/cell_grid.h"
#include "toolkit/drawing/control_image.h"

// The font table: the letters and signs of the current font. A click types one.
class CRV_VexoKeyboardDialog : public ClosablePanel {
public:
    static constexpr int kTemplate = PanelId::FontTable;

    explicit CRV_VexoKeyboardDialog(CRV_VexoWorkspaceUI& workspace);

    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    void CatchUp() override { ShowFont(); }
    void OnResized() override;

private:
    void ShowFont();
    void ShowSample();
    void FitScrollBar();
    void TypeChosen();

    CRV_VexoControlFontTable table_;
    CRV_ControlScrollBar bar_;
    CRV_ControlImage sample_;
    std::optional<CRV_VexoFont> shown_;
    std::vector<std::unique_ptr<CRV_VexoObjectGlyph>> letters_;
};
