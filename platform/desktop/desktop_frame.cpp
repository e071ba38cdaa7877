#include "platform/desktop/desktop_frame.h"

#include <QDialog>
#include <QGuiApplication>
#include <QScreen>
#include <QTimer>
#include <QWindow>
#include <chrono>
#include <memory>
#include <thread>
#include <vector>

#include "platform/drawing/device_context.h"
#include "platform/windows/native_windows.h"

// This header spoils many names, so it comes last.
#include <X11/Xlib.h>

namespace {

constexpr int kPatienceMilliseconds = 100;

// Numbers that are noted on a window under a name; none when they aren't there.
std::vector<long> ReadNumbers(Display* display, Window window, const char* name) {
    Atom type = 0;
    int format = 0;
    unsigned long count = 0;
    unsigned long rest = 0;
    unsigned char* data = nullptr;
    XGetWindowProperty(display, window, XInternAtom(display, name, False), 0, 4, False,
                       AnyPropertyType, &type, &format, &count, &rest, &data);
    const std::unique_ptr<unsigned char, decltype(&XFree)> owner(data, XFree);
    if (!data || format != 32) return {};
    const auto* numbers = reinterpret_cast<const long*>(data);
    return {numbers, numbers + count};
}

void SendRequest(Display* display, Window root, Window window) {
    XEvent request{};
    request.xclient.type = ClientMessage;
    request.xclient.window = window;
    request.xclient.message_type = XInternAtom(display, "_NET_REQUEST_FRAME_EXTENTS", False);
    request.xclient.format = 32;
    XSendEvent(display, root, False, SubstructureNotifyMask | SubstructureRedirectMask, &request);
    XFlush(display);
}

}  // namespace

QMargins AskForFrame() {
    const auto* application = qobject_cast<QGuiApplication*>(QCoreApplication::instance());
    const auto* screen =
        application ? application->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    Display* display = screen ? screen->display() : nullptr;
    if (!display) return {};
    const Window root = DefaultRootWindow(display);
    if (ReadNumbers(display, root, "_NET_SUPPORTING_WM_CHECK").empty()) return {};
    const Window probe = XCreateSimpleWindow(display, root, 0, 0, 100, 100, 0, 0, 0);
    SendRequest(display, root, probe);
    std::vector<long> edges;  // left, right, top, bottom
    for (int waited = 0; waited < kPatienceMilliseconds && edges.size() < 4; waited += 2) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        edges = ReadNumbers(display, probe, "_NET_FRAME_EXTENTS");
    }
    XDestroyWindow(display, probe);
    XFlush(display);
    if (edges.size() < 4) return {};
    const auto logical = [scale = GetScreenScale()](long pixels) {
        return static_cast<int>(static_cast<double>(pixels) / scale + 0.5);
    };
    return {logical(edges[0]), logical(edges[2]), logical(edges[1]), logical(edges[3])};
}

int RunDialog(QDialog& dialog) {
    // Qt forgets the frame when it moves a high dialog to the top of the screen.
    QTimer::singleShot(0, &dialog, [&dialog] {
        QWindow* const window = dialog.isVisible() ? dialog.windowHandle() : nullptr;
        if (window == nullptr) return;
        static const QMargins frame = AskForFrame();
        const int top = window->screen()->availableGeometry().top() + frame.top();
        if (window->y() < top) window->setPosition(window->x(), top);
    });
    return RunNativeLoop([&dialog] { return dialog.exec(); });
}
