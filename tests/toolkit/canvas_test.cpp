#include <gmock/gmock.h>

#include "platform/windows/messages.h"
#include "toolkit/drawing/control_image.h"
#include "toolkit/drawing/gdi_canvas.h"

namespace {

class CanvasTest : public ::testing::Test {
protected:
    static void SetUpTestSuite() {
        if (!HasWindowSystem()) StartWindowSystem(0, nullptr);
    }
    static void TearDownTestSuite() { ForgetEndedWindows(); }
};

constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);

// One pixel of what a context shows.
COLORREF PixelOf(HDC dc, int x, int y) {
    std::uint8_t* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, {1, -1, 32}, &bits);
    const HDC memory = CreateCompatibleDC(nullptr);
    SelectObject(memory, bitmap);
    BitBlt(memory, 0, 0, 1, 1, dc, x, y, SRCCOPY);
    const COLORREF color = RGB(bits[2], bits[1], bits[0]);
    DeleteDC(memory);
    DeleteObject(bitmap);
    return color;
}

TEST_F(CanvasTest, DrawsInItsColour) {
    CRV_GdiCanvas canvas;
    ASSERT_TRUE(canvas.Create(20, 10, 32));
    canvas.Fill(kBlue);
    canvas.SetColor(kRed);
    canvas.MoveTo(2, 3);
    canvas.LineTo(8, 3);
    EXPECT_EQ(PixelOf(canvas.GetDC(), 7, 3), kRed);
    EXPECT_EQ(PixelOf(canvas.GetDC(), 8, 3), kBlue);
    canvas.FrameRect(kRed, {10, 2, 16, 8});
    EXPECT_EQ(PixelOf(canvas.GetDC(), 15, 7), kRed);
    EXPECT_EQ(PixelOf(canvas.GetDC(), 12, 5), kBlue);
    EXPECT_FALSE(canvas.Create(0, 10, 32));
    EXPECT_FALSE(canvas.IsCreated());
}

TEST_F(CanvasTest, FontsKeepTheirPointSize) {
    CRV_GdiFont font;
    EXPECT_EQ(font.GetPointSize(), 12);
    EXPECT_EQ(font.GetDescription().lfFaceName, "Arial");
    for (const int size : {8, 10, 16}) {
        EXPECT_TRUE(font.SetPointSize(size));
        EXPECT_EQ(font.GetDescription().lfHeight, -size);
        EXPECT_EQ(font.GetPointSize(), size);
    }
    EXPECT_TRUE(font.SetBold(true));
    EXPECT_EQ(font.GetDescription().lfWeight, FW_BOLD);
}

TEST_F(CanvasTest, PicturesAreShrunkToFitAndNeverEnlarged) {
    struct Case {
        int width;
        int height;
        RECT place;
    };
    const HWND parent = CreateWindowExA(0, "STATIC", "", WS_POPUP, 0, 0, 300, 300, nullptr, nullptr,
                                        nullptr, nullptr);
    ShowWindow(parent, SW_SHOW);
    CRV_ControlImage control;
    ASSERT_TRUE(control.Create(parent, 5, {0, 0, 100, 100}, ""));
    int border = 100;
    int height = 0;
    control.GetClientSize(border, height);
    border = 100 - border;
    control.DestroyWindow();
    CRV_ControlImage shown;
    ASSERT_TRUE(shown.Create(parent, 6, {0, 0, 100 + border, 100 + border}, ""));

    for (const Case& test : {Case{400, 200, {0, 25, 100, 75}}, Case{50, 40, {25, 30, 75, 70}},
                             Case{200, 400, {25, 0, 75, 100}}}) {
        CRV_Image image;
        ASSERT_TRUE(image.SetPixels(24, test.width, test.height));
        image.Fill(kRed);
        EXPECT_TRUE(shown.SetImage(image));
        EXPECT_EQ(shown.GetImageRect(), test.place) << test.width;
    }
    UpdateWindow(shown.GetHandle());
    const HDC dc = GetDC(shown.GetHandle());
    EXPECT_EQ(PixelOf(dc, 50, 50), kRed);
    EXPECT_EQ(PixelOf(dc, 10, 50), 0u) << "the background";
    ReleaseDC(shown.GetHandle(), dc);
    DestroyWindow(parent);
}

}  // namespace
