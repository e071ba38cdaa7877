#pragma once

#include "dialogs/name_color_dialog.h"

class CRV_VexoLayer;

// Asks for the name and the colour of a layer, and whether it is shown and
// locked.
class CRV_VexoLayerPropertiesDialog : public NameColorDialog {
public:
    static constexpr int kTemplate = 265;
    explicit CRV_VexoLayerPropertiesDialog(const CRV_VexoLayer& layer);

    // Give the layer, and all that lies in it, what was changed: name and colour, and whether it is
    // hidden or locked. The second is false when that stays.
    void Apply(CRV_VexoLayer& layer) const;
    [[nodiscard]] bool ApplyStates(CRV_VexoLayer& layer) const;

protected:
    bool OnInitDialog() override;

private:
    COLORREF color_;  // at first
    bool visible_;
    bool locked_;
};
