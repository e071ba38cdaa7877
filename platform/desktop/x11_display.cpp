#include "platform/desktop/x11_display.h"

#include <QGuiApplication>

_XDisplay* GetX11Display() {
    const auto* application = qobject_cast<QGuiApplication*>(QCoreApplication::instance());
    const auto* screen =
        application ? application->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    return screen ? screen->display() : nullptr;
}
