#include <QApplication>
#include <QWindow>

#include "platform/controls/control.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/native_windows.h"
#include "platform/windows/scrolled_dialog.h"

namespace {

struct FocusState {
    HWND focus = nullptr;   // where keys go
    HWND told = nullptr;    // the last window that heard WM_SETFOCUS
    HWND active = nullptr;  // the top-level window around the focus
    HWND capture = nullptr;
    HWND awaited = nullptr;  // the desktop was asked to activate it, and hasn't yet
    bool quiet = false;      // Qt's focus moves at our own wish
    bool elsewhere = false;  // another program is in use
};

FocusState& State() {
    static FocusState state;
    return state;
}

class QuietFocus {
public:
    QuietFocus() : before_(State().quiet) { State().quiet = true; }
    ~QuietFocus() { State().quiet = before_; }
    QuietFocus(const QuietFocus&) = delete;
    QuietFocus& operator=(const QuietFocus&) = delete;

private:
    bool before_;
};

HWND RootOf(HWND window) {
    return window ? GetAncestor(window, GA_ROOT) : nullptr;
}

// Tells the windows concerned that another top-level window is in use now.
void Activate(HWND root) {
    FocusState& state = State();
    if (state.active == root) return;
    const HWND previous = state.active;
    state.active = root;
    SendMessageA(previous, WM_ACTIVATE, WA_INACTIVE, reinterpret_cast<LPARAM>(root));
    if (state.active != root) return;
    SendMessageA(root, WM_ACTIVATE, WA_ACTIVE, reinterpret_cast<LPARAM>(previous));
}

// Moves the focus and tells both windows, the old one first. A handler may move it on.
void MoveFocus(HWND next) {
    FocusState& state = State();
    const HWND previous = state.told;
    state.focus = next;
    if (Window* root = FindWindowRecord(RootOf(next))) root->last_focus = next;
    Activate(RootOf(next));
    if (state.focus != next || state.told == next) return;
    state.told = nullptr;
    SendMessageA(previous, WM_KILLFOCUS, reinterpret_cast<WPARAM>(next), 0);
    if (state.focus != next || state.told == next) return;
    state.told = next;
    SendMessageA(next, WM_SETFOCUS, reinterpret_cast<WPARAM>(previous), 0);
}

// Qt moves the focus from a panel to its owner by itself, past the window manager. That may still
// be busy with the click on the panel, and would activate the panel again.
void AskDesktopToActivate(QWidget& top) {
    if (IsUserElsewhere()) return;
    QWindow* const now = QGuiApplication::focusWindow();
    QWindow* const owner = now ? now->transientParent() : nullptr;
    if (owner) now->setTransientParent(nullptr);
    top.activateWindow();
    if (owner) now->setTransientParent(owner);
}

// Input methods serve the windows that ask for characters.
void PrepareForText(Window& window) {
    if (window.control || !window.widget) return;
    const LRESULT code = SendMessageA(window.handle, WM_GETDLGCODE, 0, 0);
    window.widget->setAttribute(Qt::WA_InputMethodEnabled,
                                (code & (DLGC_WANTALLKEYS | DLGC_WANTCHARS)) != 0);
}

}  // namespace

HWND SetFocus(HWND handle) {
    FocusState& state = State();
    const HWND previous = state.focus;
    if (!handle) {
        FocusLeft();
        return previous;
    }
    Window* window = FindWindowRecord(handle);
    if (!window || !window->widget || IsBlocked(handle)) return nullptr;
    {
        const QuietFocus quiet;
        PrepareForText(*window);
        QWidget* top = window->widget->window();
        const HWND root = RootOf(handle);
        if (top->isVisible() &&
            (QApplication::activeWindow() != top || (state.awaited && state.awaited != root))) {
            state.awaited = root;
            AskDesktopToActivate(*top);
        }
        window->widget->setFocus(Qt::OtherFocusReason);
    }
    MoveFocus(window->control ? window->control->KeyWindow(*window) : handle);
    return previous;
}

void FocusByKey(HWND control) {
    const Window* window = FindWindowRecord(control);
    if (!window || !window->widget) return;
    // From the first such key on, the control that has the focus shows it.
    window->widget->window()->setAttribute(Qt::WA_KeyboardFocusChange);
    SetFocus(control);
    ScrollIntoSight(*window);
    const HWND focus = State().focus;
    const bool has_text = SendMessageA(focus, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL;
    if (has_text) SendMessageA(focus, EM_SETSEL, 0, -1);
    SendMessageA(RootOf(focus), WM_FOCUSBYKEY, 0, reinterpret_cast<LPARAM>(focus));
}

void FocusArrived(HWND window) {
    if (State().quiet) return;
    if (State().awaited == RootOf(window)) State().awaited = nullptr;
    if (State().focus == window) return;
    if (Window* record = FindWindowRecord(window)) PrepareForText(*record);
    MoveFocus(window);
}

void FocusLeft() {
    if (!State().quiet) MoveFocus(nullptr);
}

void ForgetFocus(HWND window) {
    FocusState& state = State();
    if (state.focus == window) state.focus = nullptr;
    if (state.told == window) state.told = nullptr;
    if (state.active == window) state.active = nullptr;
    if (state.capture == window) state.capture = nullptr;
    if (state.awaited == window) state.awaited = nullptr;
}

void LeaveNativeFocus(const Window& window) {
    const QWidget* outer = window.Outer();
    if (!outer) return;
    QWidget* focused = outer->window()->focusWidget();
    if (!focused || (focused != outer && !outer->isAncestorOf(focused))) return;
    const QuietFocus quiet;
    focused->clearFocus();
}

void FollowUser() {
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, qApp,
                     [last = QPointer<QWindow>()](QWindow* now) mutable {
                         // A window that closes loses the keys, too.
                         State().elsewhere = !now && last && last->isVisible();
                         last = now;
                     });
}

bool IsUserElsewhere() {
    return State().elsewhere;
}

void NoteUserIsBack() {
    State().elsewhere = false;
}

HWND FocusWindow() {
    return State().focus;
}
HWND GetFocus() {
    return State().focus;
}
HWND GetActiveWindow() {
    return State().active;
}
HWND SetActiveWindow(HWND handle) {
    const HWND previous = State().active;
    Window* window = FindWindowRecord(RootOf(handle));
    if (!window || !window->Outer() || IsBlocked(window->handle)) return previous;
    // A dialog that chose its field before it showed hasn't got the keys from the screen yet.
    if (previous == window->handle && State().focus && window->Outer()->isActiveWindow())
        return previous;
    const HWND last = window->last_focus;
    const bool can_return = IsWindowVisible(last) && !IsBlocked(last);
    SetFocus(can_return ? last : window->handle);
    return previous;
}

BOOL SetForegroundWindow(HWND window) {
    SetActiveWindow(window);
    BringWindowToTop(RootOf(window));
    return GetActiveWindow() == RootOf(window);
}

HWND SetCapture(HWND window) {
    FocusState& state = State();
    const HWND previous = state.capture;
    state.capture = FindWindowRecord(window) ? window : nullptr;
    if (previous && previous != state.capture) {
        SendMessageA(previous, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(window));
    }
    return previous;
}

HWND GetCapture() {
    return State().capture;
}

BOOL ReleaseCapture() {
    const HWND previous = State().capture;
    State().capture = nullptr;
    if (previous) SendMessageA(previous, WM_CAPTURECHANGED, 0, 0);
    return TRUE;
}
