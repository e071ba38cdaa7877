#pragma once

#include <functional>

#include "geometry/extrude.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Asks how far and which way flat shapes are pushed back into solids. The function hears of each
// change, so that the effect can be shown meanwhile.
class CRV_VexoFxExtrudeDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 497;
    using ShowEffect = std::function<void(const ExtrudeSettings& settings)>;
    CRV_VexoFxExtrudeDialog(const CRV_Bounds& bounds, ShowEffect show_effect);

    [[nodiscard]] const ExtrudeSettings& GetSettings() const { return settings_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    ExtrudeSettings settings_;
    ShowEffect show_effect_;
};
