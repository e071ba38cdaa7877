#pragma once

#include "toolkit/windows/ok_cancel_dialog.h"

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
    explicit CRV_VexoPreviewOptionsDialog(PreviewOptions& options)
        : CRV_OkCancelDialog(kTemplate), options_(options) {}

protected:
    bool OnInitDialog() override;

private:
    PreviewOptions& options_;
};
