#include "platform/desktop/desktop_frame.h"

#include <QAbstractNativeEventFilter>
#include <QDialog>
#include <QEventLoop>
#include <QGuiApplication>
#include <QScreen>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <chrono>
#include <memory>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

#include "platform/desktop/free_area.h"
#include "platform/desktop/x11_display.h"
#include "platform/drawing/device_context.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/native_windows.h"
#include "platform/windows/windows.h"

// These headers spoil many names, so they come last.
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <xcb/xproto.h>

namespace {

// A desktop that has just started may take its time.
constexpr std::chrono::seconds kPatience{3};
// LXDE's and LXQt's answers zeros until it has taken the window on.
constexpr std::chrono::milliseconds kSecondThought{200};

long Number(Display* display, const char* name) {
    return static_cast<long>(XInternAtom(display, name, False));
}

// One that has ended leaves the list of what it does behind, but not its window.
bool HasDesktop(Window root) {
    const std::vector<long> manager = ReadX11Numbers(root, "_NET_SUPPORTING_WM_CHECK");
    return !manager.empty() &&
           ReadX11Numbers(static_cast<Window>(manager[0]), "_NET_SUPPORTING_WM_CHECK") == manager;
}

bool TellsFrames(Display* display, Window root) {
    if (!HasDesktop(root)) return false;
    const std::vector<long> abilities = ReadX11Numbers(root, "_NET_SUPPORTED");
    return std::ranges::find(abilities, Number(display, "_NET_FRAME_EXTENTS")) != abilities.end();
}

void SetState(const QWidget& window, bool set, const char* name) {
    Display* display = GetX11Display();
    if (!display) return;
    XEvent request{};
    request.xclient.type = ClientMessage;
    request.xclient.window = window.winId();
    request.xclient.message_type = XInternAtom(display, "_NET_WM_STATE", False);
    request.xclient.format = 32;
    request.xclient.data.l[0] = set ? 1 : 0;
    request.xclient.data.l[1] = Number(display, name);
    XSendEvent(display, DefaultRootWindow(display), False,
               SubstructureNotifyMask | SubstructureRedirectMask, &request);
    XFlush(display);
}

// Minimised from the start, and in no list, it gets its frame without being seen. There is a
// request for the frame of a window to come, but KDE's desktop doesn't know it, and GNOME's answers
// zeros.
void OpenUnseen(Display* display, Window window) {
    XWMHints hints{};
    hints.flags = StateHint;
    hints.initial_state = IconicState;
    XSetWMHints(display, window, &hints);
    const Atom states[] = {XInternAtom(display, "_NET_WM_STATE_SKIP_TASKBAR", False),
                           XInternAtom(display, "_NET_WM_STATE_SKIP_PAGER", False)};
    XChangeProperty(display, window, XInternAtom(display, "_NET_WM_STATE", False), XA_ATOM, 32,
                    PropModeReplace, reinterpret_cast<const unsigned char*>(states), 2);
    XMapWindow(display, window);
    XFlush(display);
}

}  // namespace

QMargins AskForFrame() {
    Display* display = GetX11Display();
    if (!display) return {};
    const Window root = DefaultRootWindow(display);
    if (!TellsFrames(display, root)) return {};
    const Window probe = XCreateSimpleWindow(display, root, 0, 0, 100, 100, 0, 0, 0);
    OpenUnseen(display, probe);
    std::vector<long> edges;  // left, right, top, bottom
    const auto has_frame = [&] {
        return std::ranges::any_of(edges, [](long edge) { return edge != 0; });
    };
    auto end = std::chrono::steady_clock::now() + kPatience;
    bool is_taken = false;
    while (!has_frame() && std::chrono::steady_clock::now() < end) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        edges = ReadX11Numbers(probe, "_NET_FRAME_EXTENTS");
        if (is_taken || edges.empty() || ReadX11Numbers(probe, "WM_STATE").empty()) continue;
        is_taken = true;
        end = std::chrono::steady_clock::now() + kSecondThought;
    }
    XDestroyWindow(display, probe);
    XFlush(display);
    if (edges.size() < 4) return {};
    const auto logical = [scale = GetScreenScale()](long pixels) {
        return static_cast<int>(static_cast<double>(pixels) / scale + 0.5);
    };
    return {logical(edges[0]), logical(edges[2]), logical(edges[1]), logical(edges[3])};
}

namespace {

std::optional<QMargins> known_frame;

// The windows that are there already stay where they are, with their title bars.
void MakeRoomForFrames() {
    std::vector<std::pair<HWND, RECT>> places;
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND window, LPARAM list) -> BOOL {
            WINDOWPLACEMENT now;
            if (GetWindowPlacement(window, &now) && now.showCmd == SW_SHOWNORMAL)
                reinterpret_cast<std::vector<std::pair<HWND, RECT>>*>(list)->emplace_back(
                    window, now.rcNormalPosition);
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&places));
    known_frame = AskForFrame();
    for (const auto& [window, place] : places) {
        const bool has_own_size = !(GetWindowLongPtrA(window, GWL_STYLE) & WS_THICKFRAME);
        SetWindowPos(window, nullptr, place.left, place.top, place.right - place.left,
                     place.bottom - place.top,
                     SWP_NOZORDER | SWP_NOACTIVATE | (has_own_size ? SWP_NOSIZE : 0));
    }
}

// Waits for a desktop that starts later than the program: there may never be one.
class LateDesktop : public QAbstractNativeEventFilter {
public:
    LateDesktop() { qApp->installNativeEventFilter(this); }

    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
        constexpr unsigned kSentByProgram = 0x80;
        const auto& event = *static_cast<const xcb_property_notify_event_t*>(message);
        if ((event.response_type & ~kSentByProgram) != XCB_PROPERTY_NOTIFY) return false;
        Display* display = GetX11Display();
        const Window root = DefaultRootWindow(display);
        if (event.window != root || !TellsFrames(display, root)) return false;
        qApp->removeNativeEventFilter(this);
        QTimer::singleShot(0, qApp, MakeRoomForFrames);
        return false;
    }
};

}  // namespace

QMargins GetDesktopFrame() {
    if (known_frame) return *known_frame;
    Display* display = GetX11Display();
    if (display && !TellsFrames(display, DefaultRootWindow(display))) {
        static LateDesktop late_desktop;
        known_frame = QMargins();
    } else {
        known_frame = AskForFrame();
    }
    return *known_frame;
}

void CallUser(const QWidget& window) {
    // Task lists show no dialogs.
    const QWidget* listed = &window;
    while (listed->parentWidget()) listed = listed->parentWidget()->window();
    SetState(*listed, true, "_NET_WM_STATE_DEMANDS_ATTENTION");
}

void TakeBackCall(const QWidget& window) {
    SetState(window, false, "_NET_WM_STATE_DEMANDS_ATTENTION");
}

void FreeSize(const QWidget& window) {
    const QSize size = window.frameSize(), most = GetFreeArea(*window.screen()).size();
    const auto free = [&window](bool is_held, const char* direction) {
        // KDE's desktop keeps it at half the screen until it has been maximised.
        if (is_held) SetState(window, true, direction);
        SetState(window, false, direction);
    };
    free(size.height() >= most.height(), "_NET_WM_STATE_MAXIMIZED_VERT");
    free(size.width() >= most.width(), "_NET_WM_STATE_MAXIMIZED_HORZ");
}

namespace {
bool has_closed_window = false;
}  // namespace

void NoteClosedWindow() {
    has_closed_window = true;
}

void LetClosedWindowsGo() {
    constexpr std::chrono::milliseconds kAnswer{100};
    Display* display = GetX11Display();
    // Whoever is about to work must get no messages in between.
    if (!display || IsInNativeLoop() || !std::exchange(has_closed_window, false) ||
        XGetSelectionOwner(display, XInternAtom(display, "_NET_WM_CM_S0", False)) != None)
        return;
    QEventLoop loop;
    QTimer::singleShot(kAnswer, &loop, &QEventLoop::quit);
    loop.exec(QEventLoop::ExcludeUserInputEvents);
}

namespace {

// Where Qt blocks the program's windows, it asks the desktop to give the keys to the dialog. So
// they are blocked as by the program's own dialogs, and hand the keys on when the user comes back.
int RunWithoutKeys(QDialog& dialog) {
    std::vector<HWND> blocked;
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND window, LPARAM list) -> BOOL {
            if (IsWindowEnabled(window))
                reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&blocked));
    for (const HWND window : blocked) EnableWindow(window, FALSE);
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &dialog,
                     [&dialog](const QWindow* now) {
                         if (now && now != dialog.windowHandle()) dialog.activateWindow();
                     });
    QEventLoop loop;
    QObject::connect(&dialog, &QDialog::finished, &loop, &QEventLoop::quit);
    dialog.setModal(false);
    dialog.setAttribute(Qt::WA_ShowWithoutActivating);
    dialog.show();
    CallUser(dialog);
    loop.exec();
    for (const HWND window : blocked) EnableWindow(window, TRUE);
    return dialog.result();
}

}  // namespace

int RunDialog(QDialog& dialog) {
    // Qt forgets the frame when it moves a high dialog to the top of the screen.
    QTimer::singleShot(0, &dialog, [&dialog] {
        QWindow* const window = dialog.isVisible() ? dialog.windowHandle() : nullptr;
        if (window == nullptr) return;
        const int top = GetFreeArea(*window->screen()).top() + GetDesktopFrame().top();
        if (window->y() < top) window->setPosition(window->x(), top);
    });
    const int result = RunNativeLoop(
        [&dialog] { return IsUserElsewhere() ? RunWithoutKeys(dialog) : dialog.exec(); });
    // The desktop's own dialogs are no windows of Qt's.
    NoteUserIsBack();
    Display* display = GetX11Display();
    QWidget* const owner = dialog.parentWidget();
    // Without a desktop nobody gives the keys back.
    if (display && owner && !HasDesktop(DefaultRootWindow(display)))
        owner->window()->activateWindow();
    return result;
}
