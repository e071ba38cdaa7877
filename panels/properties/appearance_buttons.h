#pragma once

#include "document/style/pen_library.h"
#include "toolkit/controls/color_button.h"
#include "toolkit/controls/event.h"

// A button that shows how the selected objects look. Pressing it chooses another colour, or lets
// its owner offer patterns or pens.
class CRV_AppearanceButton : public CRV_ControlColorButton {
public:
    // The selected objects differ; until a colour is chosen for all.
    [[nodiscard]] bool IsMixed() const { return mixed_; }

protected:
    bool OnAttached() override;
    void PaintSwatch() override;
    virtual void PaintOwnSwatch() = 0;
    void TakeChosen(COLORREF color) override;

    // Takes what the button is to show, and paints it if it is something else.
    template <class Mode>
    void ShowState(Mode& mode, Mode new_mode, COLORREF color, bool mixed) {
        if (mode == new_mode && color_ == color && mixed_ == mixed) return;
        mode = new_mode;
        color_ = color;
        mixed_ = mixed;
        PaintSwatch();
    }

private:
    bool mixed_ = false;
};

enum class FillButtonMode { None = 0, Color = 1, Pattern = 2 };

// How the selected objects are filled.
class CRV_VexoControlFillButton : public CRV_AppearanceButton {
public:
    void SetColor(COLORREF color, bool mixed);
    void SetNone(bool mixed);
    void SetPatternImage(const CRV_Image& image, bool mixed);
    [[nodiscard]] FillButtonMode GetMode() const { return mode_; }

    TRV_Event<CRV_VexoControlFillButton*> pattern_event;  // another pattern is wanted

protected:
    void PaintOwnSwatch() override;
    void OnClick() override;

private:
    FillButtonMode mode_ = FillButtonMode::Color;
    CRV_Image pattern_;
};

enum class StrokeButtonMode { None = 0, Color = 1, Pen = 2 };

// How the outlines of the selected objects are drawn.
class CRV_VexoControlStrokeButton : public CRV_AppearanceButton {
public:
    void SetColor(COLORREF color, bool mixed);
    void SetNone(bool mixed);
    void SetPen(const CRV_VexoStrokePen& pen, bool mixed);
    [[nodiscard]] StrokeButtonMode GetMode() const { return mode_; }

    TRV_Event<CRV_VexoControlStrokeButton*> pen_event;  // another pen is wanted

protected:
    void PaintOwnSwatch() override;
    void OnClick() override;

private:
    StrokeButtonMode mode_ = StrokeButtonMode::Color;
};
