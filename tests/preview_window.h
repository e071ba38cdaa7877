/*
 * A base for tests of a single control. SetUp opens a popup parent; Attach then creates a child
 * window with id 20 in it and ties the control to that id, so it needs SetUp first. Crosses reads
 * the pixels that are shown.
 */
#pragma once

#include "tests/window_driver.h"
#include "toolkit/controls/control.h"

// A window that holds the control under test.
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
        // One step for the whole way, so the points must lie on a level, upright or 45 degree
        // line; otherwise the loop never meets its end. The last point isn't looked at.
        const QPoint step((to.x() > from.x()) - (to.x() < from.x()),
                          (to.y() > from.y()) - (to.y() < from.y()));
        for (QPoint point = from; point != to; point += step) {
            const COLORREF shown = ShownColor(window, point);
            const int red = static_cast<int>(shown & 0xff);
            const int blue = static_cast<int>(shown >> 16);
            if ((color == RGB(255, 0, 0) && red > blue + 60) ||
                (color == RGB(0, 0, 255) && blue > red + 60)) {
                return true;
            }
        }
        return false;
    }

    HWND parent_ = nullptr;
};
