#include "panels/page_dialog.h"

namespace {

constexpr int kTemplate = 263;
constexpr int kIdentity = 2106;
constexpr int kNameField = 3301;
constexpr int kColorButton = 3302;

}  // namespace

bool CRV_VexoPageDialog::Ask(HWND owner) {
    return RunModal(kTemplate, owner, kIdentity) == IDOK;
}

bool CRV_VexoPageDialog::OnInitDialog() {
    name_field_.Attach(kNameField, window_, kIdentity);
    name_field_.SetText(name_);
    color_button_.Attach(kColorButton, window_, kIdentity);
    color_button_.SetColor(color_);
    return true;
}

bool CRV_VexoPageDialog::Accept() {
    name_ = name_field_.GetText();
    color_ = color_button_.GetColor();
    return true;
}
