/*
 * Drives text and number boxes with typed keys, clicks and window messages, then compares the text
 * or value they end up with. The controls sit on a bare parent window or on a small dialog that
 * logs a box when it is left. Input is followed by Run before anything is checked, and new tests
 * need the same order. A scoped locale with a decimal comma shows that results do not follow the C
 * library's settings.
 */
#include "toolkit/controls/number_box.h"

#include <gmock/gmock.h>

#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "tests/window_driver.h"
#include "toolkit/controls/buttons.h"
#include "toolkit/controls/combo_box.h"
#include "toolkit/windows/dialog.h"

namespace {

using ::testing::ElementsAre;

// Two fields of a panel, which writes down what it reads when one is left.
class Panel : public CRV_Dialog {
public:
    std::vector<std::string> heard;
    CRV_ControlEditBox first;
    CRV_ControlEditBox second;

protected:
    bool OnInitDialog() override {
        first.Create(window_, 20, {5, 5, 85, 30}, "");
        second.Create(window_, 21, {5, 40, 85, 65}, "");
        return true;
    }
    // LPARAM is taken as the window of the box that was left; if no control belongs to it, nothing
    // is logged. Entries such as "20 2.5" let a test compare order and count.
    bool OnUserMessage(WPARAM, LPARAM sender) override {
        const auto* left = CRV_Control::FromWindow(reinterpret_cast<HWND>(sender));
        if (left) heard.push_back(std::to_string(left->GetId()) + " " + left->GetText());
        return false;
    }
};

// While it lives, the C library writes numbers with a comma.
class CommaLocale {
public:
    CommaLocale() {
        // mkdtemp overwrites the six X's in the string's own buffer, so from here on folder_ names
        // a real directory.
        folder_ = mkdtemp(folder_.data());
        std::ofstream(folder_ + "/source") << "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep"
                                              " \".\"\ngrouping 3;3\nEND LC_NUMERIC\n";
        // It complains of all the other things that a locale could have, and makes it.
        const std::string make = "cd " + folder_ +
                                 " && localedef -c -i source -f ANSI_X3.4-1968 ./comma"
                                 " >/dev/null 2>&1; test -d comma";
        // The status is that of the final "test -d", as the semicolon drops localedef's own.
        EXPECT_EQ(std::system(make.c_str()), 0);
        // Has to precede setlocale, which finds "comma" through this path.
        setenv("LOCPATH", folder_.c_str(), 1);
        EXPECT_NE(std::setlocale(LC_NUMERIC, "comma"), nullptr);
        EXPECT_STREQ(std::localeconv()->decimal_point, ",");
    }
    ~CommaLocale() {
        std::setlocale(LC_NUMERIC, "C");
        std::filesystem::remove_all(folder_);
    }
    CommaLocale(const CommaLocale&) = delete;
    CommaLocale& operator=(const CommaLocale&) = delete;

private:
    std::string folder_ = ::testing::TempDir() + "comma_locale_XXXXXX";
};

class NumberBoxTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        parent_ = CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 300, 200, nullptr,
                                  nullptr, nullptr, nullptr);
    }

    // A failed ASSERT_TRUE leaves just this helper, not the calling test. The boxes are created in
    // OnInitDialog, so set their kind and focus after this call.
    void OpenPanel(Panel& panel) {
        SetWindowLongPtrA(parent_, GWL_USERDATA, 0);
        ASSERT_TRUE(panel.CreateModeless(245, nullptr));
        ShowWindow(panel.GetHandle(), SW_SHOW);
        WindowTest::Run(panel.GetHandle());
    }

    HWND parent_ = nullptr;
};

struct Typing {
    EditKind kind;
    const char* before;
    int mark_from;  // what is marked, or the caret
    int mark_to;
    const char* typed;
    const char* after;
};

TEST_F(NumberBoxTest, TakesWhatBelongsToItsKindWhateverTheLocale) {
    // A decimal box turns a typed comma into a point and drops a second one: "-2,5,1" gives
    // "-2.51". A comma already there counts as the point and stays, so ".2" after "1,5" gives
    // "1,52". Marked text is about to go and does not count: a point typed over the point of "1.5"
    // is taken, but typed over the 5 it is refused and the 5 survives. SignedInteger refuses a
    // second minus, while SignedDecimal lets "--" through.
    constexpr Typing kCases[] = {
        {EditKind::Unfiltered, "", 0, 0, "a,1", "a,1"},
        {EditKind::Anything, "", 0, 0, "a ,1", "a ,1"},
        {EditKind::Letters, "", 0, 0, "a1_b", "ab"},
        {EditKind::SignedInteger, "", 0, 0, "-12-3.4", "-1234"},
        {EditKind::SignedInteger, "5-", 0, 0, "-", "5-"},
        {EditKind::Integer, "", 0, 0, "#$%&'(-1,2.3", "123"},
        {EditKind::SignedDecimal, "", 0, 0, "--1.5.2", "--1.52"},
        {EditKind::SignedDecimal, "", 0, 0, "-2,5,1", "-2.51"},
        {EditKind::Decimal, "1.5", 3, 3, "-.,2", "1.52"},
        {EditKind::Decimal, "1,5", 3, 3, ".2", "1,52"},
        {EditKind::Decimal, "1.5", 0, 3, ",5", ".5"},
        {EditKind::Decimal, "1.5", 0, 3, ".", "."},
        {EditKind::Decimal, "1.5", 1, 2, ".", "1.5"},
        {EditKind::Decimal, "1.5", 2, 3, ".", "1.5"},
        {EditKind::Identifier, "", 0, 0, "1a1_-b", "a1_b"},
    };
    for (const bool has_comma : {false, true}) {
        // Lives for one pass of the outer loop, so the boxes of that pass are created and
        // destroyed under the same locale.
        const auto locale = has_comma ? std::make_unique<CommaLocale>() : nullptr;
        for (const Typing& each : kCases) {
            CRV_ControlEditBox box;
            ASSERT_TRUE(box.Create(parent_, 20, {5, 5, 105, 30}, each.before));
            box.SetKind(each.kind);
            SetFocus(box.GetHandle());
            SendMessageA(box.GetHandle(), EM_SETSEL, static_cast<WPARAM>(each.mark_from),
                         each.mark_to);
            Type(parent_, each.typed);
            Run(parent_);
            EXPECT_EQ(box.GetText(), each.after) << each.typed;
        }
    }
}

TEST_F(NumberBoxTest, PastedNumbersMayHaveACommaForThePoint) {
    struct Pasted {
        const char* text;
        double number;
    };
    // With both signs present the last one is the point, so "1.234,5" is 1234.5. A single comma is
    // the point, but a repeated one only groups: "1,234,567" has no fraction. A lone comma reads
    // as 0.
    constexpr Pasted kCases[] = {
        {"2,5", 2.5},
        {"-0,45", -0.45},
        {"1.234,5", 1234.5},
        {"1,234.5", 1234.5},
        {"1,234,567", 1234567},
        {"1.234.567,8", 1234567.8},
        {"2,", 2},
        {",5", 0.5},
        {",", 0},
    };
    CRV_ControlEditBox box;
    box.Create(parent_, 20, {5, 5, 105, 30}, "");
    box.SetKind(EditKind::SignedDecimal);
    for (const Pasted& each : kCases) {
        SendMessageA(box.GetHandle(), EM_SETSEL, 0, -1);
        SendMessageA(box.GetHandle(), EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(each.text));
        EXPECT_DOUBLE_EQ(box.GetDoubleValue(), each.number) << each.text;
    }
}

TEST_F(NumberBoxTest, EditingKeysWorkInANumber) {
    CRV_ControlEditBox box;
    box.Create(parent_, 20, {5, 5, 105, 30}, "");
    box.SetKind(EditKind::Integer);
    SetFocus(box.GetHandle());
    Type(parent_, "128");
    Key(parent_, Qt::Key_Backspace);
    Key(parent_, Qt::Key_A, Qt::ControlModifier);
    Key(parent_, Qt::Key_C, Qt::ControlModifier);
    // Drops the mark that Ctrl+A set and goes behind "12"; without it the paste would replace the
    // text and leave "12" instead of "1212".
    Key(parent_, Qt::Key_End);
    Key(parent_, Qt::Key_V, Qt::ControlModifier);
    Run(parent_);
    EXPECT_EQ(box.GetText(), "1212");
}

TEST_F(NumberBoxTest, EnterAndTabLeaveTheFieldOnceSoThatItIsRead) {
    Panel panel;
    OpenPanel(panel);
    panel.first.SetKind(EditKind::Decimal);
    panel.second.SetKind(EditKind::Decimal);
    panel.first.SetCommitOnEnter(true);
    SetFocus(panel.first.GetHandle());
    Type(panel.GetHandle(), "2.5");
    Key(panel.GetHandle(), Qt::Key_Return);
    Run(panel.GetHandle());
    EXPECT_EQ(GetFocus(), panel.second.GetHandle());
    Type(panel.GetHandle(), "7");
    Key(panel.GetHandle(), Qt::Key_Return);  // has nothing to commit here
    Run(panel.GetHandle());
    EXPECT_EQ(GetFocus(), panel.second.GetHandle());
    Key(panel.GetHandle(), Qt::Key_Tab, Qt::ShiftModifier);
    Run(panel.GetHandle());
    EXPECT_EQ(GetFocus(), panel.first.GetHandle());
    // Exactly two entries: Enter moved on from the first box and Shift+Tab left the second, each
    // logged once. Enter in the second box, where committing is off, logged nothing and kept the
    // focus.
    EXPECT_THAT(panel.heard, ElementsAre("20 2.5", "21 7"));
}

TEST_F(NumberBoxTest, EnterGoesToTheNextTextNeverToAButton) {
    Panel panel;
    OpenPanel(panel);
    for (CRV_ControlEditBox* const box : {&panel.first, &panel.second}) {
        box->SetKind(EditKind::Decimal);
        box->SetCommitOnEnter(true);
    }
    CRV_ControlButton button;
    ASSERT_TRUE(button.Create(panel.GetHandle(), 22, {5, 75, 85, 100}, "Align Left"));
    SetFocus(panel.second.GetHandle());
    Type(panel.GetHandle(), "30");
    Key(panel.GetHandle(), Qt::Key_Return);
    Run(panel.GetHandle());
    // The button comes after the second box, yet Enter passes over it and wraps round to the
    // first.
    EXPECT_EQ(GetFocus(), panel.first.GetHandle());
    // The only one is read, too, and keeps the keys.
    panel.second.Enable(false);
    Type(panel.GetHandle(), "4");
    Key(panel.GetHandle(), Qt::Key_Return);
    Run(panel.GetHandle());
    EXPECT_EQ(GetFocus(), panel.first.GetHandle());
}

TEST_F(NumberBoxTest, ArrowsStepWithinTheRange) {
    struct Step {
        EditKind kind;
        const char* before;
        int decimals;
        int direction;
        const char* after;
    };
    // Results are held to -10..100, so 99.5 + 1 becomes "100.00". An empty decimal box counts as 0
    // and steps to "1.00", but an empty integer box stays empty. With 0 decimals, 1.25 - 1 is
    // written with six places.
    constexpr Step kCases[] = {
        {EditKind::Integer, "99", 2, 1, "100"},
        {EditKind::Integer, "100", 2, 1, "100"},
        {EditKind::SignedInteger, "-9", 2, -1, "-10"},
        {EditKind::Integer, "", 2, 1, ""},
        {EditKind::Decimal, "99.5", 2, 1, "100.00"},
        {EditKind::Decimal, "", 2, 1, "1.00"},
        {EditKind::SignedDecimal, "1.25", 0, -1, "0.250000"},
        {EditKind::Letters, "a", 2, 1, "a"},
    };
    // The expected texts have points, so stepping must not write numbers the way this locale does.
    const CommaLocale locale;
    for (const Step& each : kCases) {
        CRV_ControlEditBox box;
        box.Create(parent_, 20, {5, 5, 105, 35}, each.before);
        box.SetKind(each.kind);
        ASSERT_TRUE(box.SetSpinRange(-10, 100, 1));
        box.SetDecimals(each.decimals);
        std::vector<long> steps;
        box.change_event.AddListener([&](long direction) { steps.push_back(direction); });
        const int width = box.GetWidth();
        ClickAt(box.GetHandle(), {width - 8, each.direction > 0 ? 5 : box.GetHeight() - 5});
        Run(parent_);
        EXPECT_EQ(box.GetText(), each.after) << each.before;
        // The listener hears the direction even when the text stays as it was, as with "100" or
        // "a".
        EXPECT_THAT(steps, ElementsAre(each.direction));
    }
}

TEST_F(NumberBoxTest, WhatIsTypedAfterAnArrowReplacesTheNumberBesideIt) {
    CRV_ControlEditBox first, second;
    first.Create(parent_, 20, {5, 5, 105, 35}, "3");
    second.Create(parent_, 21, {5, 40, 105, 70}, "7");
    first.SetKind(EditKind::Decimal);
    second.SetKind(EditKind::Decimal);
    ASSERT_TRUE(first.SetSpinRange(0, 100, 1));
    SetFocus(second.GetHandle());
    ClickAt(first.GetHandle(), {first.GetWidth() - 8, 5});
    Run(parent_);
    EXPECT_EQ(first.GetDoubleValue(), 4);
    // The click took the focus from the second box and marked the new "4", so these keys replace
    // it rather than add to it.
    Type(parent_, "2,5");
    Run(parent_);
    EXPECT_EQ(first.GetText(), "2.5");
    EXPECT_EQ(second.GetText(), "7");
}

TEST_F(NumberBoxTest, TheFieldOfAListIsReadOnEnterAndTab) {
    CRV_ControlComboBox combo;
    ASSERT_TRUE(combo.Create(parent_, 20, {5, 5, 105, 100}, ""));
    combo.AddItem("12");
    combo.SubclassEditPart();
    std::vector<std::string> read;
    combo.SetCommitCallback([&](HWND field) { read.push_back(WindowText(field)); });
    SetFocus(combo.GetHandle());
    Type(parent_, "2a4.");
    Key(parent_, Qt::Key_Return);
    Type(parent_, "5");
    Key(parent_, Qt::Key_Tab);
    Run(parent_);
    // The letter and the point are filtered out, leaving "24" for Enter. Enter neither clears nor
    // marks the text, so the 5 is appended and Tab reports "245".
    EXPECT_THAT(read, ElementsAre("24", "245"));
    EXPECT_EQ(combo.GetText(), "245");
}

}  // namespace
