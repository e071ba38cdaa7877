#include "platform/desktop/x11_display.h"

#include <QGuiApplication>
#include <memory>

// This header spoils many names, so it comes last.
#include <X11/Xlib.h>

_XDisplay* GetX11Display() {
    const auto* application = qobject_cast<QGuiApplication*>(QCoreApplication::instance());
    const auto* screen =
        application ? application->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    return screen ? screen->display() : nullptr;
}

std::vector<long> ReadX11Numbers(unsigned long window, const char* name) {
    constexpr long kMost = 1024;
    Display* display = GetX11Display();
    Atom type = 0;
    int format = 0;
    unsigned long count = 0;
    unsigned long rest = 0;
    unsigned char* data = nullptr;
    XGetWindowProperty(display, window, XInternAtom(display, name, False), 0, kMost, False,
                       AnyPropertyType, &type, &format, &count, &rest, &data);
    const std::unique_ptr<unsigned char, decltype(&XFree)> owner(data, XFree);
    if (!data || format != 32) return {};
    const auto* numbers = reinterpret_cast<const long*>(data);
    return {numbers, numbers + count};
}
