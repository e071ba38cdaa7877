/*
 * Buttons that show a fill or a stroke on their face and act on a click according to it. Each
 * setter stores the mode and its value and ends in SetMixed, which repaints. PaintSwatch then
 * shows either the mixed sign or what PaintOwnSwatch draws for the mode.
 */
#include "toolkit/appearance_buttons.h"

bool CRV_AppearanceButton::OnAttached() {
    mixed_ = false;
    return CRV_ControlColorButton::OnAttached();
}

void CRV_AppearanceButton::SetMixed(bool mixed) {
    mixed_ = mixed;
    PaintSwatch();
}

void CRV_AppearanceButton::PaintSwatch() {
    if (mixed_) {
        swatch_.ShowMixed();
    } else {
        PaintOwnSwatch();
    }
}

// The mode and colour must be stored before SetMixed, because that paints from them at once.
void CRV_VexoControlFillButton::SetColor(COLORREF color, bool mixed) {
    mode_ = FillButtonMode::Color;
    color_ = color;
    SetMixed(mixed);
}

void CRV_VexoControlFillButton::SetNone(bool mixed) {
    mode_ = FillButtonMode::None;
    SetMixed(mixed);
}

void CRV_VexoControlFillButton::SetPatternImage(const CRV_Image& image, bool mixed) {
    mode_ = FillButtonMode::Pattern;
    pattern_ = image;
    SetMixed(mixed);
}

void CRV_VexoControlFillButton::PaintOwnSwatch() {
    switch (mode_) {
        case FillButtonMode::None:
            swatch_.ShowNone();
            break;
        case FillButtonMode::Color:
            swatch_.ShowColor(color_);
            break;
        case FillButtonMode::Pattern:
            swatch_.ShowPicture(pattern_);
            break;
    }
}

// The mode decides even while the swatch shows mixed. With None neither test holds, and the click
// does nothing.
void CRV_VexoControlFillButton::OnClick() {
    if (mode_ == FillButtonMode::Color) ChooseColor();
    if (mode_ == FillButtonMode::Pattern) pattern_event.Fire(this);
}

void CRV_VexoControlStrokeButton::SetColor(COLORREF color, bool mixed) {
    mode_ = StrokeButtonMode::Color;
    color_ = color;
    SetMixed(mixed);
}

void CRV_VexoControlStrokeButton::SetNone(bool mixed) {
    mode_ = StrokeButtonMode::None;
    SetMixed(mixed);
}

void CRV_VexoControlStrokeButton::SetPen(const CRV_VexoStrokePen& pen, bool mixed) {
    mode_ = StrokeButtonMode::Pen;
    // Only the pen's colour is kept, so a pen and a plain colour look the same on the button.
    color_ = pen.color;
    SetMixed(mixed);
}

void CRV_VexoControlStrokeButton::PaintOwnSwatch() {
    if (mode_ == StrokeButtonMode::None) {
        swatch_.ShowNone();
    } else {
        swatch_.ShowColor(color_);
    }
}

void CRV_VexoControlStrokeButton::OnClick() {
    if (mode_ == StrokeButtonMode::Color) ChooseColor();
    if (mode_ == StrokeButtonMode::Pen) pen_event.Fire(this);
}
