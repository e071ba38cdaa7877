#pragma once

#include <string>

#include "toolkit/windows/ok_cancel_dialog.h"

// Asks for the name and the colour of a page, or of something else that has both.
class NameColorDialog : public CRV_OkCancelDialog {
public:
    [[nodiscard]] const std::string& GetName() const { return name_; }
    [[nodiscard]] COLORREF GetColor() const { return color_; }

protected:
    NameColorDialog(int template_id, std::string name, COLORREF color)
        : CRV_OkCancelDialog(template_id), name_(std::move(name)), color_(color) {}

    bool OnInitDialog() override;

private:
    std::string name_;
    COLORREF color_;
};
