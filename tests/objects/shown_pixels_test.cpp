#include "objects/pictures/shown_pixels.h"

#include <sys/resource.h>

#include <algorithm>
#include <array>
#include <memory>
#include <new>
#include <random>
#include <vector>

#include "document/object/draw_flags.h"
#include "document/page/page_commands.h"
#include "document/page/page_state.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/pictures/side_picture_files.h"
#include "platform/system/machine.h"
#include "raster/surface_image.h"
#include "tests/document/page_checks.h"
#include "tests/objects/picture_test.h"

namespace {

class ShownPixels : public PictureTest {
protected:
    static constexpr int kSide = 3000;

    // Differs from the others in one pixel.
    CRV_VexoObjectImage& PlaceLarge(int number = 0) {
        CRV_Image image = TwoColors(kSide, kSide);
        image.Row(0)[number * 3 + 1] = 255;
        EXPECT_TRUE(FileWriteAll(In("large.png"), EncodePngMemory(image, PngPacking::Quick)));
        return Place(In("large.png"));
    }

    static CRV_Point Dots(double side) { return {side, side}; }
    static int WidthOf(const CRV_VexoObjectImage& image, double dots) {
        const auto pixels = GetShownPixels(image.Picture(), Dots(dots));
        return pixels ? pixels->Width() : 0;
    }
};

TEST_F(ShownPixels, AreAsSharpAsTheFileCloseUp) {
    constexpr int kWide = 2900, kHigh = 40;
    CRV_Image noise;
    ASSERT_TRUE(noise.SetPixels(24, kWide, kHigh));
    std::mt19937 random;
    for (std::uint8_t& part : noise.pixels) part = static_cast<std::uint8_t>(random());
    ASSERT_TRUE(WriteImagePngFile(noise, In("noise.png")));
    CRV_VexoObjectImage& image = Place(In("noise.png"));
    for (const double zoom : {0.1, 1.0, 0.1, 1.0}) {
        const double unit = InternalUnitsPerInch / 72;
        CRV_DrawSurface mat;
        ASSERT_TRUE(DrawSurfaceCreate(mat, kWide, kHigh, DrawSurfaceKind::Window));
        cairo_scale(mat.Cairo(), zoom / unit, zoom / unit);
        image.Draw(mat, DrawFlags::Fill);
        if (zoom < 1) continue;
        CRV_Image shown;
        ASSERT_TRUE(DrawSurfaceToImage(shown, mat));
        int largest = 0;
        for (int y = 0; y < kHigh; ++y)
            for (int x = 0; x < kWide; ++x)
                for (int c = 0; c < 3; ++c)
                    largest = std::max(largest,
                                       std::abs(shown.Row(y)[x * 4 + c] - noise.Row(y)[x * 3 + c]));
        EXPECT_LE(largest, 1);
    }
}

TEST_F(ShownPixels, StayForUndo) {
    CRV_VexoPage& page = *document.current_page;
    PlaceLarge();
    CRV_VexoPatternFill fill;
    ASSERT_TRUE(PatternFillSetSourceFile(fill, PngFile(300, 300)));
    CRV_VexoObject& box = AddBox(page, 0, 0);
    box.SetFillType(FillType::Pattern);
    ASSERT_TRUE(box.SetPatternFill(&fill));
    const auto shown = [&] {
        const auto leaves = Leaves(page);
        CRV_DrawSurface mat;
        EXPECT_TRUE(DrawSurfaceCreate(mat, 100, 100, DrawSurfaceKind::Window));
        for (CRV_VexoObject* const object : leaves) object->Draw(mat, DrawFlags::Fill);
        const auto& image = dynamic_cast<const CRV_VexoObjectImage&>(*leaves.front());
        return std::pair(GetShownPixels(image.Picture(), Dots(100)).get(),
                         fill.picture.files->pattern_cell.get());
    };
    const auto before = shown();
    const auto state = PageKeepState(page, In("step"));
    ASSERT_TRUE(state);
    Select(page, Leaves(page));
    PageDeleteSelection(page);
    PageRestoring restoring(page, *state);
    ASSERT_TRUE(restoring.Read());
    restoring.Finish();
    EXPECT_EQ(shown(), before) << "nothing is read again";
}

TEST_F(ShownPixels, OfManyPicturesTakeLimitedRoom) {
    constexpr int kPictures = 8;
    std::vector<ShownPicture> wanted;
    for (int i = 0; i < kPictures; ++i) wanted.push_back({&PlaceLarge(i).Picture(), Dots(kSide)});
    const auto expect_all_in = [&](double most_pixels) {
        double pixels = 0;
        for (const auto& files : OpenSidePictures()) {
            const auto finest = std::ranges::find_if(
                files->shown, [](const auto& level) { return level != nullptr; });
            ASSERT_NE(finest, files->shown.end()) << "none is missing";
            pixels += 1.0 * (*finest)->Width() * (*finest)->Height();
        }
        EXPECT_LE(pixels, most_pixels);
    };
    const auto is_sharp = [&](const ShownPicture& wanted) {
        return GetShownPixels(*wanted.picture, Dots(kSide))->Width() == kSide;
    };
    ReadShownPixels(wanted);
    expect_all_in(40e6);
    EXPECT_TRUE(is_sharp(wanted.front()));
    // What is looked at next is sharp then.
    ReadShownPixels(std::span(wanted).last(2));
    expect_all_in(40e6);
    EXPECT_TRUE(is_sharp(wanted.back()));
}

TEST_F(ShownPixels, OfAWholePageAreReadTogetherForPaper) {
    constexpr int kPictures = 24, kColumns = 6;
    const auto color = [](int i) { return static_cast<ObjectColor>(0x0A0704 * (i + 1)); };
    for (int i = 0; i < kPictures; ++i) {
        CRV_Image image;
        ASSERT_TRUE(image.SetPixels(24, 900, 900));
        image.Fill(color(i));
        ASSERT_TRUE(WriteImagePngFile(image, In("photo.png")));
        CRV_VexoObjectImage& placed = Place(In("photo.png"));
        placed.SetSize(1, 1);
        placed.SetPosition(i % kColumns, i / kColumns);
    }
    const PagePicture page(document, 300);
    for (int i = 0; i < kPictures; ++i)
        EXPECT_EQ(page.At(i % kColumns + 0.5, i / kColumns + 0.5), color(i));
}

TEST_F(ShownPixels, ComeSmallerWithLittleMemory) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP() << "its allocator ends the program";
#endif
    const CRV_VexoObjectImage& image = PlaceLarge();
    constexpr std::uint64_t kLittle = 40'000'000;
    // The program still has what other tests have freed, and would find room there.
    std::vector<std::unique_ptr<char[]>> freed_before(1000);
    const MemoryRoom addresses = GetMemoryState().addresses;
    rlimit before{};
    getrlimit(RLIMIT_AS, &before);
    rlimit little{addresses.total - addresses.available, before.rlim_max};
    setrlimit(RLIMIT_AS, &little);
    for (auto& block : freed_before) block.reset(new (std::nothrow) char[1 << 20]);
    little.rlim_cur += kLittle;
    setrlimit(RLIMIT_AS, &little);
    const int width = WidthOf(image, kSide);
    setrlimit(RLIMIT_AS, &before);
    EXPECT_GT(width, 0);
    EXPECT_LT(width, kSide);
    ReadShownPixels(std::array{ShownPicture{&image.Picture(), Dots(kSide)}});
    EXPECT_EQ(WidthOf(image, kSide), kSide) << "with more of it they are sharp again";
}

}  // namespace
