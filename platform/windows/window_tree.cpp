#include <unistd.h>

#include <QApplication>

#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"
#include "platform/windows/window_table.h"

namespace {

BOOL EnumDescendants(HWND handle, WNDENUMPROC procedure, LPARAM parameter) {
    const Window* window = FindWindowRecord(handle);
    if (!window) return TRUE;
    const auto children = window->children;
    for (const HWND child : children) {
        if (!IsWindow(child)) continue;
        if (!procedure(child, parameter)) return FALSE;
        if (!EnumDescendants(child, procedure, parameter)) return FALSE;
    }
    return TRUE;
}

}  // namespace

HWND GetDesktopWindow() {
    static const HWND desktop = reinterpret_cast<HWND>(std::intptr_t{0x10000});
    return desktop;
}

HWND GetParent(HWND handle) {
    const Window* window = FindWindowRecord(handle);
    return window ? window->parent : nullptr;
}

HWND SetParent(HWND handle, HWND parent) {
    Window* window = FindWindowRecord(handle);
    Window* next = FindWindowRecord(parent);
    if (!window || !window->widget || !next || !next->widget) return nullptr;
    const HWND previous = window->parent;
    if (Window* before = FindWindowRecord(previous)) std::erase(before->children, handle);
    const QPoint place = window->widget->pos();
    LeaveNativeFocus(*window);
    window->style = (window->style & ~WS_POPUP) | WS_CHILD;
    window->parent = parent;
    next->children.push_back(handle);
    ListTopLevel(handle, false);
    window->widget->setParent(next->widget, Qt::Widget);
    window->widget->move(place);
    if (window->style & WS_VISIBLE) window->widget->show();
    window->widget->raise();
    return previous;
}

BOOL IsChild(HWND parent, HWND handle) {
    for (const Window* window = FindWindowRecord(handle); window && window->IsChild();
         window = FindWindowRecord(window->parent)) {
        if (window->parent == parent) return TRUE;
    }
    return FALSE;
}

HWND GetAncestor(HWND handle, UINT relation) {
    const Window* window = FindWindowRecord(handle);
    if (!window) return nullptr;
    if (relation == GA_PARENT) return window->IsChild() ? window->parent : nullptr;
    while (window->IsChild()) {
        const Window* parent = FindWindowRecord(window->parent);
        if (!parent) break;
        window = parent;
    }
    return window->handle;
}

DWORD GetCurrentThreadId() {
    return static_cast<DWORD>(gettid());
}

DWORD GetWindowThreadProcessId(HWND window, DWORD* process) {
    if (process) *process = static_cast<DWORD>(getpid());
    // All windows belong to the thread that began with them, the process's first.
    return IsWindow(window) ? static_cast<DWORD>(getpid()) : 0;
}

BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC procedure, LPARAM parameter) {
    if (thread != static_cast<DWORD>(getpid())) return FALSE;
    for (const HWND window : TopLevelWindows()) {
        if (IsWindow(window) && !procedure(window, parameter)) return FALSE;
    }
    return TRUE;
}

BOOL EnumChildWindows(HWND window, WNDENUMPROC procedure, LPARAM parameter) {
    return EnumDescendants(window, procedure, parameter);
}

HWND WindowFromPoint(POINT point) {
    if (!QCoreApplication::instance()) return nullptr;
    return WindowOfWidget(QApplication::widgetAt(point.x, point.y));
}
