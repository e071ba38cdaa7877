/*
 * Tests the PNG, JPEG, TIFF and BMP codecs against ImageMagick. Make creates a picture from
 * command line arguments, our decoder reads it, and Difference compares the result with the pixels
 * that Reference gets from the same file. Other tests go the opposite way and let ImageMagick read
 * what our writers made. The ink test builds its own colour profiles with lcms2, and the last ones
 * feed broken profile parts and damaged files to the decoders.
 */
#include <gtest/gtest.h>
#include <lcms2.h>

#include <functional>

#include "raster/bmp_codec.h"
#include "raster/cmyk_profile.h"
#include "raster/jpeg_codec.h"
#include "raster/png_codec.h"
#include "raster/tiff_codec.h"
#include "tests/raster/magick.h"

namespace {

// Ends in a space, as options are added directly behind it.
constexpr char kColorful[] = "-size 61x47 plasma:tomato-steelblue -seed 7 ";
// The grey gradient becomes the opacity, from opaque at the top to see-through at the bottom, so
// the whole range of alpha values is met.
constexpr char kSeeThrough[] =
    "-size 61x47 plasma:tomato-steelblue -seed 7 "
    "\\( -size 61x47 gradient:white-black \\) -alpha off -compose CopyOpacity -composite ";

class CodecTest : public MagickTest {};

// A printer whose inks take light away a little less than the plain rule says, and one after the
// other.
int InkToLab(const cmsUInt16Number* ink, cmsUInt16Number* lab, void* to_lab) {
    cmsUInt16Number rgb[3];
    for (int c = 0; c < 3; ++c) {
        const double light = (1 - 0.9 * ink[c] / 65535.0) * (1 - 0.85 * ink[3] / 65535.0);
        rgb[c] = static_cast<cmsUInt16Number>(light * 65535);
    }
    cmsDoTransform(to_lab, rgb, lab, 1);
    return TRUE;
}

// Writes a CMYK profile with a single table, from ink to Lab. That is the direction needed to show
// ink on a screen, and the result differs enough from the plain rule to tell which of the two a
// decoder used.
bool WriteInkProfile(const std::string& path) {
    const cmsHPROFILE screen = cmsCreate_sRGBProfile();
    const cmsHPROFILE lab = cmsCreateLab2Profile(nullptr);
    // Goes to InkToLab as its last argument, so it must live until the table has been sampled.
    const cmsHTRANSFORM to_lab =
        cmsCreateTransform(screen, TYPE_RGB_16, lab, TYPE_LabV2_16, INTENT_PERCEPTUAL, 0);
    const cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
    // Version 2 profiles code Lab differently from version 4. The transform above writes the
    // version 2 form, so the two must be changed together.
    cmsSetProfileVersion(profile, 2.1);
    cmsSetDeviceClass(profile, cmsSigOutputClass);
    cmsSetColorSpace(profile, cmsSigCmykData);
    cmsSetPCS(profile, cmsSigLabData);
    cmsPipeline* pipeline = cmsPipelineAlloc(nullptr, 4, 3);
    // Nine steps for each of four inks make 9 * 9 * 9 * 9 = 6561 nodes with three values each.
    cmsStage* table = cmsStageAllocCLut16bit(nullptr, 9, 4, 3, nullptr);
    const bool done = cmsStageSampleCLut16bit(table, InkToLab, to_lab, 0) != 0 &&
                      cmsPipelineInsertStage(pipeline, cmsAT_BEGIN, table) != 0 &&
                      cmsWriteTag(profile, cmsSigAToB0Tag, pipeline) != 0 &&
                      cmsSaveProfileToFile(profile, path.c_str()) != 0;
    // The pipeline owns the table once it has been inserted, so this frees both.
    cmsPipelineFree(pipeline);
    cmsDeleteTransform(to_lab);
    for (const cmsHPROFILE used : {screen, lab, profile}) cmsCloseProfile(used);
    return done;
}

bool WriteScreenProfile(const std::string& path) {
    const cmsHPROFILE screen = cmsCreate_sRGBProfile();
    const bool done = cmsSaveProfileToFile(screen, path.c_str()) != 0;
    cmsCloseProfile(screen);
    return done;
}

TEST_F(CodecTest, PngInEveryUsualForm) {
    // With a background in the file the loader would lay the picture on it and give 24 bits, and
    // the cases that expect 32 would fail.
    const std::string no_background = " -define png:exclude-chunk=bKGD";
    const struct {
        std::string picture, options;
        int bits_per_pixel;
    } cases[] = {
        {kColorful, "-type TrueColor -define png:color-type=2", 24},
        {kColorful, "-type TrueColor -define png:color-type=2 -depth 16", 24},
        {kColorful, "-colors 200 -define png:color-type=3", 24},
        {kColorful, "-colors 14 -define png:color-type=3 -define png:bit-depth=4", 24},
        {kColorful, "-colors 4 -define png:color-type=3 -define png:bit-depth=2", 24},
        {kColorful, "-colorspace Gray -define png:color-type=0", 24},
        {kColorful, "-colorspace Gray -depth 16 -define png:color-type=0", 24},
        {kColorful, "-colorspace Gray -monochrome", 24},
        {kSeeThrough, "-define png:color-type=6", 32},
        {kSeeThrough, "-define png:color-type=6 -depth 16", 32},
        {kSeeThrough, "-colorspace Gray -define png:color-type=4", 32},
        {"-size 61x47 xc:none -fill tomato -draw 'rectangle 5,5 30,30' ", "-define png:format=png8",
         32},
    };
    for (const auto& [picture, options, bits_per_pixel] : cases) {
        // Each form is read row by row and in the interlaced order, the latter with a density in
        // the file as well.
        for (const std::string interlace : {" -interlace none", " -interlace PNG -density 300"}) {
            SCOPED_TRACE(options + interlace);
            const std::string path =
                Make(picture + options + interlace + no_background, "picture.png");
            CRV_ImagePng image;
            ASSERT_TRUE(image.Load(path));
            EXPECT_EQ(image.bits_per_pixel, bits_per_pixel);
            EXPECT_LE(Difference(image, Reference(path)), 2);
        }
    }
}

// The decoder may give a picture at full size or at a half, a quarter or an eighth of it.
// ImageMagick's box filter at the same size supplies the expected averages.
TEST_F(CodecTest, PngForASmallViewIsTheAverageOfItsPixels) {
    const std::string see_through =
        "-size 64x48 plasma:tomato-steelblue -seed 7 \\( -size 64x48 gradient:white-black \\) "
        "-alpha off -compose CopyOpacity -composite -define png:exclude-chunk=bKGD ";
    for (const std::string options :
         {"", "-interlace PNG", "-alpha off", "-colorspace Gray", "-alpha off -colors 30"}) {
        SCOPED_TRACE(options);
        const std::string path = Make(see_through + options, "picture.png");
        const std::vector<std::uint8_t> whole = FileReadAll(path).value();
        const struct {
            int least_side, width;
        } cases[] = {{65, 64}, {33, 64}, {32, 32}, {9, 16}, {8, 8}, {1, 8}};
        // The smallest of these widths that still reaches least_side is chosen: 33 needs all 64,
        // 32 gets by with a half, and 9 needs a quarter, as an eighth is 8. Below that it stays at
        // an eighth, and a wish beyond 64 gets the full size.
        for (const auto& [least_side, width] : cases) {
            CRV_Image image;
            CRV_IntPoint size;
            ASSERT_TRUE(DecodePngReduced(whole, least_side, image, size, kMaxImagePixels));
            // The size reported is that of the file, not of the reduced image.
            EXPECT_EQ(size, (CRV_IntPoint{64, 48}));
            const std::string share = std::to_string(100.0 * width / 64) + "% ";
            EXPECT_LE(Difference(image, Reference(path + " -filter box -resize " + share)), 2)
                << width;
        }

        CRV_IntPoint size;
        EXPECT_TRUE(PngIsWhole(whole, size, kMaxImagePixels));
        EXPECT_EQ(size, (CRV_IntPoint{64, 48}));
        // One pixel less than the picture has, so the limit itself must refuse it.
        EXPECT_FALSE(PngIsWhole(whole, size, 64 * 48 - 1));
        for (std::size_t i = 0; i < whole.size(); i += 9) {
            EXPECT_FALSE(PngIsWhole(std::span(whole).first(i), size, kMaxImagePixels));
            std::vector<std::uint8_t> damaged = whole;
            damaged[i] ^= 1;
            // Each PNG chunk carries a checksum, so a single changed bit has to be noticed
            // wherever it falls, whether or not it would show.
            EXPECT_FALSE(PngIsWhole(damaged, size, kMaxImagePixels)) << i;
            CRV_Image image;
            const bool done = DecodePngReduced(damaged, 8, image, size, kMaxImagePixels);
            // A failed call must leave the image empty, so that nobody takes half a picture for a
            // whole one.
            EXPECT_EQ(image.IsEmpty(), !done);
        }
    }
}

// The picture is fully transparent, so each pixel must take the colour of the background. With
// that done no alpha is needed, and the image has 24 bits.
TEST_F(CodecTest, PngWithABackgroundLiesOnIt) {
    const std::string path = Make("-size 4x4 xc:none -background '#2040ff'", "picture.png");
    CRV_ImagePng image;
    ASSERT_TRUE(image.Load(path));
    EXPECT_EQ(image.bits_per_pixel, 24);
    EXPECT_EQ(image.background, (std::array<std::uint8_t, 3>{0x20, 0x40, 0xFF}));
    EXPECT_EQ(std::vector(image.pixels.begin(), image.pixels.begin() + 3),
              (std::vector<std::uint8_t>{0x20, 0x40, 0xFF}));
}

TEST_F(CodecTest, JpegInEveryUsualForm) {
    // Grey files come out with 24 bits as well, so callers meet one layout for all of these.
    for (const std::string options :
         {"", "-interlace JPEG", "-sampling-factor 4:2:0 -density 300", "-colorspace Gray",
          "-quality 30 -define jpeg:arithmetic-coding=true", "-sampling-factor 4:4:4"}) {
        SCOPED_TRACE(options);
        const std::string path = Make(kColorful + options, "picture.jpg");
        CRV_ImageJpg image;
        ASSERT_TRUE(image.Load(path));
        EXPECT_EQ(image.bits_per_pixel, 24);
        EXPECT_LE(Difference(image, Reference(path)), 2);
    }
}

TEST_F(CodecTest, PicturesKeepTheirPixelsThroughOurOwnFiles) {
    CRV_ImagePng source;
    ASSERT_TRUE(source.Load(
        Make(std::string(kSeeThrough) + "-define png:exclude-chunk=bKGD", "source.png")));
    ASSERT_EQ(source.bits_per_pixel, 32);

    const std::string png = PathOf("copy.png");
    ASSERT_TRUE(WriteImagePngFile(source, png));
    EXPECT_EQ(Difference(source, Reference(png)), 0);

    // What TIFF and BMP files are expected to show: the same colours with the alpha set to opaque.
    // PNG is compared with the source itself, as it keeps the alpha.
    CRV_Image opaque = source;
    opaque.SetOpacity(1);
    const std::string tiff = PathOf("copy.tiff");
    ASSERT_TRUE(WriteTiffFile(source, tiff));
    EXPECT_EQ(Difference(opaque, Reference(tiff)), 0);

    const std::string bmp = PathOf("copy.bmp");
    ASSERT_TRUE(WriteBmpFile(source.width, source.height, 32, source.pixels, bmp));
    EXPECT_EQ(Difference(opaque, Reference(bmp)), 0);

    // JPEG loses detail, so only success and the width are checked, not the pixels.
    const std::vector<std::uint8_t> jpeg = EncodeJpegMemory(opaque);
    CRV_Image decoded;
    ASSERT_TRUE(DecodeJpegMemory(jpeg, decoded));
    EXPECT_EQ(decoded.width, source.width);
    // A name with ~ added must not be left behind next to a finished file.
    for (const std::string& path : {png, tiff, bmp}) EXPECT_FALSE(FileExists(path + "~"));
    EXPECT_FALSE(WriteImagePngFile(source, PathOf("no/such/folder.png")));
    EXPECT_FALSE(WriteTiffFile(source, PathOf("no/such/folder.tiff")));
}

TEST_F(CodecTest, TiffInEveryUsualForm) {
    // A density of 0 marks a case that says nothing about it. The one in centimetres is expected
    // per inch: 40 * 2.54 = 101.6.
    const struct {
        std::string options;
        double density;
    } cases[] = {
        {std::string(kColorful) + "-compress none -density 150 -units PixelsPerInch", 150},
        {std::string(kColorful) + "-compress lzw -density 40 -units PixelsPerCentimeter", 101.6},
        {std::string(kColorful) + "-compress zip -depth 16", 0},
        {std::string(kColorful) + "-monochrome -compress Group4", 0},
        {std::string(kColorful) + "-colors 30 -type Palette", 0},
        {std::string(kSeeThrough) + "-compress lzw", 0},
        {std::string(kSeeThrough) + "-define tiff:alpha=associated", 0},
    };
    for (const auto& [options, per_inch] : cases) {
        SCOPED_TRACE(options);
        const std::string path = Make(options, "picture.tiff");
        CRV_Image image;
        ImageDensity density;
        ASSERT_TRUE(DecodeTiffMemory(FileReadAll(path).value(), image, density));
        // Unlike PNG, TIFF gives 32 bits for each form, even black and white.
        EXPECT_EQ(image.bits_per_pixel, 32);
        // Weighted colours have lost what their alpha left no room for.
        const bool weighted = options.find("associated") != std::string::npos;
        EXPECT_LE(Difference(image, Reference(path)), weighted ? 255 : 2);
        if (per_inch != 0) {
            EXPECT_NEAR(density.horizontal, per_inch, 0.001);
        }
    }
}

TEST_F(CodecTest, BmpInEveryUsualForm) {
    // DecodeBmpMemory must read all of these. CRV_ImageBmp::Load takes fewer: true colour, and
    // palettes of 90 or 100 colours without run-length coding. The others it must refuse, not read
    // wrongly.
    const struct {
        std::string options, format;
        bool readable_as_planes;
    } cases[] = {
        {"-type TrueColor", "BMP3", true},
        {"-colors 100 -type Palette -compress none", "BMP3", true},
        {"-colors 100 -type Palette -compress RLE", "BMP3", false},
        {"-colors 13 -type Palette", "BMP3", false},
        {"-monochrome", "BMP3", false},
        {"-type TrueColor", "BMP2", true},
        {"-colors 90 -type Palette", "BMP2", true},
        {"-type TrueColor", "BMP", true},
        {"-define bmp:subtype=RGB565", "BMP", false},
        {"-define bmp:subtype=RGB555", "BMP", false},
        {"-alpha opaque", "BMP", false},
    };
    for (const auto& [options, format, readable_as_planes] : cases) {
        SCOPED_TRACE(options + " " + format);
        // ImageMagick picks the version of the format by the ending of the name, here BMP, BMP2 or
        // BMP3.
        const std::string path = Make(kColorful + options, "picture." + format);
        const std::vector<std::uint8_t> reference = Reference(path);

        CRV_Image image;
        ASSERT_TRUE(DecodeBmpMemory(FileReadAll(path).value(), image));
        EXPECT_LE(Difference(image, reference), 2);

        CRV_ImageBmp from_file;
        ASSERT_EQ(from_file.Load(path), readable_as_planes);
        if (readable_as_planes) {
            // The two readers keep their rows in opposite order, so the last row of one is the
            // first of the other. Nine bytes are three pixels.
            EXPECT_EQ(std::vector(from_file.Row(from_file.height - 1),
                                  from_file.Row(from_file.height - 1) + 9),
                      std::vector(image.Row(0), image.Row(0) + 9));
        }
    }
}

// A CMYK picture with a profile must look as lcms2 and the profile say; one without must follow
// simple subtraction.
TEST_F(CodecTest, InkColoursFollowTheirProfileOrThePlainRule) {
    const std::string profile = PathOf("ink.icc");
    const std::string screen = PathOf("screen.icc");
    ASSERT_TRUE(WriteInkProfile(profile));
    ASSERT_TRUE(WriteScreenProfile(screen));
    const std::string plain =
        Make(kColorful + std::string("-colorspace CMYK -quality 100"), "plain.jpg");
    // On a picture without a profile ImageMagick only attaches the one given. On one that has a
    // profile, as for seen.png below, it converts the colours.
    const std::string profiled = Make(plain + " -quality 100 -profile " + profile, "profiled.jpg");

    CRV_ImageJpg image;
    ASSERT_TRUE(image.Load(profiled));
    const std::string as_seen = Make(profiled + " -profile " + screen, "seen.png");
    EXPECT_LE(Difference(image, Reference(as_seen)), 2);

    ASSERT_TRUE(image.Load(plain));
    const std::string raw = Make(plain + " -depth 8", "ink.cmyk");
    const std::vector<std::uint8_t> ink = FileReadAll(raw).value();
    // Four bytes of ink stand for three of the image. Equal pixel counts also keep the index into
    // the ink below in range.
    ASSERT_EQ(ink.size() / 4, image.pixels.size() / 3);
    for (std::size_t i = 0; i < image.pixels.size(); ++i) {
        const std::uint8_t* pixel = &ink[i / 3 * 4];
        // The plain rule for each channel: 255 less black less its own ink, and not below 0. Ink
        // 100 with black 50 gives 105; ink 200 with black 100 would give -45 and becomes 0. Byte 7
        // of the image belongs to pixel 2, whose ink starts at byte 8, and 7 % 3 = 1 picks magenta
        // for green.
        ASSERT_NEAR(image.pixels[i], std::max(0, 255 - pixel[3] - pixel[i % 3]), 2);
    }
}

// A profile too big for one JPEG marker is split into numbered parts. They may come in any order,
// but unless each number from 1 to the count is there once, the result is empty.
TEST(JpegProfile, IsPutTogetherByTheNumbersOfItsParts) {
    struct Part {
        std::uint8_t number, count;
    };
    // The parts 2, 1, 3 of 3 are put in order. The failing cases are, in turn, a number given
    // twice, a part missing, counts that disagree, a number 0, a number above the count, and no
    // parts at all.
    const struct {
        std::vector<Part> parts;
        std::vector<std::uint8_t> expected;
    } cases[] = {{{{2, 3}, {1, 3}, {3, 3}}, {1, 2, 3}},
                 {{{1, 2}, {1, 2}}, {}},
                 {{{1, 2}}, {}},
                 {{{1, 2}, {2, 3}}, {}},
                 {{{0, 1}}, {}},
                 {{{2, 1}}, {}},
                 {{}, {}}};
    for (const auto& [parts, expected] : cases) {
        std::vector<std::vector<std::uint8_t>> data;
        for (const Part& part : parts) {
            // The 12 bytes of the name with its zero, the number and the count come first. The one
            // byte of content repeats the number, so the expected profile shows the order.
            data.push_back({'I', 'C', 'C', '_', 'P', 'R', 'O', 'F', 'I', 'L', 'E', 0, part.number,
                            part.count, part.number});
        }
        // Made at its full size before it is filled, because each marker points to the next one
        // and growing would move them.
        std::vector<jpeg_marker_struct> markers(parts.size());
        for (std::size_t i = 0; i < markers.size(); ++i) {
            const auto length = static_cast<unsigned int>(data[i].size());
            markers[i] = {i + 1 < markers.size() ? &markers[i + 1] : nullptr, JPEG_APP0 + 2, length,
                          length, data[i].data()};
        }
        // Set up by hand and not through libjpeg; the list of markers is all that the function
        // under test gets to work with.
        jpeg_decompress_struct decoder{};
        decoder.marker_list = markers.empty() ? nullptr : markers.data();
        EXPECT_EQ(ReadJpegIccProfile(decoder), expected);
    }
}

// Cut anywhere, or with any one byte changed, a file gives false or a whole picture.
TEST_F(CodecTest, DamagedFilesGiveFalseOrAWholePicture) {
    using Decode = std::function<bool(std::span<const std::uint8_t>, CRV_Image&)>;
    // Brings the PNG decoder into the common form of Decode. The image is passed on only after
    // success, so it stays empty otherwise, as the checks below demand.
    const Decode png = [](std::span<const std::uint8_t> bytes, CRV_Image& image) {
        CRV_ImagePng decoded;
        const bool done = DecodePngMemory(bytes, decoded);
        if (done) image = decoded;
        return done;
    };
    const Decode jpeg = [](std::span<const std::uint8_t> bytes, CRV_Image& image) {
        return DecodeJpegMemory(bytes, image);
    };
    // The pictures are tiny, because each file is decoded twice for every byte it has.
    const struct {
        std::string arguments, name;
        Decode decode;
    } cases[] = {
        {"-size 23x17 plasma: -seed 3", "a.png", png},
        {"-size 23x17 plasma: -seed 3 -colors 9 -interlace PNG", "b.png", png},
        {"-size 23x17 plasma: -seed 3", "a.jpg", jpeg},
        {"-size 23x17 plasma: -seed 3 -interlace JPEG", "b.jpg", jpeg},
        {"-size 23x17 plasma: -seed 3 -colorspace CMYK", "c.jpg", jpeg},
        {"-size 23x17 plasma: -seed 3 -type TrueColor", "a.bmp", DecodeBmpMemory},
        {"-size 23x17 plasma: -seed 3 -colors 30 -compress none", "b.bmp", DecodeBmpMemory},
        {"-size 23x17 plasma: -seed 3 -colors 30 -compress RLE", "c.bmp", DecodeBmpMemory},
        {"-size 23x17 plasma: -seed 3 -compress lzw", "a.tiff",
         [](std::span<const std::uint8_t> bytes, CRV_Image& image) {
             ImageDensity density;
             return DecodeTiffMemory(bytes, image, density);
         }},
    };
    for (const auto& [arguments, name, decode] : cases) {
        SCOPED_TRACE(name);
        const std::vector<std::uint8_t> whole = FileReadAll(Make(arguments, name)).value();
        CRV_Image picture;
        ASSERT_TRUE(decode(whole, picture));
        ASSERT_EQ(picture.width, 23);

        for (std::size_t length = 0; length < whole.size(); ++length) {
            CRV_Image cut;
            if (!decode(std::span(whole).first(length), cut)) continue;
            // A cut may succeed only where nothing of the picture is lost, for instance in bytes
            // after the pixel data.
            EXPECT_EQ(cut.pixels, picture.pixels) << "cut at " << length;
        }
        for (std::size_t i = 0; i < whole.size(); ++i) {
            std::vector<std::uint8_t> damaged = whole;
            // Flips one or two bits: i = 0 gives 0x11, i = 3 gives 0x18 and i = 4 just 0x10. The
            // value can't be 0, so the byte does change.
            damaged[i] ^= static_cast<std::uint8_t>(1U << i % 8 | 0x10);
            CRV_Image image;
            if (!decode(damaged, image)) {
                EXPECT_TRUE(image.IsEmpty());
                continue;
            }
            // A changed byte may give other colours or another size and still decode. What must
            // hold is that the buffer fits the size the image claims.
            EXPECT_EQ(image.pixels.size(),
                      image.RowBytes() * static_cast<std::size_t>(image.height));
        }
    }
}

}  // namespace
