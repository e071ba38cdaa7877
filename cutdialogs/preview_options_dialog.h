#pragma once

#include <array>

#include "toolkit/buttons.h"
#include "toolkit/ok_cancel_dialog.h"

// What Cutter > Preview shows beside the paths.
struct PreviewOptions {
    bool nodes = false;
    bool print_margins = false;
    bool pen_colors = true;
    bool reg_marks = true;
};

class CRV_VexoPreviewOptionsDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 494;

    // OK stores the choices.
    explicit CRV_VexoPreviewOptionsDialog(PreviewOptions& options) : options_(options) {}
    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    PreviewOptions& options_;
    std::array<CRV_ControlCheckBox, 4> boxes_;
};
