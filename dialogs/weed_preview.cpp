/*
 * Shows the objects with their weed lines and lets the mouse place and drag lines. A press takes
 * hold of the line under it or starts one with the chosen tool, moves put it elsewhere, and the
 * release leaves it there. Painting and mouse share GetFit, so that a line appears where the
 * pointer is.
 */
#include "dialogs/weed_preview.h"

#include <algorithm>

#include "document/object/draw_flags.h"
#include "document/outline/box_fit.h"
#include "toolkit/drawing/cursor.h"

CRV_VexoControlWeedPreview::CRV_VexoControlWeedPreview()
    : SelfDrawnControl("WNDCLASS_VEXO_WEED_PREVIEW") {}

void CRV_VexoControlWeedPreview::SetContent(CRV_VexoObjectWeedBox& weed_box,
                                            const std::vector<CRV_VexoObject*>& objects) {
    // Only pointers are kept, so the box and the list must outlive their use here.
    weed_box_ = &weed_box;
    objects_ = &objects;
    Redraw();
}

void CRV_VexoControlWeedPreview::SetTool(WeedLineKind kind, bool horizontal) {
    kind_ = kind;
    horizontal_ = horizontal;
}

CRV_VexoControlWeedPreview::Fit CRV_VexoControlWeedPreview::GetFit() const {
    constexpr double kMargin = 10;
    const CRV_Bounds& box = weed_box_->GetBox();
    // The lower limits keep the scale positive in a tiny window and prevent a division by zero for
    // a flat box.
    const double width = std::max(1.0, GetWidth() - 2 * kMargin);
    const double height = std::max(1.0, GetHeight() - 2 * kMargin);
    const double scale =
        std::min(width / std::max(box.Width(), 1e-6), height / std::max(box.Height(), 1e-6));
    // The corner is where the point (0, 0) falls. In a window 220 wide, a box from x = 1 to 5 gets
    // a scale of 50 if the width decides; the corner is 10 - 50 = -40, and x = 1 falls on pixel
    // 10.
    return {scale,
            {(GetWidth() - box.Width() * scale) / 2 - box.min_x * scale,
             (GetHeight() - box.Height() * scale) / 2 - box.min_y * scale}};
}

CRV_Point CRV_VexoControlWeedPreview::PlaceOf(const MouseAt& mouse) const {
    const Fit fit = GetFit();
    // Undoes the fit: pixel 10 gives (10 + 40) / 50 = 1.
    return (CRV_Point{static_cast<double>(mouse.x), static_cast<double>(mouse.y)} - fit.corner) *
           (1 / fit.pixels_per_inch);
}

void CRV_VexoControlWeedPreview::Paint(CRV_DrawSurface& picture) {
    constexpr ObjectColor kRed = 0x0000FF;
    if (!weed_box_) return;
    const Fit fit = GetFit();
    const DrawStateKeeper keeper(picture);
    cairo_t* const cairo = picture.Cairo();
    cairo_translate(cairo, fit.corner.x, fit.corner.y);
    picture.scale = fit.pixels_per_inch / InternalUnitsPerInch;
    cairo_scale(cairo, picture.scale, picture.scale);
    // Keeps lines one pixel wide at any scale.
    cairo_set_line_width(cairo, 1 / picture.scale);
    for (CRV_VexoObject* const object : *objects_)
        object->Draw(picture, DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::GroupMembers);
    weed_box_->BuildWeedObject()->Draw(picture, DrawFlags::Stroke | DrawFlags::StrokeWithColorB, 0,
                                       kRed);
}

void CRV_VexoControlWeedPreview::PutLine(CRV_Point place) {
    // A line is moved by removing it and adding another, so held_ must be replaced each time.
    if (held_) weed_box_->RemoveLine(held_);
    held_ = weed_box_->AddLine(place, held_kind_, held_horizontal_);
    Redraw();
}

void CRV_VexoControlWeedPreview::OnPress(const MouseAt& mouse) {
    if (!weed_box_) return;
    const CRV_Point place = PlaceOf(mouse);
    held_ = weed_box_->FindLineAt(place);
    // Copied because PutLine removes the held line, and its replacement has to be of the same
    // kind.
    held_kind_ = held_ ? held_->kind : kind_;
    held_horizontal_ = held_ ? held_->horizontal : horizontal_;
    HoldMouse();
    PutLine(place);
}

void CRV_VexoControlWeedPreview::OnMove(const MouseAt& mouse) {
    if (!weed_box_) return;
    // While the button is held the line follows the mouse; otherwise only the cursor shows which
    // way a line could be dragged.
    if (HoldsMouse()) return PutLine(PlaceOf(mouse));
    const CRV_VexoWeedLine* const line = weed_box_->FindLineAt(PlaceOf(mouse));
    SetCursorId(!line              ? Cursors::Arrow
                : line->horizontal ? Cursors::SizeDown
                                   : Cursors::SizeAcross);
}

void CRV_VexoControlWeedPreview::OnRelease(const MouseAt&) {
    held_ = nullptr;
    ReleaseMouse();
}
