#include "cutdialogs/blade_mover.h"

#include <algorithm>

#include "toolkit/resources/picture_ids.h"
#include "toolkit/windows/keys.h"

namespace {

constexpr char kWindowClass[] = "WNDCLASS_BLADE_MOVER";
constexpr int kSize = 160;

constexpr int Place(auto value) {
    return static_cast<int>(value);
}

}  // namespace

CRV_VexoControlBladeMover::CRV_VexoControlBladeMover(JogTarget& target)
    : SelfDrawnControl(kWindowClass, DialogKeys::TakesArrows),
      target_(target),
      pads_{ResourceIcon(IconId::JogPad), ResourceIcon(IconId::JogPadBlade),
            ResourceIcon(IconId::JogPadLaser)},
      centres_{ResourceIcon(0), ResourceIcon(IconId::JogCentreBladePressed),
               ResourceIcon(IconId::JogCentreLaserPressed)},
      arrows_{ResourceIcon(0), ResourceIcon(IconId::JogUpPressed),
              ResourceIcon(IconId::JogDownPressed), ResourceIcon(IconId::JogRightPressed),
              ResourceIcon(IconId::JogLeftPressed)} {}

void CRV_VexoControlBladeMover::SetCentre(Centre centre) {
    centre_ = centre;
    Invalidate();
}

void CRV_VexoControlBladeMover::SetEnabled(bool enabled) {
    if (!enabled) EndPress();
    enabled_ = enabled;
    Enable(enabled);
    Invalidate();
}

void CRV_VexoControlBladeMover::Paint(CRV_DrawSurface& picture) {
    const COLORREF around = GetSysColor(COLOR_BTNFACE);
    DrawSurfaceClear(picture, around);
    pads_[Place(centre_)].Draw(picture, 0, 0, kSize);
    if (centre_pressed_) centres_[Place(centre_)].Draw(picture, 0, 0, kSize);
    if (pressed_ != JogDirection::None) arrows_[Place(pressed_)].Draw(picture, 0, 0, kSize);
    if (!enabled_) {
        DrawSurfaceSetColorAlpha(picture, around, 0.6);
        cairo_paint(picture.Cairo());
    }
}

// A button is where its picture is.
bool CRV_VexoControlBladeMover::IsInside(ResourceIcon& button, const MouseAt& mouse) const {
    CRV_DrawSurface picture;
    if (mouse.x < 0 || mouse.y < 0 || mouse.x >= kSize || mouse.y >= kSize ||
        !DrawSurfaceCreate(picture, kSize, kSize, DrawSurfaceKind::Image))
        return false;
    button.Draw(picture, 0, 0, kSize);
    cairo_surface_t* const pixels = picture.surface.get();
    cairo_surface_flush(pixels);
    const unsigned char* const row =
        cairo_image_surface_get_data(pixels) + mouse.y * cairo_image_surface_get_stride(pixels);
    constexpr int kPixelSize = 4, kAlpha = 3;
    return row[kPixelSize * mouse.x + kAlpha] != 0;
}

bool CRV_VexoControlBladeMover::IsOnCentre(const MouseAt& mouse) {
    return centre_ != Centre::Plain && IsInside(centres_[Place(centre_)], mouse);
}

void CRV_VexoControlBladeMover::OnPress(const MouseAt& mouse) {
    EndPress();
    if (!enabled_) return;
    if (IsOnCentre(mouse)) {
        centre_pressed_ = true;
        HoldMouse();
        Redraw();
        target_.TakePlace();
        return;
    }
    for (const JogDirection direction :
         {JogDirection::Left, JogDirection::Up, JogDirection::Right, JogDirection::Down}) {
        if (!IsInside(arrows_[Place(direction)], mouse)) continue;
        HoldMouse();
        return Press(direction, mouse.shift, mouse.control);
    }
}

void CRV_VexoControlBladeMover::OnKey(int key) {
    constexpr std::pair<int, JogDirection> kArrows[] = {{Keys::Up, JogDirection::Up},
                                                        {Keys::Down, JogDirection::Down},
                                                        {Keys::Right, JogDirection::Right},
                                                        {Keys::Left, JogDirection::Left}};
    const auto* const arrow = std::ranges::find(kArrows, key, &std::pair<int, JogDirection>::first);
    if (!enabled_ || arrow == std::end(kArrows)) return;
    if (arrow->second != pressed_) EndPress();
    Press(arrow->second, Keys::IsDown(Keys::Shift), Keys::IsDown(Keys::Control));
}

void CRV_VexoControlBladeMover::Press(JogDirection direction, bool shift, bool control) {
    constexpr int kSteps[2][2] = {{2, 3}, {1, 0}};
    pressed_ = direction;
    Redraw();
    target_.Jog(direction, kSteps[control][shift]);
}

void CRV_VexoControlBladeMover::EndPress() {
    if (pressed_ == JogDirection::None && !centre_pressed_) return;
    const bool moved = pressed_ != JogDirection::None;
    pressed_ = JogDirection::None;
    centre_pressed_ = false;
    Redraw();
    if (moved) target_.StopJog();
}
