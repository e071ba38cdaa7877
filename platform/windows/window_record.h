#pragma once

#include <QEvent>
#include <QImage>
#include <QMargins>
#include <QPointer>
#include <QRegion>
#include <QWidget>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/windows/windows.h"

// What a window handle stands for, shared by the sources of the window system.

class Control;
using ControlMaker = std::unique_ptr<Control> (*)();

struct WindowClass {
    std::string name;
    UINT style = 0;
    WNDPROC procedure = nullptr;
    HCURSOR cursor = nullptr;
    HBRUSH background = nullptr;
    HICON icon = nullptr;
    ControlMaker make_control = nullptr;  // of a standard control
};

// What a dialog keeps beside its window.
struct DialogState {
    DLGPROC procedure = nullptr;
    bool ended = false;
    std::intptr_t result = 0;
    int default_button = 0;
    bool modal = false;
};

struct Window {
    Window();
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    HWND handle = nullptr;
    WindowClass* window_class = nullptr;
    WNDPROC procedure = nullptr;
    std::intptr_t user_data = 0;
    std::intptr_t message_result = 0;
    int id = 0;
    DWORD style = 0;
    DWORD extended_style = 0;
    HWND parent = nullptr;       // of a child its parent, of a top-level window its owner
    std::vector<HWND> children;  // in the order in which Tab visits them
    std::string text;            // where no control keeps it
    HFONT font = nullptr;
    bool enabled = true;
    bool created = false;       // WM_CREATE has been answered
    bool tell_at_show = false;  // a top-level window hears of its size when it first shows
    bool ending = false;
    bool smooth_wheel = false;  // hears of parts of the wheel's steps
    HWND last_focus = nullptr;  // of a top-level window: where the focus was when it left

    QPointer<QWidget> widget;  // its client area, with the border around it
    QPointer<QWidget> frame;   // around widget and menu bar or scroll bars, where there are any
    QPoint shift;              // of a button that stays in sight while its dialog scrolls
    HMENU menu = nullptr;

    std::shared_ptr<QImage> picture;  // what the program has painted
    bool program_painted = false;     // a control that shows the picture instead of its own look
    QRegion invalid;                  // in client coordinates
    bool erase = true;

    QSize told_size{-1, -1};  // last heard of by WM_SIZE and WM_MOVE
    QPoint told_position{-1000000, -1000000};
    // Of a hidden top-level window, where its inside will be: GNOME's desktop moves it meanwhile.
    std::optional<QPoint> hidden_at;

    std::unique_ptr<DialogState> dialog;
    std::unique_ptr<Control> control;

    [[nodiscard]] bool IsChild() const { return (style & WS_CHILD) != 0; }
    // The widget that stands for the whole window on the screen.
    [[nodiscard]] QWidget* Outer() const { return frame ? frame.data() : widget.data(); }
    // Width of the border around the client area.
    [[nodiscard]] int Border() const;
    [[nodiscard]] QSize ClientSize() const;
};

// Null for null, unknown and ended handles. A record outlives its window until the outermost
// message has been dealt with, so it may be used on after any call; ask again whether it lives.
[[nodiscard]] Window* FindWindowRecord(HWND window);
// The window that the widget or one of the widgets around it belongs to; null for Qt's own.
[[nodiscard]] HWND WindowOfWidget(const QWidget* widget);
void BindWidget(const QWidget* widget, HWND window);
// All top-level windows in the order of their making.
[[nodiscard]] std::vector<HWND> TopLevelWindows();

// The Qt application, made on first use.
void EnsureApplication();

// Calls the window's own procedure, now.
LRESULT CallWindow(Window& window, UINT message, WPARAM wParam, LPARAM lParam);
// How many window procedures are running.
[[nodiscard]] int CallDepth();

// The procedure of every standard control.
LRESULT ControlProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
[[nodiscard]] std::vector<WindowClass> StandardControlClasses();

// Tells a window by WM_SIZE and WM_MOVE where its widget is, if it hasn't heard yet.
void TellGeometry(HWND window);
// Where the client area begins on the screen.
[[nodiscard]] QPoint ClientOrigin(const Window& window);
// The desktop's title bar and borders around a top-level window; they count as the window's own.
[[nodiscard]] QMargins FrameOf(const Window& window);
// Gives the inside of the frame a size.
void ResizeInside(const Window& window, const QSize& size);
// Makes the frame the outermost widget of a top-level window that had none.
void PutIntoFrame(Window& window, std::unique_ptr<QWidget> frame);

[[nodiscard]] inline RECT ToRect(const QRect& rectangle) {
    return {rectangle.x(), rectangle.y(), rectangle.x() + rectangle.width(),
            rectangle.y() + rectangle.height()};
}

// Copies at most size - 1 bytes, never a part of a character.
int CopyText(const std::string& text, char* out, int size);

// Takes Qt's own focus out of a window that is about to hide, without moving it elsewhere.
void LeaveNativeFocus(const Window& window);
// Moves the focus as the keyboard does: a field's text is marked.
void FocusByKey(HWND control);
// Focus and activation follow Qt where Qt moved them.
void FocusArrived(HWND window);
void FocusLeft();
void ForgetFocus(HWND window);
// The window that keys go to; null when the focus is outside.
[[nodiscard]] HWND FocusWindow();
// The window or a window around it is disabled.
[[nodiscard]] bool IsBlocked(HWND window);

// Painting.
[[nodiscard]] QRect ClientArea(const Window& window);
void ResizePicture(Window& window);
void ForgetPainting(HWND window);
// The next window that waits for WM_PAINT.
[[nodiscard]] HWND NextWindowToPaint();
[[nodiscard]] bool HasWindowToPaint();
// Lets Qt's own paint event of a control show what the program has painted instead.
bool PaintForControl(QWidget& widget);
// Shows what is drawn through contexts that are still held.
void ShowHeldDrawing();
