#include "panels/layer_properties_dialog.h"

#include "document/layer.h"

namespace {

constexpr int kTemplate = 265;
constexpr int kIdentity = 2105;
constexpr int kNameField = 3361;
constexpr int kColorButton = 3362;
constexpr int kVisibleBox = 3363;
constexpr int kLockedBox = 3364;

}  // namespace

CRV_VexoLayerPropertiesDialog::CRV_VexoLayerPropertiesDialog(const CRV_VexoLayer& node)
    : name_(node.name), color_(node.color), visible_(node.visible), locked_(node.locked) {}

bool CRV_VexoLayerPropertiesDialog::Ask(HWND owner) {
    return RunModal(kTemplate, owner, kIdentity) == IDOK;
}

void CRV_VexoLayerPropertiesDialog::Apply(CRV_VexoLayer& node) const {
    if (node.name != name_) LayerSetName(node, name_);
    node.SetColor(color_);
    node.SetVisible(visible_);
    node.SetLocked(locked_);
}

bool CRV_VexoLayerPropertiesDialog::OnInitDialog() {
    name_field_.Attach(kNameField, window_, kIdentity);
    name_field_.SetText(name_);
    color_button_.Attach(kColorButton, window_, kIdentity);
    color_button_.SetColor(color_);
    visible_box_.Attach(kVisibleBox, window_, kIdentity);
    visible_box_.SetChecked(visible_);
    locked_box_.Attach(kLockedBox, window_, kIdentity);
    locked_box_.SetChecked(locked_);
    return true;
}

bool CRV_VexoLayerPropertiesDialog::Accept() {
    name_ = name_field_.GetText();
    color_ = color_button_.GetColor();
    visible_ = visible_box_.IsChecked();
    locked_ = locked_box_.IsChecked();
    return true;
}
