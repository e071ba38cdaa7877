/*
 * Checks how still pictures are recognised, loaded and decoded, from choosing an importer to
 * refusing damaged or oversized files. Make produces input files from ImageMagick options, and
 * Reference supplies pixels to compare with. The usual path is FindMediaImporter, Load,
 * GetResolution or CopyPixels, and finally TakePicture, which hands the picture over so that a
 * second call fails. Other tests call the decoders directly on bytes altered in memory. Pixels are
 * red, green, blue, with alpha fourth at 32 bits.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>

#include "raster/gif_decoder.h"
#include "raster/png_codec.h"
#include "raster/still_importers.h"
#include "raster/tiff_codec.h"
#include "tests/raster/magick.h"
#include "tests/raster/turned_jpeg.h"

namespace {

using testing::ElementsAre;

using Bytes = std::vector<std::uint8_t>;

// GoogleTest builds a new fixture for each test, so every test starts with its own freshly filled
// registry and none sees another's changes.
class ImporterTest : public MagickTest {
protected:
    ImporterTest() { RegisterStillImporters(registry_); }

    CRV_MediaImporterRegistry registry_;
};

TEST_F(ImporterTest, FindsByExtensionThenByLookingIntoTheFile) {
    const std::string png = Make("-size 3x3 xc:red", "a.png");
    const std::string hidden = PathOf("b.dat"), wrong = PathOf("b.jpg");
    std::filesystem::copy_file(png, hidden);
    std::filesystem::copy_file(png, wrong);
    // The first three files do not exist, so their extension alone decides, whatever its case.
    // Where a file can be read its content wins: a PNG named b.jpg is still found as a PNG. The
    // last one has no extension at all; its format is named by GIF: and the output piped through
    // cat, so the tool need not infer it from the name.
    const struct {
        std::string path;
        MediaKind kind;
    } cases[] = {{"picture.JPEG", MediaKind::Jpeg},
                 {"picture.Jpg", MediaKind::Jpeg},
                 {"scan.bmp", MediaKind::Bmp},
                 {hidden, MediaKind::Png},
                 {wrong, MediaKind::Png},
                 {Make("-size 3x3 xc:red", "c.tif"), MediaKind::Tiff},
                 {Make("-size 3x3 xc:red GIF:-  | cat >", "d"), MediaKind::Gif}};
    for (const auto& [path, kind] : cases) {
        const auto importer = FindMediaImporter(registry_, path);
        ASSERT_NE(importer, nullptr) << path;
        EXPECT_EQ(importer->Kind(), kind) << path;
    }
    // With neither a known extension nor a file to look into, there is no importer.
    EXPECT_EQ(FindMediaImporter(registry_, "/no/such/file"), nullptr);
    // Importers come solely from the registry passed in, so an empty one finds nothing even for a
    // real PNG.
    EXPECT_EQ(FindMediaImporter(CRV_MediaImporterRegistry(), png), nullptr);
}

// This concerns the program-wide registry, not the fixture's own. Registering again while it
// exists returns null instead of the existing one, so the second caller has to use
// GetMediaImporterRegistry. The release at the end also keeps it from leaking into other tests.
TEST_F(ImporterTest, TheProgramHasOneRegistry) {
    CRV_MediaImporterRegistry* registry = RegisterMediaImporter();
    ASSERT_NE(registry, nullptr);
    EXPECT_EQ(RegisterMediaImporter(), nullptr);
    EXPECT_EQ(GetMediaImporterRegistry(), registry);
    ReleaseMediaImporterRegistry();
    EXPECT_EQ(GetMediaImporterRegistry(), nullptr);
}

TEST_F(ImporterTest, TellsPixelsAndResolution) {
    // Values per centimetre are converted to inches: 100 * 2.54 = 254, and 118.11 * 2.54 rounds to
    // 300. Missing or implausible values, such as 1 or 1000000, fall back to 72 and are reported
    // as not stated. The 2001 pixel wide JPEG is the exception: it was given no density, yet
    // yields 300 and counts as stated. The wide PNG with 96 shows that a density in the file goes
    // before that.
    const struct {
        std::string options, name;
        bool stated;
        int resolution;
    } cases[] = {
        {"-density 150 -units PixelsPerInch", "a.jpg", true, 150},
        {"-density 100 -units PixelsPerCentimeter", "b.jpg", true, 254},
        {"-units Undefined", "c.jpg", false, 72},
        {"-resize '2001x2!'", "d.jpg", true, 300},
        {"-density 300 -units PixelsPerInch", "e.png", true, 300},
        {"-density 300 -units PixelsPerInch -resize '2001x2!'", "f.png", true, 300},
        {"-density 96 -resize '2001x2!' -units PixelsPerInch", "g.png", true, 96},
        {"-density 3 -units Undefined", "h.png", false, 72},
        {"-density 1 -units PixelsPerInch", "i.png", false, 72},
        {"-density 150 -units PixelsPerInch", "j.tiff", true, 150},
        {"-density 118.11 -units PixelsPerCentimeter", "k.tiff", true, 300},
        {"-density 1000000 -units PixelsPerInch", "l.tiff", false, 72},
        {"", "m.gif", false, 72},
        {"", "n.bmp", false, 72},
        {"-density 300 -units PixelsPerInch", "o.bmp", true, 300},
    };
    for (const auto& [options, name, stated, resolution] : cases) {
        SCOPED_TRACE(name);
        const std::string path = Make("-size 8x4 xc:red " + options, name);
        const auto importer = FindMediaImporter(registry_, path);
        ASSERT_TRUE(importer->Load(path));
        int horizontal = 0;
        int vertical = 0;
        EXPECT_EQ(importer->GetResolution(horizontal, vertical), stated);
        EXPECT_EQ(horizontal, resolution);

        CRV_Image image;
        // Right and bottom are exclusive, so this is 2 x 1 pixels, or 8 bytes at 32 bits.
        const CRV_IntRect part{1, 1, 3, 2};
        ASSERT_TRUE(importer->CopyPixels(0, image, &part, 32));
        EXPECT_EQ(image.horizontal_resolution, resolution);
        // JPEG may miss pure red by a little; the other channels and the alpha must be exact.
        EXPECT_NEAR(image.pixels[0], 255, 2);
        EXPECT_THAT(Bytes(image.pixels.begin() + 1, image.pixels.begin() + 4),
                    ElementsAre(0, 0, 255));
        EXPECT_EQ(image.pixels.size(), 8U);

        ASSERT_TRUE(importer->TakePicture(image));
        EXPECT_EQ(image.vertical_resolution, resolution);
        // The resized pictures are 2 pixels high, the rest keep the 4 of the size option.
        EXPECT_EQ(image.height, name == "d.jpg" || image.width > 8 ? 2 : 4);
        EXPECT_FALSE(importer->TakePicture(image)) << "it is handed over";
        EXPECT_FALSE(importer->Load(PathOf("missing")));
        // The picture has been handed over and the last Load failed, so there is nothing left to
        // copy.
        EXPECT_FALSE(importer->CopyPixels(0, image, nullptr, 24));
    }
}

// As cameras write them, without a resolution outside their notes.
TEST_F(ImporterTest, TheNotesOfACameraTellTheResolution) {
    // In Exif, unit 2 means inches and 3 centimetres, so 100 per centimetre gives 254. Zero dots,
    // or more than a signed 32-bit number holds, count as no resolution and give 72.
    const struct {
        std::uint8_t unit;
        std::uint32_t dots;
        int resolution;
    } cases[] = {{2, 240, 240}, {3, 100, 254}, {2, 0, 72}, {2, 4'000'000'000, 72}};
    CRV_Image photo;
    ASSERT_TRUE(photo.SetPixels(24, 12, 18));
    const std::string path = PathOf("a.jpg");
    for (const auto& [unit, dots, resolution] : cases) {
        ASSERT_TRUE(FileWriteAll(path, JpegWithResolution(photo, unit, dots)));
        CRV_MediaImporterJpg importer;
        ASSERT_TRUE(importer.Load(path));
        int horizontal = 0, vertical = 0;
        // No case states a real 72, so that number can stand for the fallback here.
        EXPECT_EQ(importer.GetResolution(horizontal, vertical), resolution != 72);
        EXPECT_EQ(horizontal, resolution);
        EXPECT_EQ(vertical, resolution);
    }
}

TEST_F(ImporterTest, TurnedPicturesComeUpright) {
    CRV_ImagePng photo;
    ASSERT_TRUE(photo.Load(Make("-size 150x70 plasma:tomato-steelblue -seed 7", "photo.png")));
    const std::string jpeg = PathOf("a.jpg");
    // These are the eight Exif orientations. From 5 on the picture lies on its side, so the
    // upright width is 70 instead of 150.
    for (std::uint8_t orientation = 1; orientation <= 8; ++orientation) {
        ASSERT_TRUE(FileWriteAll(jpeg, TurnedJpeg(photo, orientation)));
        const std::vector<std::uint8_t> upright = Reference(jpeg + " -auto-orient");
        // The PNG and TIFF are converted from the JPEG, which checks that the orientation is read
        // from those formats too.
        for (const std::string& path : {jpeg, Make(jpeg, "a.png"), Make(jpeg, "a.tiff")}) {
            SCOPED_TRACE(path + " " + std::to_string(orientation));
            const auto importer = FindMediaImporter(registry_, path);
            CRV_Image image;
            ASSERT_TRUE(importer->Load(path) && importer->TakePicture(image));
            // Importers deliver the pixels as stored; turning is a separate step that must follow
            // TakePicture.
            image.TurnUpright();
            EXPECT_EQ(image.width, orientation >= 5 ? 70 : 150);
            EXPECT_LE(Difference(image, upright), 2);
        }
    }
}

TEST_F(ImporterTest, UnseenPixelsOfAPngAreWhite) {
    CRV_MediaImporterPng importer;
    // xc:none is transparent, colour type 6 keeps the alpha channel, and leaving out bKGD means
    // that the file names no background of its own.
    ASSERT_TRUE(importer.Load(Make(
        "-size 2x2 xc:none -define png:exclude-chunk=bKGD -define png:color-type=6", "a.png")));
    CRV_Image image;
    ASSERT_TRUE(importer.CopyPixels(0, image, nullptr, 32));
    // White with alpha 0 means that a user who drops the alpha sees white there.
    EXPECT_THAT(Bytes(image.pixels.begin(), image.pixels.begin() + 4),
                ElementsAre(255, 255, 255, 0));
}

TEST_F(ImporterTest, GifInEveryUsualForm) {
    // The forms vary row order, palette size and run length. In the plain blue picture a new code
    // can be one pixel longer than the one before, so about 707 codes cover all 250,000 pixels,
    // and the decoder meets codes it has not stored yet.
    for (const std::string options :
         {"-size 90x70 plasma: -seed 4", "-size 90x70 plasma: -seed 4 -interlace GIF",
          "-size 400x300 plasma: -seed 5 -colors 256", "-size 31x9 xc:gray -colors 2",
          "-size 300x300 pattern:checkerboard", "-size 500x500 xc:blue"}) {
        SCOPED_TRACE(options);
        const std::string path = Make(options, "a.gif");
        CRV_Image image;
        ASSERT_TRUE(GifDecodeFile(path, image));
        // GIF stores palette colours without loss, so no difference is tolerated.
        EXPECT_EQ(Difference(image, Reference(path)), 0);
    }
}

TEST_F(ImporterTest, GifFramesLieOverEachOther) {
    // The second frame covers columns 3 and 4 only. Byte 9 is where column 3 starts, so blue there
    // proves that its offset was applied while the canvas stayed 6 wide.
    const std::string path =
        Make("-size 6x1 xc:red \\( -size 2x1 xc:blue -repage +3+0 \\)", "a.gif");
    CRV_Image image;
    ASSERT_TRUE(GifDecodeFile(path, image));
    EXPECT_EQ(image.width, 6);
    EXPECT_THAT(Bytes(image.pixels.begin() + 9, image.pixels.begin() + 12), ElementsAre(0, 0, 255));
}

TEST_F(ImporterTest, DamagedGifsFailAndSayWhy) {
    const Bytes whole = FileReadAll(Make("-size 23x17 plasma: -seed 3", "a.gif")).value();
    CRV_Image image;
    GifError error = GifError::None;
    EXPECT_FALSE(GifDecodeMemory({}, image, &error));
    EXPECT_EQ(error, GifError::NoData);
    // The letters 89a are present but not at the start, where a GIF has its signature.
    const Bytes png{'P', 'N', 'G', '8', '9', 'a', 1, 2};
    EXPECT_FALSE(GifDecodeMemory(png, image, &error));
    EXPECT_EQ(error, GifError::NotGif);
    // Every shorter beginning must report EndsEarly, from a single byte of the signature up to a
    // file that lacks just its last byte.
    for (std::size_t length = 1; length < whole.size(); ++length) {
        ASSERT_FALSE(GifDecodeMemory(std::span(whole).first(length), image, &error)) << length;
        ASSERT_EQ(error, GifError::EndsEarly) << length;
    }
    // None of the failures above may leave a partial picture behind.
    EXPECT_TRUE(image.IsEmpty());
    for (std::size_t i = 0; i < whole.size(); ++i) {
        // A flipped bit may still give a valid GIF, so success is allowed; what must hold is that
        // the buffer matches the stated size.
        for (const int bit : {1, 16, 128}) {
            Bytes damaged = whole;
            damaged[i] ^= static_cast<std::uint8_t>(bit);
            CRV_Image result;
            if (GifDecodeMemory(damaged, result)) {
                EXPECT_EQ(result.pixels.size(),
                          result.RowBytes() * static_cast<std::size_t>(result.height));
            }
        }
    }
}

TEST_F(ImporterTest, SmallFilesGetNoRoomForHugePictures) {
    // Linux gives this value in kilobytes. It is a peak and never falls, so the check at the end
    // also notices memory that was already given back.
    const auto peak = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss / 1024;  // megabytes
    };
    const long before = peak();
    // Real pictures whose headers then ask for more than 16384 x 16384.
    CRV_Image image;
    Bytes gif = FileReadAll(Make("-size 8x8 xc:red", "a.gif")).value();
    // Bytes 7 and 9 are the high bytes of the little-endian screen width and height: 0x4008 is
    // 16392, just over 16384. The later 0x3E08 is 15880, under that mark, yet would need some 750
    // megabytes at three bytes a pixel.
    gif[7] = gif[9] = 0x40;
    EXPECT_FALSE(GifDecodeMemory(gif, image));
    gif[7] = gif[9] = 0x3E;
    gif.resize(100'000);  // enough for that many pixels, if it were codes
    EXPECT_FALSE(GifDecodeMemory(gif, image));
    EXPECT_TRUE(image.IsEmpty());

    Bytes png = FileReadAll(Make("-size 8x8 xc:red", "a.png")).value();
    // A big-endian length of 0x40000000 announces a text chunk of one gigabyte.
    const std::uint8_t long_text[] = {0x40, 0, 0, 0, 't', 'E', 'X', 't'};
    // The closing IEND chunk has no data: 4 bytes each for length, type and checksum. Its first 8
    // are overwritten.
    constexpr std::size_t kEnd = 12;
    std::ranges::copy(long_text, png.end() - kEnd);
    CRV_ImagePng decoded;
    EXPECT_FALSE(DecodePngMemory(png, decoded));

    Bytes jpeg = FileReadAll(Make("-size 8x8 xc:red -interlace JPEG", "a.jpg")).value();
    const std::uint8_t progressive[] = {0xFF, 0xC2};
    const auto frame = std::ranges::search(jpeg, progressive).begin();
    ASSERT_NE(frame, jpeg.end());
    // After the marker come two bytes of length and one of precision, so 5 and 7 are the high
    // bytes of height and width, giving 16392 each. A progressive file matters because its
    // coefficients are commonly held in memory for the whole picture.
    frame[5] = frame[7] = 0x40;
    EXPECT_FALSE(DecodeJpegMemory(jpeg, image, nullptr));

    Bytes tiff = FileReadAll(Make("-size 8x8 xc:red -endian LSB -compress LZW", "a.tiff")).value();
    for (const std::uint8_t tag : {0, 1}) {
        // A little-endian directory entry: tag 256 or 257, type 3 for a 16-bit number, count 1,
        // value 8. Setting byte 9 makes the value 0x3F08, or 16136. The pattern fits only because
        // the file is written with LSB order.
        const std::uint8_t entry[] = {tag, 1, 3, 0, 1, 0, 0, 0, 8, 0};  // width or height
        const auto found = std::ranges::search(tiff, entry).begin();
        ASSERT_NE(found, tiff.end());
        found[9] = 0x3F;
    }
    ImageDensity density;
    EXPECT_FALSE(DecodeTiffMemory(tiff, image, density));
    EXPECT_LT(peak() - before, 100);
}

}  // namespace
