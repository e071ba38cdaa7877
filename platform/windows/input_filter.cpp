#include "platform/windows/input_filter.h"

#include <QApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMenuBar>
#include <QMouseEvent>
#include <QWheelEvent>
#include <QWindow>
#include <cstdlib>
#include <optional>
#include <utility>

#include "platform/controls/control.h"
#include "platform/desktop/desktop_frame.h"
#include "platform/windows/drop_files.h"
#include "platform/windows/held_keys.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"

namespace {

HWND KeyWindowOf(HWND handle) {
    const Window* window = FindWindowRecord(handle);
    return window && window->control ? window->control->KeyWindow(*window) : handle;
}

bool IsTopLevelBlocked(const QWidget& widget) {
    return IsBlocked(WindowOfWidget(widget.window()));
}

int MouseKeys(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers) {
    int keys = 0;
    if (buttons & Qt::LeftButton) keys |= MK_LBUTTON;
    if (buttons & Qt::RightButton) keys |= MK_RBUTTON;
    if (buttons & Qt::MiddleButton) keys |= MK_MBUTTON;
    if (modifiers & Qt::ShiftModifier) keys |= MK_SHIFT;
    if (modifiers & Qt::ControlModifier) keys |= MK_CONTROL;
    return keys;
}

UINT MouseMessage(const QMouseEvent& event, const Window& target) {
    if (event.type() == QEvent::MouseMove) return WM_MOUSEMOVE;
    UINT down = 0;
    if (event.button() == Qt::LeftButton) down = WM_LBUTTONDOWN;
    if (event.button() == Qt::RightButton) down = WM_RBUTTONDOWN;
    if (event.button() == Qt::MiddleButton) down = WM_MBUTTONDOWN;
    if (!down) return 0;
    if (event.type() == QEvent::MouseButtonRelease) return down + 1;
    const bool tells_double = target.control || (target.window_class->style & CS_DBLCLKS);
    return event.type() == QEvent::MouseButtonDblClick && tells_double ? down + 2 : down;
}

LPARAM ScreenPoint(const QPoint& point) {
    return MAKELPARAM(point.x(), point.y());
}

// Disabled controls and those that are only looked at leave the mouse to what is behind them.
HWND MouseTarget(HWND window, const QPoint& screen) {
    const Window* record = FindWindowRecord(window);
    while (record && record->IsChild()) {
        const bool takes_mouse =
            record->enabled &&
            SendMessageA(record->handle, WM_NCHITTEST, 0, ScreenPoint(screen)) != HTTRANSPARENT;
        if (takes_mouse) break;
        record = FindWindowRecord(record->parent);
    }
    return record && !IsBlocked(record->handle) ? record->handle : nullptr;
}

// A press on a window that waits for a dialog brings the dialog forward.
void ShowWhatBlocks() {
    const auto windows = TopLevelWindows();
    for (auto place = windows.rbegin(); place != windows.rend(); ++place) {
        const Window* window = FindWindowRecord(*place);
        if (!window || !window->dialog || !window->dialog->modal || !window->enabled) continue;
        SetForegroundWindow(*place);
        window->Outer()->activateWindow();
        return;
    }
}

// Where the left button went down, until the mouse has left that place: no hand lies still while it
// clicks, and a finger least of all.
std::optional<QPoint> place_of_click;

void FollowClick(const QMouseEvent& event) {
    constexpr int kHand = 3, kFinger = 10;  // pixels
    const QPoint place = event.globalPosition().toPoint();
    const bool is_press =
        event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    if (is_press && event.button() == Qt::LeftButton) place_of_click = place;
    const QPoint way = place - place_of_click.value_or(place);
    const bool by_finger = event.pointerType() == QPointingDevice::PointerType::Finger;
    const int reach = by_finger ? kFinger : kHand;
    const bool is_held = (event.buttons() | event.button()).testFlag(Qt::LeftButton);
    if (!is_held || std::abs(way.x()) > reach || std::abs(way.y()) > reach) place_of_click.reset();
}

bool FilterMouse(QWidget& widget, const QMouseEvent& event) {
    FollowClick(event);
    const QPoint screen = place_of_click.value_or(event.globalPosition().toPoint());
    NoteCursorPosition(screen);
    NoteKeysNow(event);
    if (IsTopLevelBlocked(widget)) {
        if (event.type() == QEvent::MouseButtonPress) ShowWhatBlocks();
        return true;
    }
    const HWND source = WindowOfWidget(&widget);
    if (!source) return false;
    if (place_of_click && event.type() == QEvent::MouseMove) return true;
    const HWND capture = GetCapture();
    const HWND target = capture ? capture : MouseTarget(source, screen);
    const Window* window = FindWindowRecord(target);
    if (!window) return true;
    const UINT message = MouseMessage(event, *window);
    if (!message) return true;
    const QPoint point = screen - ClientOrigin(*window);
    KeptEvent kept{std::shared_ptr<QEvent>(event.clone()), target == source ? &widget : nullptr};
    PostInput({target,
               message,
               static_cast<WPARAM>(MouseKeys(event.buttons(), event.modifiers())),
               MAKELPARAM(point.x(), point.y()),
               0,
               {},
               0},
              std::move(kept));
    return true;
}

// Wheels and touch pads that report parts of a step are added up for windows of our own.
int WholeSteps(int delta, bool vertical) {
    static int rests[2] = {0, 0};
    int& rest = rests[vertical ? 1 : 0];
    if ((delta > 0) != (rest > 0)) rest = 0;
    rest += delta;
    const int whole = rest / WHEEL_DELTA * WHEEL_DELTA;
    rest -= whole;
    return whole;
}

bool FilterWheel(QWidget& widget, const QWheelEvent& event) {
    if (IsTopLevelBlocked(widget)) return true;
    const HWND source = WindowOfWidget(&widget);
    if (!source) return false;
    const QPoint screen = event.globalPosition().toPoint();
    NoteCursorPosition(screen);
    const HWND target = MouseTarget(source, screen);
    const Window* window = FindWindowRecord(target);
    if (!window) return true;
    const auto post = [&](UINT message, int delta) {
        if (delta == 0) return;
        if (!window->control && !window->smooth_wheel)
            delta = WholeSteps(delta, message == WM_MOUSEWHEEL);
        if (delta == 0) return;
        const int keys = MouseKeys(event.buttons(), event.modifiers());
        PostInput({target, message, MAKEWPARAM(keys, delta), ScreenPoint(screen), 0, {}, 0},
                  {std::shared_ptr<QEvent>(event.clone()), target == source ? &widget : nullptr});
    };
    // Sideways the event counts to the left, and the message to the right.
    const QPoint turned = event.angleDelta();
    post(WM_MOUSEWHEEL, turned.y());
    // A control gets the whole event with the first message.
    if (!window->control || turned.y() == 0) post(WM_MOUSEHWHEEL, -turned.x());
    return true;
}

// A key that is still held from before a dialog opened or closed wasn't meant for what is there
// now.
bool IsHeldFromBefore(HWND top, bool repeated) {
    static HWND pressed_in = nullptr;
    static unsigned loops = 0;
    if (repeated) return !IsWindow(pressed_in) || LoopCount() != loops;
    pressed_in = top;
    loops = LoopCount();
    return false;
}

// The menu bar keeps Qt's focus after a menu that was opened by a key from another window: the next
// key is the window's again.
QWidget& LeaveIdleMenuBar(QWidget& widget) {
    const auto* const bar = qobject_cast<const QMenuBar*>(&widget);
    if (!bar || bar->activeAction()) return widget;
    SetActiveWindow(WindowOfWidget(bar->parentWidget()));
    SetFocus(GetFocus());
    QWidget* const focus = QApplication::focusWidget();
    return focus ? *focus : widget;
}

// X11 reports each auto-repeat of a held key as a release and a press with the same time stamp. Qt
// takes them for true ones when the press arrives a little later.
bool IsRepeated(const QKeyEvent& event) {
    static quint32 let_go = 0;  // scan code
    static quint64 time = 0;
    const bool at_once = event.nativeScanCode() == let_go && event.timestamp() == time;
    if (event.type() == QEvent::KeyRelease) {
        let_go = event.nativeScanCode();
        time = event.timestamp();
        return event.isAutoRepeat() || IsScanCodeHeld(let_go).value_or(false);
    }
    return event.isAutoRepeat() || (at_once && let_go != 0);
}

bool FilterKey(QWidget& hearer, const QKeyEvent& event) {
    const bool pressed = event.type() == QEvent::KeyPress;
    const bool repeated = IsRepeated(event);
    if (!pressed && repeated) return true;
    NoteKeysNow(event);
    if (IsTopLevelBlocked(hearer)) return true;
    QWidget& widget = pressed ? LeaveIdleMenuBar(hearer) : hearer;
    const HWND source = WindowOfWidget(&widget);
    if (!source) return false;
    if (pressed && IsHeldFromBefore(GetAncestor(source, GA_ROOT), repeated)) return true;
    const int key = VirtualKey(event);
    const std::shared_ptr<QEvent> copy(event.clone());
    const bool is_system = (event.modifiers() & Qt::AltModifier) && key != VK_MENU &&
                           !(event.modifiers() & Qt::ControlModifier);
    const UINT message = (is_system ? WM_SYSKEYDOWN : WM_KEYDOWN) + (pressed ? 0 : 1);
    const LPARAM was_down = !pressed || repeated ? KEY_WAS_DOWN : 0;
    const LPARAM details = 1 | was_down | (pressed ? 0 : 0x80000000);
    PostInput({GetAncestor(source, GA_ROOT), message, static_cast<WPARAM>(key), details, 0, {}, 0},
              {copy, &widget, true});
    return true;
}

// What an input method has composed arrives character by character.
bool FilterInputMethod(QWidget& widget, const QInputMethodEvent& event) {
    if (IsTopLevelBlocked(widget)) return true;
    const HWND source = WindowOfWidget(&widget);
    if (!source || event.commitString().isEmpty()) return false;
    for (const char32_t character : event.commitString().toUcs4()) {
        const QString text = QString::fromUcs4(&character, 1);
        const auto key =
            std::make_shared<QKeyEvent>(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, text);
        PostInput({GetAncestor(source, GA_ROOT), WM_CHAR, character, 1, 0, {}, 0},
                  {key, &widget, true});
    }
    QInputMethodEvent composed;
    QCoreApplication::sendEvent(&widget, &composed);
    return true;
}

void NoteFocusIn(const QWidget& widget) {
    const HWND window = WindowOfWidget(&widget);
    if (!window) return;
    if (IsBlocked(GetAncestor(window, GA_ROOT))) {
        ShowWhatBlocks();
    } else {
        FocusArrived(KeyWindowOf(window));
    }
}

void NoteFocusOut(const QWidget& widget, const QFocusEvent& event) {
    if (event.reason() == Qt::PopupFocusReason || event.reason() == Qt::MenuBarFocusReason) return;
    const HWND window = WindowOfWidget(&widget);
    if (!window || KeyWindowOf(window) != FocusWindow()) return;
    if (!WindowOfWidget(QApplication::focusWidget())) FocusLeft();
}

// Only what comes from the screen becomes a message. What is played back, or sent by Qt itself,
// reaches the widget that it is meant for, or to which that one hands it on (a list its scroll
// bar), and not those around it.
bool FilterSentEvent(const QObject& object, const QEvent& event) {
    return PlayedInto(&event) != &object && IsAroundPlayed(object);
}

// The second click of a double one is meant for what the first has hit. Where that has opened or
// closed a window, something else lies there.
bool IsStraySecondClick(const QWindow& window, const QEvent& event) {
    static MousePress first;
    static QPointer<const QWindow> hit;
    static bool is_stray = false;
    switch (event.type()) {
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick: {
            const MousePress press(static_cast<const QMouseEvent&>(event));
            is_stray = hit != &window && first.IsDoubledBy(press);
            if (is_stray) return true;
            // A menu also gets the press beside it that closes it.
            first = window.geometry().contains(press.place) ? press : MousePress();
            hit = &window;
            return false;
        }
        case QEvent::MouseMove:
            is_stray &= static_cast<const QMouseEvent&>(event).buttons() != Qt::NoButton;
            return is_stray;
        case QEvent::MouseButtonRelease:
            return std::exchange(is_stray, false);
        default:
            return false;
    }
}

class InputFilter : public QObject {
public:
    bool eventFilter(QObject* object, QEvent* event) override {
        if (object->isWindowType())
            return IsStraySecondClick(static_cast<QWindow&>(*object), *event);
        if (!object->isWidgetType()) return false;
        auto& widget = static_cast<QWidget&>(*object);
        switch (event->type()) {
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonRelease:
            case QEvent::MouseButtonDblClick:
            case QEvent::MouseMove:
                if (!event->spontaneous()) return FilterSentEvent(*object, *event);
                return FilterMouse(widget, static_cast<QMouseEvent&>(*event));
            case QEvent::Wheel:
                if (!event->spontaneous()) return FilterSentEvent(*object, *event);
                return FilterWheel(widget, static_cast<QWheelEvent&>(*event));
            case QEvent::KeyPress:
            case QEvent::KeyRelease:
                if (!event->spontaneous()) return FilterSentEvent(*object, *event);
                return FilterKey(widget, static_cast<QKeyEvent&>(*event));
            case QEvent::InputMethod:
                return FilterInputMethod(widget, static_cast<QInputMethodEvent&>(*event));
            case QEvent::FocusIn:
                NoteFocusIn(widget);
                return false;
            case QEvent::FocusOut:
                NoteFocusOut(widget, static_cast<QFocusEvent&>(*event));
                return false;
            case QEvent::ContextMenu:
            case QEvent::Shortcut:
            case QEvent::ShortcutOverride:
                return IsTopLevelBlocked(widget);
            case QEvent::DragEnter:
            case QEvent::DragMove:
            case QEvent::Drop: {
                const HWND window = WindowOfWidget(&widget);
                return window && HandleFileDrag(window, static_cast<QDropEvent&>(*event));
            }
            case QEvent::Polish:
                // A tip that hangs over a button is no reason to miss it. Only a window that stays
                // on top from the start keeps the other flag on X11.
                if (widget.windowType() == Qt::ToolTip)
                    widget.setWindowFlags(widget.windowFlags() | Qt::WindowTransparentForInput |
                                          Qt::WindowStaysOnTopHint);
                return false;
            case QEvent::Hide:
                if (widget.isWindow()) NoteClosedWindow();
                // The release of a button over a minimised window is never heard of.
                if (GetCapture() && GetCapture() == WindowOfWidget(&widget)) ReleaseCapture();
                LetGoOfPressed(&widget);
                return false;
            case QEvent::Show:
                if (widget.windowType() == Qt::Popup) LetGoOfPressed();
                return false;
            case QEvent::Paint:
                return PaintForControl(widget);
            default:
                return false;
        }
    }
};

}  // namespace

void DirectInput(MSG& message, KeptEvent& kept) {
    if (kept.goes_to_focus) {
        kept.goes_to_focus = false;
        // Without a focus the top-level window hears the keys, so that its dialog keys go on
        // working.
        const HWND focus = FocusWindow();
        if (focus && GetAncestor(focus, GA_ROOT) == message.hwnd && !IsBlocked(focus)) {
            message.hwnd = focus;
        }
        const Window* window = FindWindowRecord(message.hwnd);
        QWidget* focused =
            window && window->widget ? window->widget->window()->focusWidget() : nullptr;
        const bool is_its_own = focused && KeyWindowOf(WindowOfWidget(focused)) == message.hwnd;
        if (window) kept.widget = is_its_own ? focused : window->widget.data();
        return;
    }
    const HWND capture = GetCapture();
    const Window* window = FindWindowRecord(capture);
    const bool is_mouse = message.message >= WM_MOUSEMOVE && message.message <= WM_MBUTTONDBLCLK;
    constexpr int kButtons = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;
    if (message.message == WM_MOUSEMOVE && (message.wParam & kButtons) == 0) {
        // Whoever follows the mouse has missed the release.
        if (capture) ReleaseCapture();
        return;
    }
    if (!is_mouse || !window || message.hwnd == capture) return;
    const auto& event = static_cast<const QMouseEvent&>(*kept.event);
    const QPoint point = event.globalPosition().toPoint() - ClientOrigin(*window);
    message.hwnd = capture;
    message.lParam = MAKELPARAM(point.x(), point.y());
    kept.widget = nullptr;
}

void InstallInputFilter() {
    static InputFilter filter;
    static const bool installed = [] {
        qApp->installEventFilter(&filter);
        return true;
    }();
    static_cast<void>(installed);
}

void SetSmoothWheel(HWND window) {
    if (Window* const record = FindWindowRecord(window)) record->smooth_wheel = true;
}
