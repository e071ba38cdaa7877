/*
 * Checks preview controls by the pixels they paint and a cell grid by the indexes it reports for
 * clicks. The expected positions follow from the 200 by 100 window given to Attach, so a change of
 * that size or of a box moves the probes too. Content is handed over as a vector of plain
 * pointers, while the test keeps the objects alive.
 */
#include <gmock/gmock.h>

#include "tests/document/outlines.h"
#include "tests/preview_window.h"
#include "toolkit/drawing/cell_grid.h"
#include "toolkit/drawing/object_previews.h"

namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255);
constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);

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
    // Both probes run along y = 45, one across the outer left edge at x = 10 and one across the
    // inner at x = 70. A call replaces the earlier marks, and an empty span clears them.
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
    // Together the boxes span 60 by 40, which centred gives x 70..130 and y 30..70. The probes hit
    // the middle of both boxes, the gap between them at x = 100, and the ground above them.
    EXPECT_EQ(ShownColor(window, {80, 50}), kWhite);
    EXPECT_EQ(ShownColor(window, {120, 50}), kWhite);
    EXPECT_EQ(ShownColor(window, {100, 50}), 0x880000U);
    EXPECT_EQ(ShownColor(window, {80, 25}), 0x880000U);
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
    // Cells are 64 wide and high, three to a row. Scrolled by 1, y = 63 is content row 64 and
    // picks cell 3, while y = 62 still picks cell 0. x = 196 lies right of the third column and
    // picks nothing.
    for (const QPoint point : {QPoint(10, 63), QPoint(10, 62), QPoint(196, 10)}) {
        ClickAt(grid.GetHandle(), point);
        Run(parent_);
    }
    grid.SetScrollOffset(128);
    ClickAt(grid.GetHandle(), {70, 10});  // behind the last one
    Run(parent_);
    EXPECT_THAT(chosen, ::testing::ElementsAre(3, 0));
}

}  // namespace
