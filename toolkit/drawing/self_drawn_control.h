#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "foundation/draw_surface.h"
#include "toolkit/controls/control.h"

// Where the mouse is in a control's window, and which keys are held with it.
struct MouseAt {
    int x = 0;
    int y = 0;
    bool shift = false;
    bool control = false;
};

// A control that draws itself and hears the mouse and the keys as calls. It keeps its picture, so
// that it is drawn only when something has changed.
class SelfDrawnControl : public CRV_Control {
public:
    // Draws everything anew, with the next paint or at once.
    void Invalidate() override;
    void Redraw();

protected:
    // Passes: Enter, Escape, Tab and the arrows keep their meaning in the dialog. Takes: the
    // control gets them, and what an input method writes.
    enum class DialogKeys { Passes, TakesArrows, Takes };

    // The class is the one by which the resources name the control; the colour shows until it has
    // drawn itself.
    explicit SelfDrawnControl(const char* window_class, DialogKeys keys = DialogKeys::Passes,
                              std::uint32_t background = 0x97D5B3);

    bool OnAttached() override;

    // Draws on the white picture, which has the window's size.
    virtual void Paint(CRV_DrawSurface&) {}

    // A press brings the focus first. A second quick one is a press, too, unless the control makes
    // more of it.
    virtual void OnPress(const MouseAt&) {}
    virtual void OnDoubleClick(const MouseAt& mouse) { OnPress(mouse); }
    virtual void OnMove(const MouseAt&) {}
    virtual void OnRelease(const MouseAt&) {}
    // Let go near the place of the press, which it gets, or on the same thing: not by a finger that
    // only swipes over the control.
    virtual void OnClick(const MouseAt&) {}
    // Which of the things that the control offers lies there; -1 for none.
    [[nodiscard]] virtual int IndexAt(const MouseAt&) const { return -1; }
    // The right button, pressed and released.
    virtual void OnMenuPress(const MouseAt&) {}
    virtual void OnMenu(const MouseAt&) {}
    // Away from the user is positive; 120 for a notch. False hands it on to the window around.
    virtual bool OnWheel(int) { return false; }
    // Something else has taken the mouse that the control held.
    virtual void OnMouseLost() {}

    // Keys by their number in toolkit/windows/keys.h.
    virtual void OnKey(int) {}
    virtual void OnKeyReleased(int) {}
    // What was typed, by its Unicode number.
    virtual void OnCharacter(char32_t) {}
    virtual void OnFocus(bool /*gained*/) {}

    virtual void OnSize(int, int) { Redraw(); }
    virtual void OnTimer() {}

    // The control gets every move of the mouse until its release, wherever that is.
    void HoldMouse();
    void ReleaseMouse();
    [[nodiscard]] bool HoldsMouse() const { return holds_mouse_; }
    [[nodiscard]] static bool IsClick(const MouseAt& press, const MouseAt& release);
    // Waits from a press on until the release, and tells each place of the mouse. False when
    // Escape has ended it.
    bool FollowDrag(const std::function<void(int x, int y)>& move);

    void StartTimer(int milliseconds);
    void StopTimer();
    // A cursor of the system or of the resources, by its number.
    void SetCursorId(int id);

    // A picture that is ready to be shown, and the parts of it that the window lacks.
    struct ReadyPicture {
        const CRV_DrawSurface* picture = nullptr;
        std::vector<CRV_IntRect> parts;
    };
    // For a control that keeps pictures of its own and repaints only parts of them.
    virtual ReadyPicture PreparePicture(const CRV_IntRect& exposed);
    // Asks for a paint: PreparePicture then tells what is to be shown anew.
    void RequestPaint();
    // How many real pixels such a picture has for each pixel of the window, on each side.
    [[nodiscard]] static double GetPictureScale();
    // Shows at once what has been drawn on the picture beside Paint.
    void Present();

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) final;

    CRV_DrawSurface picture_;

private:
    bool DrawPicture();
    void PaintWindow();
    bool OnMouseMessage(UINT message, WPARAM keys, LPARAM place);

    DialogKeys keys_;
    bool is_drawn_ = false;
    bool holds_mouse_ = false;
    std::optional<MouseAt> press_;
};
