#include <gmock/gmock.h>

#include <QDropEvent>
#include <QGuiApplication>
#include <QMimeData>
#include <QProcess>
#include <QScreen>
#include <QTest>
#include <QUrl>
#include <QWindow>
#include <atomic>
#include <chrono>
#include <memory>
#include <thread>

#include "platform/desktop/common_dialogs.h"
#include "platform/desktop/desktop_frame.h"
#include "platform/desktop/free_area.h"
#include "platform/windows/native_windows.h"
#include "tests/own_screen.h"
#include "tests/window_driver.h"

// These headers spoil many names, so they come last.
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace {

constexpr int kTitleBar = 30;

using Connection = std::unique_ptr<Display, decltype(&XCloseDisplay)>;

void Note(Display* display, Window window, const char* name, Atom type,
          const std::vector<long>& numbers) {
    XChangeProperty(display, window, XInternAtom(display, name, False), type, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(numbers.data()),
                    static_cast<int>(numbers.size()));
}

// The part of a window manager: title bars, keys for the windows that want them, and GNOME's way
// with those that hide.
class PlayedDesktop {
public:
    explicit PlayedDesktop(std::vector<const char*> abilities, int answers_after = 0)
        : answers_after_(answers_after) {
        root_ = DefaultRootWindow(display_.get());
        const Window window = XCreateSimpleWindow(display_.get(), root_, 0, 0, 1, 1, 0, 0, 0);
        for (const Window place : {root_, window})
            Note(display_.get(), place, "_NET_SUPPORTING_WM_CHECK", XA_WINDOW,
                 {static_cast<long>(window)});
        std::vector<long> numbers;
        for (const char* const ability : abilities)
            numbers.push_back(static_cast<long>(Named(ability)));
        Note(display_.get(), root_, "_NET_SUPPORTED", XA_ATOM, numbers);
        XSelectInput(display_.get(), root_, SubstructureRedirectMask | SubstructureNotifyMask);
        XSync(display_.get(), False);
        thread_ = std::jthread([this](const std::stop_token& ends) { Run(ends); });
    }

    [[nodiscard]] bool IsAttentionWanted() const { return attention_; }
    // Windows keep their size and place, until one is maximised.
    void HoldWindows() { holds_ = true; }
    // Windows have no frame at first, as it says.
    void TellZerosFirst() { tells_zeros_ = true; }

private:
    Atom Named(const char* name) { return XInternAtom(display_.get(), name, False); }

    [[nodiscard]] bool WantsKeys(Window window) {
        Atom type = 0;
        int format = 0;
        unsigned long count = 0, rest = 0;
        unsigned char* data = nullptr;
        XGetWindowProperty(display_.get(), window, Named("_NET_WM_USER_TIME"), 0, 1, False,
                           XA_CARDINAL, &type, &format, &count, &rest, &data);
        const std::unique_ptr<unsigned char, decltype(&XFree)> owner(data, XFree);
        return count == 0 || *reinterpret_cast<const long*>(data) != 0;
    }

    void GiveKeys(Window window) {
        XSetInputFocus(display_.get(), window, RevertToPointerRoot, CurrentTime);
    }

    void TellPlace(Window window) {
        XWindowAttributes now;
        if (!XGetWindowAttributes(display_.get(), window, &now)) return;
        XEvent answer{};
        answer.xconfigure = {ConfigureNotify,  0,     True,  display_.get(), window,
                             window,           now.x, now.y, now.width,      now.height,
                             now.border_width, None,  False};
        XSendEvent(display_.get(), window, False, StructureNotifyMask, &answer);
    }

    void Run(const std::stop_token& ends) {
        while (!ends.stop_requested()) {
            if (XPending(display_.get()) == 0) {
                std::this_thread::sleep_for(std::chrono::milliseconds(2));
                continue;
            }
            XEvent event;
            XNextEvent(display_.get(), &event);
            Serve(event);
            XSync(display_.get(), False);
        }
    }

    void Serve(const XEvent& event) {
        if (event.type == MapRequest) {
            const Window window = event.xmaprequest.window;
            std::this_thread::sleep_for(std::chrono::milliseconds(answers_after_));
            const auto tell = [&](long top) {
                Note(display_.get(), window, "_NET_FRAME_EXTENTS", XA_CARDINAL, {0, 0, top, 0});
            };
            if (tells_zeros_) {
                tell(0);
                XSync(display_.get(), False);
                std::this_thread::sleep_for(std::chrono::milliseconds(400));
            }
            tell(kTitleBar);
            const std::unique_ptr<XWMHints, decltype(&XFree)> hints(
                XGetWMHints(display_.get(), window), XFree);
            if (hints && hints->initial_state == IconicState) return;
            XMapRaised(display_.get(), window);
            if (WantsKeys(window)) GiveKeys(window);
        } else if (event.type == ConfigureRequest) {
            const XConfigureRequestEvent& wish = event.xconfigurerequest;
            if (holds_) return TellPlace(wish.window);
            XWindowChanges changes{
                wish.x,     wish.y,     wish.width, wish.height, wish.border_width,
                wish.above, wish.detail};
            XConfigureWindow(display_.get(), wish.window, static_cast<unsigned>(wish.value_mask),
                             &changes);
        } else if (event.type == UnmapNotify && event.xunmap.send_event) {
            XWindowAttributes now;
            if (XGetWindowAttributes(display_.get(), event.xunmap.window, &now))
                XMoveWindow(display_.get(), event.xunmap.window, now.x, now.y - kTitleBar);
        } else if (event.type == ClientMessage) {
            const XClientMessageEvent& wish = event.xclient;
            if (wish.message_type == Named("_NET_ACTIVE_WINDOW")) GiveKeys(wish.window);
            const auto attention = static_cast<long>(Named("_NET_WM_STATE_DEMANDS_ATTENTION"));
            if (wish.message_type == Named("_NET_WM_STATE") && wish.data.l[1] == attention)
                attention_ = wish.data.l[0] == 1;
            if (wish.data.l[1] == static_cast<long>(Named("_NET_WM_STATE_MAXIMIZED_VERT")) &&
                wish.data.l[0] == 1)
                holds_ = false;
        }
    }

    Connection display_{XOpenDisplay(nullptr), XCloseDisplay};
    Window root_ = 0;
    int answers_after_;
    std::atomic<bool> attention_ = false;
    std::atomic<bool> holds_ = false;
    std::atomic<bool> tells_zeros_ = false;
    std::jthread thread_;
};

class OtherProgram {
public:
    OtherProgram() {
        XSetWindowAttributes own{};
        own.override_redirect = True;
        window_ =
            XCreateWindow(display_.get(), DefaultRootWindow(display_.get()), 0, 0, 50, 50, 0,
                          CopyFromParent, InputOutput, CopyFromParent, CWOverrideRedirect, &own);
        XMapWindow(display_.get(), window_);
    }

    void TakeKeys() {
        XSetInputFocus(display_.get(), window_, RevertToPointerRoot, CurrentTime);
        XSync(display_.get(), False);
    }

    [[nodiscard]] bool HasKeys() {
        Window focus = 0;
        int reverts_to = 0;
        XGetInputFocus(display_.get(), &focus, &reverts_to);
        return focus == window_;
    }

private:
    Connection display_{XOpenDisplay(nullptr), XCloseDisplay};
    Window window_ = 0;
};

class DesktopTest : public WindowTest {
protected:
    void SetUp() override { ASSERT_NO_FATAL_FAILURE(screen_.Start("3520x1440")); }
    void TearDown() override {
        WindowTest::TearDown();
        screen_.End();
    }

    static HWND OpenWindow() {
        const HWND window = CreateWindowExA(0, "#32770", "Window", WS_OVERLAPPEDWINDOW, 200, 300,
                                            400, 200, nullptr, nullptr, nullptr, nullptr);
        ShowWindow(window, SW_SHOW);
        EXPECT_TRUE(QTest::qWaitForWindowActive(NativeWidget(window)));
        return window;
    }

private:
    OwnScreen screen_;
};

const std::vector<const char*> kUsual{"_NET_FRAME_EXTENTS", "_NET_ACTIVE_WINDOW", "_NET_WM_STATE"};

TEST_F(DesktopTest, TitleBarsAreKnownBeforeAWindowShowsAndNobodyWaitsForAnAnswerThatCannotCome) {
    struct Case {
        const char* desktop;
        std::vector<const char*> abilities;
        int answers_after;
        bool has_ended;
        int title_bar;
    };
    WindowTest::SetUp();
    EXPECT_EQ(AskForFrame().top(), 0) << "without any";
    for (const Case& test :
         {Case{"busy", kUsual, 400, false, kTitleBar},
          Case{"simple", {"_NET_ACTIVE_WINDOW"}, 0, false, 0}, Case{"ended", kUsual, 0, true, 0}}) {
        std::optional<PlayedDesktop> desktop(std::in_place, test.abilities, test.answers_after);
        if (test.has_ended) desktop.reset();
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(AskForFrame().top(), test.title_bar) << test.desktop;
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3))
            << test.desktop;
    }
}

TEST_F(DesktopTest, TitleBarsAreKnownAlsoWhereTheFirstAnswerIsZeros) {
    PlayedDesktop desktop(kUsual);
    WindowTest::SetUp();
    desktop.TellZerosFirst();
    EXPECT_EQ(AskForFrame().top(), kTitleBar);
}

TEST_F(DesktopTest, ADesktopThatStartsLaterPutsNoTitleBarAboveTheScreen) {
    WindowTest::SetUp();
    const HWND window = OpenWindow(), fixed = OpenWindow();
    SetWindowLongPtrA(fixed, GWL_STYLE, GetWindowLongPtrA(fixed, GWL_STYLE) & ~WS_THICKFRAME);
    for (const HWND each : {window, fixed}) MoveWindow(each, 0, 0, 400, 200, FALSE);
    const PlayedDesktop desktop(kUsual);
    for (const HWND each : {window, fixed}) {
        const QWidget& widget = *NativeWidget(each);
        EXPECT_TRUE(QTest::qWaitFor([&] { return widget.geometry().y() == kTitleBar; }));
        EXPECT_EQ(widget.height(), each == fixed ? 200 : 200 - kTitleBar);
    }
}

TEST_F(DesktopTest, AWindowShowsWhereItWasHiddenOrHasBeenMovedMeanwhile) {
    const PlayedDesktop desktop(kUsual);
    WindowTest::SetUp();
    const HWND window = OpenWindow();
    RECT first, now;
    GetWindowRect(window, &first);
    EXPECT_EQ(first.top, 300);
    const QWidget& widget = *NativeWidget(window);
    for (const int top : {300, 300, 250}) {
        const int before = widget.geometry().y();
        ShowWindow(window, SW_HIDE);
        EXPECT_TRUE(QTest::qWaitFor([&] { return widget.geometry().y() == before - kTitleBar; }));
        if (top != 300) MoveWindow(window, 200, top, 400, 200, FALSE);
        GetWindowRect(window, &now);
        EXPECT_EQ(now.top, top);
        ShowWindow(window, SW_SHOW);
        QTest::qWait(50);
        GetWindowRect(window, &now);
        EXPECT_EQ(now.top, top);
        EXPECT_EQ(widget.geometry().y(), top + kTitleBar);
    }
    // Also when it shows before the desktop has followed.
    ShowWindow(window, SW_HIDE);
    ShowWindow(window, SW_SHOW);
    QTest::qWait(100);
    EXPECT_EQ(widget.geometry().y(), 250 + kTitleBar);
}

TEST_F(DesktopTest, ADialogThatHasChosenItsFieldBeforeItShowsGetsTheKeysWithoutOne) {
    WindowTest::SetUp();
    OpenWindow();
    const HWND dialog = CreateWindowExA(0, "#32770", "Dialog", WS_OVERLAPPEDWINDOW, 700, 300, 400,
                                        200, nullptr, nullptr, nullptr, nullptr);
    SetFocus(CreateWindowExA(0, "EDIT", "", WS_CHILD | WS_VISIBLE, 10, 10, 100, 24, dialog, nullptr,
                             nullptr, nullptr));
    ShowWindow(dialog, SW_SHOW);
    EXPECT_TRUE(QTest::qWaitForWindowActive(NativeWidget(dialog)));
}

TEST_F(DesktopTest, AWindowGetsTheKeysBackFromADialogWithoutOne) {
    WindowTest::SetUp();
    const HWND window = OpenWindow();
    Later([] {
        QTest::qWait(100);
        for (QWidget* const box : QApplication::topLevelWidgets())
            if (box->windowTitle() == "Cut") box->close();
    });
    MessageBoxA(window, "Done", "Cut", MB_OK);
    EXPECT_TRUE(QTest::qWaitForWindowActive(NativeWidget(window)));
}

TEST_F(DesktopTest, AWindowIsAsLargeAsTheDesktopLetsItBe) {
    PlayedDesktop desktop(kUsual);
    WindowTest::SetUp();
    const HWND window = OpenWindow();
    const QWidget& widget = *NativeWidget(window);
    const Connection display(XOpenDisplay(nullptr), XCloseDisplay);
    const auto becomes = [&](int width) {
        return QTest::qWaitFor([&] {
            XWindowAttributes now;
            return XGetWindowAttributes(display.get(), widget.winId(), &now) &&
                   now.width == width && widget.width() == width;
        });
    };
    MoveWindow(window, 0, 0, 900, 1440, FALSE);
    ASSERT_TRUE(becomes(900));
    desktop.HoldWindows();
    MoveWindow(window, 100, 100, 600, 500, FALSE);
    EXPECT_TRUE(becomes(600)) << "from KDE's half screen";
    desktop.HoldWindows();
    MoveWindow(window, 100, 100, 700, 500, FALSE);
    EXPECT_TRUE(becomes(600)) << "tiled";
}

TEST_F(DesktopTest, ADialogIsGoneFromTheScreenBeforeLongWorkBegins) {
    const PlayedDesktop desktop(kUsual);
    WindowTest::SetUp();
    const QWidget& widget = *NativeWidget(OpenWindow());
    const auto shown = [&widget] {
        return widget.screen()->grabWindow(0, 200, 300, 400, 200).toImage();
    };
    const QImage before = shown();
    const HWND dialog = OpenWindow();
    const HWND edit = CreateWindowExA(0, "EDIT", "Name", WS_CHILD | WS_VISIBLE, 10, 10, 100, 24,
                                      dialog, nullptr, nullptr, nullptr);
    EXPECT_TRUE(QTest::qWaitFor([&] { return shown() != before; }));
    ShowWindow(dialog, SW_HIDE);
    ShowWaitCursor(TRUE);
    EXPECT_EQ(shown(), before);
    ShowWaitCursor(FALSE);

    // As when a file is looked at that was chosen in the desktop's own dialog.
    ShowWindow(dialog, SW_SHOW);
    ShowWindow(dialog, SW_HIDE);
    RunNativeLoop([edit] {
        PostMessageA(edit, WM_SETTEXT, 0, reinterpret_cast<LPARAM>("Other"));
        ShowWaitCursor(TRUE);
        EXPECT_EQ(WindowText(edit), "Name") << "no message comes in between";
        ShowWaitCursor(FALSE);
        return 0;
    });
}

TEST_F(DesktopTest, AMessageTakesTheKeysOnlyFromTheProgramItself) {
    const PlayedDesktop desktop(kUsual);
    WindowTest::SetUp();
    const HWND window = OpenWindow();
    const HWND progress = OpenWindow();
    const auto show_message = [&](const std::function<void()>& look) {
        Later([&] {
            QTest::qWait(100);
            look();
            for (QWidget* const box : QApplication::topLevelWidgets())
                if (box->windowTitle() == "Cut") box->close();
        });
        MessageBoxA(window, "Done", "Cut", MB_OK);
    };
    // The window that had the keys has just gone.
    DestroyWindow(progress);
    show_message([&] { EXPECT_NE(QGuiApplication::focusWindow(), nullptr); });
    EXPECT_FALSE(desktop.IsAttentionWanted());

    OtherProgram other;
    const auto go_over = [&] {
        NativeWidget(window)->activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(NativeWidget(window)));
        ASSERT_TRUE(QTest::qWaitFor([&] {
            other.TakeKeys();
            return QGuiApplication::focusWindow() == nullptr;
        }));
    };
    go_over();
    SetActiveWindow(window);
    show_message([&] { EXPECT_TRUE(other.HasKeys()); });
    EXPECT_TRUE(desktop.IsAttentionWanted());

    // A file that is dragged over from the other program brings the user along.
    go_over();
    EXPECT_TRUE(IsUserElsewhere());
    DragAcceptFiles(window, TRUE);
    QMimeData files;
    files.setUrls({QUrl::fromLocalFile("/drawing.svg")});
    QDragEnterEvent enter({20, 20}, Qt::CopyAction, &files, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(NativeWidget(window), &enter);
    QDropEvent drop({20, 20}, Qt::CopyAction, &files, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(NativeWidget(window), &drop);
    EXPECT_FALSE(IsUserElsewhere());

    // So does who closes the window from the task list.
    go_over();
    EXPECT_TRUE(IsUserElsewhere());
    NativeWidget(window)->close();
    EXPECT_FALSE(IsUserElsewhere());
}

TEST_F(DesktopTest, BarsTakeRoomFromTheMonitorThatTheyAreOn) {
    for (const QStringList& monitor : {QStringList{"left", "1920/500x1440/375+0+0", "screen"},
                                       QStringList{"right", "1600/400x1200/300+1920+0", "none"}})
        ASSERT_EQ(QProcess::execute("xrandr", QStringList("--setmonitor") + monitor), 0);
    qputenv("QT_SCALE_FACTOR", "2");
    WindowTest::SetUp();
    const auto screens = QGuiApplication::screens();
    ASSERT_EQ(screens.size(), 2);
    ASSERT_EQ(screens[1]->geometry(), QRect(1920, 0, 800, 600));
    const Connection display(XOpenDisplay(nullptr), XCloseDisplay);
    const Window root = DefaultRootWindow(display.get());
    // The window of the bar.
    Note(display.get(), root, "_NET_CLIENT_LIST", XA_WINDOW, {static_cast<long>(root)});
    struct Case {
        const char* bar;
        const char* name;
        std::vector<long> numbers;
        QMargins left, right;
    };
    constexpr const char* kBar = "_NET_WM_STRUT_PARTIAL";
    for (const Case& test :
         {Case{"below", kBar, {0, 0, 0, 40, 0, 0, 0, 0, 0, 0, 0, 1919}, {0, 0, 0, 20}, {}},
          Case{"above", kBar, {0, 0, 40, 0, 0, 0, 0, 0, 1920, 3519, 0, 0}, {}, {0, 20, 0, 0}},
          Case{"below the one that ends higher",
               kBar,
               {0, 0, 0, 280, 0, 0, 0, 0, 0, 0, 1920, 3519},
               {},
               {0, 0, 0, 20}},
          Case{"between", kBar, {1980, 0, 0, 0, 0, 1199, 0, 0, 0, 0, 0, 0}, {}, {30, 0, 0, 0}},
          Case{"GNOME's",
               "_GTK_WORKAREAS_D0",
               {0, 0, 1920, 1440, 1920, 41, 1600, 1159},
               {},
               {0, 21, 0, 0}},
          Case{"under Wayland", "_NET_WORKAREA", {0, 0, 3520, 1400}, {0, 0, 0, 20}, {}}}) {
        Note(display.get(), root, test.name, XA_CARDINAL, test.numbers);
        XSync(display.get(), False);
        const auto free = [&](int i) { return GetFreeArea(*screens[i]); };
        EXPECT_EQ(free(0), screens[0]->geometry().marginsRemoved(test.left)) << test.bar;
        EXPECT_EQ(free(1), screens[1]->geometry().marginsRemoved(test.right)) << test.bar;
        XDeleteProperty(display.get(), root, XInternAtom(display.get(), test.name, False));
    }
}

}  // namespace
