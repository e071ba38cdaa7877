#pragma once

#include <functional>

#include "document/object/object_settings.h"
#include "toolkit/cell_grid.h"
#include "toolkit/ok_cancel_dialog.h"
#include "toolkit/scroll_bar.h"

// Asks for the stones that lie along or inside the selected objects, and shows each change on the
// mat.
class CRV_VexoRhinestoneDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 388;
    using Show = std::function<void(const CRV_VexoRhinestoneSettings&)>;
    CRV_VexoRhinestoneDialog(const CRV_VexoRhinestoneSettings& settings, Show show)
        : CRV_OkCancelDialog(kTemplate), settings_(settings), show_(std::move(show)) {}

protected:
    bool OnInitDialog() override;
    // False when the stones would have no size.
    bool Accept() override;

private:
    void ShowStones();

    CRV_VexoRhinestoneSettings settings_;
    Show show_;
    CRV_VexoControlRhinestoneStones stones_;
    CRV_ControlScrollBar bar_;
};
