#include "dialogs/layer_properties_dialog.h"

#include "document/page/layer.h"

namespace {

constexpr int kVisible = 3363;
constexpr int kLocked = 3364;

}  // namespace

CRV_VexoLayerPropertiesDialog::CRV_VexoLayerPropertiesDialog(const CRV_VexoLayer& layer)
    : NameColorDialog(kTemplate, layer.name, layer.color),
      visible_(layer.visible),
      locked_(layer.locked) {}

void CRV_VexoLayerPropertiesDialog::Apply(CRV_VexoLayer& layer) const {
    if (layer.name != GetName()) LayerSetName(layer, GetName());
    layer.SetColor(GetColor());
}

void CRV_VexoLayerPropertiesDialog::ApplyStates(CRV_VexoLayer& layer) const {
    layer.SetVisible(visible_);
    layer.SetLocked(locked_);
}

bool CRV_VexoLayerPropertiesDialog::OnInitDialog() {
    Bind(kVisible, visible_);
    Bind(kLocked, locked_);
    return NameColorDialog::OnInitDialog();
}
