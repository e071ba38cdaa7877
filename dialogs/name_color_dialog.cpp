#include "dialogs/name_color_dialog.h"

namespace {

constexpr int kNameField = 3301;
constexpr int kColorButton = 3302;

}  // namespace

bool NameColorDialog::OnInitDialog() {
    name_field_.Attach(kNameField, window_);
    name_field_.SetText(name_);
    color_button_.Attach(kColorButton, window_);
    color_button_.SetColor(color_);
    return true;
}

bool NameColorDialog::Accept() {
    name_ = name_field_.GetText();
    color_ = color_button_.GetColor();
    return true;
}
