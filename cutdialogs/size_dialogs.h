#pragma once

#include "toolkit/dialog.h"
#include "toolkit/number_box.h"

// Asks for a width and a height in inches. OK stores them, in thousandths of an inch.
class SizeDialog : public CRV_Dialog {
protected:
    SizeDialog(int& width, int& height, int least, int most)
        : width_(width), height_(height), least_(least), most_(most) {}

    bool OnInitDialog() override;
    bool OnCommand(int command, const DialogMessage& message) override;

private:
    bool Accept();

    int& width_;
    int& height_;
    int least_;
    int most_;
    CRV_ControlEditBox width_box_;
    CRV_ControlEditBox height_box_;
};

class CRV_VexoCustomMatSizeDialog : public SizeDialog {
public:
    CRV_VexoCustomMatSizeDialog(int& width, int& height);
    std::intptr_t Run(HWND owner) { return RunModal(402, owner, 2151); }
};

class CRV_VexoCustomMaterialSizeDialog : public SizeDialog {
public:
    CRV_VexoCustomMaterialSizeDialog(int& width, int& height);
    std::intptr_t Run(HWND owner) { return RunModal(414, owner, 2158); }
};
