#include "toolkit/controls/buttons.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QColorDialog>
#include <QTest>

#include "tests/window_driver.h"
#include "toolkit/controls/color_button.h"
#include "toolkit/controls/color_choice.h"
#include "toolkit/controls/static_texts.h"

namespace {

using ::testing::ElementsAre;

std::vector<int> commands;

LRESULT NoteCommands(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) commands.push_back(LOWORD(wParam));
    return DefWindowProcA(window, message, wParam, lParam);
}

class ButtonTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        parent_ = CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 300, 200, nullptr,
                                  nullptr, nullptr, nullptr);
        SetWindowProc(parent_, NoteCommands);
        commands.clear();
    }

    HWND parent_ = nullptr;
};

TEST_F(ButtonTest, AMenuButtonDropsItsMenuInsteadOfBeingClicked) {
    CRV_ControlButtonMenu button;
    ASSERT_TRUE(button.Create(parent_, 20, {5, 5, 85, 30}, "Add"));
    const HMENU menu = CreatePopupMenu();
    for (const UINT command : {501U, 502U}) {
        MENUITEMINFO item;
        item.fMask = MIIM_ID | MIIM_STRING;
        item.wID = command;
        item.dwTypeData = "Item";
        InsertMenuItem(menu, 99, true, item);
    }
    button.SetMenu(menu, false);
    std::vector<unsigned long> heard;
    button.before_menu_event.AddListener([&](CRV_ControlButtonMenu*) { heard.push_back(1); });
    button.command_event.AddListener([&](unsigned long command) { heard.push_back(command); });

    const auto press = [&](std::vector<Qt::Key> keys) {
        Later([keys] {
            for (const Qt::Key key : keys) {
                QTest::keyClick(QApplication::activePopupWidget(), key);
            }
        });
        Click(button.GetHandle());
        Run(parent_);
    };
    press({Qt::Key_Down, Qt::Key_Down, Qt::Key_Return});
    press({Qt::Key_Escape});
    EXPECT_THAT(heard, ElementsAre(1, 502, 1, 0));
    EXPECT_TRUE(commands.empty());
    DestroyMenu(menu);
}

TEST_F(ButtonTest, AColourButtonShowsItsColourAndTellsItsOwnerOfEveryChoice) {
    CustomColors kept{};
    kept[3] = RGB(1, 2, 3);
    SetCustomColors(&kept);
    CRV_ControlColorButton button;
    // Rows of 35 pixels need padding.
    ASSERT_TRUE(button.Create(parent_, 20, {5, 5, 40, 30}, ""));
    button.SetColor(RGB(200, 100, 50));
    EXPECT_EQ(ShownColor(button.GetHandle(), {17, 12}), RGB(200, 100, 50));

    const auto answer = [&](bool accept) {
        Later([accept] {
            auto* dialog = qobject_cast<QColorDialog*>(QApplication::activeModalWidget());
            ASSERT_NE(dialog, nullptr);
            EXPECT_EQ(QColorDialog::customColor(3), QColor(1, 2, 3));
            dialog->setCurrentColor(QColor(10, 200, 30));
            accept ? dialog->accept() : dialog->reject();
        });
        Click(button.GetHandle());
        Run(parent_);
    };
    answer(false);
    EXPECT_EQ(button.GetColor(), RGB(200, 100, 50));
    answer(true);
    EXPECT_EQ(button.GetColor(), RGB(10, 200, 30));
    EXPECT_EQ(ShownColor(button.GetHandle(), {17, 12}), RGB(10, 200, 30));
    EXPECT_THAT(commands, ElementsAre(20, 20));
    SetCustomColors(nullptr);
}

TEST_F(ButtonTest, AButtonKeepsItsPictureUntilItGetsAnother) {
    CRV_ControlButton button;
    ASSERT_TRUE(button.CreateFromResource(parent_, 20, {5, 5, 85, 30}, 133));
    EXPECT_EQ(button.GetText(), "Error");
    const auto picture = [&] {
        return SendMessageA(button.GetHandle(), BM_GETIMAGE, IMAGE_ICON, 0);
    };
    ASSERT_TRUE(button.SetIcon(301));
    const LRESULT first = picture();
    EXPECT_TRUE(button.SetIcon(301));
    EXPECT_EQ(picture(), first);
    EXPECT_FALSE(button.SetIcon(9999));
    EXPECT_EQ(picture(), 0);
}

TEST_F(ButtonTest, ALinkWithoutATargetTellsItsOwner) {
    CRV_ControlStaticLink link;
    ASSERT_TRUE(link.Create(parent_, 20, {5, 5, 85, 25}, "Read more"));
    int clicks = 0;
    link.click_event.AddListener([&](CRV_ControlStaticLink*) { ++clicks; });
    Click(link.GetHandle());
    Run(parent_);
    EXPECT_EQ(clicks, 1);
}

}  // namespace
