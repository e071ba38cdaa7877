#pragma once

#include "cutdialogs/range_box.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Asks for a width and a height in inches. OK stores them, in thousandths of an inch.
class SizeDialog : public CRV_OkCancelDialog {
protected:
    SizeDialog(int template_id, int& width, int& height)
        : CRV_OkCancelDialog(template_id), width_(width), height_(height) {}

    bool OnInitDialog() override;
    bool Accept() override;

private:
    int& width_;
    int& height_;
    RangeBox width_box_;
    RangeBox height_box_;
};

class CRV_VexoCustomMatSizeDialog : public SizeDialog {
public:
    static constexpr int kTemplate = 402;
    CRV_VexoCustomMatSizeDialog(int& width, int& height) : SizeDialog(kTemplate, width, height) {}
};

class CRV_VexoCustomMaterialSizeDialog : public SizeDialog {
public:
    static constexpr int kTemplate = 414;
    CRV_VexoCustomMaterialSizeDialog(int& width, int& height)
        : SizeDialog(kTemplate, width, height) {}
};
