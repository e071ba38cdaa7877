#pragma once

#include <map>

#include "foundation/draw_surface.h"
#include "toolkit/drawing/gdi_font.h"
#include "toolkit/drawing/resource_icon.h"
#include "toolkit/resources/picture_ids.h"

class CRV_VexoLayer;

// Where the parts of a row of the layers panel stand, in pixels. The marks in front of the name
// have the same place in all rows; the rest moves right with the depth of the row.
namespace LayerRow {
inline constexpr int kHeight = 32;
inline constexpr int kIndent = 16;
inline constexpr int kNameStart = 56;
inline constexpr int kVisibleLeft = 4;
inline constexpr int kLockedLeft = 20;
inline constexpr int kLockedRight = 36;
inline constexpr int kColorLeft = 44;
inline constexpr int kColorRight = 52;
inline constexpr int kExpandLeft = 90;
inline constexpr int kExpandRight = 106;
}  // namespace LayerRow

// Folders and groups show their rows; a text keeps its path to itself.
[[nodiscard]] bool CanUnfold(const CRV_VexoLayer& layer);

// Draws a row of the layers panel: its marks, colour and thumbnail, what it is, and its name.
class LayerRowPainter {
public:
    LayerRowPainter() { font_.SetPointSize(12); }

    void Draw(CRV_DrawSurface& surface, const CRV_IntRect& row, const CRV_VexoLayer& layer);

private:
    void DrawBackground(const CRV_DrawSurface& surface, const CRV_IntRect& row, bool current);
    void DrawIcon(const CRV_DrawSurface& surface, int icon_id, int x, int y);

    std::map<int, ResourceIcon> icons_;  // by their number
    CRV_GdiFont font_;
};
