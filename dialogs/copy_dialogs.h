#pragma once

#include "geometry/selection_effects.h"
#include "toolkit/ok_cancel_dialog.h"

// Asks in how many rows and columns the selected objects are to be repeated.
class CRV_VexoDuplicateDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 381;
    CRV_VexoDuplicateDialog() : CRV_OkCancelDialog(kTemplate) {}

    [[nodiscard]] const DuplicateGridSettings& GetSettings() const { return settings_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    DuplicateGridSettings settings_;
};

// Asks how far the shadow behind the selected objects reaches.
class CRV_VexoShadowLayerDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 409;
    explicit CRV_VexoShadowLayerDialog(double size);

    // Negative for a shadow inside of the objects.
    [[nodiscard]] double GetSize() const { return inset_ ? -size_ : size_; }
    [[nodiscard]] bool IsBlackout() const { return blackout_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    double size_;
    bool blackout_ = false;
    bool inset_;
};
