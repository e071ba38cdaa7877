#include "dialogs/layer_properties_dialog.h"

#include "document/page/layer.h"

namespace {

constexpr int kVisible = 3363;
constexpr int kLocked = 3364;

}  // namespace

CRV_VexoLayerPropertiesDialog::CRV_VexoLayerPropertiesDialog(const CRV_VexoLayer& node)
    : NameColorDialog(kTemplate, node.name, node.color),
      visible_(node.visible),
      locked_(node.locked) {}

void CRV_VexoLayerPropertiesDialog::Apply(CRV_VexoLayer& node) const {
    if (node.name != GetName()) LayerSetName(node, GetName());
    node.SetColor(GetColor());
}

void CRV_VexoLayerPropertiesDialog::ApplyStates(CRV_VexoLayer& node) const {
    node.SetVisible(visible_);
    node.SetLocked(locked_);
}

bool CRV_VexoLayerPropertiesDialog::OnInitDialog() {
    Bind(kVisible, visible_);
    Bind(kLocked, locked_);
    return NameColorDialog::OnInitDialog();
}
