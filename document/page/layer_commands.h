#pragma once

class CRV_VexoLayer;
class CRV_VexoPage;

// The commands of the layers panel.

// Drops the selected layers at the target, at the depth that the panel shows for them; without a
// target they go to the front. Layers that would come to lie in themselves stay where they are.
void PageMoveSelectedLayers(CRV_VexoPage& page, CRV_VexoLayer* target, int drop_depth);
bool PageDuplicateLayer(CRV_VexoPage& page, CRV_VexoLayer& layer);
bool PageDeleteCurrentLayer(CRV_VexoPage& page);
void PageRemoveEmptyLayers(CRV_VexoPage& page);

void PageSetAllLayersVisible(CRV_VexoPage& page, bool visible);
void PageSetAllLayersLocked(CRV_VexoPage& page, bool locked);
void PageToggleAllLayersVisible(CRV_VexoPage& page);
void PageToggleAllLayersLocked(CRV_VexoPage& page);
void PageUnlockAllLayers(CRV_VexoPage& page);

[[nodiscard]] CRV_VexoLayer* PageFindLayerByRow(const CRV_VexoPage& page, int row);
[[nodiscard]] bool IsSelectedLayer(const CRV_VexoLayer& layer);
