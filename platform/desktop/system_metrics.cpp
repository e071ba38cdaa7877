#include <QApplication>
#include <QScreen>
#include <QStyle>

#include "platform/desktop/free_area.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"

namespace {

// Screens are counted from 1 in their handles.
QScreen* ScreenOf(HMONITOR monitor) {
    const auto screens = QGuiApplication::screens();
    const auto index = reinterpret_cast<std::intptr_t>(monitor) - 1;
    return index >= 0 && index < screens.size() ? screens[index] : nullptr;
}

int StyleMetric(QStyle::PixelMetric metric) {
    return QApplication::style()->pixelMetric(metric, nullptr, nullptr);
}

}  // namespace

int GetSystemMetrics(int index) {
    EnsureApplication();
    const QScreen* primary = QGuiApplication::primaryScreen();
    if (!primary) return 0;
    const QRect whole = primary->virtualGeometry();
    switch (index) {
        case SM_CXSCREEN:
            return primary->geometry().width();
        case SM_CYSCREEN:
            return primary->geometry().height();
        case SM_CYHSCROLL:
            return StyleMetric(QStyle::PM_ScrollBarExtent);
        case SM_CYCAPTION:
            return StyleMetric(QStyle::PM_TitleBarHeight);
        case SM_CXDRAG:
        case SM_CYDRAG:
            return QApplication::startDragDistance();
        case SM_XVIRTUALSCREEN:
            return whole.x();
        case SM_YVIRTUALSCREEN:
            return whole.y();
        case SM_CXVIRTUALSCREEN:
            return whole.width();
        case SM_CYVIRTUALSCREEN:
            return whole.height();
        case SM_CMONITORS:
            return static_cast<int>(QGuiApplication::screens().size());
        default:
            return 0;
    }
}

int GetWheelScrollLines() {
    EnsureApplication();
    return QApplication::wheelScrollLines();
}

HMONITOR MonitorFromWindow(HWND window, DWORD) {
    EnsureApplication();
    const Window* record = FindWindowRecord(window);
    const QScreen* screen =
        record && record->widget ? record->widget->screen() : QGuiApplication::primaryScreen();
    const auto index = QGuiApplication::screens().indexOf(screen);
    return reinterpret_cast<HMONITOR>(static_cast<std::intptr_t>(std::max<qsizetype>(index, 0)) +
                                      1);
}

BOOL GetMonitorInfoA(HMONITOR monitor, MONITORINFO* info) {
    const QScreen* screen = ScreenOf(monitor);
    if (!screen || !info) return FALSE;
    info->rcMonitor = ToRect(screen->geometry());
    info->rcWork = ToRect(GetFreeArea(*screen));
    info->dwFlags = screen == QGuiApplication::primaryScreen() ? 1 : 0;
    return TRUE;
}

BOOL EnumDisplayMonitors(HDC, const RECT*, MONITORENUMPROC visit, LPARAM parameter) {
    EnsureApplication();
    for (std::intptr_t number = 1; const QScreen* const screen : QGuiApplication::screens()) {
        RECT place = ToRect(screen->geometry());
        if (!visit(reinterpret_cast<HMONITOR>(number++), nullptr, &place, parameter)) return FALSE;
    }
    return TRUE;
}

BOOL MessageBeep(UINT) {
    if (!HasWindowSystem()) return FALSE;
    QApplication::beep();
    return TRUE;
}

HMODULE GetModuleHandleA(const char*) {
    // There is one module, the program itself.
    return reinterpret_cast<HMODULE>(std::intptr_t{1});
}
