#pragma once

#include <string>

#include "toolkit/color_button.h"
#include "toolkit/ok_cancel_dialog.h"

// Asks for the name and the colour of a page, or of something else that has both.
class NameColorDialog : public CRV_OkCancelDialog {
public:
    [[nodiscard]] const std::string& GetName() const { return name_; }
    [[nodiscard]] COLORREF GetColor() const { return color_; }

protected:
    NameColorDialog(std::string name, COLORREF color) : name_(std::move(name)), color_(color) {}

    bool OnInitDialog() override;
    bool Accept() override;

private:
    std::string name_;
    COLORREF color_;
    CRV_Control name_field_;
    CRV_ControlColorButton color_button_;
};
