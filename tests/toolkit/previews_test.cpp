#include <gmock/gmock.h>

#include "tests/document/outlines.h"
#include "tests/window_driver.h"
#include "toolkit/appearance_buttons.h"
#include "toolkit/cell_grid.h"
#include "toolkit/line_style_preview.h"
#include "toolkit/object_previews.h"
#include "toolkit/pen_colors.h"

namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255);
constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);

class PreviewTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        parent_ = CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, nullptr,
                                  nullptr, nullptr, nullptr);
    }

    void Attach(CRV_Control& control, const char* window_class, int width, int height) {
        CreateWindowExA(0, window_class, "", WS_CHILD | WS_VISIBLE, 5, 5, width, height, parent_,
                        ChildId(20), nullptr, nullptr);
        ASSERT_TRUE(control.Attach(20, parent_));
    }

    // Whether the colour outweighs the others anywhere on the way from one point to the other.
    static bool Crosses(HWND window, QPoint from, QPoint to, COLORREF color) {
        const QPoint step((to.x() > from.x()) - (to.x() < from.x()),
                          (to.y() > from.y()) - (to.y() < from.y()));
        for (QPoint point = from; point != to; point += step) {
            const COLORREF shown = ShownColor(window, point);
            const int red = static_cast<int>(shown & 0xff);
            const int blue = static_cast<int>(shown >> 16);
            if ((color == kRed && red > blue + 60) || (color == kBlue && blue > red + 60)) {
                return true;
            }
        }
        return false;
    }

    HWND parent_ = nullptr;
};

TEST_F(PreviewTest, ObjectsFillThePreviewAndOneOutlineCanBeMarked) {
    const auto wide = MakeBox(100, 40, 180, 80);
    const auto inside = MakeBox(160, 60, 30, 30);
    const std::vector<CRV_VexoObject*> objects{wide.get(), inside.get()};
    CRV_VexoControlCutPathSorterPreview preview;
    Attach(preview, "WNDCLASS_VEXO_CUTSORT_PREVIEW", 200, 100);
    preview.SetContent(&objects, 0);
    const HWND window = preview.GetHandle();
    // The outer box reaches from (10, 10) to (190, 90), the inner one from (70, 30) to (100, 60).
    EXPECT_TRUE(Crosses(window, {7, 50}, {13, 50}, kBlue));
    EXPECT_TRUE(Crosses(window, {187, 50}, {193, 50}, kBlue));
    EXPECT_TRUE(Crosses(window, {50, 7}, {50, 13}, kBlue));

    const CRV_VexoSubPath* const paths[] = {wide->sub_paths.front().get(),
                                            inside->sub_paths.front().get()};
    const auto marked = [&](std::span<const CRV_VexoSubPath* const> some) {
        preview.HighlightPaths(some);
        return std::pair(Crosses(window, {5, 45}, {15, 45}, kRed),
                         Crosses(window, {66, 45}, {74, 45}, kRed));
    };
    EXPECT_EQ(marked({&paths[1], 1}), std::pair(false, true));
    EXPECT_EQ(marked({&paths[0], 1}), std::pair(true, false));
    EXPECT_EQ(marked(paths), std::pair(true, true));
    EXPECT_EQ(marked({}), std::pair(false, false));

    preview.SetContent(nullptr, 0);
    EXPECT_FALSE(Crosses(window, {0, 45}, {199, 45}, kBlue));
}

TEST_F(PreviewTest, ALatticeIsShownInItsSizeInTheMiddle) {
    const auto left = MakeBox(500, 300, 20, 40);
    const auto right = MakeBox(540, 300, 20, 40);
    const std::vector<CRV_VexoObject*> objects{left.get(), right.get()};
    CRV_VexoControlLatticePreview preview;
    Attach(preview, "WNDCLASS_VEXO_LATTICE_PREVIEW", 200, 100);
    preview.SetContent(&objects, 1);
    const HWND window = preview.GetHandle();
    EXPECT_EQ(ShownColor(window, {80, 50}), kWhite);
    EXPECT_EQ(ShownColor(window, {120, 50}), kWhite);
    EXPECT_EQ(ShownColor(window, {100, 50}), 0x880000U);
    EXPECT_EQ(ShownColor(window, {80, 25}), 0x880000U);
}

TEST_F(PreviewTest, APenIsPickedFromTheRowsThatShow) {
    CRV_VexoPenSet set;
    for (int index = 0; index < 30; ++index) {
        auto pen = std::make_unique<CRV_VexoStrokePen>();
        pen->name = std::to_string(index);
        pen->color = index == 21 ? kRed : 0;
        PenSetAddPen(set, std::move(pen));
    }
    CRV_VexoControlPenColors list;
    Attach(list, "WNDCLASS_CONTROLVEXOPENS", 150, 100);
    list.SetPens(&set);
    list.SetFirstVisible(20);
    EXPECT_EQ(ShownColor(list.GetHandle(), {10, 36}), kRed);
    ClickAt(list.GetHandle(), {60, 10});
    Run(parent_);
    EXPECT_EQ(list.GetSelectedPen(), set.pens[20].get());
    ClickAt(list.GetHandle(), {60, 30});
    Run(parent_);
    EXPECT_EQ(list.GetSelectedPen(), set.pens[21].get());
    list.SetFirstVisible(28);
    ClickAt(list.GetHandle(), {60, 60});
    Run(parent_);
    EXPECT_EQ(list.GetSelectedPen(), set.pens[21].get());
}

TEST_F(PreviewTest, ACellIsPickedFromAScrolledGrid) {
    CRV_VexoControlFillPatterns grid;
    Attach(grid, "WNDCLASS_CONTROLVEXOPATTERNS", 200, 100);
    grid.SetCells(7, [](CRV_DrawSurface& surface, int index, const CRV_IntRect& cell) {
        if (index == 5) DrawSurfaceFillRect(surface, cell, kRed);
    });
    EXPECT_EQ(grid.GetContentHeight(), 192);
    grid.SetScrollOffset(1);
    EXPECT_EQ(ShownColor(grid.GetHandle(), {160, 70}), kRed);
    std::vector<int> chosen;
    grid.chosen_event.AddListener([&](int index) { chosen.push_back(index); });
    for (const QPoint point : {QPoint(10, 63), QPoint(10, 62), QPoint(196, 10)}) {
        ClickAt(grid.GetHandle(), point);
        Run(parent_);
    }
    grid.SetScrollOffset(128);
    ClickAt(grid.GetHandle(), {70, 10});  // behind the last one
    Run(parent_);
    EXPECT_THAT(chosen, ::testing::ElementsAre(3, 0));
}

TEST_F(PreviewTest, APlainLineStandsForNoStyle) {
    CRV_VexoControlLineStylePreview preview;
    Attach(preview, "WNDCLASS_CONTROLLINESTYLE", 100, 20);
    preview.SetLineStyle(nullptr);
    const HWND window = preview.GetHandle();
    const COLORREF ground = ShownColor(window, {50, 2});
    EXPECT_EQ(ShownColor(window, {4, 10}), 0U);
    EXPECT_EQ(ShownColor(window, {95, 10}), 0U);
    EXPECT_EQ(ShownColor(window, {2, 10}), ground);
}

TEST_F(PreviewTest, AppearanceButtonsShowWhatTheObjectsHave) {
    CRV_VexoControlFillButton button;
    ASSERT_TRUE(button.Create(parent_, 20, {5, 5, 56, 46}, ""));
    int patterns = 0;
    button.pattern_event.AddListener([&](CRV_VexoControlFillButton*) { ++patterns; });
    const HWND window = button.GetHandle();
    button.SetColor(kRed, false);
    EXPECT_EQ(ShownColor(window, {25, 12}), kRed);
    button.SetColor(kRed, true);
    EXPECT_EQ(ShownColor(window, {25, 12}), kWhite);
    EXPECT_TRUE(ShownColor(window, {25, 20}) != kWhite || ShownColor(window, {25, 19}) != kWhite);
    button.SetNone(false);
    Click(window);
    Run(parent_);
    EXPECT_TRUE(Crosses(window, {25, 10}, {25, 30}, kRed));

    CRV_Image image;
    ASSERT_TRUE(image.SetPixels(24, 10, 10));
    image.Fill(kBlue);
    button.SetPatternImage(image, false);
    EXPECT_EQ(ShownColor(window, {25, 20}), kBlue);
    Click(window);
    Run(parent_);
    EXPECT_EQ(patterns, 1);

    CRV_VexoControlStrokeButton stroke;
    ASSERT_TRUE(stroke.Create(parent_, 21, {65, 5, 116, 46}, ""));
    CRV_VexoStrokePen pen;
    pen.color = kBlue;
    stroke.SetPen(pen, false);
    EXPECT_EQ(ShownColor(stroke.GetHandle(), {25, 20}), kBlue);
}

}  // namespace
