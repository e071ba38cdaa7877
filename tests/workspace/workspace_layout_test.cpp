/*
 * Checks how a saved arrangement of windows is fitted to the screens at hand. Each test starts
 * from the same full layout, passes it with a list of screens to WorkspaceLayoutFit, and looks at
 * the places that come back. The tests cover smaller screens, screens with room enough, and
 * screens that leave a gap.
 */
#include "workspace/workspace_layout.h"

#include <gtest/gtest.h>

#include "workspace/mat/pixel_rects.h"

namespace {

// With a screen of 1920 x 1080 full of windows, and a hidden one over them.
WorkspaceLayout FullScreen() {
    // The fields are x, y, width, height and visibility. The shown windows meet edge to edge: 68 +
    // 1564 + 288 is 1920 across, and 780 + 300 is 1080 down.
    WorkspaceLayout layout;
    layout.main_window = {68, 0, 1564, 780, true};
    layout.tools = {0, 0, 68, 207, true};
    layout.properties = {1632, 0, 288, 780, true};
    layout.layers = {1632, 780, 288, 300, true};
    layout.hints = {0, 780, 240, 300, true};
    layout.font_table = {240, 780, 696, 300, true};
    layout.shapes = {936, 780, 696, 300, true};
    layout.personal_library = {1400, 600, 500, 400, false};
    return layout;
}

// The hidden window comes last, so that adding it to the taken region can't make a later window
// seem covered.
std::vector<WindowPlace> PlacesOf(const WorkspaceLayout& layout) {
    return {layout.main_window, layout.tools,  layout.properties, layout.layers,
            layout.font_table,  layout.shapes, layout.hints,      layout.personal_library};
}

TEST(WorkspaceLayoutTest, ShrinksForSmallerScreensWithoutCoveringAnything) {
    const std::vector<CRV_IntRect> kScreens{
        {0, 0, 1280, 800}, {0, 27, 1366, 768}, {-1024, 0, 0, 768}};
    for (const CRV_IntRect& screen : kScreens) {
        SCOPED_TRACE(screen.right);
        const WorkspaceLayout fitted = WorkspaceLayoutFit(FullScreen(), {{screen}});
        PixelRegion taken;
        for (const WindowPlace& place : PlacesOf(fitted)) {
            EXPECT_EQ(IntersectionOf(place.Rect(), screen), place.Rect());
            EXPECT_FALSE(place.visible && taken.Touches(place.Rect())) << place.x << ' ' << place.y;
            taken.Add(place.Rect());
        }
        // The side columns keep their size, so the other windows must give up the room.
        EXPECT_EQ(fitted.properties.width, 288);
        EXPECT_EQ(fitted.layers.height, 300);
        EXPECT_GE(fitted.shapes.width, 200);
        EXPECT_GE(fitted.personal_library.width, 200);
    }
}

TEST(WorkspaceLayoutTest, StaysWhereThereIsRoom) {
    const WorkspaceLayout full = FullScreen();
    EXPECT_EQ(WorkspaceLayoutFit(full, {{{0, 0, 1920, 1080}}}), full);
    // The screens meet at x = 960, inside the main window (68 to 1632), which may stay across
    // both.
    EXPECT_EQ(WorkspaceLayoutFit(full, {{{0, 0, 960, 1080}, {960, 0, 2500, 1440}}}), full);
    // The second screen, where all of it was, is gone.
    WorkspaceLayout second = full;
    for (WindowPlace WorkspaceLayout::*const place :
         {&WorkspaceLayout::main_window, &WorkspaceLayout::tools, &WorkspaceLayout::properties,
          &WorkspaceLayout::layers, &WorkspaceLayout::font_table, &WorkspaceLayout::shapes,
          &WorkspaceLayout::hints, &WorkspaceLayout::personal_library})
        (second.*place).x += 1920;
    EXPECT_EQ(WorkspaceLayoutFit(second, {{{0, 0, 1920, 1080}}}), full);
}

TEST(WorkspaceLayoutTest, LeavesNothingBetweenScreensOfDifferentHeight) {
    // Below y = 800 the left side has no screen. Left at its old place, hints would have only 240
    // x 20 of its 240 x 300 pixels visible.
    const std::vector<CRV_IntRect> screens{{0, 0, 1280, 800}, {1280, 0, 3200, 1080}};
    for (const WindowPlace& place : PlacesOf(WorkspaceLayoutFit(FullScreen(), screens))) {
        // The screens don't overlap, so the visible parts add up to the window's area only if no
        // pixel lies outside them.
        int seen = 0;
        for (const CRV_IntRect& screen : screens) {
            const CRV_IntRect part = IntersectionOf(place.Rect(), screen);
            if (!IsEmptyRect(part)) seen += part.Width() * part.Height();
        }
        EXPECT_EQ(seen, place.width * place.height) << place.x << ' ' << place.y;
    }
}

}  // namespace
