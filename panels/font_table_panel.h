#pragma once

#include <memory>
#include <vector>

#include "objects/text/glyph.h"
#include "panels/panel_ids.h"
#include "toolkit/cell_grid.h"
#include "toolkit/control_image.h"
#include "toolkit/form.h"
#include "toolkit/scroll_bar.h"
#include "workspace/workspace_view.h"

class CRV_VexoWorkspaceUI;

// The font table: the letters and signs of the current font. A press types one.
class CRV_VexoKeyboardDialog : public Form, public WorkspaceView {
public:
    static constexpr int kTemplate = PanelId::FontTable;

    explicit CRV_VexoKeyboardDialog(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoKeyboardDialog() override;

    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    void OnResized() override;

private:
    void ShowFont();
    void ShowSample();
    void FitScrollBar();
    void TypeChosen();

    CRV_VexoWorkspaceUI& workspace_;
    CRV_VexoControlFontTable table_;
    CRV_ControlScrollBar bar_;
    CRV_ControlImage sample_;
    std::optional<CRV_VexoFont> shown_;
    std::vector<std::unique_ptr<CRV_VexoObjectGlyph>> letters_;
};
