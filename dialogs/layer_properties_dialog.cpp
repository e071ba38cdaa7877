#include "dialogs/layer_properties_dialog.h"

#include "document/page/layer.h"

namespace {

constexpr int kVisibleBox = 3363;
constexpr int kLockedBox = 3364;

}  // namespace

CRV_VexoLayerPropertiesDialog::CRV_VexoLayerPropertiesDialog(const CRV_VexoLayer& node)
    : NameColorDialog(node.name, node.color), visible_(node.visible), locked_(node.locked) {}

void CRV_VexoLayerPropertiesDialog::Apply(CRV_VexoLayer& node) const {
    if (node.name != GetName()) LayerSetName(node, GetName());
    node.SetColor(GetColor());
    node.SetVisible(visible_);
    node.SetLocked(locked_);
}

bool CRV_VexoLayerPropertiesDialog::OnInitDialog() {
    visible_box_.Attach(kVisibleBox, window_);
    visible_box_.SetChecked(visible_);
    locked_box_.Attach(kLockedBox, window_);
    locked_box_.SetChecked(locked_);
    return NameColorDialog::OnInitDialog();
}

bool CRV_VexoLayerPropertiesDialog::Accept() {
    visible_ = visible_box_.IsChecked();
    locked_ = locked_box_.IsChecked();
    return NameColorDialog::Accept();
}
