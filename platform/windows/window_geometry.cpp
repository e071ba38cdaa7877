#include <QApplication>
#include <QScreen>
#include <QStyle>
#include <QTimer>
#include <QWindow>
#include <chrono>

#include "platform/controls/control.h"
#include "platform/desktop/desktop_frame.h"
#include "platform/windows/dialogs.h"
#include "platform/windows/native_windows.h"
#include "platform/windows/picture_widget.h"
#include "platform/windows/window_record.h"
#include "platform/windows/window_table.h"

namespace {

QPoint ChildOffset(const Window& window) {
    const Window* parent = window.IsChild() ? FindWindowRecord(window.parent) : nullptr;
    return parent ? QPoint(parent->Border(), parent->Border()) + window.shift : QPoint(0, 0);
}

// The inside of a top-level window, where it is or, as long as it is hidden, will be.
QRect PlaceOf(const Window& window) {
    const QRect now = window.Outer()->geometry();
    return {window.hidden_at.value_or(now.topLeft()), now.size()};
}

void MoveTo(Window& window, const QPoint& corner) {
    QWidget& outer = *window.Outer();
    if (!outer.isWindow()) {
        outer.move(corner + ChildOffset(window));
        return;
    }
    const QMargins frame = FrameOf(window);
    const QPoint inside = corner + QPoint(frame.left(), frame.top());
    if (window.hidden_at) window.hidden_at = inside;
    outer.setGeometry(QRect(inside, outer.size()));
}

int SizeState(const QWidget& outer) {
    if (!outer.isWindow()) return SIZE_RESTORED;
    if (outer.isMinimized()) return SIZE_MINIMIZED;
    return outer.isMaximized() ? SIZE_MAXIMIZED : SIZE_RESTORED;
}

QRect NormalRectangle(const Window& window) {
    const QWidget& outer = *window.Outer();
    if (window.IsChild()) return outer.geometry().translated(-ChildOffset(window));
    const bool is_normal = !outer.isMaximized() && !outer.isMinimized();
    return (is_normal ? PlaceOf(window) : outer.normalGeometry()).marginsAdded(FrameOf(window));
}

void ShowTopLevel(Window& window, int command) {
    QWidget& outer = *window.Outer();
    const bool wants_keys = command != SW_SHOWNOACTIVATE;
    const bool activate = wants_keys && !IsUserElsewhere();
    if (window.hidden_at) {
        const QRect place = PlaceOf(window);
        // A busy desktop moves the hidden window only after this, and Qt asks for no place that it
        // believes the window to have.
        if (QWindow* const native = outer.windowHandle())
            native->setPosition(place.topLeft() + QPoint(0, 1));
        outer.setGeometry(place);
    }
    window.hidden_at.reset();
    outer.setAttribute(Qt::WA_ShowWithoutActivating, !activate);
    if (command == SW_SHOWMAXIMIZED) {
        outer.showMaximized();
    } else if (command == SW_SHOWMINIMIZED || command == SW_MINIMIZE) {
        outer.showMinimized();
        return;
    } else if (command == SW_SHOWNORMAL || command == SW_RESTORE) {
        outer.showNormal();
    } else {
        outer.show();
    }
    if (activate) {
        outer.raise();
    } else if (outer.isWindow()) {
        wants_keys ? CallUser(outer) : TakeBackCall(outer);
    }
}

void Hide(Window& window) {
    const HWND handle = window.handle;
    CallWindow(window, WM_SHOWWINDOW, FALSE, 0);
    if (!IsWindow(handle)) return;
    window.style &= ~WS_VISIBLE;
    LeaveNativeFocus(window);
    const QWidget& outer = *window.Outer();
    if (outer.isWindow() && !outer.isMaximized()) window.hidden_at = PlaceOf(window).topLeft();
    window.Outer()->hide();
    if (!window.IsChild() && GetActiveWindow() == handle) SetActiveWindow(window.parent);
}

// A tiling desktop leaves a window as it is, and Qt doesn't tell the widget.
void FollowDesktop(QWidget& outer) {
    constexpr std::chrono::milliseconds kAnswer{500}, kLateAnswer{3000};
    for (const auto after : {kAnswer, kLateAnswer}) {
        QTimer::singleShot(after, &outer, [&outer] {
            if (outer.isVisible()) outer.setGeometry(outer.windowHandle()->geometry());
        });
    }
}

}  // namespace

QMargins FrameOf(const Window& window) {
    const QWidget* outer = window.Outer();
    if (!outer || !outer->isWindow() || (outer->windowFlags() & Qt::FramelessWindowHint)) return {};
    return GetDesktopFrame();
}

// Windows without a sizing border keep the size that the program gives them.
void ResizeInside(const Window& window, const QSize& size) {
    QWidget& outer = *window.Outer();
    if (outer.isWindow() && outer.isVisible() && outer.size() != size) FreeSize(outer);
    if (outer.isWindow() && !(window.style & WS_THICKFRAME)) {
        outer.setFixedSize(size);
        return;
    }
    if (outer.isWindow()) {
        outer.setMinimumSize(0, 0);
        outer.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    }
    outer.resize(size);
    if (outer.isWindow() && outer.isVisible()) FollowDesktop(outer);
}

QPoint ClientOrigin(const Window& window) {
    if (!window.widget) return {0, 0};
    return window.widget->mapToGlobal(QPoint(window.Border(), window.Border()));
}

void TellGeometry(HWND handle) {
    Window* window = FindWindowRecord(handle);
    if (!window || !window->created || window->ending || !window->widget) return;
    const QSize size = window->ClientSize();
    if (!window->control && (!window->picture || window->told_size != size)) ResizePicture(*window);
    if (window->tell_at_show) return;
    const QPoint position =
        window->IsChild() ? window->widget->pos() - ChildOffset(*window) : ClientOrigin(*window);
    if (position != window->told_position) {
        window->told_position = position;
        CallWindow(*window, WM_MOVE, 0, MAKELPARAM(position.x(), position.y()));
        if (!IsWindow(handle)) return;
    }
    if (size == window->told_size) return;
    window->told_size = size;
    CallWindow(*window, WM_SIZE, static_cast<WPARAM>(SizeState(*window->Outer())),
               MAKELPARAM(size.width(), size.height()));
}

BOOL SetWindowPos(HWND handle, HWND after, int x, int y, int width, int height, UINT flags) {
    Window* window = FindWindowRecord(handle);
    if (!window || !window->Outer()) return FALSE;
    QWidget& outer = *window->Outer();
    if (!(flags & SWP_NOSIZE)) {
        QSize size = QSize(width, height).shrunkBy(FrameOf(*window)).expandedTo(QSize(0, 0));
        if (window->control) size = window->control->Fit(*window, size);
        ResizeInside(*window, size);
    }
    if (!(flags & SWP_NOMOVE)) MoveTo(*window, QPoint(x, y));
    if (!(flags & SWP_NOZORDER)) {
        after == HWND_BOTTOM ? outer.lower() : outer.raise();
    }
    TellGeometry(handle);
    if (flags & SWP_SHOWWINDOW) {
        ShowWindow(handle, (flags & SWP_NOACTIVATE) ? SW_SHOWNOACTIVATE : SW_SHOW);
    }
    if (flags & SWP_HIDEWINDOW) ShowWindow(handle, SW_HIDE);
    return TRUE;
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint) {
    const BOOL moved =
        SetWindowPos(window, nullptr, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
    if (moved && repaint) UpdateWindow(window);
    return moved;
}

BOOL BringWindowToTop(HWND window) {
    return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

BOOL ShowWindow(HWND handle, int command) {
    Window* window = FindWindowRecord(handle);
    if (!window || !window->Outer()) return FALSE;
    const bool was_visible = (window->style & WS_VISIBLE) != 0;
    if (command == SW_HIDE) {
        if (was_visible) Hide(*window);
        return was_visible;
    }
    if (!was_visible) {
        CallWindow(*window, WM_SHOWWINDOW, TRUE, 0);
        if (!IsWindow(handle)) return FALSE;
        window->style |= WS_VISIBLE;
        InvalidateRect(handle, nullptr, TRUE);
    }
    if (window->IsChild()) {
        window->widget->show();
        return was_visible;
    }
    ShowTopLevel(*window, command);
    window->tell_at_show = false;
    TellGeometry(handle);
    if (IsWindow(handle) && command != SW_SHOWNOACTIVATE && command != SW_MINIMIZE &&
        command != SW_SHOWMINIMIZED) {
        SetActiveWindow(handle);
    }
    return was_visible;
}

BOOL IsWindowVisible(HWND handle) {
    const Window* window = FindWindowRecord(handle);
    if (!window || !(window->style & WS_VISIBLE)) return FALSE;
    return window->IsChild() ? IsWindowVisible(window->parent) : TRUE;
}

namespace {

// A button that turns grey leaves the keys to the one that Enter presses.
void HandKeysOn(HWND button) {
    const HWND dialog = GetAncestor(button, GA_ROOT);
    const Window* const window = FindWindowRecord(dialog);
    const LRESULT code = SendMessageA(button, WM_GETDLGCODE, 0, 0);
    if (!window || !window->dialog || !window->dialog->modal || window->last_focus != button ||
        !(code & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)))
        return;
    const int chosen = window->dialog->default_button;
    const HWND usual = GetDlgItem(dialog, chosen ? chosen : IDOK);
    SetFocus(IsWindowEnabled(usual) ? usual : GetNextDlgTabItem(dialog, button, FALSE));
}

}  // namespace

BOOL EnableWindow(HWND handle, BOOL enable) {
    Window* window = FindWindowRecord(handle);
    if (!window) return FALSE;
    const bool was_disabled = !window->enabled;
    if (window->enabled == (enable != FALSE)) return was_disabled;
    if (!enable) CallWindow(*window, WM_CANCELMODE, 0, 0);
    if (!IsWindow(handle)) return was_disabled;
    window->enabled = enable != FALSE;
    // A disabled top-level window only holds back its input: greyed, it would lose the focus.
    if (window->IsChild() && window->widget) {
        if (!enable) LeaveNativeFocus(*window);
        window->widget->setEnabled(enable != FALSE);
    }
    CallWindow(*window, WM_ENABLE, static_cast<WPARAM>(enable != FALSE), 0);
    if (!enable) HandKeysOn(handle);
    return was_disabled;
}

BOOL IsWindowEnabled(HWND handle) {
    const Window* window = FindWindowRecord(handle);
    return window && window->enabled;
}

bool IsBlocked(HWND handle) {
    for (const Window* window = FindWindowRecord(handle); window;
         window = window->IsChild() ? FindWindowRecord(window->parent) : nullptr) {
        if (!window->enabled) return true;
    }
    return false;
}

BOOL GetWindowPlacement(HWND handle, WINDOWPLACEMENT* placement) {
    const Window* window = FindWindowRecord(handle);
    if (!window || !window->Outer() || !placement) return FALSE;
    placement->showCmd = SW_SHOWNORMAL;
    if (window->Outer()->isMaximized()) placement->showCmd = SW_SHOWMAXIMIZED;
    if (window->Outer()->isMinimized()) placement->showCmd = SW_SHOWMINIMIZED;
    placement->rcNormalPosition = ToRect(NormalRectangle(*window));
    return TRUE;
}

BOOL GetWindowRect(HWND handle, RECT* rectangle) {
    if (!rectangle) return FALSE;
    if (handle == GetDesktopWindow()) {
        *rectangle = ToRect(QGuiApplication::primaryScreen()->geometry());
        return TRUE;
    }
    const Window* window = FindWindowRecord(handle);
    if (!window || !window->Outer()) return FALSE;
    const QWidget& outer = *window->Outer();
    const QRect now(outer.mapToGlobal(QPoint(0, 0)), outer.size());
    *rectangle =
        ToRect((window->hidden_at ? PlaceOf(*window) : now).marginsAdded(FrameOf(*window)));
    return TRUE;
}

BOOL GetClientRect(HWND handle, RECT* rectangle) {
    if (!rectangle) return FALSE;
    *rectangle = {};
    const Window* window = FindWindowRecord(handle);
    if (!window) return FALSE;
    *rectangle = ToRect(QRect(QPoint(0, 0), window->ClientSize()));
    return TRUE;
}

BOOL ScreenToClient(HWND handle, POINT* point) {
    const Window* window = FindWindowRecord(handle);
    if (!window || !point) return FALSE;
    const QPoint origin = ClientOrigin(*window);
    *point = {point->x - origin.x(), point->y - origin.y()};
    return TRUE;
}

BOOL ClientToScreen(HWND handle, POINT* point) {
    const Window* window = FindWindowRecord(handle);
    if (!window || !point) return FALSE;
    const QPoint origin = ClientOrigin(*window);
    *point = {point->x + origin.x(), point->y + origin.y()};
    return TRUE;
}
