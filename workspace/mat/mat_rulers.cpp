/*
 * Draws the two ruler strips with their numbers and ticks, and the blank corner where they meet.
 * DrawRulers gets one scale from the units and the zoom and hands it to both directions, so that
 * they count alike. Each direction shifts its strip by the scroll, draws in the mat's pixels and
 * takes the shift back; the corner follows last, in the strip's own pixels.
 */
#include <algorithm>
#include <cmath>

#include "toolkit/drawing/ruler_scale.h"
#include "workspace/mat/mat_drawing.h"
#include "workspace/mat/mat_picture.h"
#include "workspace/mat/mat_view.h"

namespace {

constexpr int kThickness = MatView::kRulerThickness;
constexpr int kFontSize = 8;
constexpr double kLongTick = 10, kShortTick = 15;  // where they begin

// Leaves the cairo state saved and the shift in force. The caller has to restore it, or what is
// drawn next on the strip would be shifted too.
void BeginStrip(const CRV_DrawSurface& strip, double scroll_x, double scroll_y) {
    constexpr std::uint32_t kWhite = 0xFFFFFF;
    DrawSurfaceClear(strip, kWhite);
    cairo_t* const cairo = strip.Cairo();
    cairo_save(cairo);
    cairo_translate(cairo, -scroll_x, -scroll_y);
    DrawSurfaceSetColor(strip, 0);
    cairo_set_line_width(cairo, 1);
    SelectMatFont(strip, kFontSize);
}

void DrawHorizontal(const CRV_DrawSurface& strip, const MatView& view, const RulerScale& scale) {
    BeginStrip(strip, view.GetScrollX(), 0);
    cairo_t* const cairo = strip.Cairo();
    const double unit = scale.pixels_per_unit;
    const double count = view.GetWholeWidth() * scale.units_per_inch;
    const int stride = GetNumberStride(strip, scale, count);
    for (int i = 0; i <= count; i += stride) {
        // The box is one unit wide around its tick: with the origin at 30 and 96 pixels per unit,
        // number 1 gets 78 to 174, and its tick stands at 126.
        const double left = std::trunc(view.GetOrigin() - unit / 2 + i * unit);
        const CRV_IntRect box{static_cast<int>(left), 0, static_cast<int>(left + unit), kFontSize};
        DrawSurfaceDrawTextInRect(strip, box, std::to_string(i * scale.number_step),
                                  DrawSurfaceTextAlign::Centre);
    }
    // Starts at the scroll position because the shift is in force; so the line covers the strip
    // from end to end.
    AddLine(cairo, view.GetScrollX(), kThickness - 0.5, view.GetScrollX() + strip.Width(),
            kThickness - 0.5);
    for (int i = 0; i <= static_cast<int>(scale.ticks_per_unit * count); ++i) {
        const double x = Crisp(view.GetOrigin() + i * unit / scale.ticks_per_unit);
        AddLine(cairo, x, i % scale.ticks_per_unit == 0 ? kLongTick : kShortTick, x, kThickness);
    }
    cairo_stroke(cairo);
    cairo_restore(cairo);
}

void DrawVertical(const CRV_DrawSurface& strip, const MatView& view, const RulerScale& scale) {
    BeginStrip(strip, 0, view.GetScrollY());
    cairo_t* const cairo = strip.Cairo();
    const double unit = scale.pixels_per_unit;
    const double count = view.GetWholeHeight() * scale.units_per_inch;
    const int stride = GetNumberStride(strip, scale, count);
    for (int i = 0; i <= count; i += stride) {
        constexpr double kCentre = 5, kLeast = 1;
        const std::string text = std::to_string(i * scale.number_step);
        const double width = MatTextWidth(strip, text);
        const double left = std::max(kLeast, kCentre - width / 2);
        ShowMatText(strip, text, left, std::trunc(view.GetOrigin() - 4 + i * unit) + kFontSize);
        // A long number pushes the tick's beginning back.
        const double y = Crisp(view.GetOrigin() + i * unit);
        // A number 4 pixels wide stands from 3 to 7 and leaves the tick at 10. One 12 wide is held
        // at 1, ends at 13 and moves the tick to 15.
        AddLine(cairo, std::max(kLongTick, std::ceil(left + width) + 2), y, kThickness, y);
    }
    AddLine(cairo, kThickness - 0.5, view.GetScrollY(), kThickness - 0.5,
            view.GetScrollY() + strip.Height());
    for (int i = 1; i <= static_cast<int>(scale.ticks_per_unit * count); ++i) {
        const int unit_number = i / scale.ticks_per_unit;
        // Numbered units got their tick in the loop above. With 8 ticks per unit and a stride of
        // 2, tick 16 is skipped, while tick 8 is drawn short.
        if (i % scale.ticks_per_unit == 0 && unit_number % stride == 0) continue;
        const double y = Crisp(view.GetOrigin() + i * unit / scale.ticks_per_unit);
        AddLine(cairo, kShortTick, y, kThickness, y);
    }
    cairo_stroke(cairo);
    cairo_restore(cairo);
}

// Neither ruler counts where they cross.
void DrawCorner(const CRV_DrawSurface& strip) {
    DrawSurfaceFillRect(strip, {0, 0, kThickness, kThickness}, 0xFFFFFF);
    DrawSurfaceSetColor(strip, 0);
    AddLine(strip.Cairo(), 0, kThickness - 0.5, kThickness, kThickness - 0.5);
    AddLine(strip.Cairo(), kThickness - 0.5, 0, kThickness - 0.5, kThickness);
    cairo_set_line_width(strip.Cairo(), 1);
    cairo_stroke(strip.Cairo());
}

}  // namespace

void DrawRulers(const CRV_DrawSurface& horizontal, const CRV_DrawSurface& vertical,
                const MatView& view, MatUnits units) {
    if (horizontal.Cairo() == nullptr || vertical.Cairo() == nullptr) return;
    const RulerScale scale = GetRulerScale(units, view.GetZoom());
    DrawHorizontal(horizontal, view, scale);
    DrawVertical(vertical, view, scale);
    // Goes after the vertical ruler, so that the white square covers numbers and ticks scrolled
    // into the corner.
    DrawCorner(vertical);
}
