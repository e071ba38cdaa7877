/*
 * Paints the empty mat: its body, cutting area, labels, grid, rings, limits, ticks, numbers and
 * the machine's marks. A MatPainter is made for one drawing; its constructor works out the
 * rectangles in pixels, and Draw then paints from the bottom layer to the top. The brand selects
 * the colours and marks from a table. All parts share one cairo context whose colour, line width
 * and font carry over from step to step, so each step sets what it relies on.
 */
#include "workspace/mat/mat_picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "toolkit/drawing/ruler_scale.h"
#include "workspace/mat/mat_drawing.h"
#include "workspace/mat/mat_markers.h"
#include "workspace/mat/mat_view.h"

namespace {

// Puts red in the lowest byte, so Rgb(114, 162, 197) becomes 0xC5A272.
constexpr std::uint32_t Rgb(std::uint32_t red, std::uint32_t green, std::uint32_t blue) {
    return red | green << 8 | blue << 16;
}

constexpr std::uint32_t kBlack = 0;
constexpr std::uint32_t kDeepBlue = Rgb(114, 162, 197), kPaleBlue = Rgb(195, 218, 234);
constexpr std::uint32_t kPaper = Rgb(242, 245, 241), kColdPaper = Rgb(243, 246, 251);
constexpr std::uint32_t kDarkRed = Rgb(120, 0, 0), kDarkGrey = Rgb(30, 30, 30);
constexpr std::uint32_t kTeal = Rgb(153, 207, 219), kGrey = Rgb(80, 80, 80);

// The machines whose mats differ in colours and marks.
struct MatStyle {
    MatBrand brand;
    MatMarkers markers;
    MatColors colors;
};

// The colours are given by position, so a field added to or moved within MatColors shifts their
// meaning in every table here.
constexpr MatColors kPlain{kPaleBlue, kPaper,    kPaleBlue, kDeepBlue, kPaleBlue,
                           kDeepBlue, kDeepBlue, kDeepBlue, kDeepBlue};
constexpr MatColors kLabelled{Rgb(100, 100, 100), kColdPaper, Rgb(120, 120, 120), kBlack, kDarkGrey,
                              kDarkGrey,          kBlack,     kDarkGrey,          kBlack};

// Rows are found by their brand, so their order is free except for the first, which also stands in
// for brands that have no row.
constexpr std::array<MatStyle, 11> kStyles{{
    {MatBrand::Plain, MatMarkers::Standard, kPlain},
    {MatBrand::Craftwell, MatMarkers::Standard, kPlain},
    {MatBrand::BlackCat,
     MatMarkers::Thirty,
     {Rgb(232, 71, 16), kColdPaper, Rgb(207, 207, 219), Rgb(109, 95, 118), kDarkRed,
      Rgb(179, 51, 16), kDarkRed, Rgb(179, 51, 16), kDarkRed}},
    {MatBrand::BossKut,
     MatMarkers::Thirty,
     {Rgb(205, 66, 97), kPaper, Rgb(185, 155, 163), kDarkRed, kDarkRed, kPaper, kDarkRed, kPaper,
      kDarkRed}},
    {MatBrand::SilverBullet,
     MatMarkers::Thirty,
     {Rgb(27, 148, 198), kColdPaper, Rgb(207, 207, 219), Rgb(109, 95, 118), kBlack, kBlack, kBlack,
      kBlack, kBlack}},
    {MatBrand::USCutter, MatMarkers::Thirty, kLabelled},
    {MatBrand::Graphtec, MatMarkers::Thirty, kLabelled},
    {MatBrand::Ramtin, MatMarkers::Thirty, kLabelled},
    {MatBrand::Roland, MatMarkers::Thirty, kLabelled},
    {MatBrand::Pazzles,
     MatMarkers::Pazzles,
     {Rgb(230, 230, 230), Rgb(220, 231, 235), kTeal, kDeepBlue, kTeal, kTeal, kTeal, kTeal, kTeal}},
    {MatBrand::Silhouette,
     MatMarkers::Silhouette,
     {Rgb(220, 220, 220), Rgb(220, 220, 220), Rgb(120, 120, 120), kBlack, kGrey, kGrey, kBlack,
      kGrey, kGrey}},
}};

const MatStyle& StyleOf(MatBrand brand) {
    const auto* const found = std::ranges::find(kStyles, brand, &MatStyle::brand);
    return found == kStyles.end() ? kStyles.front() : *found;
}

// One picture of the mat while it is being drawn.
class MatPainter {
public:
    // Keeps references to the surface, the view and the options, so a painter must not outlive
    // them. The colours point into the constant table and stay valid.
    MatPainter(const CRV_DrawSurface& surface, const MatView& view,
               const MatPictureOptions& options)
        : surface_(surface),
          cairo_(surface.Cairo()),
          view_(view),
          options_(options),
          colors_(StyleOf(options.brand).colors),
          inch_(view.PixelsPerInch()),
          mat_width_(inch_ * view.GetMatWidth()),
          mat_height_(inch_ * view.GetMatHeight()) {
        // Margin and border lie on both sides of the mat, the margin outside the border.
        const int around = 2 * view.GetMargin() + 2 * view.GetBorder();
        // The fraction is cut off only after adding: with a mat of 1200.6 pixels, a margin of 10
        // and a border of 20, the body is 1260 wide. The cutting area is then 1200, slightly less
        // than `mat_width_`.
        body_ = {MatView::kGap, MatView::kGap,
                 MatView::kGap + static_cast<int>(mat_width_ + around),
                 MatView::kGap + static_cast<int>(mat_height_ + around)};
        const int inset = view.GetMargin() + view.GetBorder();
        area_ = Shrunk(body_, inset, inset);
        frame_ = Shrunk(body_, view.GetMargin(), inset);
        columns_ = Shrunk(body_, inset, view.GetMargin());
    }

    void Draw() const {
        DrawSurfaceClear(surface_, MatBackgroundColor);
        cairo_save(cairo_);
        // From here on everything is placed on the mat, not in the window. The background was
        // cleared before this, so it is filled wherever the mat is scrolled to.
        cairo_translate(cairo_, -view_.GetScrollX(), -view_.GetScrollY());
        DrawMatBase();
        // The numbers leave a width of 2 behind, and marks that are stroked would come out too
        // thick.
        cairo_set_line_width(cairo_, 1);
        const bool portrait = !view_.IsLandscape();
        // An origin in the options wins; without one, the corner depends on which way the mat is
        // turned.
        DrawMatMarkers(surface_, StyleOf(options_.brand).markers,
                       {body_, area_, view_.GetMargin(), view_.GetZoom(), portrait,
                        options_.origin.value_or(MatCorner{!portrait, true})},
                       colors_);
        cairo_restore(cairo_);
    }

private:
    void DrawMatBase() const {
        constexpr double kRadius = 10;
        // One pixel larger on each side than the body that covers it, so a thin black edge is all
        // that stays visible.
        DrawSurfaceFillRoundRect(surface_, Shrunk(body_, -1, -1), kRadius, kBlack);
        DrawSurfaceFillRoundRect(surface_, body_, kRadius, colors_.body);
        DrawSurfaceFillRect(surface_, area_, colors_.cutting_area);
        DrawMatLabels();
        DrawUserGrid();
        DrawCakeCircles();
        DrawCuttingLimits();
        DrawMatBorderTicks();
        DrawMatBorderNumbers();
    }

    void DrawMatLabels() const {
        const std::string label(options_.label);
        if (label.empty()) return;
        SetUp(colors_.label, 2);
        // Must come before the label is measured, since its width depends on the font.
        SelectMatFont(surface_, static_cast<int>(18 * view_.GetZoom()));
        constexpr int kInset = 4;
        const CRV_IntRect around = Shrunk(body_, -1, -1);
        const double right = around.right - kInset - MatTextWidth(surface_, label);
        const double top = std::trunc(around.top + 16 * view_.GetZoom());
        // Two baselines with two places each put the label in all four corners.
        for (const double baseline : {top, static_cast<double>(around.bottom - kInset)}) {
            ShowMatText(surface_, label, around.left + kInset, baseline);
            ShowMatText(surface_, label, right, baseline);
        }
    }

    void DrawUserGrid() const {
        if (!options_.show_grid) return;
        // A count of zero or less becomes 1, so the divisions below are always possible.
        const int parts = std::max(1, options_.grid_subdivisions);
        const double major = inch_ * options_.grid_distance;
        // Lines closer than this would only paint the mat over.
        constexpr double kLeastSpacing = 5;
        // Written as a negation so that a distance that isn't a number is turned away too. A
        // spacing of zero must not get further, as the loops in AddGridLines would never reach the
        // edge.
        if (!(major >= kLeastSpacing)) return;

        cairo_save(cairo_);
        if (major / parts >= kLeastSpacing) {
            SetUp(colors_.grid_minor, 1);
            // Leaves out the places where major lines follow. With 1 part every line is such a
            // place, so nothing is added.
            AddGridLines(major / parts, parts);
            cairo_stroke(cairo_);
        }
        SetUp(colors_.grid_major, 1);
        AddGridLines(major, 0);
        // The loops stop short of the far edges, and the last grid line needn't fall on them, so
        // the area is framed separately.
        AddLine(cairo_, area_.left + 0.5, area_.top, area_.left + 0.5, area_.bottom);
        AddLine(cairo_, area_.right + 0.5, area_.top, area_.right + 0.5, area_.bottom);
        AddLine(cairo_, area_.left, area_.top + 0.5, area_.right, area_.top + 0.5);
        AddLine(cairo_, area_.left, area_.bottom + 0.5, area_.right, area_.bottom + 0.5);
        cairo_stroke(cairo_);
        cairo_restore(cairo_);
    }

    // Both ways, from the corner of the cutting area on; lines of a multiple of `skip` are left to
    // others.
    void AddGridLines(double spacing, int skip) const {
        const auto skipped = [skip](int i) { return skip > 0 && i % skip == 0; };
        for (int i = 0; i * spacing < mat_width_; ++i) {
            // Each place is multiplied out from the corner, so rounding errors don't add up across
            // the mat.
            const double x = Crisp(area_.left + i * spacing);
            if (!skipped(i)) AddLine(cairo_, x, area_.top, x, area_.bottom);
        }
        for (int i = 0; i * spacing < mat_height_; ++i) {
            const double y = Crisp(area_.top + i * spacing);
            if (!skipped(i)) AddLine(cairo_, area_.left, y, area_.right, y);
        }
    }

    // For cakes: rings an inch apart around the middle, finer ones half way between.
    void DrawCakeCircles() const {
        if (!options_.show_cake_circles) return;
        const double x = area_.left + area_.Width() / 2.0, y = area_.top + area_.Height() / 2.0;
        // Half the shorter side in whole inches: a mat of 12 by 24 gets 6 rings, the largest with
        // a radius of 6, and 5 finer ones from 1.5 to 5.5. On a very small mat the counts reach
        // zero or below, and the loop draws nothing.
        const int count = std::min(view_.GetWholeWidth(), view_.GetWholeHeight()) / 2;
        cairo_save(cairo_);
        cairo_set_line_width(cairo_, 2);
        const auto rings = [&](double first, int rings, std::uint32_t color, double alpha) {
            DrawSurfaceSetColorAlpha(surface_, color, alpha);
            for (int i = 0; i < rings; ++i) {
                cairo_new_path(cairo_);
                DrawSurfaceAddCircle(surface_, x, y, (first + i) * inch_);
                cairo_stroke(cairo_);
            }
        };
        rings(1, count, colors_.grid_major, 1.0);
        rings(1.5, count - 1, colors_.grid_minor, 0.7);
        cairo_restore(cairo_);
    }

    // How far the machine's blade reaches.
    void DrawCuttingLimits() const {
        // A copy, because the limits are given for the turned mat and are exchanged for an upright
        // one. Limits of 0 to 24 across and 0.5 to 12 down become 0.5 to 12 across and 0 to 24
        // down.
        CutArea reach = options_.cut_area;
        if (!view_.IsLandscape()) {
            std::swap(reach.left, reach.top);
            std::swap(reach.right, reach.bottom);
        }
        const double left = std::trunc(area_.left + reach.left * inch_);
        const double top = std::trunc(area_.top + reach.top * inch_);
        const double right = std::trunc(area_.left + reach.right * inch_);
        const double bottom = std::trunc(area_.top + reach.bottom * inch_);
        SetUp(colors_.grid_major, 1);
        // The edges are whole numbers by now, so the half pixel makes all four sides crisp.
        cairo_rectangle(cairo_, left + 0.5, top + 0.5, right - left, bottom - top);
        StrokeDashed(cairo_);
    }

    void DrawMatBorderTicks() const {
        const RulerScale scale = GetRulerScale(options_.units, view_.GetZoom());
        // With 96 pixels to a unit and 8 ticks in it, the ticks stand 12 pixels apart.
        const double step = scale.pixels_per_unit / scale.ticks_per_unit;
        const double length = 6 * view_.GetZoom();
        SetUp(colors_.ticks, 1);
        // The upper ticks start at the border's outer edge, the lower ones just below the cutting
        // area; both run downwards.
        const double top = columns_.top + 1, bottom = columns_.bottom - view_.GetBorder() + 2;
        // Starts at 1, as a tick at zero would fall on the corner of the cutting area.
        for (int i = 1; i * step < mat_width_; ++i) {
            const double x = Crisp(columns_.left + i * step);
            AddLine(cairo_, x, top, x, top + length);
            AddLine(cairo_, x, bottom, x, bottom + length);
        }
        const double left = frame_.left + 1, right = frame_.right - view_.GetBorder() + 2;
        for (int i = 1; i * step < mat_height_; ++i) {
            const double y = Crisp(frame_.top + i * step);
            AddLine(cairo_, left, y, left + length, y);
            AddLine(cairo_, right, y, right + length, y);
        }
        cairo_stroke(cairo_);
    }

    void DrawMatBorderNumbers() const {
        const RulerScale scale = GetRulerScale(options_.units, view_.GetZoom());
        const double unit = scale.pixels_per_unit;
        constexpr int kLeastReadable = 7;
        // Small mats keep readable numbers: at half zoom the size would be 5 and is raised to 7.
        const int size = std::max(kLeastReadable, static_cast<int>(10 * view_.GetZoom()));
        SetUp(colors_.numbers, 2);
        SelectMatFont(surface_, size);
        // Measures with the font chosen just above, so the order matters. The result is how many
        // units lie between two numbers that are shown.
        const int stride = GetNumberStride(surface_, scale, mat_width_ / unit);
        const double top = std::trunc(columns_.top - 2 * view_.GetZoom());
        const double bottom = columns_.bottom - 12 + view_.GetMargin() - 3;
        // What is written is the unit times the scale's step: with a stride of 2 and a step of 5,
        // units 2 and 4 show 10 and 20.
        for (int i = stride; i * unit < mat_width_; i += stride) {
            const double centre = std::trunc(columns_.left + i * unit);
            ShowMatNumber(surface_, i * scale.number_step, centre, top);
            ShowMatNumber(surface_, i * scale.number_step, centre, bottom);
        }
        const double left = std::trunc(frame_.left - view_.GetZoom()) - size + size / 2;
        const double right = frame_.right + 1 + size / 2;
        // Half a letter's height is taken off, so a number whose upper edge still lies within the
        // mat is shown.
        for (int i = stride; i * unit - size / 2 < mat_height_; i += stride) {
            // Text stands on its baseline, so it is lowered to centre it on its tick: with the
            // frame's top at 30, a tick 96 further down and size 10, the baseline is 131, 5 below
            // the tick.
            const double baseline = std::trunc(frame_.top + i * unit - size / 2) + size;
            ShowMatNumber(surface_, i * scale.number_step, left, baseline);
            ShowMatNumber(surface_, i * scale.number_step, right, baseline);
        }
    }

    // These settings last until the next call, beyond the method that made them, unless a
    // cairo_restore takes them back.
    void SetUp(std::uint32_t color, double line_width) const {
        DrawSurfaceSetColor(surface_, color);
        cairo_set_line_width(cairo_, line_width);
    }

    const CRV_DrawSurface& surface_;
    cairo_t* cairo_;
    const MatView& view_;
    const MatPictureOptions& options_;
    const MatColors& colors_;
    double inch_;
    double mat_width_, mat_height_;
    CRV_IntRect body_, area_;
    CRV_IntRect frame_;    // the area with the borders left and right of it
    CRV_IntRect columns_;  // the area with the borders above and below
};

}  // namespace

const MatColors& PlainMatColors() {
    return kPlain;
}

void RenderMatPicture(const CRV_DrawSurface& background, const MatView& view,
                      const MatPictureOptions& options) {
    // A surface without a cairo context is left alone; the painter would use the context
    // unchecked.
    if (background.Cairo() != nullptr) MatPainter(background, view, options).Draw();
}
