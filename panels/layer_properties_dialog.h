#pragma once

#include <string>

#include "toolkit/buttons.h"
#include "toolkit/color_button.h"
#include "toolkit/ok_cancel_dialog.h"

class CRV_VexoLayer;

// Asks for the name and the colour of a row of the layers panel, and whether it is shown and
// locked.
class CRV_VexoLayerPropertiesDialog : public CRV_OkCancelDialog {
public:
    explicit CRV_VexoLayerPropertiesDialog(const CRV_VexoLayer& node);

    // False when cancelled.
    [[nodiscard]] bool Ask(HWND owner);
    // Gives the row what was entered.
    void Apply(CRV_VexoLayer& node) const;

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    std::string name_;
    COLORREF color_;
    bool visible_;
    bool locked_;
    CRV_Control name_field_;
    CRV_ControlColorButton color_button_;
    CRV_ControlCheckBox visible_box_;
    CRV_ControlCheckBox locked_box_;
};
