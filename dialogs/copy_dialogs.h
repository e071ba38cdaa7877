#pragma once

#include "dialogs/previewed_dialog.h"
#include "document/project/document.h"
#include "geometry/selection_effects.h"

// Asks in how many rows and columns the selected objects are to be repeated.
class CRV_VexoDuplicateDialog : public PreviewedDialog {
public:
    static constexpr int kTemplate = 381;
    explicit CRV_VexoDuplicateDialog(MatUnits units) : PreviewedDialog(kTemplate), units_(units) {}

    [[nodiscard]] const DuplicateGridSettings& GetSettings() const { return settings_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;
    [[nodiscard]] int FindImpossible() const override;

private:
    MatUnits units_;
    DuplicateGridSettings settings_{.columns = 2};
};

// Asks how far the shadow behind the selected objects reaches.
class CRV_VexoShadowLayerDialog : public PreviewedDialog {
public:
    static constexpr int kTemplate = 409;
    // The size is one of the objects' own, negative for a shadow inside of them.
    CRV_VexoShadowLayerDialog(double size, MatUnits units);

    [[nodiscard]] double GetSize() const;
    [[nodiscard]] bool IsBlackout() const { return blackout_; }

protected:
    bool OnInitDialog() override;
    [[nodiscard]] int FindImpossible() const override;

private:
    MatUnits units_;
    double inches_;
    bool blackout_ = false;
    bool inset_;
};
