/*
 * Pins down, largely in exact byte values, how CRV_Image stores, fills, scales, draws and masks
 * pixels, how the brightness and sharpen filters change them, and how they pass to draw surfaces,
 * device contexts, bitmaps and thumbnail files. Filled supplies the one-colour inputs; a test then
 * runs an operation and reads the raw bytes back. Rows are indexed by byte, so a column counts 3
 * at 24 bits and 4 at 32. Channels run red, green, blue, then alpha, while a colour number holds
 * red in its low byte.
 */
#include "raster/image.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/xml_writer.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/device_context.h"
#include "raster/image_filter.h"
#include "raster/png_codec.h"
#include "raster/resample.h"
#include "raster/surface_image.h"
#include "tests/raster/magick.h"

namespace {

using testing::Each;
using testing::ElementsAre;

using Bytes = std::vector<std::uint8_t>;

// Uses EXPECT_TRUE because the ASSERT macros return without a value and so cannot stand in a
// function that returns an image.
CRV_Image Filled(int width, int height, int depth, std::uint32_t color) {
    CRV_Image image;
    EXPECT_TRUE(image.SetPixels(depth, width, height));
    image.Fill(color);
    return image;
}

// A row of grey levels, and back.
Bytes Grey(std::initializer_list<int> levels) {
    Bytes row;
    // Three equal channels make one 24-bit pixel, so two levels give six bytes.
    for (const int level : levels) row.insert(row.end(), 3, static_cast<std::uint8_t>(level));
    return row;
}

// A refused SetPixels must leave the image as it was, which the last two checks read from the
// first 2 x 2 picture: 2 * 2 * 3 = 12 bytes.
TEST(Image, RefusesSizesThatCannotBe) {
    CRV_Image image = Filled(2, 2, 24, 0);
    EXPECT_FALSE(image.SetPixels(24, 0, 5));
    EXPECT_FALSE(image.SetPixels(24, -3, -3));
    EXPECT_FALSE(image.SetPixels(16, 3, 3));
    // At four bytes a pixel this comes to 1.6e19 bytes, more than a signed 64-bit count can hold.
    EXPECT_FALSE(image.SetPixels(32, 2000000000, 2000000000));
    // 3 x 3 pixels at 24 bits need 27 bytes, so 26 is one too few.
    EXPECT_FALSE(image.SetPixels(24, 3, 3, Bytes(26)));
    EXPECT_EQ(image.width, 2);
    EXPECT_EQ(image.pixels.size(), 12U);
}

TEST(Image, FillsMasksAndFades) {
    CRV_Image image = Filled(2, 1, 32, 0x0000FF);
    EXPECT_THAT(image.pixels, ElementsAre(255, 0, 0, 255, 255, 0, 0, 255));
    image.SetOpacity(0.5);
    // Half of 255 is 127.5, and the fraction is dropped.
    EXPECT_EQ(image.pixels[3], 127);

    CRV_Image mask;
    mask.MakeAlphaMask(image);
    // The mask holds the reverse of alpha in all three channels: 255 - 127 = 128.
    EXPECT_THAT(mask.pixels, Each(128));
    EXPECT_EQ(mask.bits_per_pixel, 24);
    // An image without alpha counts as opaque, so its mask is 0. The mask also takes on the new
    // size instead of keeping the earlier one.
    mask.MakeAlphaMask(Filled(3, 1, 24, 0xFFFFFF));
    EXPECT_THAT(mask.pixels, Each(0));
    EXPECT_EQ(mask.width, 3);
}

TEST(Image, ResizesWithinTheBox) {
    // With the aspect kept, the tighter side decides: 400 x 100 into 200 x 20 scales by 0.2 and
    // gives 80 x 20. Zero and negative sizes end at 1 x 1, while a size too big to allocate leaves
    // the picture at 400 x 100.
    const struct {
        int width, height;
        bool keep_aspect;
        int expected_width, expected_height;
    } cases[] = {{200, 200, true, 200, 50}, {200, 20, true, 80, 20},
                 {10, 30, false, 10, 30},   {1, 1, true, 1, 1},
                 {0, 0, false, 1, 1},       {400, 100, true, 400, 100},
                 {-5, 7, true, 1, 1},       {2000000000, 2000000000, false, 400, 100}};
    for (const auto& [width, height, keep_aspect, expected_width, expected_height] : cases) {
        CRV_Image image = Filled(400, 100, 24, 0x102030);
        image.Resize(width, height, keep_aspect);
        EXPECT_EQ(image.width, expected_width) << width << " x " << height;
        EXPECT_EQ(image.height, expected_height) << width << " x " << height;
        // The last byte is the blue of 0x102030; averaging equal pixels must not shift it.
        EXPECT_EQ(image.pixels.back(), 0x10);
    }
    CRV_Image image = Filled(400, 100, 24, 0);
    image.ResizeToHeight(33);
    // 400 * 33 / 100 = 132.
    EXPECT_EQ(image.width, 132);
}

// The rectangles hang over the top left and bottom right corners, miss the image on the left and
// far to the right, or are reversed. Pixels outside the overlap must keep their 100.
TEST(Image, DrawsOthersOnlyWhereItHasPixels) {
    const CRV_Image white = Filled(4, 4, 24, 0xFFFFFF);
    for (const CRV_IntRect& rect :
         {CRV_IntRect(-2, -2, 2, 2), CRV_IntRect(2, 2, 6, 6), CRV_IntRect(-9, 0, -5, 4),
          CRV_IntRect(3, 3, 1, 1), CRV_IntRect(2000000000, 0, 2000000004, 4)}) {
        CRV_Image image = Filled(4, 4, 24, 100 * 0x010101);
        image.ResampleInto(white, rect, 0.5);
        for (int y = 0; y < 4; ++y) {
            for (int x = 0; x < 4; ++x) {
                // Right and bottom are exclusive, so the reversed rectangle has no pixel inside.
                const bool inside =
                    x >= rect.left && x < rect.right && y >= rect.top && y < rect.bottom;
                // Opacity 0.5 becomes the weight 127 of 255, so white over 100 gives (32385 +
                // 12800) / 255 = 177 in whole numbers.
                EXPECT_EQ(image.Row(y)[x * 3], inside ? (255 * 127 + 100 * 128) / 255 : 100);
            }
        }
    }
    CRV_Image image = Filled(4, 4, 32, 0);
    // A single pixel is stretched over columns and rows 1 and 2, so (2, 2) turns red and (3, 3)
    // stays black.
    image.ResampleInto(Filled(1, 1, 24, 0x0000FF), {1, 1, 3, 3}, 1);
    EXPECT_EQ(image.Row(2)[2 * 4], 255);
    EXPECT_EQ(image.Row(3)[3 * 4], 0);

    // Here the argument is the target. At column 3, row -3 just the bottom left pixel of the white
    // square lands inside, at the top right corner.
    white.CopyInto(image, 3, -3);
    EXPECT_EQ(image.Row(0)[3 * 4], 255);
    EXPECT_EQ(image.Row(1)[3 * 4], 0);
}

TEST(Resample, GivesTheStatedMeans) {
    const auto row = [](const Bytes& from, int width) {
        const int length = static_cast<int>(from.size() / 3);
        return ResampleTwoPass(from, {0, 0, length, 1}, {0, 0, width, 1}, 24);
    };
    // Enlarging samples the source at 0, 0.5, 1 and 1.5: the second value is 127.5 rounded up, and
    // past the last pixel that pixel is repeated.
    EXPECT_EQ(row(Grey({0, 255}), 4), Grey({0, 128, 255, 255}));
    // Shrinking by two weighs a pixel 2 and its neighbours 1, over the neighbours that exist: (2 *
    // 0 + 100) / 3 = 33 and (100 + 2 * 200 + 255) / 4 = 189.
    EXPECT_EQ(row(Grey({0, 100, 200, 255}), 2), Grey({33, 189}));
    // An unchanged size gives an empty result, just as too short a source does below, so emptiness
    // alone does not tell the two apart.
    EXPECT_EQ(row(Grey({1, 2, 3}), 3), Bytes());

    // The columns follow the same rule as the rows.
    const Bytes column = ResampleTwoPass(Grey({0, 100, 200, 255}), {0, 0, 1, 4}, {0, 0, 1, 2}, 24);
    EXPECT_EQ(column, Grey({33, 189}));
    EXPECT_EQ(ResampleTwoPass(Bytes(5), {0, 0, 4, 4}, {0, 0, 2, 2}, 24), Bytes());
}

TEST(Filter, BrightnessAndContrast) {
    // The values fit a shift by brightness * midpoint / 100, then a scaling of the distance to the
    // midpoint by the contrast. For -90, -20, 255 and level 255 the shift is about -229, leaving
    // 26, and 255 - 229 * 0.8 gives 71. Clamping has to wait until the end: level 0 clamped after
    // the shift would come out as 51, not 0.
    const struct {
        int brightness, contrast, midpoint, level, expected;
    } cases[] = {{0, 0, 127, 77, 77},   {100, 0, 127, 100, 227},  {0, -100, 127, 9, 127},
                 {-90, -20, 255, 0, 0}, {-90, -20, 255, 255, 71}, {0, 100, 127, 200, 255}};
    for (const auto& [brightness, contrast, midpoint, level, expected] : cases) {
        CRV_ImageFilterBrightness filter;
        filter.brightness = brightness;
        filter.contrast = contrast;
        filter.midpoint = midpoint;
        CRV_Image image = Filled(1, 1, 32, static_cast<std::uint32_t>(level) * 0x010101);
        EXPECT_TRUE(filter.Apply(image));
        EXPECT_EQ(image.pixels[0], expected);
        // Alpha is no colour and must pass through unchanged.
        EXPECT_EQ(image.pixels[3], 255);
    }
}

TEST(Filter, BrightnessKeepsItsSettingsInXml) {
    CRV_ImageFilterBrightness filter;
    filter.brightness = -30;
    filter.contrast = 12;
    CRV_XmlWriterMemory writer;
    writer.OpenBuffer();
    // The quote is left open on purpose: WriteXml first closes the value before it and leaves its
    // own last value open for the caller to close.
    writer.WriteText("<filter name=\"x");
    filter.WriteXml(writer);
    writer.WriteText("\" />");
    const std::string text(writer.Text());
    EXPECT_THAT(text, testing::HasSubstr("name=\"x\" brightness=\"-30\" contrast=\"12\" />"));

    CRV_XmlReader reader;
    ASSERT_TRUE(reader.LoadFromText("<filter brightness=\"-30\" contrast=\"12\" />"));
    CRV_ImageFilterBrightness read;
    read.ReadXml(reader.GetFirstChild());
    EXPECT_EQ(read.brightness, -30);
    EXPECT_EQ(read.contrast, 12);
}

TEST(Filter, SharpenWidensStepsAndLeavesTheRestAlone) {
    for (const int depth : {24, 32}) {
        CRV_Image even = Filled(9, 9, depth, 0x4080C0);
        const Bytes before = even.pixels;
        CRV_ImageFilterSharpen().Apply(even);
        EXPECT_EQ(even.pixels, before);

        // Columns 0 to 4 are 100 and columns 5 to 9 are 150. Sharpening must push the two columns
        // at the step apart and leave the outer ones alone.
        CRV_Image step = Filled(10, 10, depth, 100 * 0x010101);
        step.ResampleInto(Filled(1, 1, 24, 150 * 0x010101), {5, 0, 10, 10}, 1);
        if (depth == 32) step.SetOpacity(0.25);
        CRV_ImageFilterSharpen().Apply(step);
        EXPECT_EQ(step.Row(5)[0], 100);
        EXPECT_LT(step.Row(5)[4 * depth / 8], 95);
        EXPECT_GT(step.Row(5)[5 * depth / 8], 155);
        EXPECT_EQ(step.Row(0)[9 * depth / 8], 150);
        // 255 * 0.25 cut to 63 is the alpha set above, which the filter must not touch.
        EXPECT_TRUE(depth == 24 || step.Row(5)[4 * 4 + 3] == 63);
    }
    // A 4 x 4 picture is returned as it was, although byte 20, the blue of column 2 in row 1,
    // stands out.
    CRV_Image small = Filled(4, 4, 24, 0);
    small.pixels[20] = 99;
    const Bytes before = small.pixels;
    CRV_ImageFilterSharpen().Apply(small);
    EXPECT_EQ(small.pixels, before);
}

class SurfaceImage : public MagickTest {};

TEST_F(SurfaceImage, PixelsGoThereAndBack) {
    CRV_DrawSurface surface;
    ASSERT_TRUE(DrawSurfaceCreate(surface, 3, 2, DrawSurfaceKind::Image));
    CRV_Image image;
    ASSERT_TRUE(image.SetPixels(32, 2, 2,
                                Bytes{200, 100, 50, 255, 200, 100, 50, 0,  //
                                      200, 100, 50, 128, 1, 2, 3, 255}));
    DrawSurfaceDrawImage(image, surface, 1, 0, false);
    CRV_Image copy;
    EXPECT_TRUE(DrawSurfaceToImage(copy, surface));
    EXPECT_EQ(copy.width, 3);
    // Row 1 starts where row 0 ends, so the pair spans exactly 12 bytes. The pixel with alpha 0
    // comes back as zeros, its colour lost.
    EXPECT_THAT(Bytes(copy.Row(0), copy.Row(1)),
                ElementsAre(0, 0, 0, 0, 200, 100, 50, 255, 0, 0, 0, 0));
    // Colour scaled by alpha would store 200 at 128 / 255 as 100 and return it as 199, hence the
    // tolerance of one.
    EXPECT_NEAR(copy.Row(1)[4], 200, 1);
    EXPECT_EQ(copy.Row(1)[7], 128);

    // The first two positions touch one corner pixel each and the others miss the surface, so the
    // pixel at (1, 0) must survive.
    for (const auto& [x, y] : {std::pair{-1, -1}, {2, 1}, {5, 5}, {-9, 0}}) {
        DrawSurfaceDrawImage(Filled(2, 2, 24, 0xFFFFFF), surface, x, y, true);
    }
    DrawSurfaceToImage(copy, surface);
    EXPECT_EQ(copy.Row(0)[0], 255);
    EXPECT_EQ(copy.Row(1)[2 * 4], 255);
    EXPECT_EQ(copy.Row(0)[4], 200);
}

TEST_F(SurfaceImage, PicturesReachDeviceContextsAndBitmaps) {
    CRV_DrawSurface surface;
    ASSERT_TRUE(DrawSurfaceCreate(surface, 4, 3, DrawSurfaceKind::Window));
    DrawSurfaceClear(surface, 0xFFFFFF);
    CRV_Image image;
    ASSERT_TRUE(image.SetPixels(32, 2, 1, Bytes{200, 100, 50, 255, 9, 9, 9, 0}));
    const HDC dc = CreateSurfaceDC(surface.surface.get());
    // Blending lets the white background show through the pixel with alpha 0; copying ignores
    // alpha and writes its 9, 9, 9.
    image.BlendToDc(dc, 2, 1);
    image.CopyToDc(dc, 0, 2);
    DeleteDC(dc);
    CRV_Image seen;
    DrawSurfaceToImage(seen, surface);
    EXPECT_THAT(Bytes(seen.Row(1) + 8, seen.Row(1) + 16),
                ElementsAre(200, 100, 50, 255, 255, 255, 255, 255));
    EXPECT_THAT(Bytes(seen.Row(2), seen.Row(2) + 8), ElementsAre(200, 100, 50, 255, 9, 9, 9, 255));

    CRV_Image tall;
    ASSERT_TRUE(tall.SetPixels(24, 1, 2, Bytes{1, 2, 3, 4, 5, 6}));
    for (const bool top_down : {true, false}) {
        const HBITMAP bitmap = ImageCreateDib(tall, nullptr, top_down);
        BITMAP info;
        ASSERT_TRUE(GetObjectA(bitmap, info));
        // Bitmap rows are padded to a multiple of four bytes, so one 3-byte pixel takes 4. Blue
        // comes first there: top-down memory begins with the 3 of the first row, bottom-up with
        // the 6 of the last.
        EXPECT_EQ(info.bmWidthBytes, 4);
        EXPECT_EQ(info.bmBits[0], top_down ? 3 : 6);
        EXPECT_EQ(info.bmBits[4 + 2], top_down ? 4 : 1);
        DeleteObject(bitmap);
    }
}

TEST_F(SurfaceImage, ThumbnailsAre240PixelsWide) {
    const std::string path = PathOf("thumbnail.png");
    // Narrow pictures are enlarged too: 120 x 30 becomes 240 x 60. For 1000 x 1 the height would
    // be 0.24 and is held at 1.
    const struct {
        int width, height, expected_height;
    } cases[] = {{240, 100, 100}, {480, 240, 120}, {120, 30, 60}, {1000, 1, 1}};
    for (const auto& [width, height, expected_height] : cases) {
        CRV_DrawSurface surface;
        ASSERT_TRUE(DrawSurfaceCreate(surface, width, height, DrawSurfaceKind::Image));
        DrawSurfaceClear(surface, 0x3366CC);
        ASSERT_TRUE(DrawSurfaceWriteThumbnailPng(surface, path));
        CRV_ImagePng thumbnail;
        ASSERT_TRUE(thumbnail.Load(path));
        EXPECT_EQ(thumbnail.width, 240);
        EXPECT_EQ(thumbnail.height, expected_height);
        EXPECT_EQ(thumbnail.pixels[0], 0xCC);
    }
    // A surface that was never created has nothing to write and must be refused.
    EXPECT_FALSE(DrawSurfaceWriteThumbnailPng(CRV_DrawSurface{}, path));
}

}  // namespace
