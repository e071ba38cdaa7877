#pragma once

#include <array>

#include "panels/closable_panel.h"
#include "panels/layer_header.h"
#include "panels/layers_list.h"
#include "panels/panel_ids.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/resources/command_ids.h"

// The layers panel: the rows of the current page, with the buttons that add, copy and delete them.
class CRV_VexoLayersDialog : public ClosablePanel {
public:
    static constexpr int kTemplate = PanelId::Layers;

    explicit CRV_VexoLayersDialog(CRV_VexoWorkspaceUI& workspace);

    // Shows the rows again, with as much to scroll as there is.
    void RefreshList();
    void UpdateScrollRange();

    void DocumentReplaced() override;
    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    bool OnChosen(int command) override;
    void OnResized() override;
    void CatchUp() override;

private:
    static constexpr int kMenuButton = 1167;
    static constexpr std::array<int, 6> kButtons{
        CommandId::AddLayer,    CommandId::AddLayerFolder,  CommandId::DuplicateLayer,
        CommandId::DeleteLayer, CommandId::LayerProperties, kMenuButton};

    void ShowMenu();
    void EnableButtons();

    CRV_ControlScrollBar scroll_bar_;
    CRV_VexoControlLayerHeader header_;
    CRV_VexoControlLayers list_;
    std::array<CRV_Control, kButtons.size()> buttons_;
};
