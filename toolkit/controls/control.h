#pragma once

#include <functional>
#include <string>

#include "platform/windows/windows.h"

struct NMHDR;

// To the window around a control: see CRV_Control::LetKeysGo.
inline constexpr UINT kKeysLetGo = WM_USER + 98;

// What the window of a control has told the dialog around it.
struct ControlNotice {
    UINT message = 0;         // WM_COMMAND, WM_NOTIFY, WM_HSCROLL or WM_VSCROLL
    int code = 0;             // of the first two
    NMHDR* header = nullptr;  // of WM_NOTIFY
};

// One control of a window: made by its owner, or found among the items of a dialog. Geometry,
// visibility and text work alike for all kinds.
class CRV_Control {
public:
    CRV_Control();
    // Ends the window only if the control made it; the window of a dialog's item gets its own
    // procedure back.
    virtual ~CRV_Control();
    CRV_Control(const CRV_Control&) = delete;
    CRV_Control& operator=(const CRV_Control&) = delete;

    // Each makes a child of the dialog's window, the rectangle in its client pixels; false when the
    // control has a window already or none could be made. The argument is the number of the
    // caption's text in the resources, or the kind's own flags.
    virtual bool CreateFromResource(HWND dialog, int id, const RECT& rect, int argument);
    virtual bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption);
    virtual bool CreateAlternate(HWND dialog, int id, const RECT& rect, const std::string& caption);
    // Takes the dialog's item of that number; false when there is none.
    virtual bool Attach(int id, HWND dialog);
    virtual bool DestroyWindow();

    virtual bool GetWindowBounds(RECT& bounds) const;
    virtual bool GetWindowRect(RECT& rect) const;
    // Of a child in its parent's client area.
    virtual void GetPosition(int& x, int& y) const;
    virtual bool Move(int x, int y);
    [[nodiscard]] virtual int GetX() const;
    virtual bool SetX(int x);
    [[nodiscard]] virtual int GetY() const;
    virtual bool SetY(int y);
    virtual bool GetClientSize(int& width, int& height) const;
    virtual bool Resize(int width, int height);
    [[nodiscard]] virtual int GetWidth() const;
    virtual bool SetWidth(int width);
    [[nodiscard]] virtual int GetHeight() const;
    virtual bool SetHeight(int height);
    // Parts of a notch of the wheel come, too.
    void UseSmoothWheel();
    // Paints at once what waits to be painted.
    virtual bool Update();
    // These two always answer false.
    virtual bool Enable(bool enable);
    virtual bool DisableAll();
    [[nodiscard]] bool IsEnabled() const;
    // The keys go to this control from now on.
    void TakeFocus();
    // The user is done with the control and types nothing into it: if it has the keys, the window
    // around it may give them to another one.
    void LetKeysGo();
    // Answers whether the control was visible before.
    virtual bool Show(bool show);
    virtual bool Hide();
    [[nodiscard]] bool IsShown() const;
    // Nothing else lies between them.
    [[nodiscard]] bool IsUnderMouse() const;
    virtual bool GetClientRect(RECT& rect) const;
    virtual bool GetScreenRect(RECT& rect) const;
    // The cursor in client coordinates.
    [[nodiscard]] virtual POINT GetCursorPoint() const;
    virtual bool GetCursorPos(POINT& point) const;
    [[nodiscard]] virtual int GetDefaultHeight() const { return 16; }
    [[nodiscard]] virtual int GetSpacingX() const { return 8; }
    [[nodiscard]] virtual int GetSpacingY() const { return 8; }
    // The place in client coordinates.
    [[nodiscard]] POINT FromScreen(POINT point) const;
    virtual void Invalidate();

    // WM_HSCROLL or WM_VSCROLL that the control itself sent; false when it isn't a scroll bar.
    virtual bool HandleScrollRequest(WPARAM request);

    bool SetText(const std::string& text);
    bool SetTextFromResource(int text_id);
    bool SetTextInt(int value);
    bool ClearText();
    // At most 511 characters.
    [[nodiscard]] std::string GetText() const;
    // At most 1023 characters.
    [[nodiscard]] std::string GetLongText() const;
    // All of it; lines end with a line feed.
    [[nodiscard]] std::string GetWholeText() const;

    // What is to happen when the user has pressed or changed the control. A form's fields get it
    // when they are bound.
    void SetListener(std::function<void()> listener) { listener_ = std::move(listener); }
    [[nodiscard]] bool HasListener() const { return listener_ != nullptr; }
    // From the dialog around it: tells the listener when the notice means a change by the user.
    virtual void HandleNotice(const ControlNotice& notice);
    // For a button that the resources leave to its owner to draw; false when it doesn't draw
    // itself.
    virtual bool DrawOwn(const DRAWITEMSTRUCT&) { return false; }
    // Tells the listener of a typed text that the user hasn't left yet.
    virtual void TellIfTyped() {}
    // Puts back what stood there before the user typed.
    virtual void DropTyped() {}

    [[nodiscard]] HWND GetHandle() const { return window_; }
    [[nodiscard]] HWND GetParentWindow() const { return parent_window_; }
    [[nodiscard]] int GetId() const { return id_; }
    // The error of a window that couldn't be made, or the last answer of a list.
    [[nodiscard]] int GetLastResult() const { return last_result_; }

    // The control that has stored itself in the window; null when there is none.
    [[nodiscard]] static CRV_Control* FromWindow(HWND window);
    [[nodiscard]] static bool IsAlive(const CRV_Control* control);

protected:
    // Called when the control has got its window.
    virtual bool OnAttached() { return true; }
    // The messages of a window that SubclassWindow or RegisterControlClass brought here; the base
    // hands them on to the window's own procedure.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);

    // The common part of making a window: styles beside child and visible, the kind's class.
    bool CreateControlWindow(const char* window_class, const std::string& text, DWORD style,
                             DWORD extended_style, HWND dialog, int id, const RECT& rect);
    bool FinishCreate(int id, HWND dialog);

    // The listener may end the control.
    void TellListener();

    // Lets the window find the object (FromWindow).
    void StoreInWindow();
    // Sends the window's messages to OnMessage, until the control or the window ends.
    void SubclassWindow();

    // A window class of the program's own whose messages go to OnMessage; known once per process.
    static void RegisterControlClass(const char* name, HBRUSH background, UINT style = 0);

    int last_result_ = 0;
    int id_ = 0;
    HWND window_ = nullptr;
    HWND parent_window_ = nullptr;
    bool owns_window_ = false;

private:
    static LRESULT WindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void ReleaseWindow();

    WNDPROC previous_procedure_ = nullptr;
    std::function<void()> listener_;
};
