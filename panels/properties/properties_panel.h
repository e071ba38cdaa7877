#pragma once

#include <memory>
#include <vector>

#include "panels/panel_ids.h"
#include "panels/properties/property_section.h"
#include "toolkit/controls/scroll_bar.h"
#include "workspace/workspace_view.h"

// The properties panel: what is selected in numbers, or the page and the project when nothing is.
// Its sections tell how they are added: property_section.h.
class CRV_VexoPropertiesDialog : public Form, public WorkspaceView {
public:
    static constexpr int kTemplate = PanelId::Properties;

    explicit CRV_VexoPropertiesDialog(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoPropertiesDialog() override;

    // Shows the sections that belong to what is selected, once no button of the mouse is down.
    void ShowSections();
    void UpdateSections();

    void FinishTyping() override;
    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    // The panel stays: nothing else brings it back.
    bool OnClose() override { return true; }
    bool OnChosen(int command) override;
    void OnResized() override;
    void OnWheel(int delta, bool across) override;
    // It scrolls into sight.
    void OnFieldReached(int top, int bottom) override;

private:
    struct Section {
        std::unique_ptr<PropertySection> form;
        unsigned sets;  // that it belongs to, a bit for each
    };

    [[nodiscard]] bool IsShown(const Section& section) const;
    void PlaceSections();

    CRV_VexoWorkspaceUI& workspace_;
    CRV_ControlScrollBar scroll_bar_;
    std::vector<Section> sections_;
    PropertySections shown_set_ = PropertySections::DocumentAndPage;
};
