/*
 * Sends simulated mouse, touch, key and wheel input to windows with a Win32 interface on top of
 * Qt, and compares the messages that their window procedure receives. The procedure is a plain
 * function, so it shares its records with the tests through static members. Input is queued: a
 * test sends it, runs the loop and only then looks at what was heard. Tests about threads,
 * requests and timers run a GetMessageA loop of their own, since they have to wait.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <QPointingDevice>
#include <QTest>
#include <QWindow>
#include <thread>
#include <utility>

#include "platform/drawing/device_context.h"
#include "platform/windows/native_windows.h"
#include "tests/window_driver.h"

namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

// The point is lParam read as two coordinates, so it means something for mouse messages but not
// for keys.
struct Heard {
    UINT message;
    WPARAM wParam;
    POINT point;
};

// A window of the program's own that writes down its input.
class Canvas : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        heard.clear();
        paints = 0;
        // The class outlives a single test, so it is registered once for the whole process.
        static const bool registered = [] {
            WNDCLASSA window_class;
            window_class.lpfnWndProc = Procedure;
            window_class.lpszClassName = "TEST_CANVAS";
            return RegisterClassA(&window_class) != 0;
        }();
        ASSERT_TRUE(registered);
        top = CreateWindowExA(0, "TEST_CANVAS", "Canvas", WS_OVERLAPPEDWINDOW, 50, 40, 300, 200,
                              nullptr, nullptr, nullptr, nullptr);
        child = CreateWindowExA(WS_EX_CLIENTEDGE, "TEST_CANVAS", "", WS_CHILD | WS_VISIBLE, 20, 30,
                                100, 80, top, ChildId(7), nullptr, nullptr);
        // The style belongs to the class, which both windows share. Without this reset, the
        // CS_DBLCLKS set by one test would reach the next.
        SetClassLongPtrA(top, GCL_STYLE, 0);
        ShowWindow(top, SW_SHOW);
        Run(nullptr);
        RunLoop();
        // Drops what creating and showing the windows caused. The paints counted so far remain, so
        // a test that counts them resets the counter itself.
        heard.clear();
    }

    static void RunLoop() {
        MSG message;
        while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) Dispatch(nullptr, message);
    }

    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        const bool input = (message >= WM_KEYDOWN && message <= WM_CHAR) ||
                           (message >= WM_MOUSEMOVE && message <= WM_MOUSEWHEEL) ||
                           message == WM_CAPTURECHANGED;
        // Ctrl+C is thus recorded as the C alone. The limit to WM_KEYUP matters because wParam
        // means other things later on: 16 is VK_SHIFT, but also the character of Ctrl+P and the
        // flag MK_MBUTTON.
        const bool modifier = message <= WM_KEYUP && (wParam == VK_SHIFT || wParam == VK_CONTROL);
        if (input && !modifier) {
            heard.push_back({message, wParam, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}});
            // A click gives the focus to the window hit, on which the key tests rely.
            if (message == WM_LBUTTONDOWN) SetFocus(window);
        }
        if (message == WM_PAINT) ++paints;
        // Runs after the recording, so a message is noted even if the callback destroys the
        // window.
        if (on_message) on_message(window, message);
        return DefWindowProcA(window, message, wParam, lParam);
    }

    static std::vector<UINT> Messages() {
        std::vector<UINT> messages;
        for (const Heard& entry : heard) {
            if (entry.message != WM_MOUSEMOVE) messages.push_back(entry.message);
        }
        return messages;
    }

    void TearDown() override {
        // Must precede the base's cleanup, or messages during it could still call a lambda of the
        // finished test.
        on_message = nullptr;
        WindowTest::TearDown();
    }

    static inline std::vector<Heard> heard;
    static inline int paints = 0;
    static inline std::function<void(HWND, UINT)> on_message;
    HWND top = nullptr;
    HWND child = nullptr;
};

TEST_F(Canvas, OnlyAClassThatAsksForItHearsOfDoubleClicks) {
    DoubleClick(child);
    RunLoop();
    EXPECT_THAT(Messages(),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDOWN, WM_LBUTTONUP));
    heard.clear();
    // Set through the child, but for the class. The second press now arrives as WM_LBUTTONDBLCLK
    // in place of WM_LBUTTONDOWN.
    SetClassLongPtrA(child, GCL_STYLE, CS_DBLCLKS);
    DoubleClick(child);
    RunLoop();
    EXPECT_THAT(Messages(),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP));
}

TEST_F(Canvas, TheMouseIsReportedInsideOfTheBorderAndBeyondTheWindowWhileItIsCaptured) {
    Press(child, {12, 22});
    RunLoop();
    ASSERT_FALSE(heard.empty());
    // The press counts from the outer corner and the message from inside the border, which is 2
    // wide: 12,22 becomes 10,20.
    EXPECT_EQ(heard.back().point, (POINT{10, 20}));
    EXPECT_EQ(heard.back().wParam, static_cast<WPARAM>(MK_LBUTTON));

    SetCapture(child);
    // Both places lie outside of the child, which is 100 by 80. Only the capture brings them to
    // it, with negative coordinates to the left and above.
    MoveTo(child, {150, 120});
    MoveTo(child, {-8, -18});
    RunLoop();
    EXPECT_EQ(heard.back().message, WM_MOUSEMOVE);
    EXPECT_EQ(heard.back().point, (POINT{-10, -20}));
    POINT cursor;
    GetCursorPos(&cursor);
    ScreenToClient(child, &cursor);
    EXPECT_EQ(cursor, (POINT{-10, -20}));

    heard.clear();
    Release(child, {-8, -18});
    RunLoop();
    ReleaseCapture();
    // WM_CAPTURECHANGED comes from within ReleaseCapture, as no loop runs between that call and
    // this check.
    EXPECT_THAT(Messages(), ElementsAre(WM_LBUTTONUP, WM_CAPTURECHANGED));
    EXPECT_EQ(GetCapture(), nullptr);
}

// No hand lies still while it clicks.
TEST_F(Canvas, OnlyWhatLeavesThePlaceOfThePressIsAMove) {
    static const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    // Presses at a fixed place in the child, moves by the given distance, releases there and
    // returns the places heard after the press.
    const auto pull = [&](QPoint by, bool finger) {
        QWindow* const window = NativeWidget(top)->windowHandle();
        const QPoint from = NativeWidget(child)->mapTo(NativeWidget(top), QPoint(40, 40));
        if (finger) {
            QTest::touchEvent(window, screen.get()).press(0, from, window);
            QTest::touchEvent(window, screen.get()).move(0, from + by, window);
            QTest::touchEvent(window, screen.get()).release(0, from + by, window);
        } else {
            QTest::mousePress(window, Qt::LeftButton, {}, from);
            QTest::mouseMove(window, from + by);
            QTest::mouseRelease(window, Qt::LeftButton, {}, from + by);
        }
        RunLoop();
        std::vector<POINT> places;
        // Emptying the record here lets the next pull start afresh.
        for (const Heard& entry : std::exchange(heard, {})) {
            places.push_back(entry.point);
            // Clearing after the push also drops the place of the press itself and any moves
            // before it.
            if (entry.message == WM_LBUTTONDOWN) places.clear();
        }
        return places;
    };
    // Without a distance the last message is the release, at the place of the press. The places
    // below are measured from it.
    const POINT start = pull({}, false).back();
    const auto at = [&](int x, int y) { return POINT{start.x + x, start.y + y}; };
    // Within the tolerance there is no move, and even the release is reported at the place of the
    // press. Each axis counts by itself: 3,-3 is still a click for the mouse and -10,10 for a
    // finger, while 4 and 11 along one axis are moves, heard as a move and a release.
    EXPECT_THAT(pull({3, -3}, false), ElementsAre(at(0, 0)));
    EXPECT_THAT(pull({0, 4}, false), ElementsAre(at(0, 4), at(0, 4)));
    EXPECT_THAT(pull({-10, 10}, true), ElementsAre(at(0, 0)));
    EXPECT_THAT(pull({11, 0}, true), ElementsAre(at(11, 0), at(11, 0)));
}

TEST_F(Canvas, KeysArriveWithTheirCharactersWhereTheFocusIs) {
    Click(child);
    RunLoop();
    EXPECT_EQ(GetFocus(), child);
    heard.clear();
    Key(top, Qt::Key_A);
    Key(top, Qt::Key_Left);
    Key(top, Qt::Key_C, Qt::ControlModifier);
    RunLoop();
    std::vector<std::pair<UINT, WPARAM>> keys;
    for (const Heard& entry : heard) keys.emplace_back(entry.message, entry.wParam);
    // WM_KEYDOWN carries the key, 'A', and WM_CHAR the character, 'a'. The arrow has no character,
    // and Ctrl+C has the control character 3.
    EXPECT_THAT(keys, ElementsAre(std::pair(WM_KEYDOWN, 'A'), std::pair(WM_CHAR, 'a'),
                                  std::pair(WM_KEYUP, 'A'), std::pair(WM_KEYDOWN, VK_LEFT),
                                  std::pair(WM_KEYUP, VK_LEFT), std::pair(WM_KEYDOWN, 'C'),
                                  std::pair(WM_CHAR, 3), std::pair(WM_KEYUP, 'C')));
}

TEST_F(Canvas, TheWheelGoesToTheWindowUnderTheCursorInWholeSteps) {
    // Half a step is kept back until another completes it: 60 + 60 = 120, which is WHEEL_DELTA.
    Wheel(child, 60);
    RunLoop();
    EXPECT_THAT(Messages(), IsEmpty());
    Wheel(child, 60);
    RunLoop();
    // What the child leaves to its parent arrives there too.
    ASSERT_THAT(Messages(), ElementsAre(WM_MOUSEWHEEL, WM_MOUSEWHEEL));
    // The distance is the signed upper half of wParam, which GET_Y_LPARAM extracts. It must be the
    // full step and not the last 60.
    EXPECT_EQ(GET_Y_LPARAM(static_cast<LPARAM>(heard.front().wParam)), WHEEL_DELTA);
}

TEST_F(Canvas, ADisabledWindowHearsNoInput) {
    // Disabling the parent has to silence the child too. The second click, after enabling, proves
    // that the silence came from this.
    EnableWindow(top, FALSE);
    Click(child);
    Key(top, Qt::Key_A);
    RunLoop();
    EXPECT_THAT(heard, IsEmpty());
    EnableWindow(top, TRUE);
    Click(child);
    RunLoop();
    EXPECT_FALSE(heard.empty());
}

TEST_F(Canvas, SeveralInvalidationsArePaintedOnceAndDrawingShowsAtOnce) {
    paints = 0;
    const RECT corner{0, 0, 5, 5};
    // Invalidating only marks an area. The corner and the whole window merge into one paint, which
    // waits for the loop.
    InvalidateRect(child, &corner, FALSE);
    InvalidateRect(child, nullptr, TRUE);
    EXPECT_EQ(paints, 0);
    RunLoop();
    EXPECT_EQ(paints, 1);
    // Nothing is invalid any more, so this paints nothing. After the next invalidation it paints
    // at once, without the loop.
    UpdateWindow(child);
    EXPECT_EQ(paints, 1);
    InvalidateRect(child, nullptr, TRUE);
    UpdateWindow(child);
    EXPECT_EQ(paints, 2);

    const HDC context = GetDC(child);
    const HBRUSH red = CreateSolidBrush(RGB(255, 0, 0));
    FillRect(context, {0, 0, 10, 10}, red);
    ReleaseDC(child, context);
    DeleteObject(red);
    EXPECT_EQ(ShownColor(child, {2, 2}), RGB(255, 0, 0));
    // The square is 10 wide, so 13,13 lies outside of it even if the border of 2 is counted in.
    EXPECT_NE(ShownColor(child, {13, 13}), RGB(255, 0, 0));
}

TEST_F(Canvas, AWindowMayEndInItsOwnHandlers) {
    for (const UINT message : {WM_LBUTTONDOWN, WM_LBUTTONUP, WM_PAINT, WM_SETFOCUS, WM_KEYDOWN}) {
        SCOPED_TRACE(message);
        const HWND victim = CreateWindowExA(0, "TEST_CANVAS", "", WS_OVERLAPPEDWINDOW | WS_VISIBLE,
                                            10, 10, 80, 60, nullptr, nullptr, nullptr, nullptr);
        const HWND inner = CreateWindowExA(0, "TEST_CANVAS", "", WS_CHILD | WS_VISIBLE, 0, 0, 40,
                                           40, victim, ChildId(1), nullptr, nullptr);
        Run(victim);
        // Whichever window gets the message, the outer one is destroyed, often while the procedure
        // of its child is still running.
        on_message = [victim, message](HWND, UINT heard_message) {
            if (heard_message == message) DestroyWindow(victim);
        };
        InvalidateRect(inner, nullptr, TRUE);
        Click(inner);
        // The click may already have destroyed the window, and keys can be sent only to a living
        // one.
        if (IsWindow(victim)) Key(victim, Qt::Key_X);
        RunLoop();
        on_message = nullptr;
        EXPECT_FALSE(IsWindow(victim));
        EXPECT_FALSE(IsWindow(inner));
        // Runs once more with both windows gone, so that anything still queued for them has to be
        // dropped without harm.
        RunLoop();
    }
}

TEST_F(Canvas, AHookMayTakeAMessageAwayAndKeysBecomeCommands) {
    // The procedure and the hook are plain function pointers and can't capture, so they reach
    // these through static variables.
    static HWND target;
    static HACCEL table;
    target = top;
    // The fourth field lets a held key repeat its command. Below, holding F5 gives 501 once, while
    // holding Ctrl+Z gives 500 four times.
    const ACCEL entries[] = {{FVIRTKEY | FCONTROL, 'Z', 500, true}, {FVIRTKEY, VK_F5, 501}};
    table = CreateAcceleratorTableA(entries, 2);
    static std::vector<int> commands;
    commands.clear();
    static WNDPROC previous;
    previous =
        SetWindowProc(top, [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            if (message == WM_COMMAND) commands.push_back(LOWORD(wParam));
            return CallWindowProcA(previous, window, message, wParam, lParam);
        });
    const HHOOK hook = SetWindowsHookEx(
        WH_GETMESSAGE,
        [](int code, WPARAM wParam, LPARAM lParam) -> LRESULT {
            auto* message = reinterpret_cast<MSG*>(lParam);
            // A key that became a command is blanked out, so the loop has nothing left to dispatch
            // to the focused child.
            if (TranslateAcceleratorA(target, table, message)) *message = {};
            return CallNextHookEx(nullptr, code, wParam, lParam);
        },
        nullptr, GetCurrentThreadId());
    SetFocus(child);
    Key(top, Qt::Key_Z, Qt::ControlModifier);
    Key(top, Qt::Key_F5);
    Key(top, Qt::Key_F5, Qt::ShiftModifier);
    RunLoop();
    EXPECT_THAT(commands, ElementsAre(500, 501));
    // The presses of Ctrl+Z and F5 became commands, so only their releases arrive. Shift+F5
    // matches no entry, as the one for F5 asks for no Shift, and arrives in full.
    EXPECT_THAT(Messages(), ElementsAre(WM_KEYUP, WM_KEYUP, WM_KEYDOWN, WM_KEYUP));

    commands.clear();
    HoldKey(top, Qt::Key_F5);
    HoldKey(top, Qt::Key_Z, Qt::ControlModifier);
    RunLoop();
    EXPECT_THAT(commands, ElementsAre(501, 500, 500, 500, 500));
    UnhookWindowsHookEx(hook);
    DestroyAcceleratorTable(table);
}

TEST_F(Canvas, OtherThreadsPostWhileTheLoopWaits) {
    std::thread worker([this] {
        for (int index = 0; index < 1000; ++index) PostMessageA(child, WM_USER + 9, 0, 0);
        // Posted last by the same thread, so all 1000 others must have been counted when it
        // arrives.
        PostMessageA(child, WM_USER + 10, 0, 0);
    });
    int count = 0;
    MSG message;
    while (GetMessageA(&message, nullptr, 0, 0)) {
        if (message.message == WM_USER + 9) ++count;
        // Makes GetMessageA return 0, which ends the loop, and hands over its code as wParam.
        if (message.message == WM_USER + 10) PostQuitMessage(3);
    }
    worker.join();
    EXPECT_EQ(count, 1000);
    EXPECT_EQ(message.wParam, 3U);
}

TEST_F(Canvas, AnotherProgramsRequestIsAnsweredWhileItWaits) {
    static std::string received;
    static WNDPROC previous;
    previous =
        SetWindowProc(top, [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            if (message != WM_COPYDATA)
                return CallWindowProcA(previous, window, message, wParam, lParam);
            const auto& request = *reinterpret_cast<const COPYDATASTRUCT*>(lParam);
            // The sender's data is valid only during the message, so it is copied. Its length is
            // cbData, not a terminating zero.
            received.assign(static_cast<const char*>(request.lpData), request.cbData);
            return static_cast<LRESULT>(request.dwData) + 1;
        });
    // The process number keeps test runs at the same time from taking each other's name.
    const std::string name = "vexora-test-" + std::to_string(getpid());
    ASSERT_TRUE(ListenForRequests(top, name.c_str()));
    constexpr int kMoreThanWait = 10;
    // This thread runs no loop meanwhile, so the first listener answers none of these attempts.
    // The name must still count as taken.
    for (int i = 0; i < kMoreThanWait; ++i)
        EXPECT_FALSE(ListenForRequests(child, name.c_str())) << "also of one that is stuck";
    LRESULT answer = 0;
    bool sent = false;
    // SendRequest waits for the answer, which this thread gives in its loop, so it needs a thread
    // of its own. The message posted afterwards ends the loop even if sending failed.
    std::thread other([&] {
        sent = SendRequest(name.c_str(), {1000, 8, "cat.svg!"}, &answer);
        PostMessageA(top, WM_USER + 10, 0, 0);
    });
    MSG message;
    while (GetMessageA(&message, nullptr, 0, 0) && message.message != WM_USER + 10) {
        DispatchMessageA(&message);
    }
    // Only after the join may sent and answer be read. The answer is dwData + 1, so 1000 gives
    // 1001.
    other.join();
    EXPECT_TRUE(sent);
    EXPECT_EQ(answer, 1001);
    EXPECT_EQ(received, "cat.svg!");
    EXPECT_FALSE(SendRequest("vexora-nobody", {1, 0, nullptr}, nullptr));
}

TEST_F(Canvas, TimersSpeakOnceEachTimeAndStopWithTheirWindow) {
    SetTimer(child, 42, 20, nullptr);
    MSG message;
    do {
        ASSERT_TRUE(GetMessageA(&message, nullptr, 0, 0));
        DispatchMessageA(&message);
    } while (message.message != WM_TIMER);
    EXPECT_EQ(message.wParam, 42U);
    EXPECT_EQ(message.hwnd, child);
    DestroyWindow(child);
    // There is nothing left to stop, because the timer ended together with its window.
    EXPECT_FALSE(KillTimer(child, 42));
}

}  // namespace
