#pragma once

#include <array>

#include "geometry/selection_effects.h"
#include "toolkit/buttons.h"
#include "toolkit/number_box.h"
#include "toolkit/ok_cancel_dialog.h"

// Asks in how many rows and columns the selected objects are to be repeated.
class CRV_VexoDuplicateDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 381;

    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }
    [[nodiscard]] const DuplicateGridSettings& GetSettings() const { return settings_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    DuplicateGridSettings settings_;
    std::array<CRV_ControlEditBox, 2> counts_;
    std::array<CRV_ControlEditBox, 2> gaps_;
    CRV_ControlCheckBox as_group_;
};

// Asks how far the shadow behind the selected objects reaches.
class CRV_VexoShadowLayerDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 409;

    explicit CRV_VexoShadowLayerDialog(double size) : size_(size) {}
    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }

    // Negative for a shadow inside of the objects.
    [[nodiscard]] double GetSize() const { return size_; }
    [[nodiscard]] bool IsBlackout() const { return blackout_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    double size_;
    bool blackout_ = false;
    CRV_ControlEditBox size_field_;
    CRV_ControlCheckBox blackout_box_;
    CRV_ControlCheckBox inset_box_;
};
