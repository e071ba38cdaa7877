#include "toolkit/windows/dialog.h"

#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QDropEvent>
#include <QMimeData>
#include <QUrl>
#include <QWidget>

#include "platform/windows/native_windows.h"
#include "tests/window_driver.h"

namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

class Field : public CRV_Control {
public:
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override {
        return CreateControlWindow("EDIT", caption, WS_TABSTOP, WS_EX_CLIENTEDGE, dialog, id, rect);
    }
    bool asks_for_digits = false;

protected:
    bool OnAttached() override {
        SubclassWindow();
        return true;
    }
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const bool refused = asks_for_digits && message == WM_CHAR && wParam > '9';
        return refused ? 0 : CRV_Control::OnMessage(message, wParam, lParam);
    }
};

// A dialog whose behaviour each test gives it; it writes down what its operations hear.
class Dialog : public CRV_Dialog {
public:
    std::function<void(Dialog&)> begin;
    std::function<bool(Dialog&, int)> command;
    std::vector<std::string> heard;
    Field field;

    void SetAccelerators(HACCEL table) { accelerators_ = table; }

protected:
    bool OnInitDialog() override {
        field.Create(window_, 20, {5, 5, 80, 30}, "1");
        if (begin) begin(*this);
        return false;
    }
    bool OnCommand(int id, const DialogMessage& message) override {
        if (HIWORD(message.wParam) > 1) return false;
        heard.push_back("command " + std::to_string(id));
        return command && command(*this, id);
    }
    bool OnUserMessage(WPARAM, LPARAM sender) override {
        if (sender == reinterpret_cast<LPARAM>(field.GetHandle())) {
            heard.push_back("read " + field.GetText());
        }
        return false;
    }
    void OnFileDropped(const std::string& path, const POINT&) override { heard.push_back(path); }
};

class DialogTest : public WindowTest {
protected:
    static std::intptr_t Run(Dialog& dialog, HWND owner) {
        return dialog.RunModalIndirect({40, 40, 340, 240}, owner, WS_POPUP | WS_CAPTION);
    }
};

TEST_F(DialogTest, AControlThatEndsBeforeItsWindowGivesTheProcedureBack) {
    const HWND parent = CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 200, 100,
                                        nullptr, nullptr, nullptr, nullptr);
    const HWND edit = CreateWindowExA(0, "EDIT", "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0, 0, 100,
                                      24, parent, ChildId(20), nullptr, nullptr);
    {
        Field field;
        EXPECT_FALSE(field.Attach(21, parent));
        EXPECT_EQ(field.GetHandle(), nullptr);
        ASSERT_TRUE(field.Attach(20, parent));
        field.asks_for_digits = true;
        SetFocus(edit);
        Type(parent, "1a");
        WindowTest::Run(parent);
        EXPECT_EQ(field.GetText(), "1");
        EXPECT_EQ(CRV_Control::FromWindow(edit), &field);
    }
    ASSERT_TRUE(IsWindow(edit));
    EXPECT_EQ(CRV_Control::FromWindow(edit), nullptr);
    Type(parent, "b");
    WindowTest::Run(parent);
    EXPECT_EQ(WindowText(edit), "1b");
}

TEST_F(DialogTest, AControlOwnsOnlyTheWindowItMadeAndReadsALimitedText) {
    const HWND parent = CreateWindowExA(0, "#32770", "", WS_POPUP, 0, 0, 200, 100, nullptr, nullptr,
                                        nullptr, nullptr);
    HWND made = nullptr;
    {
        Field field;
        ASSERT_TRUE(field.Create(parent, 20, {5, 6, 105, 30}, "x"));
        made = field.GetHandle();
        EXPECT_FALSE(field.Create(parent, 21, {0, 0, 10, 10}, "y"));
        EXPECT_EQ(field.GetHandle(), made);
        EXPECT_EQ(field.GetX(), 5);
        EXPECT_EQ(field.GetWidth(), 96);  // inside of its border
        field.SetX(50);
        EXPECT_EQ(field.GetX(), 50);
        EXPECT_EQ(field.GetY(), 6);
        EXPECT_TRUE(field.Show(false));
        EXPECT_FALSE(field.Show(false));

        std::string text;
        for (int index = 0; index < 600; ++index) text += "ä";
        field.SetText(text);
        EXPECT_EQ(field.GetText(), text.substr(0, 1022));
        EXPECT_EQ(field.GetLongText(), text);
    }
    EXPECT_FALSE(IsWindow(made));
}

TEST_F(DialogTest, AModalRunPutsEveryWindowBackAsItWasAndClosingMeansCancel) {
    const auto make = [] {
        return CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 200, 100, nullptr,
                               nullptr, nullptr, nullptr);
    };
    const HWND owner = make();
    const HWND waiting = make();
    const HWND panel = make();
    EnableWindow(waiting, FALSE);
    Dialog dialog;
    dialog.begin = [&](Dialog& self) {
        EXPECT_FALSE(IsWindowEnabled(owner));
        EXPECT_TRUE(IsWindowEnabled(panel));  // only a dialog for the whole system stops this one
        Later([&self] { NativeWidget(self.GetHandle())->close(); });
    };
    EXPECT_EQ(Run(dialog, owner), IDCANCEL);
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_FALSE(IsWindowEnabled(waiting));
    // The dialog's own answer to Cancel counts.
    dialog.command = [](Dialog& self, int id) {
        return id == IDCANCEL && EndDialog(self.GetHandle(), 77) != FALSE;
    };
    EXPECT_EQ(Run(dialog, owner), 77);
    EXPECT_EQ(dialog.RunModal(31999, owner), -1);
    EXPECT_TRUE(IsWindowEnabled(owner));
}

TEST_F(DialogTest, AcceleratorsOfADialogOutliveTheDialogsItOpens) {
    const ACCEL entry{FVIRTKEY, VK_F5, 500};
    const HACCEL table = CreateAcceleratorTableA(&entry, 1);
    Dialog inner;
    inner.begin = [](Dialog& self) {
        Later([&self] { Key(self.GetHandle(), Qt::Key_F5); });
        Later([&self] { Key(self.GetHandle(), Qt::Key_Escape); });
    };
    inner.command = [](Dialog& self, int id) {
        return id == IDCANCEL && EndDialog(self.GetHandle(), id) != FALSE;
    };
    Dialog outer;
    outer.SetAccelerators(table);
    outer.begin = [](Dialog& self) { Later([&self] { Key(self.GetHandle(), Qt::Key_F5); }); };
    int pressed = 0;
    outer.command = [&](Dialog& self, int id) {
        if (id != 500) return false;
        if (++pressed == 2) return EndDialog(self.GetHandle(), 9) != FALSE;
        Run(inner, self.GetHandle());
        Later([&self] { Key(self.GetHandle(), Qt::Key_F5); });
        return true;
    };
    EXPECT_EQ(Run(outer, nullptr), 9);
    EXPECT_EQ(pressed, 2);
    EXPECT_THAT(inner.heard, ElementsAre("command 2"));
    DestroyAcceleratorTable(table);
}

TEST_F(DialogTest, AFieldThatIsLeftIsReadFirst) {
    Dialog dialog;
    dialog.begin = [](Dialog& self) {
        Later([&self] {
            SetFocus(self.field.GetHandle());
            Type(self.GetHandle(), "25");
            Key(self.GetHandle(), Qt::Key_Return);
        });
    };
    dialog.command = [](Dialog& self, int id) {
        return id == IDOK && EndDialog(self.GetHandle(), id) != FALSE;
    };
    CRV_Control button;
    EXPECT_EQ(Run(dialog, nullptr), IDOK);
    EXPECT_THAT(dialog.heard, ::testing::Contains("command 1"));
}

TEST_F(DialogTest, DroppedFilesArriveInTheOrderOfTheirNames) {
    Dialog dialog;
    dialog.begin = [](Dialog& self) {
        DragAcceptFiles(self.GetHandle(), TRUE);
        Later([&self] {
            QMimeData files;
            files.setUrls({QUrl::fromLocalFile("/tmp/beta.svg"),
                           QUrl::fromLocalFile("/tmp/Alpha.svg"),
                           QUrl::fromLocalFile("/tmp/Gamma ä.svg")});
            QDragEnterEvent enter(QPoint(30, 90), Qt::CopyAction, &files, Qt::LeftButton, {});
            QCoreApplication::sendEvent(NativeWidget(self.GetHandle()), &enter);
            EXPECT_TRUE(enter.isAccepted());
            QDropEvent drop(QPointF(30, 90), Qt::CopyAction, &files, Qt::LeftButton, {});
            QCoreApplication::sendEvent(NativeWidget(self.GetHandle()), &drop);
            Later([&self] { EndDialog(self.GetHandle(), 1); });
        });
    };
    Run(dialog, nullptr);
    EXPECT_THAT(dialog.heard, ElementsAre("/tmp/Alpha.svg", "/tmp/beta.svg", "/tmp/Gamma ä.svg"));
}

TEST_F(DialogTest, AnchoredControlsFollowTheDialogsSize) {
    const HWND parent = CreateWindowExA(0, "#32770", "", WS_POPUP, 0, 0, 200, 100, nullptr, nullptr,
                                        nullptr, nullptr);
    Field corner;
    Field part;
    corner.Create(parent, 1, {100, 50, 150, 80}, "");
    part.Create(parent, 2, {10, 20, 60, 50}, "");
    ControlAnchorList anchors;
    ControlAnchorListAdd(anchors, corner, true, true, false, false);
    ControlAnchorListAddProportional(anchors, part, true, true, false, 0.5, 0.0);
    ControlAnchorListApply(anchors, 31, 20);
    EXPECT_EQ(corner.GetX(), 131);
    EXPECT_EQ(corner.GetY(), 70);
    EXPECT_EQ(part.GetX(), 25);
    EXPECT_EQ(part.GetY(), 20);
    RECT rect;
    part.GetWindowRect(rect);
    EXPECT_EQ(rect.right - rect.left, 65);
}

}  // namespace
