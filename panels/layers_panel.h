#pragma once

#include <array>

#include "panels/layer_header.h"
#include "panels/layers_list.h"
#include "panels/panel_ids.h"
#include "toolkit/command_ids.h"
#include "toolkit/form.h"
#include "toolkit/scroll_bar.h"
#include "workspace/workspace_view.h"

// The layers panel: the rows of the current page, with the buttons that add, copy and delete them.
class CRV_VexoLayersDialog : public Form, public WorkspaceView {
public:
    static constexpr int kTemplate = PanelId::Layers;

    explicit CRV_VexoLayersDialog(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoLayersDialog() override;

    // Shows the rows again, with as much to scroll as there is.
    void RefreshList();
    void UpdateScrollRange();

    void DocumentReplaced() override;
    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    bool OnChosen(int command) override;
    // Only hides it: the Window menu brings it back.
    bool OnClose() override;
    void OnResized() override;
    bool OnShowWindow(bool shown) override;

private:
    static constexpr int kMenuButton = 1167;
    static constexpr std::array<int, 6> kButtons{
        CommandId::AddLayer,    CommandId::AddLayerFolder,  CommandId::DuplicateLayer,
        CommandId::DeleteLayer, CommandId::LayerProperties, kMenuButton};

    void ShowMenu();
    void EnableButtons();

    CRV_VexoWorkspaceUI& workspace_;
    CRV_ControlScrollBar scroll_bar_;
    CRV_VexoControlLayerHeader header_;
    CRV_VexoControlLayers list_;
    std::array<CRV_Control, kButtons.size()> buttons_;
};
