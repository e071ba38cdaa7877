#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "foundation/curve.h"
#include "raster/trace/color_tree.h"
#include "raster/trace/quantize.h"
#include "raster/trace/trace_bitmap_color.h"

namespace {

using testing::ElementsAre;
using testing::SizeIs;

constexpr PaletteColor kBlack{0, 0, 0}, kWhite{255, 255, 255};

// A picture in which `color_at` tells the colour of each pixel.
template <class ColorAtPixel>
CRV_Image Draw(int width, int height, ColorAtPixel color_at) {
    CRV_Image image;
    EXPECT_TRUE(image.SetPixels(24, width, height));
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const PaletteColor color = color_at(x, y);
            std::uint8_t* const pixel = image.Row(y) + std::ptrdiff_t{x} * 3;
            pixel[0] = color.red;
            pixel[1] = color.green;
            pixel[2] = color.blue;
        }
    }
    return image;
}

bool IsIn(int x, int y, int left, int top, int right, int bottom) {
    return x >= left && x < right && y >= top && y < bottom;
}

CRV_Bounds BoundsOf(const TracedCurve& curve) {
    CRV_Bounds bounds{1e9, 1e9, -1e9, -1e9};
    CRV_Point from = curve.Start();
    for (const TracedCurve::Piece& piece : curve.pieces) {
        const CRV_CubicBezier line{from, piece.corner ? piece.c1 : piece.c0, piece.c1, piece.end};
        const CRV_Bounds part = BezierBounds(line);
        bounds = {std::min({bounds.min_x, part.min_x, piece.corner ? piece.c1.x : part.min_x}),
                  std::min({bounds.min_y, part.min_y, piece.corner ? piece.c1.y : part.min_y}),
                  std::max({bounds.max_x, part.max_x, piece.corner ? piece.c1.x : part.max_x}),
                  std::max({bounds.max_y, part.max_y, piece.corner ? piece.c1.y : part.max_y})};
        from = piece.end;
    }
    return bounds;
}

void ExpectNear(const CRV_Bounds& found, const CRV_Bounds& wanted) {
    EXPECT_NEAR(found.min_x, wanted.min_x, 0.01);
    EXPECT_NEAR(found.min_y, wanted.min_y, 0.01);
    EXPECT_NEAR(found.max_x, wanted.max_x, 0.01);
    EXPECT_NEAR(found.max_y, wanted.max_y, 0.01);
}

// A frame with an island in its hole, and a speck of two pixels.
PaletteColor FrameAt(int x, int y) {
    const bool dark = (IsIn(x, y, 10, 5, 90, 65) && !IsIn(x, y, 20, 15, 80, 55)) ||
                      IsIn(x, y, 40, 30, 60, 40) || IsIn(x, y, 2, 2, 4, 3);
    return dark ? kBlack : kWhite;
}

TEST(TraceBitmap, OutlinesLieAroundTheDarkPixels) {
    CRV_TraceBitmap trace;
    ASSERT_TRUE(trace.Trace(Draw(100, 70, FrameAt), {}));
    ASSERT_THAT(trace.curves, SizeIs(3));
    ExpectNear(BoundsOf(trace.curves[0]), {10, 5, 90, 65});
    ExpectNear(BoundsOf(trace.curves[1]), {20, 15, 80, 55});
    ExpectNear(BoundsOf(trace.curves[2]), {40, 30, 60, 40});
    EXPECT_FALSE(trace.curves[0].hole);
    EXPECT_TRUE(trace.curves[1].hole);
    EXPECT_FALSE(trace.curves[2].hole);

    TraceSettings settings;
    settings.turdSize = 1;
    ASSERT_TRUE(trace.Trace(Draw(100, 70, FrameAt), settings));
    EXPECT_THAT(trace.curves, SizeIs(4));
    settings.threshold = 1;
    ASSERT_TRUE(trace.Trace(Draw(100, 70, FrameAt), settings));
    ASSERT_THAT(trace.curves, SizeIs(1));
    ExpectNear(BoundsOf(trace.curves[0]), {0, 0, 100, 70});
    EXPECT_FALSE(trace.Trace({}, settings));
}

TEST(TraceBitmap, ASoftShadowIsAsDarkAsItLooks) {
    CRV_Image logo;
    ASSERT_TRUE(logo.SetPixels(32, 40, 40));  // black and clear
    for (int y = 5; y < 35; ++y)
        for (int x = 5; x < 35; ++x) logo.Row(y)[x * 4 + 3] = IsIn(x, y, 10, 10, 30, 30) ? 255 : 90;
    CRV_TraceBitmap trace;
    ASSERT_TRUE(trace.Trace(logo, {}));
    ASSERT_THAT(trace.curves, SizeIs(1));
    ExpectNear(BoundsOf(trace.curves[0]), {10, 10, 30, 30});
    EXPECT_THAT(QuantizeColors(logo, 5).palette,
                ElementsAre(kBlack, PaletteColor{165, 165, 165}, kWhite));
}

TEST(QuantizeColors, KeepsAsManyColoursAsWanted) {
    // Large enough that the weight of a colour passes 32 bits.
    const auto stripe_at = [](int x, int) {
        const auto level = static_cast<std::uint8_t>(x / 100 * 36);
        return PaletteColor{level, static_cast<std::uint8_t>(255 - level), 128};
    };
    const CRV_Image stripes = Draw(800, 700, stripe_at);
    for (const int wanted : {1, 2, 5, 6, 7, 8, 200}) {
        EXPECT_THAT(QuantizeColors(stripes, wanted).palette, SizeIs(std::min(wanted, 8)));
    }
    EXPECT_TRUE(QuantizeColors({}, 5).palette.empty());
}

TEST(QuantizeColors, EachPixelGetsItsNearestColourWhereverItIs) {
    std::mt19937 random(7);
    std::normal_distribution<double> level(128, 60);
    const auto channel = [&] {
        return static_cast<std::uint8_t>(std::clamp(level(random), 0.0, 255.0));
    };
    std::vector<PaletteColor> colors(5000);
    for (PaletteColor& color : colors) color = {channel(), channel(), channel()};
    const auto at = [&](int x, int y) { return colors[static_cast<std::size_t>(y * 100 + x)]; };
    const QuantizedImage few = QuantizeColors(Draw(100, 50, at), 9);
    ASSERT_THAT(few.palette, SizeIs(9));
    const auto distance = [&](PaletteColor a, PaletteColor b) {
        return std::hypot(a.red - b.red, a.green - b.green, a.blue - b.blue);
    };
    for (std::size_t i = 0; i < colors.size(); ++i) {
        const double taken = distance(few.palette[few.index[i]], colors[i]);
        for (const PaletteColor color : few.palette) ASSERT_LE(taken, distance(color, colors[i]));
    }

    // Twice as many of each, in another order.
    std::shuffle(colors.begin(), colors.end(), random);
    const auto twice = [&](int x, int y) { return at(x / 2, y); };
    EXPECT_EQ(QuantizeColors(Draw(200, 50, twice), 9).palette, few.palette);
}

TEST(QuantizeColors, ShadesInAFlatColourBelongToItButNotAreasAndLines) {
    constexpr PaletteColor blue{20, 59, 199}, cream{255, 241, 225}, pink{255, 235, 240};
    const auto at = [&](int x, int y) {
        if (IsIn(x, y, 2, 2, 98, 12)) return cream;
        if (IsIn(x, y, 2, 15, 98, 16)) return pink;
        if (!IsIn(x, y, 20, 20, 80, 50)) return kWhite;
        const auto level = static_cast<std::uint8_t>(170 + x % 16);
        return (x + y) % 9 == 0 ? PaletteColor{27, 58, level} : blue;
    };
    EXPECT_THAT(QuantizeColors(Draw(100, 70, at), 5).palette,
                ElementsAre(blue, cream, pink, kWhite));

    // In a JPEG file a thin line has many shades itself, and so have the specks beside it.
    const auto line = [](int x, int y) {
        return y == 5 || (y > 7 && x % 9 < 3)
                   ? PaletteColor{static_cast<std::uint8_t>(224 + x % 16), 248, 240}
                   : kWhite;
    };
    const QuantizedImage lined = QuantizeColors(Draw(160, 12, line), 2);
    ASSERT_THAT(lined.palette, SizeIs(2));
    EXPECT_EQ(std::ranges::count(lined.index, 0), 160);

    // It stays whole where its pale shade is more frequent than the darker one.
    const auto hairline = [](int x, int y) {
        if (y != 5) return kWhite;
        const auto level = static_cast<std::uint8_t>((x % 9 < 4 ? 212 : 230) + x % 10);
        return PaletteColor{level, level, level};
    };
    const QuantizedImage hair = QuantizeColors(Draw(180, 12, hairline), 3);
    EXPECT_EQ(std::ranges::count(hair.index, hair.index[0]), 180 * 11);

    // So has the blurred edge of a flat colour, however long it is.
    constexpr PaletteColor red{203, 31, 32};
    const auto edged = [&](int x, int y) {
        if (IsIn(x, y, 21, 21, 79, 49)) return red;
        if (!IsIn(x, y, 20, 20, 80, 50)) return kWhite;
        return PaletteColor{static_cast<std::uint8_t>(168 + (x + y) % 16), 38, 40};
    };
    const QuantizedImage flat = QuantizeColors(Draw(100, 70, edged), 3);
    EXPECT_EQ(std::ranges::count(flat.index, flat.index[35 * 100 + 50]), 60 * 30);

    // Long and short strokes of one colour, apart from a shape that is like them.
    const auto word = [](int x, int y) {
        if (y < 9) return PaletteColor{200, 30, 30};
        return y == 11 || (y == 13 && x % 8 < 3)
                   ? PaletteColor{200, static_cast<std::uint8_t>(50 + x % 16), 40}
                   : kWhite;
    };
    const QuantizedImage written = QuantizeColors(Draw(160, 15, word), 3);
    ASSERT_THAT(written.palette, SizeIs(3));
    EXPECT_EQ(std::ranges::count(written.index, 1), 160 + 60);

    // Columns that get lighter step by step, and shorter.
    const auto grey = [](int level) {
        const auto channel = static_cast<std::uint8_t>(level);
        return PaletteColor{channel, channel, channel};
    };
    const auto shaded = [&](int x, int y) { return y > x ? grey(8 * x) : kWhite; };
    const QuantizedImage steps = QuantizeColors(Draw(16, 20, shaded), 255);
    EXPECT_EQ(steps.palette[steps.index.back()], grey(112));
}

TEST(TraceBitmapColor, LayersCoverEachOtherAndTheBackgroundIsLeftOut) {
    constexpr PaletteColor red{200, 0, 0}, yellow{255, 230, 0};
    const auto at = [&](int x, int y) {
        if (IsIn(x, y, 0, 0, 1, 1)) return kBlack;  // a speck makes no layer
        if (IsIn(x, y, 20, 20, 40, 40)) return red;
        return IsIn(x, y, 10, 10, 60, 60) ? yellow : kWhite;
    };
    CRV_TraceBitmapColor trace;
    ASSERT_TRUE(trace.Trace(Draw(100, 80, at), {}));
    ASSERT_THAT(trace.layers, SizeIs(2));
    EXPECT_EQ(trace.layers[0].color, red);
    EXPECT_EQ(trace.layers[1].color, yellow);
    ASSERT_THAT(trace.layers[1].curves, SizeIs(1));
    ExpectNear(BoundsOf(trace.layers[1].curves[0]), {10, 10, 60, 60});

    // Nor does a colour that has nothing but specks beside another one.
    const auto speckled = [&](int x, int y) {
        if (IsIn(x, y, 20, 20, 40, 40)) return red;
        if (y < 50 || x % 9 > 2) return kWhite;
        return PaletteColor{static_cast<std::uint8_t>(224 + x % 16), 248, 240};
    };
    ASSERT_TRUE(trace.Trace(Draw(160, 53, speckled), {.maxColors = 3}));
    ASSERT_THAT(trace.layers, SizeIs(1));
    EXPECT_THAT(trace.layers[0].curves, SizeIs(1));

    ASSERT_TRUE(trace.Trace(Draw(30, 20, [&](int, int) { return red; }), {}));
    EXPECT_THAT(trace.layers, SizeIs(1)) << "a single layer stays";
    EXPECT_FALSE(trace.Trace({}, {}));
    EXPECT_THAT(trace.layers, SizeIs(1));
}

}  // namespace
