/*
 * Measures how fast 100,000 posted messages get through the window layer's queue, a hook and a
 * window procedure, against as many events posted through Qt. Each round posts all of them first
 * and then runs the loop until the receiving side has counted every one. Both report items per
 * second, which makes them directly comparable.
 */
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QEvent>
#include <QObject>

#include "platform/windows/windows.h"

namespace {

constexpr int kMessages = 100000;
// A global, because the window procedure is a plain function with nowhere else to count. It is set
// back at the start of every round.
int heard = 0;

LRESULT CountingProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_USER) return DefWindowProcA(window, message, wParam, lParam);
    ++heard;
    return 0;
}

// Does nothing but pass the call on, so that the measurement includes what an installed hook adds
// to each message.
LRESULT PassingHook(int code, WPARAM wParam, LPARAM lParam) {
    return CallNextHookEx(nullptr, code, wParam, lParam);
}

HWND MakeWindow() {
    // Static, so that the pointers given to the window system stay valid after this function
    // returns.
    static char name[] = "bench";
    static char* arguments[] = {name, nullptr};
    StartWindowSystem(1, arguments);
    WNDCLASSA window_class;
    window_class.lpfnWndProc = CountingProcedure;
    window_class.lpszClassName = "BENCH_WINDOW";
    RegisterClassA(&window_class);
    return CreateWindowExA(0, "BENCH_WINDOW", "", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr,
                           nullptr);
}

// Posted messages on their way through queue, hook and window procedure.
void PostedMessages(benchmark::State& state) {
    const HWND window = MakeWindow();
    const HHOOK hook = SetWindowsHookEx(WH_GETMESSAGE, PassingHook, nullptr, 0);
    for (auto _ : state) {
        heard = 0;
        for (int index = 0; index < kMessages; ++index) PostMessageA(window, WM_USER, 0, 0);
        MSG message;
        // The count is tested first: GetMessageA waits when the queue is empty and would block for
        // good after the last message. It returns zero for WM_QUIT, which also ends the loop.
        while (heard < kMessages && GetMessageA(&message, nullptr, 0, 0)) {
            TranslateMessage(&message);
            DispatchMessageA(&message);
        }
    }
    UnhookWindowsHookEx(hook);
    DestroyWindow(window);
    state.SetItemsProcessed(state.iterations() * kMessages);
}
BENCHMARK(PostedMessages)->Unit(benchmark::kMillisecond);

class Receiver : public QObject {
public:
    int count = 0;

protected:
    bool event(QEvent* event) override {
        // Only the posted kind is counted. Others go to QObject, which has its own work to do with
        // them.
        if (event->type() != QEvent::User) return QObject::event(event);
        ++count;
        return true;
    }
};

// The measure: as many events of Qt's own. Ours may take three times as long at most.
void PostedQtEvents(benchmark::State& state) {
    // Only the start of the window system inside MakeWindow is wanted here, so the window goes
    // again at once.
    DestroyWindow(MakeWindow());
    Receiver receiver;
    for (auto _ : state) {
        receiver.count = 0;
        for (int index = 0; index < kMessages; ++index) {
            // Qt takes over a posted event and deletes it after delivery, so it must come from the
            // heap and be released here.
            QCoreApplication::postEvent(&receiver,
                                        std::make_unique<QEvent>(QEvent::User).release());
        }
        while (receiver.count < kMessages) QCoreApplication::processEvents();
    }
    state.SetItemsProcessed(state.iterations() * kMessages);
}
BENCHMARK(PostedQtEvents)->Unit(benchmark::kMillisecond);

}  // namespace
