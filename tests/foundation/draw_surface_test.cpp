#include "foundation/draw_surface.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "platform/fonts/installed_fonts.h"

namespace {

std::uint32_t PixelAt(const CRV_DrawSurface& surface, int x, int y) {
    cairo_surface_flush(surface.surface.get());
    const unsigned char* data = cairo_image_surface_get_data(surface.surface.get());
    const int stride = cairo_image_surface_get_stride(surface.surface.get());
    std::uint32_t pixel = 0;
    std::memcpy(&pixel, data + y * stride + x * 4, 4);
    return pixel;
}

TEST(DrawSurface, KeepsASurfaceOnlyWhileKindAndSizeStay) {
    CRV_DrawSurface surface;
    ASSERT_TRUE(DrawSurfaceCreate(surface, 100, 50, DrawSurfaceKind::Image));
    EXPECT_EQ(surface.bits_per_pixel, 32);
    const cairo_t* first = surface.Cairo();
    ASSERT_TRUE(DrawSurfaceCreate(surface, 100, 50, DrawSurfaceKind::Image));
    EXPECT_EQ(surface.Cairo(), first);

    DrawSurfaceClear(surface, 0x0000FF);
    ASSERT_TRUE(DrawSurfaceCreate(surface, 100, 50, DrawSurfaceKind::Window));
    EXPECT_EQ(surface.bits_per_pixel, 24);
    EXPECT_EQ(PixelAt(surface, 0, 0) & 0xFFFFFF, 0U);

    ASSERT_TRUE(DrawSurfaceCreate(surface, 100, 50, DrawSurfaceKind::Window, 2.0));
    EXPECT_EQ(cairo_image_surface_get_width(surface.surface.get()), 200);
    EXPECT_EQ(surface.Width(), 100);
}

TEST(DrawSurface, RefusesWhatCannotBeMade) {
    const struct {
        int width, height, kind;
    } cases[] = {{10, 10, 2}, {10, 10, 3}, {40000, 10, 0}, {10, 40000, 1}, {-1, 10, 0}};
    for (const auto& [width, height, kind] : cases) {
        CRV_DrawSurface surface;
        ASSERT_TRUE(DrawSurfaceCreate(surface, 5, 5, DrawSurfaceKind::Image));
        EXPECT_FALSE(DrawSurfaceCreate(surface, width, height, static_cast<DrawSurfaceKind>(kind)));
        EXPECT_EQ(surface.surface, nullptr);
        EXPECT_EQ(surface.extent, CRV_IntRect(0, 0, width, height));
        EXPECT_FALSE(DrawSurfaceWritePng(surface, "/tmp/never.png"));
    }
}

TEST(DrawSurface, DrawsInColoursWithRedLowest) {
    CRV_DrawSurface surface;
    ASSERT_TRUE(DrawSurfaceCreate(surface, 40, 40, DrawSurfaceKind::Image));
    DrawSurfaceClear(surface, 0x0000FF);
    DrawSurfaceFillRect(surface, {10, 10, 20, 20}, 0xFF0000);
    DrawSurfaceFillRoundRect(surface, {20, 20, 40, 40}, 5, 0x00FF00);
    EXPECT_EQ(PixelAt(surface, 5, 5), 0xFFFF0000U);
    EXPECT_EQ(PixelAt(surface, 15, 15), 0xFF0000FFU);
    EXPECT_EQ(PixelAt(surface, 30, 30), 0xFF00FF00U);
    for (const auto& [x, y] : {std::pair{20, 20}, {39, 20}, {20, 39}, {39, 39}}) {
        EXPECT_GT(PixelAt(surface, x, y) >> 16 & 0xFF, 150U) << "a square corner";
    }

    CRV_DrawSurface copy;
    ASSERT_TRUE(DrawSurfaceCreate(copy, 40, 40, DrawSurfaceKind::Window));
    DrawSurfaceCopyRectOnto(surface, copy, 0, 0, 12, 12, 5, 5);
    EXPECT_EQ(PixelAt(copy, 4, 4) & 0xFFFFFF, 0x0000FFU);
    EXPECT_EQ(PixelAt(copy, 5, 5) & 0xFFFFFF, 0U);
}

TEST(DrawSurface, SharesThePixelsOfAnotherSurface) {
    CRV_DrawSurface owner;
    ASSERT_TRUE(DrawSurfaceCreate(owner, 8, 8, DrawSurfaceKind::Window));
    CRV_DrawSurface guest;
    ASSERT_TRUE(DrawSurfaceCreateOver(guest, owner.surface.get(), 8, 8));
    DrawSurfaceClear(guest, 0xFFFFFF);
    EXPECT_EQ(PixelAt(owner, 3, 3) & 0xFFFFFF, 0xFFFFFFU);
    EXPECT_EQ(guest.bits_per_pixel, 24);
    EXPECT_FALSE(DrawSurfaceCreateOver(guest, nullptr, 8, 8));
}

TEST(DrawSurface, FontHeightsAreForTheirDevice) {
    CRV_DrawSurface surface;
    ASSERT_TRUE(DrawSurfaceCreate(surface, 10, 10, DrawSurfaceKind::Image));
    DrawSurfaceSelectFont(surface, "DejaVu Sans", -16, 120);
    cairo_matrix_t size;
    cairo_get_font_matrix(surface.Cairo(), &size);
    EXPECT_EQ(size.yy, 13);
}

TEST(DrawSurface, LettersThatAFontLacksComeFromAnother) {
    const auto draw = [](const std::string& face, const char* text) {
        CRV_DrawSurface surface;
        EXPECT_TRUE(DrawSurfaceCreate(surface, 40, 20, DrawSurfaceKind::Image));
        DrawSurfaceClear(surface, 0xFFFFFF);
        DrawSurfaceSetColor(surface, 0);
        DrawSurfaceSelectFont(surface, face, -16, 96);
        DrawSurfaceDrawTextInRect(surface, {0, 0, 40, 16}, text);
        std::vector<std::uint32_t> pixels;
        for (int y = 0; y < 20; ++y)
            for (int x = 0; x < 40; ++x) pixels.push_back(PixelAt(surface, x, y));
        return pixels;
    };
    const std::string other = FindFontWithLetters("\u2708");
    EXPECT_NE(draw("Liberation Sans", "\u2708"), draw("Liberation Sans", "\u2709"));
    EXPECT_EQ(draw("Liberation Sans", "\u2708"), draw(other, "\u2708"));
}

TEST(DrawSurface, DrawsOnAfterATextOfSingleBytes) {
    CRV_DrawSurface surface;
    ASSERT_TRUE(DrawSurfaceCreate(surface, 10, 10, DrawSurfaceKind::Image));
    DrawSurfaceSelectFont(surface, "Caf\xE9", -8, 96);
    DrawSurfaceDrawTextInRect(surface, {0, 0, 10, 10}, "\xE9");
    DrawSurfaceClear(surface, 0x0000FF);
    EXPECT_EQ(PixelAt(surface, 5, 5), 0xFFFF0000U);
}

}  // namespace
