/*
 * Reads single pixels of the fill and stroke buttons to check that they show the colour, pattern
 * or pen they were given. Clicks then check what a button does in each state.
 */
#include "panels/properties/appearance_buttons.h"
#include "tests/preview_window.h"

namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255);
constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);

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
    // The mark drawn over the white may fall on either of two neighbouring rows, so one coloured
    // pixel is enough.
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
    // Of the two clicks so far, just one raises the event.
    EXPECT_EQ(patterns, 1);

    CRV_VexoControlStrokeButton stroke;
    ASSERT_TRUE(stroke.Create(parent_, 21, {65, 5, 116, 46}, ""));
    CRV_VexoStrokePen pen;
    pen.color = kBlue;
    stroke.SetPen(pen, false);
    EXPECT_EQ(ShownColor(stroke.GetHandle(), {25, 20}), kBlue);
}

}  // namespace
