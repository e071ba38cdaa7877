#include "cutdialogs/cut_preview.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <unordered_set>

#include "cutter/cutter_list.h"
#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/object/object_defaults.h"
#include "document/project/document.h"
#include "foundation/box_index.h"
#include "toolkit/drawing/gdi_font.h"
#include "toolkit/drawing/ruler_scale.h"

namespace {

constexpr char kWindowClass[] = "WNDCLASS_CONTROLVEXOCUTPREVIEW";
constexpr int kMargin = 20;
constexpr int kRuler = 16;
constexpr std::uint32_t kAround = 0x777777, kGrid = 0xDDDDDD, kWhite = 0xFFFFFF, kBlack = 0;

void AddTriangle(cairo_t* cairo, CRV_Point a, CRV_Point b, CRV_Point c) {
    cairo_move_to(cairo, a.x, a.y);
    cairo_line_to(cairo, b.x, b.y);
    cairo_line_to(cairo, c.x, c.y);
    cairo_close_path(cairo);
}

constexpr ObjectColor kBlue = 0xFF0000;
constexpr std::uint32_t kFill = DrawFlags::Fill | DrawFlags::GroupMembers | DrawFlags::Thumbnail;
constexpr std::uint32_t kLines =
    DrawFlags::Stroke | DrawFlags::HairlineStroke | DrawFlags::GroupMembers | DrawFlags::Thumbnail;

// Its own lines aren't cut, and show faintly.
void DrawPart(CRV_DrawSurface& picture, CRV_VexoObject& part) {
    constexpr double kFaint = 0.3;
    part.Draw(picture, kFill, kBlue, kBlue);
    if (part.appearance.stroke_type == StrokeType::None) return;
    const CRV_Bounds box = BoundsGrown(part.bounds, InternalUnitsPerInch / 8);
    cairo_t* const cairo = picture.Cairo();
    cairo_save(cairo);
    cairo_rectangle(cairo, box.min_x, box.min_y, box.Width(), box.Height());
    cairo_clip(cairo);
    cairo_push_group(cairo);
    part.Draw(picture, kLines, kBlue, kBlue);
    cairo_pop_group_to_source(cairo);
    cairo_paint_with_alpha(cairo, kFaint);
    cairo_restore(cairo);
}

}  // namespace

CRV_VexoControlCutPreview::CRV_VexoControlCutPreview(const CRV_VexoDocument& document)
    : SelfDrawnControl(kWindowClass, DialogKeys::Passes, 0), document_(document) {}

bool CRV_VexoControlCutPreview::OnAttached() {
    scroll_x_ = scroll_y_ = 0;
    if (const CRV_VexoCutter* const cutter = GetCurrentCutter()) {
        machine_ = MakeMachinePicture(cutter->brand.preview, document_);
        shows_feed_ = cutter->brand.preview == MachineView::FeedArrows;
    }
    if (machine_) offset_ = {machine_->left_margin, machine_->top_margin};
    ComputeLayout();
    zoom_ = GetWholeZoom();
    return SelfDrawnControl::OnAttached();
}

void CRV_VexoControlCutPreview::OnSize(int width, int height) {
    zoom_ = GetWholeZoom();
    SelfDrawnControl::OnSize(width, height);
}

void CRV_VexoControlCutPreview::ComputeLayout() {
    const SizeInches size = DocumentGetMatSizeOriented(document_);
    width_ = size.width;
    height_ = size.height;
    const auto units = [](double inches) {
        return static_cast<int>(InternalUnitsPerInch * inches);
    };
    mat_ = {units(offset_.x), units(offset_.y), units(offset_.x + width_),
            units(offset_.y + height_)};
}

void CRV_VexoControlCutPreview::SetScrollBars(CRV_ControlScrollBar& horizontal,
                                              CRV_ControlScrollBar& vertical) {
    horizontal_bar_ = &horizontal;
    vertical_bar_ = &vertical;
    constexpr int kLine = 16;
    horizontal.SetLineStep(kLine);
    vertical.SetLineStep(kLine);
    horizontal.change_event.AddListener(
        [this](long place) { ScrollTo(static_cast<int>(place), scroll_y_); });
    vertical.change_event.AddListener(
        [this](long place) { ScrollTo(scroll_x_, static_cast<int>(place)); });
}

void CRV_VexoControlCutPreview::ScrollTo(int x, int y) {
    scroll_x_ = x;
    scroll_y_ = y;
    Redraw();
}

void CRV_VexoControlCutPreview::ShowPlan(const CutPlan& plan, CutMode mode) {
    plan_ = &plan;
    mode_ = mode;
    Redraw();
}

double CRV_VexoControlCutPreview::GetWholeZoom() const {
    constexpr double kNarrowest = 0.01;  // of a window without room
    return std::max(
        kNarrowest,
        std::min((GetWidth() - 2 * kMargin) / (InternalUnitsPerInch * (width_ + offset_.x)),
                 (GetHeight() - 2 * kMargin) / (InternalUnitsPerInch * (height_ + offset_.y))));
}

void CRV_VexoControlCutPreview::ZoomBy(double change) {
    constexpr double kLeastZoom = 0.1, kMostZoom = 8.0;
    const double zoom = std::clamp(zoom_ + change, std::min(kLeastZoom, GetWholeZoom()), kMostZoom);
    const double growth = zoom / zoom_;
    zoom_ = zoom;
    ScrollTo(static_cast<int>(scroll_x_ * growth), static_cast<int>(scroll_y_ * growth));
}

void CRV_VexoControlCutPreview::Paint(CRV_DrawSurface& picture) {
    cairo_t* const cairo = picture.Cairo();
    ComputeLayout();
    UpdateScrollBars();
    CRV_GdiFont font;
    font.SetPointSize(8);
    DrawSurfaceSelectGdiFont(picture, font);
    const RulerScale scale = GetRulerScale(document_.units, zoom_);
    const int stride =
        GetNumberStride(picture, scale, std::max(width_, height_) * scale.units_per_inch);
    picture.scale = zoom_;
    DrawSurfaceClear(picture, kAround);
    cairo_save(cairo);
    cairo_translate(cairo, kMargin - scroll_x_, kMargin - scroll_y_);
    cairo_scale(cairo, zoom_, zoom_);
    if (machine_) machine_->DrawBack(picture);
    DrawMat(stride / scale.units_per_inch);
    DrawObjects();
    if (machine_) {
        machine_->DrawFront(picture);
    } else if (shows_feed_) {
        DrawFeedArrows();
    }
    cairo_restore(cairo);
    DrawRulers(scale, stride);
}

void CRV_VexoControlCutPreview::DrawMat(double grid) {
    cairo_t* const cairo = picture_.Cairo();
    DrawSurfaceFillRect(picture_, mat_, kWhite);
    DrawSurfaceSetColor(picture_, kGrid);
    cairo_set_line_width(cairo, 1 / zoom_);
    for (int i = 0; i * grid <= width_; ++i) {
        const double x = std::trunc(mat_.left + InternalUnitsPerInch * i * grid) + 0.5;
        cairo_move_to(cairo, x, mat_.top);
        cairo_line_to(cairo, x, mat_.bottom);
    }
    for (int i = 0; i * grid <= height_; ++i) {
        const double y = std::trunc(mat_.top + InternalUnitsPerInch * i * grid) + 0.5;
        cairo_move_to(cairo, mat_.left, y);
        cairo_line_to(cairo, mat_.right, y);
    }
    cairo_stroke(cairo);
}

// How far the machine moves the job to begin at its own corner.
CRV_Point CRV_VexoControlCutPreview::GetOriginShift() const {
    CRV_Bounds bounds;
    const CRV_VexoCutter* const cutter = GetCurrentCutter();
    if (mode_ != CutMode::Origin || cutter == nullptr ||
        !ObjectListGetPathBounds(GetPlacedOutlines(*plan_), bounds)) {
        return {};
    }
    const auto [right, bottom] =
        cutter->GetOriginCorner(document_.orientation == MatOrientation::Vertical);
    return {right ? mat_.Width() - InternalUnitsPerInch * bounds.max_x
                  : -InternalUnitsPerInch * bounds.min_x,
            bottom ? mat_.Height() - InternalUnitsPerInch * bounds.max_y
                   : -InternalUnitsPerInch * bounds.min_y};
}

void CRV_VexoControlCutPreview::DrawObjects() {
    constexpr std::uint32_t kOutline = kLines | DrawFlags::GreyWhenUnstroked;
    if (plan_ == nullptr) return;
    cairo_t* const cairo = picture_.Cairo();
    const CRV_Point shift = GetOriginShift();
    cairo_save(cairo);
    cairo_translate(cairo, mat_.left, mat_.top);
    if (machine_ && machine_->turns_objects) {
        cairo_translate(cairo, mat_.Width(), mat_.Height());
        cairo_rotate(cairo, std::numbers::pi);
    }
    cairo_translate(cairo, shift.x, shift.y);
    const CutObjectList outlines = plan_->groups.GetEnabledObjects();
    const std::unordered_set<const CRV_VexoObject*> chosen(outlines.begin(), outlines.end());
    for (const auto& [outline, part, is_filled] : plan_->picture) {
        if (!chosen.contains(outline)) continue;
        if (part)
            DrawPart(picture_, *part);
        else
            outline->Draw(picture_, is_filled ? kOutline | kFill : kOutline, kBlue, kBlue);
    }
    cairo_restore(cairo);
}

void CRV_VexoControlCutPreview::DrawFeedArrows() {
    cairo_t* const cairo = picture_.Cairo();
    const bool upright = document_.orientation == MatOrientation::Vertical;
    const double side = std::trunc(10 / zoom_);
    const double step = side + std::trunc(8 / zoom_);
    const int count = static_cast<int>(zoom_ * (upright ? mat_.right : mat_.bottom)) / 18;
    const double edge = std::trunc(4 / zoom_ + (upright ? mat_.bottom : mat_.right));
    for (int i = 0; i < count; ++i) {
        const double at = i * step;
        if (upright) {
            AddTriangle(cairo, {at, edge}, {at + side, edge}, {at + side / 2, edge + side});
        } else {
            AddTriangle(cairo, {edge, at}, {edge, at + side}, {edge + side, at + side / 2});
        }
    }
    DrawSurfaceSetColor(picture_, kBlack);
    cairo_fill(cairo);
}

void CRV_VexoControlCutPreview::DrawRulers(const RulerScale& scale, int stride) {
    constexpr int kTick = 12, kTextBottom = 10;
    cairo_t* const cairo = picture_.Cairo();
    cairo_set_line_width(cairo, 1);
    const double inch = InternalUnitsPerInch * zoom_, unit = scale.pixels_per_unit;
    const CRV_IntRect top{0, 0, picture_.Width(), kRuler};
    const CRV_IntRect left{0, 0, kRuler, picture_.Height()};
    const auto tick = [&](double x1, double y1, double x2, double y2) {
        DrawSurfaceSetColor(picture_, kBlack);
        cairo_move_to(cairo, x1, y1);
        cairo_line_to(cairo, x2, y2);
        cairo_stroke(cairo);
    };

    DrawSurfaceFillRect(picture_, top, kGrid);
    for (int i = 0; i <= width_ * scale.units_per_inch; ++i) {
        const double x = std::trunc(kMargin - scroll_x_ + inch * offset_.x + unit * i);
        tick(x + 0.5, kRuler, x + 0.5, kTick);
        if (i % stride != 0) continue;
        DrawSurfaceDrawTextInRect(
            picture_,
            {static_cast<int>(x - unit / 2), 0, static_cast<int>(x + unit / 2), kTextBottom},
            std::to_string(i * scale.number_step), DrawSurfaceTextAlign::Centre);
    }
    DrawSurfaceFillRect(picture_, left, kGrid);
    // Numbers too long for it run up the ruler.
    constexpr int kLongest = 99;
    const bool run_up = height_ * scale.units_per_inch * scale.number_step > kLongest;
    for (int i = 0; i <= height_ * scale.units_per_inch; ++i) {
        const double y = std::trunc(kMargin - scroll_y_ + inch * offset_.y + unit * i);
        tick(kRuler, y + 0.5, kTick, y + 0.5);
        if (i % stride != 0) continue;
        const std::string number = std::to_string(i * scale.number_step);
        if (!run_up) {
            DrawSurfaceDrawTextInRect(picture_, {0, 0, kTextBottom, static_cast<int>(y + 4)},
                                      number, DrawSurfaceTextAlign::Right);
            continue;
        }
        cairo_save(cairo);
        cairo_translate(cairo, kTextBottom, y);
        cairo_rotate(cairo, -std::numbers::pi / 2);
        DrawSurfaceDrawTextInRect(picture_, {}, number, DrawSurfaceTextAlign::Centre);
        cairo_restore(cairo);
    }
    DrawSurfaceFillRect(picture_, {0, 0, kRuler, kRuler}, kGrid);
    DrawSurfaceStrokeRect(picture_, top, kBlack);
    DrawSurfaceStrokeRect(picture_, left, kBlack);
}

void CRV_VexoControlCutPreview::UpdateScrollBars() {
    if (horizontal_bar_ == nullptr || vertical_bar_ == nullptr) return;
    const auto update = [&](CRV_ControlScrollBar& bar, double inches, int shown, int& scroll) {
        const int content = static_cast<int>(InternalUnitsPerInch * inches * zoom_ + 2 * kMargin);
        const int range = std::max(0, content - shown);
        scroll = std::clamp(scroll, 0, range);
        bar.SetRange(range);
        bar.SetPosition(scroll);
    };
    update(*horizontal_bar_, width_ + offset_.x, picture_.Width(), scroll_x_);
    update(*vertical_bar_, height_ + offset_.y, picture_.Height(), scroll_y_);
}
