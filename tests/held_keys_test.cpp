#include <gmock/gmock.h>

#include <thread>

#include "tests/own_screen.h"
#include "tests/window_driver.h"

namespace {

class HeldKeysTest : public WindowTest {
protected:
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(screen_.Start());
        WindowTest::SetUp();
    }
    void TearDown() override {
        WindowTest::TearDown();
        screen_.End();
    }

private:
    OwnScreen screen_;
};

// The screen tells of each repetition as of a stroke of its own.
TEST_F(HeldKeysTest, AKeyThatIsHeldIsPressedAndLetGoOnce) {
    const HWND window = CreateWindowExA(0, "STATIC", "Held", WS_POPUP | WS_VISIBLE, 0, 0, 100, 100,
                                        nullptr, nullptr, nullptr, nullptr);
    std::thread person([] {
        const QString id =
            OwnScreen::RunTool({"search", "--sync", "--onlyvisible", "--name", "^Held$"});
        OwnScreen::RunTool(
            {"windowfocus", "--sync", id, "keydown", "v", "sleep", "1.5", "keyup", "v"});
    });
    int pressed = 0, repeated = 0, let_go = 0;
    MSG message;
    while (let_go == 0 && GetMessageA(&message, nullptr, 0, 0)) {
        if (message.message == WM_KEYDOWN) ++(message.lParam & KEY_WAS_DOWN ? repeated : pressed);
        if (message.message == WM_KEYUP) ++let_go;
        Dispatch(nullptr, message);
    }
    person.join();
    EXPECT_EQ(pressed, 1);
    EXPECT_GT(repeated, 5);
    DestroyWindow(window);
}

}  // namespace
