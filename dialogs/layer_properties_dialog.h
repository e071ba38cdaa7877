#pragma once

#include "dialogs/name_color_dialog.h"
#include "toolkit/buttons.h"

class CRV_VexoLayer;

// Asks for the name and the colour of a row of the layers panel, and whether it is shown and
// locked.
class CRV_VexoLayerPropertiesDialog : public NameColorDialog {
public:
    static constexpr int kTemplate = 265;

    explicit CRV_VexoLayerPropertiesDialog(const CRV_VexoLayer& node);

    // False when cancelled.
    [[nodiscard]] bool Ask(HWND owner) { return RunModal(kTemplate, owner) == IDOK; }
    // Gives the row what was entered.
    void Apply(CRV_VexoLayer& node) const;

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    bool visible_;
    bool locked_;
    CRV_ControlCheckBox visible_box_;
    CRV_ControlCheckBox locked_box_;
};
