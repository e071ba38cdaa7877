/*
 * Keeps copies of a layer's values, lets the user edit them, and writes back only what differs.
 */
#include "dialogs/layer_properties_dialog.h"

#include "document/page/layer.h"

namespace {

constexpr int kVisible = 3363;
constexpr int kLocked = 3364;

}  // namespace

CRV_VexoLayerPropertiesDialog::CRV_VexoLayerPropertiesDialog(const CRV_VexoLayer& layer)
    : NameColorDialog(kTemplate, layer.name, layer.color),
      color_(layer.color),
      visible_(layer.visible),
      locked_(layer.locked) {}

void CRV_VexoLayerPropertiesDialog::Apply(CRV_VexoLayer& layer) const {
    if (layer.name != GetName()) LayerSetName(layer, GetName());
    // Compared with the colour at the opening, not with the layer's present one, so a colour that
    // the user left alone is not written.
    if (GetColor() != color_) layer.SetColor(GetColor());
}

bool CRV_VexoLayerPropertiesDialog::ApplyStates(CRV_VexoLayer& layer) const {
    // Both are compared before either is set, so SetVisible can't sway the result for the lock.
    const bool shows = layer.visible != visible_, locks = layer.locked != locked_;
    if (shows) layer.SetVisible(visible_);
    if (locks) layer.SetLocked(locked_);
    return shows || locks;
}

bool CRV_VexoLayerPropertiesDialog::OnInitDialog() {
    Bind(kVisible, visible_);
    Bind(kLocked, locked_);
    return NameColorDialog::OnInitDialog();
}
