#include <filesystem>

#include "document/object/draw_flags.h"
#include "document/project/document.h"
#include "foundation/base64.h"
#include "objects/pictures/print_and_cut.h"
#include "raster/surface_image.h"
#include "tests/document/page_checks.h"
#include "tests/objects/picture_test.h"
#include "tests/raster/magick.h"

namespace {

// Its folder and its commands, for a test of another kind.
class Magick : public MagickTest {
public:
    using MagickTest::Difference;
    using MagickTest::Make;
    using MagickTest::PathOf;
    using MagickTest::Reference;

private:
    void TestBody() override {}
};

class ForeignPictures : public PictureTest {
protected:
    // On white paper, each pixel as large as one of the picture.
    static CRV_Image Paint(CRV_VexoObject& object, unsigned flags) {
        const auto& picture = dynamic_cast<CRV_VexoObjectImage&>(object).Picture();
        CRV_DrawSurface surface;
        EXPECT_TRUE(DrawSurfaceCreate(surface, static_cast<int>(picture.width),
                                      static_cast<int>(picture.height), DrawSurfaceKind::Image));
        DrawSurfaceClear(surface, kWhite);
        cairo_scale(surface.Cairo(), picture.width / (object.GetWidth() * InternalUnitsPerInch),
                    picture.height / (object.GetHeight() * InternalUnitsPerInch));
        object.Draw(surface, flags);
        CRV_Image image;
        DrawSurfaceToImage(image, surface);
        return image;
    }

    // On the mat and on paper, now and after saving and opening.
    void ExpectToLookLike(const std::vector<std::uint8_t>& reference) {
        for (const char* const when : {"placed", "opened"}) {
            CRV_VexoObject& object = *Leaves(*document.current_page).front();
            for (const unsigned flags : {0u, DrawFlags::Fill | DrawFlags::PatternsForPrint})
                EXPECT_LE(Magick::Difference(Paint(object, flags), reference), 3)
                    << when << (flags ? " on paper" : " on the mat");
            ASSERT_TRUE(OpenBytes(Save()));
        }
    }

    Magick magick_;
};

constexpr char kOnWhite[] = " -background white -flatten";

TEST_F(ForeignPictures, LookAsElsewhereWhateverTheirEnding) {
    const std::string colorful = "-size 61x47 plasma:tomato-steelblue -seed 7 ";
    const std::string see_through =
        colorful +
        "\\( -size 61x47 gradient:white-black \\) -alpha off -compose CopyOpacity -composite ";
    const struct {
        std::string arguments, ending;
    } kinds[] = {
        {colorful + "-define png:color-type=2", "png"},
        {colorful + "-colors 14 -define png:color-type=3", "png"},
        {see_through + "-define png:color-type=6", "png"},
        {see_through + "-define png:color-type=6 -depth 16 -density 300", "png"},
        {see_through + "-colorspace Gray -define png:color-type=4", "png"},
        {"-size 61x47 xc:none -fill tomato -draw 'rectangle 5,5 30,30' -define png:format=png8",
         "png"},
        {colorful, "jpg"},
        {colorful + "-colorspace Gray -interlace JPEG", "jpg"},
        {colorful, "gif"},
        {colorful + "-colors 9 -interlace GIF", "gif"},
        {colorful + "-type TrueColor", "bmp"},
        {colorful + "-colors 100 -type Palette -compress RLE", "bmp"},
        {colorful + "-compress lzw -density 150 -units PixelsPerInch", "tiff"},
        {see_through + "-compress lzw", "tiff"},
    };
    for (const auto& [arguments, ending] : kinds) {
        for (const std::string background :
             {" -define png:exclude-chunk=bKGD", " -background '#2040ff'"}) {
            if (ending != "png" && background.find("exclude") == std::string::npos) continue;
            const std::string made = magick_.Make(arguments + background, "picture." + ending);
            const auto reference = magick_.Reference(made + kOnWhite);
            for (const std::string& name :
                 {"a." + ending, std::string("a.png"), std::string("a.JPG"), std::string("a.bmp"),
                  std::string("a")}) {
                SCOPED_TRACE(arguments + background + ", named " + name);
                const std::string path = magick_.PathOf(name);
                std::filesystem::copy_file(made, path,
                                           std::filesystem::copy_options::overwrite_existing);
                DocumentReset(document);
                document.current_page =
                    &DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
                Place(path);
                ExpectToLookLike(reference);
            }
        }
    }
}

// Those of the first versions were painted on the colour that their files name.
TEST_F(ForeignPictures, StoredOnesKeepTheirBackground) {
    const std::string path = magick_.Make(
        "-size 40x30 xc:none -fill tomato -draw 'rectangle 5,5 20,20' -background '#2040ff'",
        "old.png");
    const auto reference = magick_.Reference(path + " -background '#2040ff' -flatten");
    const std::string data = Base64Encode(FileReadAll(path).value());
    ASSERT_TRUE(
        OpenRows("<layer><objects><image img_src2=\"old.png\" img_w=\"40\" img_h=\"30\" "
                 "img_dpix=\"72\" img_dpiy=\"72\" img_data_type=\"png\" img_data=\"" +
                 data + "\" id=\"3\"/></objects></layer>"));
    ExpectToLookLike(reference);
    EXPECT_NE(Save().find(data), std::string::npos);
}

TEST_F(ForeignPictures, AnExportedPageComesBackAtItsSize) {
    DocumentSetMatSize(document, 24000, 12000);
    AddBox(*document.current_page, 1, 1, 3, 2);
    for (const int dpi : {72, 150, 600}) {
        PageRenderOptions options;
        options.horizontal_resolution = options.vertical_resolution = dpi;
        PageRenderTarget page;
        ASSERT_TRUE(RenderPageImage(page, document, document.current_page, options));
        for (const std::string name : {"a.png", "a.bmp", "a.tiff", "a.jpg"}) {
            SCOPED_TRACE(name + " " + std::to_string(dpi));
            const std::string path = In(name);
            // Wide JPEG pictures count as made for print, whatever they say.
            if (dpi == 600 && name != "a.png") continue;
            if (dpi == 150 && name == "a.jpg") continue;
            ASSERT_TRUE(name == "a.png"    ? DrawSurfaceWritePng(page.surface, path)
                        : name == "a.bmp"  ? ExportPageBmp(page, path)
                        : name == "a.tiff" ? ExportPageTif(page, path)
                                           : ExportPageJpg(page, path));
            CRV_VexoObjectImage image;
            ASSERT_TRUE(image.LoadFromFile(path));
            const SizeInches mat = DocumentGetMatExtent(document);
            EXPECT_NEAR(image.GetWidth(), mat.height, 0.01);
            EXPECT_NEAR(image.GetHeight(), mat.width, 0.01);
        }
    }
}

TEST_F(ForeignPictures, AreCutAroundWhatIsOpaque) {
    // 3 inches, half of them opaque, with ever more pixels than a knife needs.
    const struct { int side, dpi; } sizes[] = {{216, 72}, {900, 300}, {3000, 1000}, {6000, 2000}};
    for (const auto& [side, dpi] : sizes) {
        SCOPED_TRACE(dpi);
        const std::string quarter = std::to_string(side / 4),
                          rest = std::to_string(side * 3 / 4 - 1);
        const std::string path = magick_.Make(
            "-size " + std::to_string(side) + "x" + std::to_string(side) +
                " xc:none -fill tomato -draw 'rectangle " + quarter + "," + quarter + " " + rest +
                "," + rest + "' -units PixelsPerInch -density " + std::to_string(dpi),
            "a.png");
        const auto group = ImportPngForPrintAndCut(path);
        ASSERT_TRUE(group);
        EXPECT_NEAR(group->GetWidth(), 3, 0.001);
        const CRV_VexoObject& cut = *group->children[1];
        EXPECT_NEAR(cut.GetX(), 0.75, 0.002);
        EXPECT_NEAR(cut.GetY(), 0.75, 0.002);
        EXPECT_NEAR(cut.GetWidth(), 1.5, 0.004);
    }
    EXPECT_FALSE(ImportPngForPrintAndCut(magick_.Make("-size 30x30 xc:none", "a.png")));
    // A photo that only calls itself a PNG has its frame as outline.
    const std::string photo = magick_.Make("-size 90x60 plasma: JPEG:- | cat >", "b.png");
    const auto framed = ImportPngForPrintAndCut(photo);
    ASSERT_TRUE(framed);
    EXPECT_NEAR(framed->children[1]->GetWidth(), framed->GetWidth(), 0.001);
}

// A sticker that comes in small is enlarged on the mat, and then they are no specks.
TEST_F(ForeignPictures, AreCutAroundTheirSmallParts) {
    const auto group = ImportPngForPrintAndCut(
        magick_.Make("-size 200x60 xc:none -fill tomato -draw 'rectangle 10,10 60,50 rectangle "
                     "80,20 86,26 circle 120,30 120,34' -units PixelsPerInch -density 600",
                     "a.png"));
    ASSERT_TRUE(group);
    EXPECT_EQ(group->children[1]->sub_paths.size(), 3u);
}

// A small file can hold more of them than the memory.
TEST_F(ForeignPictures, HaveNoEndOfOutlines) {
    constexpr int kSide = 3000, kPeriod = 4, kDot = 3;
    CRV_Image dots;
    ASSERT_TRUE(dots.SetPixels(32, kSide, kSide));
    for (int y = 0; y < kSide; ++y)
        for (int x = 0; x < kSide; ++x)
            dots.Row(y)[x * 4 + 3] = x % kPeriod < kDot && y % kPeriod < kDot ? 255 : 0;
    const std::string path = In("dots.png");
    ASSERT_TRUE(FileWriteAll(path, EncodePngMemory(dots, PngPacking::Quick)));
    const auto group = ImportPngForPrintAndCut(path);
    if (group) {
        EXPECT_LT(group->children[1]->sub_paths.size(), 300'000u);
    }
}

}  // namespace
