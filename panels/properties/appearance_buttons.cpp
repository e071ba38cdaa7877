#include "panels/properties/appearance_buttons.h"

bool CRV_AppearanceButton::OnAttached() {
    mixed_ = false;
    return CRV_ControlColorButton::OnAttached();
}

void CRV_AppearanceButton::TakeChosen(COLORREF color) {
    mixed_ = false;
    SetColor(color);
}

void CRV_AppearanceButton::PaintSwatch() {
    if (mixed_) {
        swatch_.ShowMixed();
    } else {
        PaintOwnSwatch();
    }
}

void CRV_VexoControlFillButton::SetColor(COLORREF color, bool mixed) {
    ShowState(mode_, FillButtonMode::Color, color, mixed);
}

void CRV_VexoControlFillButton::SetNone(bool mixed) {
    ShowState(mode_, FillButtonMode::None, color_, mixed);
}

void CRV_VexoControlFillButton::SetPatternImage(const CRV_Image& image, bool mixed) {
    mode_ = FillButtonMode::None;  // another pattern may have come
    pattern_ = image;
    ShowState(mode_, FillButtonMode::Pattern, color_, mixed);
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

void CRV_VexoControlFillButton::OnClick() {
    if (mode_ == FillButtonMode::Color) ChooseColor();
    if (mode_ == FillButtonMode::Pattern) pattern_event.Fire(this);
}

void CRV_VexoControlStrokeButton::SetColor(COLORREF color, bool mixed) {
    ShowState(mode_, StrokeButtonMode::Color, color, mixed);
}

void CRV_VexoControlStrokeButton::SetNone(bool mixed) {
    ShowState(mode_, StrokeButtonMode::None, color_, mixed);
}

void CRV_VexoControlStrokeButton::SetPen(const CRV_VexoStrokePen& pen, bool mixed) {
    ShowState(mode_, StrokeButtonMode::Pen, pen.color, mixed);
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
