#include <QApplication>
#include <QCursor>

#include "platform/desktop/desktop_frame.h"
#include "platform/drawing/native_drawing.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"

namespace {

// A control's own cursor, put aside while the program shows another one over it.
struct SavedCursor {
    HWND window = nullptr;
    QCursor cursor;
};

struct CursorState {
    SavedCursor saved;
    HCURSOR current = nullptr;
    QPoint position;
    HWND under = nullptr;  // the window that the mouse was last in
};

CursorState& State() {
    static CursorState state;
    return state;
}

QWidget* WidgetUnder() {
    const Window* window = FindWindowRecord(State().under);
    return window ? window->widget.data() : nullptr;
}

}  // namespace

HCURSOR SetCursor(HCURSOR cursor) {
    const HCURSOR previous = State().current;
    State().current = cursor;
    QWidget* widget = WidgetUnder();
    if (!widget) return previous;
    const Window* window = FindWindowRecord(State().under);
    if (window->control && State().saved.window != State().under) {
        State().saved = {State().under, widget->cursor()};
    }
    if (cursor) {
        widget->setCursor(NativeCursor(cursor));
    } else {
        widget->setCursor(Qt::BlankCursor);
    }
    return previous;
}

void ShowWaitCursor(BOOL show) {
    if (show) {
        QGuiApplication::setOverrideCursor(Qt::WaitCursor);
        LetClosedWindowsGo();
    } else {
        QGuiApplication::restoreOverrideCursor();
    }
}

void NoteCursorPosition(const QPoint& position) {
    State().position = position;
}

BOOL GetCursorPos(POINT* point) {
    if (!point) return FALSE;
    *point = {State().position.x(), State().position.y()};
    return TRUE;
}

void AskForCursor(HWND window, UINT message) {
    State().under = window;
    if (GetCapture()) return;
    SendMessageA(window, WM_SETCURSOR, reinterpret_cast<WPARAM>(window),
                 MAKELPARAM(HTCLIENT, static_cast<int>(message)));
}

void RestoreCursor(HWND window) {
    if (State().saved.window != window) return;
    if (QWidget* widget = WidgetUnder()) widget->setCursor(State().saved.cursor);
    State().saved = {};
}

void ForgetCursor(HWND window) {
    if (State().saved.window == window) State().saved = {};
    if (State().under == window) State().under = nullptr;
}
