#include "objects/pictures/image_object.h"

#include <cmath>
#include <filesystem>
#include <random>

#include "document/object/draw_flags.h"
#include "document/page/clipboard.h"
#include "document/page/page_commands.h"
#include "document/page/page_drawing.h"
#include "document/page/page_state.h"
#include "foundation/base64.h"
#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"
#include "foundation/special_folders.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/pictures/picture_painting.h"
#include "objects/pictures/side_picture_store.h"
#include "raster/jpeg_codec.h"
#include "raster/png_codec.h"
#include "raster/surface_image.h"
#include "tests/document/page_checks.h"
#include "tests/objects/picture_test.h"
#include "tests/raster/turned_jpeg.h"

namespace {

using ImageObject = PictureTest;

TEST_F(ImageObject, ShowsItsPixelsWhereItsFrameLies) {
    CRV_VexoObjectImage& image = Place(PngFile(144, 72));  // 2 x 1 inches
    EXPECT_DOUBLE_EQ(image.GetWidth(), 2);
    image.SetSize(2, 2);
    image.SetPosition(1, 1);
    const PagePicture upright(document);
    EXPECT_EQ(upright.At(1.02, 1.02), kRed);
    EXPECT_EQ(upright.At(2.98, 2.98), kBlue);
    EXPECT_NEAR(upright.Area(kWhite), 12.0 * 12 - 4, 0.1) << "sharp edges, and nothing outside";

    image.FlipVertical();
    EXPECT_EQ(PagePicture(document).At(2, 1.1), kBlue);

    // A group moves and enlarges it; alone again it stays there.
    CRV_VexoObject& box = AddBox(*document.current_page, 1, 1, 1, 1);
    Select(*document.current_page, {&image, &box});
    PageGroupSelection(*document.current_page, false);
    CRV_VexoObject& group = *image.parent;
    group.SetSize(4, 4);
    group.SetPosition(4, 4);
    EXPECT_EQ(PagePicture(document).At(7.9, 7.9), kRed);
    PageUngroupSelection(*document.current_page);
    EXPECT_EQ(PagePicture(document).At(7.9, 7.9), kRed);
    image.BakeTransformTree();
    EXPECT_EQ(PagePicture(document).At(7.9, 7.9), kRed);

    // Flattened to a line it disappears, and nothing else does.
    image.ApplyMatrix({{1, 0, 0, 1, 0, 0, 0, 0, 1}}, true);
    box.SetPosition(0, 0);
    box.SetFillColor(kBlue);
    EXPECT_EQ(PagePicture(document).At(1, 1), kBlue);
}

TEST_F(ImageObject, TurnedDrawingsPutPicturesUprightAtTheirPlace) {
    CRV_VexoObjectImage& image = Place(PngFile(96, 48));
    image.SetSize(1, 0.5);
    image.SetPosition(1, 2);  // of a drawing with y upwards, 0 to 10 inches high
    image.ShiftAndFlipNodes(0, 960, 0, 960, true);
    EXPECT_NEAR(image.GetX(), 1, 1e-9);
    EXPECT_NEAR(image.GetY(), 10 - 2.5, 1e-9);
    EXPECT_EQ(PagePicture(document).At(1.5, 7.6), kRed);
}

// Black in one corner, which a turned camera stores as the first one.
TEST_F(ImageObject, TurnedPhotosComeInUpright) {
    constexpr double kLeft = 0.1, kTop = 0.1, kRight = 0.9, kBottom = 0.9;
    constexpr CRV_Point kBlackCorner[] = {{kLeft, kTop},     {kRight, kTop},  {kRight, kBottom},
                                          {kLeft, kBottom},  {kLeft, kTop},   {kRight, kTop},
                                          {kRight, kBottom}, {kLeft, kBottom}};
    CRV_Image photo;
    ASSERT_TRUE(photo.SetPixels(24, 144, 72));
    photo.Fill(kWhite);
    for (int y = 0; y < 24; ++y) std::fill_n(photo.Row(y), 48 * 3, 0);
    const std::string path = In("photo.jpg");
    for (int i = 0; i < 8; ++i) {
        SCOPED_TRACE(i + 1);
        const std::vector<std::uint8_t> file = TurnedJpeg(photo, static_cast<std::uint8_t>(i + 1));
        ASSERT_TRUE(FileWriteAll(path, file));
        const CRV_Point size = i < 4 ? CRV_Point{2, 1} : CRV_Point{1, 2};
        const auto expect_upright = [&] {
            const PagePicture shown(document);
            for (const CRV_Point corner : kBlackCorner)
                EXPECT_EQ(shown.At(corner.x * size.x, corner.y * size.y),
                          corner == kBlackCorner[i] ? 0 : kWhite);
            const CRV_VexoObject& object = *Leaves(*document.current_page).front();
            EXPECT_NEAR(object.GetWidth(), size.x, 1e-4);
            EXPECT_NEAR(object.GetHeight(), size.y, 1e-4);
        };
        DocumentReset(document);
        document.current_page = &DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
        Place(path);
        expect_upright();
        const std::string saved = Save();
        EXPECT_NE(saved.find(Base64Encode(file)), std::string::npos) << "its own bytes are kept";
        ASSERT_TRUE(OpenBytes(saved));
        expect_upright();

        CRV_VexoPatternFill fill;
        ASSERT_TRUE(PatternFillSetSourceFile(fill, path));
        fill.width = size.x;
        fill.height = size.y;
        CRV_VexoObject& object = AddBox(*document.current_page, 0, 0, size.x, size.y);
        object.SetFillType(FillType::Pattern);
        object.SetStrokeType(StrokeType::None);
        ASSERT_TRUE(object.SetPatternFill(&fill));
        expect_upright();
        ASSERT_TRUE(OpenBytes(Save()));
        expect_upright();
    }
}

TEST_F(ImageObject, APhotoIsReadNoFinerThanItIsPrinted) {
    const std::string path = In("photo.jpg");
    ASSERT_TRUE(FileWriteAll(path, EncodeJpegMemory(TwoColors(2400, 1600))));
    const SidePicture photo = Place(path).Picture();
    const struct {
        std::optional<CRV_Point> dots;
        int width;
    } cases[] = {
        {{}, 2400},          {{{150, 100}}, 300},       {{{301, 10}}, 1200},
        {{{10, 201}}, 1200}, {{{1300, 900}}, 2400},     {{{9000, 6000}}, 2400},
        {{{1, 1}}, 300},     {{{NAN, INFINITY}}, 2400},
    };
    for (const auto& [dots, width] : cases) {
        CRV_Image read;
        ASSERT_TRUE(SidePictureLoad(photo, read, dots));
        EXPECT_EQ(read.width, width);
        EXPECT_EQ(read.height, width * 2 / 3);
    }
}

// No surface has so many pixels on a side.
TEST_F(ImageObject, ALongStripIsPaintedInAllSizes) {
    CRV_VexoObjectImage& image = Place(PngFile(24, 33'000));
    for (const double length : {0.5, 3.0, 11.0}) {
        image.SetSize(0.5, length);
        image.SetPosition(0, 0);
        for (const std::uint32_t on_paper : {0U, std::uint32_t{DrawFlags::PatternsForPrint}}) {
            for (const bool mirrored : {false, true}) {
                SCOPED_TRACE(std::to_string(length) + (mirrored ? " mirrored" : ""));
                CRV_DrawSurface sheet;
                ASSERT_TRUE(DrawSurfaceCreate(sheet, 1200, 1200, DrawSurfaceKind::Window));
                DrawSurfaceClear(sheet, kWhite);
                image.Draw(sheet, DrawFlags::Fill | on_paper);
                const int end = static_cast<int>(length * 96) - 2;
                EXPECT_EQ(PixelAt(sheet, 20, 2), mirrored ? kBlue : kRed);
                EXPECT_EQ(PixelAt(sheet, 20, end), mirrored ? kRed : kBlue);
                image.FlipVertical();
            }
        }
    }
    image.RotateBy(90);
    image.SetPosition(0, 0);
    const PagePicture page(document, 300);
    EXPECT_EQ(page.At(0.1, 0.25), kRed);
    EXPECT_EQ(page.At(10.9, 0.25), kBlue);
}

TEST_F(ImageObject, PrintedCopiesLieExactlyWhereTheyBelong) {
    CRV_Image noise;
    ASSERT_TRUE(noise.SetPixels(32, 300, 200));
    std::mt19937 random;
    for (std::uint8_t& part : noise.pixels) part = static_cast<std::uint8_t>(random());
    ASSERT_TRUE(WriteImagePngFile(noise, In("noise.png")));
    CRV_VexoObjectImage& first = Place(In("noise.png"));
    first.SetSize(1, 1);
    const auto second = first.Clone(true);
    const auto new_sheet = [](CRV_DrawSurface& sheet) {
        EXPECT_TRUE(DrawSurfaceCreate(sheet, 900, 900, DrawSurfaceKind::Window, 2));
        DrawSurfaceClear(sheet, kWhite);
        cairo_scale(sheet.Cairo(), 1.1, 1.1);
        cairo_set_antialias(sheet.Cairo(), CAIRO_ANTIALIAS_NONE);
    };
    for (const double way : {1.0, 1.25, 1.137, 2.0003}) {
        for (int turn = 0; turn < 4; ++turn) {
            SCOPED_TRACE(std::to_string(way) + ' ' + std::to_string(turn));
            second->SetPosition(first.GetX() + way, way / 3);
            CRV_DrawSurface sheet, expected;
            new_sheet(sheet);
            new_sheet(expected);
            const PageDrawing page;
            CRV_VexoObject* const objects[] = {&first, &first, &*second, &*second};
            for (CRV_VexoObject* const object : objects) {
                object->Draw(sheet, DrawFlags::Fill | DrawFlags::PatternsForPrint);
                PicturePaint(expected, PictureMakeSurface(noise)->surface.get(),
                             dynamic_cast<CRV_VexoObjectImage&>(*object).GetImageMatrix(),
                             {300, 200});
            }
            CRV_Image found, wanted;
            ASSERT_TRUE(DrawSurfaceToImage(found, sheet) && DrawSurfaceToImage(wanted, expected));
            int largest = 0;
            for (std::size_t i = 0; i < wanted.pixels.size(); ++i)
                largest = std::max(largest, std::abs(found.pixels[i] - wanted.pixels[i]));
            EXPECT_LE(largest, 4) << "one for each of four";
            for (CRV_VexoObject* const object : {static_cast<CRV_VexoObject*>(&first), &*second}) {
                object->RotateBy(30);
                if (turn == 1) object->FlipVertical();
            }
        }
    }
}

TEST_F(ImageObject, AProjectHoldsTheBytesAsTheyCame) {
    const std::string path = In("photo.JPG");
    std::vector<std::uint8_t> jpeg = EncodeJpegMemory(TwoColors(3000, 2000));
    ASSERT_TRUE(FileWriteAll(path, jpeg));
    CRV_VexoObjectImage& image = Place(path);
    image.SetSize(3, 2);
    const PagePicture before(document, 300);
    const std::string saved = Save();
    EXPECT_NE(saved.find("img_data=\"" + Base64Encode(jpeg)), std::string::npos);
    std::filesystem::remove(path);

    ASSERT_TRUE(OpenBytes(saved));
    const std::string again = Save();
    EXPECT_NE(again.find("img_data=\"" + Base64Encode(jpeg)), std::string::npos);
    const PagePicture after(document, 300);
    EXPECT_EQ(before.Target().surface.Width(), after.Target().surface.Width());
    for (const double y : {0.01, 0.98, 1.02, 1.99})
        EXPECT_EQ(before.At(1.5, y), after.At(1.5, y)) << y;
    DocumentReset(document);
    EXPECT_EQ(AssetCount(), 0u) << "side files without a picture";
}

TEST_F(ImageObject, ManyPicturesWithTheSameNumbersStayApart) {
    std::string rows;
    constexpr int kCount = 200;
    for (int i = 0; i < kCount; ++i) {
        CRV_Image dot;
        ASSERT_TRUE(dot.SetPixels(24, 1, 1));
        dot.pixels = {static_cast<std::uint8_t>(i), 0, 0};
        rows +=
            "<layer><objects><image img_src2=\"x\" img_w=\"1\" img_h=\"1\" img_data_id=\"1\" "
            "img_data_id2=\"1\" img_data_type=\"png\" img_data=\"" +
            Base64Encode(EncodePngMemory(dot)) + "\" id=\"" + std::to_string(i + 1) +
            "\"/></objects></layer>";
    }
    ASSERT_TRUE(OpenRows(rows));
    for (int i = 0; i < kCount; ++i) {
        CRV_Image dot;
        ASSERT_TRUE(dynamic_cast<CRV_VexoObjectImage&>(Object(i + 1)).LoadSourceImage(dot));
        EXPECT_EQ(dot.pixels[0], i);
    }
}

TEST_F(ImageObject, UndoAndTheClipboardKeepAPictureThatIsDeleted) {
    CRV_VexoPage& page = *document.current_page;
    Place(PngFile(72, 72)).SetPosition(1, 1);
    const auto state = PageKeepState(page, In("step"));
    ASSERT_TRUE(state);
    Select(page, Leaves(page));
    CRV_VexoClipboard clipboard;
    ClipboardCopy(clipboard, &page.selection);
    PageDeleteSelection(page);
    EXPECT_EQ(PagePicture(document).At(1.5, 1.1), kWhite);

    PageRestoring restoring(page, *state);
    ASSERT_TRUE(restoring.Read());
    restoring.Finish();
    EXPECT_EQ(PagePicture(document).At(1.5, 1.1), kRed);
    Select(page, Leaves(page));
    PageDeleteSelection(page);
    ClipboardPasteInPlace(clipboard, &page);
    EXPECT_EQ(PagePicture(document).At(1.5, 1.1), kRed);
}

// Whatever a project names as side files, only the program's own pictures are its own.
TEST_F(ImageObject, AProjectCanNameNoFileToBeDeleted) {
    const std::string victim = In("precious.png");
    ASSERT_TRUE(WriteImagePngFile(TwoColors(4, 4), victim));
    CRV_VexoObjectImage own;
    ASSERT_TRUE(own.LoadFromFile(victim));
    for (const std::string& path : {victim, own.Picture().working_copy_path}) {
        ASSERT_TRUE(OpenRows("<layer><objects><image img_src2=\"\" thumb_src=\"" + path +
                             "\" img_src_tmp=\"" + path + "\" id=\"7\"/></objects></layer>"));
        DocumentReset(document);
        EXPECT_TRUE(FileExists(path));
    }
}

TEST_F(ImageObject, DamagedElementsLeaveTheRestOfTheProject) {
    const std::string png = Base64Encode(EncodePngMemory(TwoColors(8, 8)));
    for (const char* const number : {"0", "-1", "1e308", "nan", "inf", "", "99999999999"}) {
        const std::string n = number;
        for (const std::string& data :
             {std::string(), png, png.substr(0, png.size() / 2), std::string("AAAA")}) {
            std::string rows = "<layer><objects><image img_src2=\"/dev/zero\" img_w=\"" + n +
                               "\" img_h=\"" + n + "\" img_dpix=\"" + n + "\" img_dpiy=\"" + n +
                               "\" img_data=\"" + data + "\" id=\"5\"><transform a=\"" + n +
                               "\" e=\"" + n + "\"/></image></objects></layer>";
            rows += "<layer><objects><image img_src=\"none\" img_w=\"" + n + "\" img_h=\"" + n +
                    "\" img_d=\"" + n + "\" img_data=\"" + data + "\" id=\"6\"/></objects></layer>";
            rows += "<layer><objects><shape id=\"9\" name=\"rest\"/></objects></layer>";
            ASSERT_TRUE(OpenRows(rows));
            const PagePicture drawn(document);
            ASSERT_TRUE(OpenBytes(Save()));
            EXPECT_EQ(Object(9).name, "rest") << number;
        }
    }
}

TEST_F(ImageObject, FirstFilesHoldBarePixels) {
    const CRV_Image image = TwoColors(96, 96);
    ASSERT_TRUE(
        OpenRows("<layer><objects><image img_src=\"old.png\" img_w=\"96\" img_h=\"96\" "
                 "img_d=\"24\" img_rb=\"288\" img_data=\"" +
                 Base64Encode(image.pixels) +
                 "\" id=\"3\"><transform g=\"96\" h=\"96\"/></image></objects></layer>"));
    EXPECT_EQ(PagePicture(document).At(1.5, 1.1), kRed);
    EXPECT_EQ(PagePicture(document).At(1.5, 1.9), kBlue);
}

TEST_F(ImageObject, AFailedLoadChangesNothing) {
    CRV_VexoObjectImage& image = Place(PngFile(72, 72));
    const std::string path = image.Picture().working_copy_path;
    ASSERT_TRUE(FileWriteAll(In("broken.png"), std::string_view("\x89PNG")));
    EXPECT_FALSE(image.LoadFromFile(In("broken.png")));
    EXPECT_FALSE(image.LoadFromFile(In("nowhere.jpg")));
    EXPECT_EQ(image.Picture().working_copy_path, path);
    EXPECT_TRUE(FileExists(path));
}

TEST_F(ImageObject, PackagesCarryThePicture) {
    CRV_VexoObjectImage& image = Place(PngFile(96, 96));
    image.SetPosition(2, 3);
    CRV_BitStream stream;
    ASSERT_TRUE(image.WriteBitStream(stream));
    for (std::size_t size : {stream.ByteCount() / 2, stream.ByteCount()}) {
        CRV_BitReader reader;
        reader.OpenMemory(std::span(stream.Bytes()).first(size));
        CRV_VexoObjectImage read;
        EXPECT_EQ(read.ReadBitStream(reader), size == stream.ByteCount());
        if (size != stream.ByteCount()) continue;
        EXPECT_NEAR(read.GetY(), 3, 1e-9);
        EXPECT_DOUBLE_EQ(read.Picture().width, 96);
    }
}

}  // namespace
