#include "workspace/mat/mat_canvas.h"

#include <gtest/gtest.h>

#include <QImage>

#include "cutter/cut_path_set.h"
#include "platform/windows/native_windows.h"
#include "tests/window_driver.h"
#include "tests/workspace/hand.h"
#include "tests/workspace/kinds_of_things.h"
#include "workspace/undo/edit_command.h"

namespace {

// The mat in a window, worked with the mouse and the keys.
class MatCanvasTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        static const bool registered = [] {
            WNDCLASSA window_class;
            window_class.lpfnWndProc = DefWindowProcA;
            window_class.lpszClassName = "TEST_MAT_FRAME";
            return RegisterClassA(&window_class) != 0;
        }();
        ASSERT_TRUE(registered);
        canvas = std::make_unique<CRV_VexoControlMat>(workspace);
        frame = CreateWindowExA(0, "TEST_MAT_FRAME", "Mat", WS_OVERLAPPEDWINDOW, 10, 10, 700, 700,
                                nullptr, nullptr, nullptr, nullptr);
        CreateWindowExA(0, "WNDCLASS_CONTROLVEXOPAGE", "", WS_CHILD | WS_VISIBLE, 0, 0, 640, 640,
                        frame, ChildId(7), nullptr, nullptr);
        ASSERT_TRUE(canvas->Attach(7, frame));
        ShowWindow(frame, SW_SHOW);
        workspace.commands.Run(workspace, CommandId::FitToWindow);
        Run(frame);
    }
    void TearDown() override {
        DestroyWindow(frame);
        canvas.reset();
        WindowTest::TearDown();
    }

    QPoint At(double x, double y) const {
        const CRV_Point place = workspace.mat_view.ToWindow(x, y);
        return {static_cast<int>(place.x), static_cast<int>(place.y)};
    }
    void Drag(double x, double y, double to_x, double to_y) {
        Press(canvas->GetHandle(), At(x, y));
        MoveTo(canvas->GetHandle(), At((x + to_x) / 2, (y + to_y) / 2));
        MoveTo(canvas->GetHandle(), At(to_x, to_y));
        Release(canvas->GetHandle(), At(to_x, to_y));
        Run(frame);
    }

    DefaultPreferences preferences;
    OpenWorkspace workspace;
    std::unique_ptr<CRV_VexoControlMat> canvas;
    HWND frame = nullptr;
};

TEST_F(MatCanvasTest, ADraggedObjectShowsWhereItWasPutDown) {
    CRV_VexoObject& box = workspace.AddBox("box", 2, 2, 2);
    box.SetFillColor(0x0000FF);
    box.SetStrokeColor(0x0000FF);
    workspace.Refresh(WorkspacePart::Canvas);
    Run(frame);
    const auto is_red = [&](double x, double y) {
        const COLORREF color = ShownColor(canvas->GetHandle(), At(x, y));
        return (color & 0xFF) > 0xC0 && (color >> 8 & 0xFF) < 0x80;
    };
    EXPECT_TRUE(is_red(3.1, 3.1));
    Drag(3.1, 3.1, 8.1, 8.1);
    EXPECT_FALSE(is_red(3.1, 3.1));
    EXPECT_TRUE(is_red(8.1, 8.1));
    WorkspaceUndo(workspace);
    Run(frame);
    EXPECT_TRUE(is_red(3.1, 3.1));

    canvas->ShowCutPreview({}, false);
    Run(frame);
    EXPECT_FALSE(is_red(3.1, 3.1));
    Key(canvas->GetHandle(), Qt::Key_Escape);
    Run(frame);
    EXPECT_TRUE(is_red(3.1, 3.1)) << "Escape brings the page back";
}

TEST_F(MatCanvasTest, ALineThatIsGoneOnWithIsSeenOnce) {
    const HWND window = canvas->GetHandle();
    const CRV_Point end = ThingDrawer(workspace).Wave().sub_paths.back()->nodes.back().Position() *
                          (1 / InternalUnitsPerInch);
    const auto look = [&] {
        Run(frame);
        return NativeWidget(window)->grab().toImage();
    };
    for (const MatToolId tool : {MatToolId::Shape, MatToolId::Draw})
        WorkspaceSelectTool(workspace, tool);
    workspace.Refresh(WorkspacePart::Canvas);
    look();
    Press(window, At(end.x, end.y));
    MoveTo(window, At(end.x + 1, end.y - 1));
    const QImage shown = look();
    workspace.Refresh(WorkspacePart::Canvas);
    EXPECT_EQ(look(), shown);
    Release(window, At(end.x + 1, end.y - 1));
}

TEST_F(MatCanvasTest, TheRightButtonSelectsWhatItIsOn) {
    CRV_VexoObject& first = workspace.AddBox("first", 2, 2, 2);
    CRV_VexoObject& second = workspace.AddBox("second", 5, 2, 2);
    CRV_VexoObject& third = workspace.AddBox("third", 8, 8, 2);
    const ObjectList& selected = workspace.GetPage()->selection.Objects();
    const auto press = [&](double x, double y) {
        const QPoint place = At(x, y);
        SendMessageA(canvas->GetHandle(), WM_RBUTTONDOWN, MK_RBUTTON,
                     MAKELPARAM(place.x(), place.y()));
        return selected;
    };
    workspace.Select({&first, &second});
    EXPECT_EQ(press(3, 3), (ObjectList{&first, &second})) << "all that are selected stay so";
    EXPECT_EQ(press(9, 9), ObjectList{&third});
    EXPECT_EQ(press(1, 11), ObjectList{});
}

TEST_F(MatCanvasTest, LettersChooseToolsAndSpaceLendsTheHand) {
    const HWND window = canvas->GetHandle();
    Click(window);
    Run(frame);
    Type(window, "z");
    Run(frame);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::ZoomIn);
    Type(window, "V");
    Run(frame);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::ZoomIn);
    SendMessageA(window, WM_KEYDOWN, VK_SPACE, 0);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::Hand);
    SendMessageA(window, WM_KEYUP, VK_SPACE, 0);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::ZoomIn);
    SendMessageA(window, WM_KEYDOWN, VK_CONTROL, 0);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::Selection);
    WorkspaceUndo(workspace);
    SendMessageA(window, WM_KEYUP, VK_CONTROL, 0);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::ZoomIn) << "a shortcut with Ctrl keeps the tool";
    Type(window, "h");
    Run(frame);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::Hand);
    Key(window, Qt::Key_Escape);
    Run(frame);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::Selection);
}

TEST_F(MatCanvasTest, TheTypeToolGivesKeysThatWriteNothingToTheMat) {
    const HWND window = canvas->GetHandle();
    CRV_VexoObject& box = workspace.AddBox("box", 2, 2, 2);
    Click(window);
    Run(frame);
    workspace.Select({&box});
    WorkspaceSelectTool(workspace, MatToolId::Type);
    // A shortcut whose window takes the keyboard before the key is up.
    SendMessageA(window, WM_KEYDOWN, VK_CONTROL, 0);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::Selection);
    SetFocus(frame);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::Type);
    SendMessageA(window, WM_KEYDOWN, VK_DELETE, 0);
    EXPECT_TRUE(workspace.GetPage()->layers.empty());
}

TEST_F(MatCanvasTest, ArrowsNudgeTheSelectionAndNothingElse) {
    CRV_VexoObject& box = workspace.AddBox("box", 2, 2);
    Click(canvas->GetHandle());
    Key(canvas->GetHandle(), Qt::Key_Left);
    Run(frame);
    EXPECT_FALSE(workspace.undo.CanUndo());
    workspace.Select({&box});
    Key(canvas->GetHandle(), Qt::Key_Left);
    Run(frame);
    EXPECT_NEAR(box.GetX(), 1.9, 1e-9);
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Nudge Object");
}

TEST_F(MatCanvasTest, BackspaceTakesBackClicksAndThenNothingElse) {
    const HWND window = canvas->GetHandle();
    CRV_VexoObject& card = workspace.AddBox("card", 2, 2, 4);
    workspace.Select({&card});
    WorkspaceSelectTool(workspace, MatToolId::Draw);
    for (const double x : {3, 5, 7}) {
        Press(window, At(x, 8));
        Release(window, At(x, 8));
    }
    Run(frame);
    ASSERT_EQ(workspace.GetPage()->layers.size(), 2u);
    for (int i = 0; i < 5; ++i) Key(window, Qt::Key_Backspace);
    Run(frame);
    EXPECT_EQ(workspace.GetPage()->layers.size(), 1u);
    EXPECT_EQ(workspace.GetPage()->selection.Objects().size(), 1u);
    Key(window, Qt::Key_Delete);
    Run(frame);
    EXPECT_TRUE(workspace.GetPage()->layers.empty());
}

TEST_F(MatCanvasTest, AnotherWindowThatTakesTheMouseEndsTheDrag) {
    CRV_VexoObject& box = workspace.AddBox("box", 2, 2, 2);
    WorkspaceSelectTool(workspace, MatToolId::Type);
    SendMessageA(canvas->GetHandle(), WM_KEYDOWN, VK_CONTROL, 0);
    Press(canvas->GetHandle(), At(3, 3));
    MoveTo(canvas->GetHandle(), At(5, 5));
    Run(frame);
    EXPECT_NE(box.GetX(), 2);
    SetCapture(frame);
    EXPECT_NEAR(box.GetX(), 2, 1e-9);
    EXPECT_EQ(canvas->GetToolInHand(), MatToolId::Type) << "Ctrl lends it no longer";
    ReleaseCapture();
}

}  // namespace
