#include "tests/window_driver.h"

#include <QtTest/qtestspontaneevent.h>
#include <QApplication>
#include <QTest>
#include <QTimer>
#include <QWheelEvent>
#include <QWindow>

#include "platform/windows/native_windows.h"

namespace {

QWidget* TopOf(HWND window) {
    return NativeWidget(window)->window();
}
QWindow* ScreenWindowOf(HWND window) {
    return TopOf(window)->windowHandle();
}

QPoint InTop(HWND window, QPoint point) {
    return NativeWidget(window)->mapTo(TopOf(window), point);
}

QPoint CenterOf(HWND window) {
    return NativeWidget(window)->rect().center();
}

}  // namespace

void WindowTest::SetUp() {
    static char name[] = "test";
    static char* arguments[] = {name, nullptr};
    StartWindowSystem(1, arguments);
}

void WindowTest::TearDown() {
    std::vector<HWND> windows;
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND window, LPARAM list) -> BOOL {
            reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&windows));
    for (const HWND window : windows) DestroyWindow(window);
    MSG message;
    while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
    }
}

void WindowTest::Dispatch(HWND dialog, MSG& message) {
    if (dialog && IsDialogMessageA(dialog, &message)) return;
    TranslateMessage(&message);
    DispatchMessageA(&message);
}

void WindowTest::Run(HWND dialog) {
    constexpr int kPatience = 40;
    MSG message;
    for (int quiet = 0, waits = 0; quiet < 3 && waits < kPatience;) {
        while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
            Dispatch(dialog, message);
            quiet = 0;
        }
        if (!IsWindow(dialog)) return;
        // The desktop may still be busy with windows that were opened before.
        if (!IsWindowVisible(dialog) || QApplication::activeWindow() == TopOf(dialog)) {
            ++quiet;
        } else {
            ++waits;
            QTest::qWait(5);
        }
    }
}

void WindowTest::Key(HWND window, Qt::Key key, Qt::KeyboardModifiers modifiers) {
    QTest::keyClick(ScreenWindowOf(window), key, modifiers);
}

void WindowTest::HoldKey(HWND window, Qt::Key key, Qt::KeyboardModifiers modifiers) {
    for (const bool again : {false, true, true, true})
        qt_handleKeyEvent(ScreenWindowOf(window), QEvent::KeyPress, key, modifiers, {}, again);
    QTest::keyRelease(ScreenWindowOf(window), key, modifiers);
}

void WindowTest::Type(HWND window, const char* text) {
    for (; *text; ++text) QTest::keyClick(ScreenWindowOf(window), *text);
}

void WindowTest::Repeat(HWND window, char character) {
    QKeyEvent event(QEvent::KeyPress, character, {}, QString(QLatin1Char(character)), true);
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(ScreenWindowOf(window), &event);
}

void WindowTest::ClickAt(HWND window, QPoint point, Qt::MouseButton button) {
    QTest::mouseClick(ScreenWindowOf(window), button, {}, InTop(window, point));
}

void WindowTest::Click(HWND window, Qt::MouseButton button) {
    ClickAt(window, CenterOf(window), button);
}

void WindowTest::ClickAgain(HWND window) {
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
    Click(window);
}

void WindowTest::DoubleClick(HWND window) {
    DoubleClickAt(window, CenterOf(window));
}

void WindowTest::DoubleClickAt(HWND window, QPoint point) {
    QTest::mouseDClick(ScreenWindowOf(window), Qt::LeftButton, {}, InTop(window, point));
}

void WindowTest::Press(HWND window, QPoint point) {
    QTest::mousePress(ScreenWindowOf(window), Qt::LeftButton, {}, InTop(window, point));
}

void WindowTest::MoveTo(HWND window, QPoint point) {
    QTest::mouseMove(ScreenWindowOf(window), InTop(window, point));
}

void WindowTest::Release(HWND window, QPoint point) {
    QTest::mouseRelease(ScreenWindowOf(window), Qt::LeftButton, {}, InTop(window, point));
}

void WindowTest::Wheel(HWND window, int delta) {
    QWindow* screen_window = ScreenWindowOf(window);
    const QPoint point = InTop(window, CenterOf(window));
    QWheelEvent event(point, screen_window->mapToGlobal(point), {}, QPoint(0, delta), Qt::NoButton,
                      Qt::NoModifier, Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(screen_window, &event);
}

HWND WindowTest::ShownControl(HWND window, int id) {
    struct Search {
        int id;
        HWND found;
    } search{id, nullptr};
    EnumChildWindows(
        window,
        [](HWND child, LPARAM data) -> BOOL {
            auto& wanted = *reinterpret_cast<Search*>(data);
            if (GetDlgCtrlID(child) == wanted.id && IsWindowVisible(child)) wanted.found = child;
            return wanted.found == nullptr;
        },
        reinterpret_cast<LPARAM>(&search));
    return search.found;
}

COLORREF WindowTest::ShownColor(HWND window, QPoint point) {
    const QColor color = NativeWidget(window)->grab().toImage().pixelColor(point);
    return RGB(color.red(), color.green(), color.blue());
}

void Later(std::function<void()> action) {
    QTimer::singleShot(0, [action = std::move(action)]() mutable {
        MSG waiting;
        if (PeekMessageA(&waiting, nullptr, 0, 0, PM_NOREMOVE)) return Later(std::move(action));
        action();
    });
}
