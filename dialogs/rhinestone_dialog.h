#pragma once

#include "dialogs/previewed_dialog.h"
#include "document/object/object_settings.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/drawing/cell_grid.h"

// Asks for the stones that lie along or inside the selected objects.
class CRV_VexoRhinestoneDialog : public PreviewedDialog {
public:
    static constexpr int kTemplate = 388;
    explicit CRV_VexoRhinestoneDialog(const CRV_VexoRhinestoneSettings& settings)
        : PreviewedDialog(kTemplate), settings_(settings) {}

    [[nodiscard]] const CRV_VexoRhinestoneSettings& GetSettings() const { return settings_; }

protected:
    bool OnInitDialog() override;
    [[nodiscard]] int FindImpossible() const override;

private:
    void ShowShapes();
    void TakeShape();

    CRV_VexoRhinestoneSettings settings_;
    CRV_VexoControlRhinestoneStones stones_;
    CRV_ControlScrollBar bar_;
};
