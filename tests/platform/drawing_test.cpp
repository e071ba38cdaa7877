#include <cairo.h>
#include <gmock/gmock.h>

#include <cstdint>

#include "platform/drawing/bitmap.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/font.h"
#include "platform/drawing/icon.h"
#include "platform/system/resources.h"
#include "platform/windows/windows.h"

namespace {

using ::testing::Each;
using ::testing::ElementsAre;

// A context over a bitmap of 32 bits whose bytes the test reads.
class DrawingTest : public ::testing::Test {
protected:
    static constexpr int kSize = 20;

    static void SetUpTestSuite() {
        if (!HasWindowSystem()) StartWindowSystem(0, nullptr);
    }

    void SetUp() override { Make(-kSize); }
    void TearDown() override {
        DeleteDC(dc);
        DeleteObject(bitmap);
    }

    void Make(int height) {
        dc = CreateCompatibleDC(nullptr);
        bitmap = CreateDIBSection(dc, {kSize, height, 32}, &bits);
        ASSERT_NE(bitmap, nullptr);
        SelectObject(dc, bitmap);
        Fill(RGB(255, 255, 255));
    }

    void Fill(COLORREF color) {
        const HBRUSH brush = CreateSolidBrush(color);
        FillRect(dc, {0, 0, kSize, kSize}, brush);
        DeleteObject(brush);
    }

    [[nodiscard]] COLORREF Pixel(int x, int row) const {
        const std::uint8_t* pixel = bits + (row * kSize + x) * 4;
        return RGB(pixel[2], pixel[1], pixel[0]);
    }

    [[nodiscard]] int Count(COLORREF color) const {
        int count = 0;
        for (int y = 0; y < kSize; ++y)
            for (int x = 0; x < kSize; ++x) count += Pixel(x, y) == color ? 1 : 0;
        return count;
    }

    HDC dc = nullptr;
    HBITMAP bitmap = nullptr;
    std::uint8_t* bits = nullptr;
};

constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kWhite = RGB(255, 255, 255);

TEST_F(DrawingTest, LinesLeaveOutTheirEnd) {
    const HPEN pen = CreatePen(PS_SOLID, 1, kRed);
    SelectObject(dc, pen);
    struct Case {
        POINT from;
        POINT to;
        int pixels;
    };
    for (const Case& line : {Case{{2, 5}, {8, 5}, 6}, Case{{8, 5}, {2, 5}, 6},
                             Case{{3, 9}, {3, 2}, 7}, Case{{1, 1}, {6, 6}, 5}}) {
        Fill(kWhite);
        MoveToEx(dc, line.from.x, line.from.y);
        LineTo(dc, line.to.x, line.to.y);
        EXPECT_EQ(Pixel(line.from.x, line.from.y), kRed);
        EXPECT_EQ(Pixel(line.to.x, line.to.y), kWhite);
        EXPECT_EQ(Count(kRed), line.pixels);
    }
    DeleteObject(pen);
}

TEST_F(DrawingTest, TurnedPixelsComeBackWhenDrawnTwice) {
    for (const int operation : {R2_NOT, R2_NOTXORPEN}) {
        SetROP2(dc, operation);
        for (int times = 1; times <= 2; ++times) {
            MoveToEx(dc, 3, 3);
            LineTo(dc, 15, 12);
            DrawFocusRect(dc, {1, 1, 18, 18});
            EXPECT_EQ(Count(kWhite) == kSize * kSize, times == 2);
        }
    }
}

TEST_F(DrawingTest, BottomUpBitmapsHoldTheLowestRowFirst) {
    TearDown();
    Make(kSize);
    const HBRUSH brush = CreateSolidBrush(kRed);
    FillRect(dc, {0, 0, kSize, 1}, brush);
    EXPECT_EQ(Pixel(4, kSize - 1), kRed);
    EXPECT_EQ(Pixel(4, 0), kWhite);

    const HDC upright = CreateCompatibleDC(nullptr);
    const HBITMAP copy = CreateDIBSection(upright, {kSize, -kSize, 32}, &bits);
    SelectObject(upright, copy);
    EXPECT_TRUE(BitBlt(upright, 0, 0, kSize, kSize, dc, 0, 0, SRCCOPY));
    EXPECT_EQ(Pixel(4, 0), kRed);
    DeleteDC(upright);
    DeleteObject(copy);
    DeleteObject(brush);
}

TEST_F(DrawingTest, RowsOfPackedPixelsArePadded) {
    std::uint8_t* packed = nullptr;
    const HBITMAP narrow = CreateDIBSection(dc, {5, -3, 24}, &packed);
    BITMAP info;
    ASSERT_TRUE(GetObjectA(narrow, info));
    EXPECT_EQ(info.bmWidthBytes, 16);
    const std::uint8_t picture[] = {1, 2, 3, 4, 5, 6};
    const HDC memory = CreateCompatibleDC(nullptr);
    SelectObject(memory, narrow);
    EXPECT_TRUE(DrawPixels(memory, 3, 2, {picture, 2, 1, 6, 24, false}, false));
    EXPECT_THAT(std::vector<int>(packed + 2 * 16 + 9, packed + 2 * 16 + 15),
                ElementsAre(3, 2, 1, 6, 5, 4));
    DeleteDC(memory);
    DeleteObject(narrow);
}

TEST_F(DrawingTest, ShrinkingAveragesWhatItCovers) {
    const HBRUSH black = CreateSolidBrush(0);
    for (int x = 0; x < kSize; x += 2) FillRect(dc, {x, 0, x + 1, kSize}, black);
    const HDC small = CreateCompatibleDC(nullptr);
    std::uint8_t* pixels = nullptr;
    const HBITMAP target = CreateDIBSection(small, {5, -5, 32}, &pixels);
    SelectObject(small, target);
    SetStretchBltMode(small, HALFTONE);
    EXPECT_TRUE(StretchBlt(small, 0, 0, 5, 5, dc, 0, 0, kSize, kSize, SRCCOPY));
    for (int i = 0; i < 25; ++i) EXPECT_NEAR(pixels[i * 4], 127, 3);
    DeleteDC(small);
    DeleteObject(target);
    DeleteObject(black);
}

TEST_F(DrawingTest, ACopyWithinOnePictureDoesNotDrawOverItsSource) {
    const HBRUSH brush = CreateSolidBrush(kRed);
    FillRect(dc, {0, 0, 1, kSize}, brush);
    EXPECT_TRUE(BitBlt(dc, 1, 0, kSize - 1, kSize, dc, 0, 0, SRCCOPY));
    EXPECT_EQ(Count(kRed), 2 * kSize);
    EXPECT_EQ(Pixel(1, 3), kRed);
    DeleteObject(brush);
}

TEST_F(DrawingTest, CairoAndTheContextShareTheirPixels) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 8, 8);
    cairo_surface_set_device_scale(surface, 2, 2);
    cairo_t* cairo = cairo_create(surface);
    cairo_set_source_rgb(cairo, 1, 1, 1);
    cairo_paint(cairo);
    const HDC shared = CreateSurfaceDC(surface);
    ASSERT_NE(shared, nullptr);
    const HBRUSH brush = CreateSolidBrush(kRed);
    FillRect(shared, {1, 1, 2, 2}, brush);
    const auto* rows =
        reinterpret_cast<const std::uint32_t*>(cairo_image_surface_get_data(surface));
    EXPECT_EQ(rows[2 * 8 + 2] & 0xffffff, 0xff0000u);
    EXPECT_EQ(rows[3 * 8 + 3] & 0xffffff, 0xff0000u);
    EXPECT_EQ(rows[4 * 8 + 4] & 0xffffff, 0xffffffu);

    cairo_set_source_rgb(cairo, 0, 1, 0);
    cairo_rectangle(cairo, 0, 0, 1, 1);
    cairo_fill(cairo);
    EXPECT_TRUE(BitBlt(dc, 0, 0, 4, 4, shared, 0, 0, SRCCOPY));
    EXPECT_EQ(Pixel(0, 0), RGB(0, 255, 0));
    EXPECT_EQ(Pixel(1, 1), kRed);
    DeleteObject(brush);
    DeleteDC(shared);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}

TEST_F(DrawingTest, TextsTakeTheRoomThatTheyMeasure) {
    LOGFONT description;
    description.lfHeight = -12;
    description.lfFaceName = "Arial";
    const HFONT font = CreateFontIndirectA(description);
    SelectObject(dc, font);
    SIZE narrow;
    SIZE wide;
    ASSERT_TRUE(GetTextExtentPoint32A(dc, "ii", narrow));
    ASSERT_TRUE(GetTextExtentPoint32A(dc, "WWé", wide));
    EXPECT_GT(wide.cx, narrow.cx);

    RECT room{0, 0, 0, 0};
    EXPECT_GT(DrawTextA(dc, "&File", room, DT_CALCRECT), 0);
    RECT plain{0, 0, 0, 0};
    DrawTextA(dc, "&File", plain, DT_CALCRECT | DT_NOPREFIX);
    EXPECT_GT(plain.right, room.right) << "the mark of the key letter takes no room";

    SetBkColor(dc, kRed);
    const RECT box{0, 0, kSize, kSize};
    EXPECT_TRUE(ExtTextOutA(dc, 2, 2, ETO_OPAQUE, &box, ""));
    EXPECT_EQ(Count(kRed), kSize * kSize);
    DeleteObject(font);
}

TEST_F(DrawingTest, ObjectsInUseComeBackAndStockObjectsStay) {
    const HPEN pen = CreatePen(PS_SOLID, 1, kRed);
    const HGDIOBJ before = SelectObject(dc, pen);
    EXPECT_EQ(before, GetStockObject(BLACK_PEN));
    EXPECT_EQ(SelectObject(dc, before), pen);
    EXPECT_TRUE(DeleteObject(pen));
    EXPECT_FALSE(DeleteObject(pen));
    EXPECT_EQ(SelectObject(dc, pen), nullptr) << "a deleted pen can't be used";
    EXPECT_TRUE(DeleteObject(GetStockObject(BLACK_PEN)));
    EXPECT_EQ(SelectObject(dc, GetStockObject(WHITE_PEN)), before);
}

TEST_F(DrawingTest, IconsOfTheResourcesAreDrawnAtAnySize) {
    const HICON icon = LoadIcon(371);
    ASSERT_NE(icon, nullptr);
    EXPECT_EQ(GetIconSize(icon), (SIZE{16, 16}));
    EXPECT_TRUE(DrawIconEx(dc, 2, 2, icon, 16, 16));
    EXPECT_LT(Count(kWhite), kSize * kSize);
    EXPECT_TRUE(DestroyIcon(icon));
    EXPECT_FALSE(DrawIconEx(dc, 0, 0, icon, 16, 16));
    EXPECT_EQ(LoadIcon(9999), nullptr);
}

TEST_F(DrawingTest, PicturesToReadAsPixelsAreHandedOutAsPng) {
    const std::span<const std::uint8_t> picture = FindResource("GfXX", 536);
    ASSERT_GT(picture.size(), 8u);
    EXPECT_EQ(picture[1], 'P');
    EXPECT_TRUE(FindResource("GFXX", 1).empty());
    EXPECT_EQ(LoadString(133), "Error");
    EXPECT_EQ(LoadString(1), "");
}

}  // namespace
