#include "objects/patterns/pattern_fill.h"

#include <cmath>
#include <filesystem>

#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"
#include "objects/patterns/pattern_library.h"
#include "objects/pictures/side_picture_store.h"
#include "tests/document/page_checks.h"
#include "tests/objects/picture_test.h"

namespace {

constexpr ObjectColor kGreen = 0x00FF00, kYellow = 0x00FFFF;
constexpr ObjectColor kQuarters[2][2] = {{kRed, kGreen}, {kBlue, kYellow}};

class PatternFill : public PictureTest {
protected:
    PatternFill() {
        CRV_Image tile;
        EXPECT_TRUE(tile.SetPixels(24, 300, 300));
        for (int y = 0; y < 300; ++y)
            for (int x = 0; x < 300; ++x) {
                const ObjectColor color = kQuarters[y / 150][x / 150];
                for (int c = 0; c < 3; ++c)
                    tile.Row(y)[x * 3 + c] = static_cast<std::uint8_t>(color >> (8 * c));
            }
        EXPECT_TRUE(WriteImagePngFile(tile, In("tile.png")));
        EXPECT_TRUE(PatternFillSetSourceFile(fill_, In("tile.png")));
    }

    // Four inches wide and high, one inch from the corner of the mat.
    CRV_VexoObject& Filled(const CRV_VexoPatternFill& fill) {
        CRV_VexoObject& box = AddBox(*document.current_page, 1, 1, 4, 4);
        Fill(box, fill);
        return box;
    }
    static void Fill(CRV_VexoObject& object, const CRV_VexoPatternFill& fill) {
        object.SetFillType(FillType::Pattern);
        object.SetStrokeType(StrokeType::None);
        EXPECT_TRUE(object.SetPatternFill(&fill));
    }

    CRV_VexoPatternFill fill_;
};

// What lies at a place of the object, by the rules of the tiling.
ObjectColor Expected(const CRV_VexoPatternFill& fill, double x, double y) {
    const auto first = [](double origin, double tile) {
        const double start = origin - std::floor(origin / tile) * tile;
        return start == 0 ? 0 : start - tile;
    };
    x -= first(fill.origin_x, fill.width);
    y -= first(fill.origin_y, fill.height);
    const double back = fill.offset > 1 ? fill.offset - 2 : fill.offset - 1;
    int column = static_cast<int>(std::floor(x / fill.width));
    int row = static_cast<int>(std::floor(y / fill.height));
    if (fill.offset_type == PatternOffsetType::Row && row % 2 != 0) {
        x -= back * fill.width;
        column = static_cast<int>(std::floor(x / fill.width));
    }
    if (fill.offset_type == PatternOffsetType::Column && column % 2 != 0) {
        y -= back * fill.height;
        row = static_cast<int>(std::floor(y / fill.height));
    }
    int right = x / fill.width - column >= 0.5, low = y / fill.height - row >= 0.5;
    if (fill.mirror_h && column % 2 != 0) right = 1 - right;
    if (fill.mirror_v && row % 2 != 0) low = 1 - low;
    return kQuarters[low][right];
}

TEST_F(PatternFill, TilesStartShiftAndMirrorAsSet) {
    CRV_VexoObject& box = Filled(fill_);
    for (const PatternOffsetType offset_type :
         {PatternOffsetType::None, PatternOffsetType::Row, PatternOffsetType::Column}) {
        for (const double offset : {0.0, 0.5, 1.25}) {
            for (const double origin : {0.0, 1.25, -0.75}) {
                for (int mirror = 0; mirror < 4; ++mirror) {
                    fill_.offset_type = offset_type;
                    fill_.offset = offset;
                    fill_.origin_x = origin;
                    fill_.mirror_h = mirror & 1;
                    fill_.mirror_v = mirror & 2;
                    box.SetPatternFill(&fill_);
                    const PagePicture drawn(document);
                    int wrong = 0;
                    for (double y = 0.0625; y < 4; y += 0.125)
                        for (double x = 0.0625; x < 4; x += 0.125)
                            wrong += drawn.At(1 + x, 1 + y) != Expected(fill_, x, y);
                    ASSERT_EQ(wrong, 0) << static_cast<int>(offset_type) << ' ' << offset << ' '
                                        << origin << ' ' << mirror;
                }
            }
        }
    }
}

TEST_F(PatternFill, TilesAreSharpInPrintAndRepeatExactly) {
    Filled(fill_);
    const PagePicture printed(document, 300);
    for (double x = 0.005; x < 3; x += 0.01)
        ASSERT_EQ(printed.At(1 + x, 1.2), printed.At(2 + x, 3.2)) << x;
    EXPECT_EQ(printed.At(1.497, 1.497), kRed);
    EXPECT_EQ(printed.At(1.503, 1.503), kYellow);
}

TEST_F(PatternFill, TurnedAndSkewedTilesLeaveNoGap) {
    CRV_VexoObject& box = Filled(fill_);
    for (const double skew : {-60.0, -10.0, 0.0, 70.0, 350.0})
        for (double rotate = -360; rotate <= 360; rotate += 45) {
            fill_.skew = skew;
            fill_.rotate = rotate;
            box.SetPatternFill(&fill_);
            ASSERT_EQ(PagePicture(document, 48).Area(kWhite), 12 * 12 - 16)
                << skew << ' ' << rotate;
        }
    // A small angle either way turns the picture by as little.
    fill_.rotate = 0;
    fill_.skew = -0.5;
    box.SetPatternFill(&fill_);
    EXPECT_EQ(PagePicture(document).At(3.25, 3.25), Expected(fill_, 2.25, 2.25));
}

TEST_F(PatternFill, AProjectKeepsThePicture) {
    fill_.mirror_h = true;
    fill_.rotate = 30;
    fill_.source_type = PatternSourceType::File;
    Filled(fill_);
    const PagePicture before(document);
    const std::string saved = Save();
    FileDeleteIfExists(In("tile.png"));
    fill_ = {};
    ASSERT_TRUE(OpenBytes(saved));
    const PagePicture after(document);
    for (const ObjectColor color : {kRed, kGreen, kBlue, kYellow, kWhite})
        EXPECT_EQ(before.Area(color), after.Area(color));
    const CRV_VexoPatternFill* const fill =
        Leaves(*document.current_page).front()->GetPatternFillSource();
    ASSERT_TRUE(fill);
    EXPECT_EQ(fill->source_path, In("tile.png"));
    EXPECT_EQ(fill->source_type, PatternSourceType::File);

    DocumentReset(document);
    EXPECT_EQ(AssetCount(), 0u);
}

TEST_F(PatternFill, IsReadAgainFromThePackageThatAProjectNames) {
    SetPatternPackageReader({{}, [this](const std::string& path) -> std::optional<PatternPackage> {
                                 PatternPackage package;
                                 if (path != In("tile.vexopat") ||
                                     !PictureReadFile(In("tile.png"), package.picture))
                                     return std::nullopt;
                                 return package;
                             }});
    ASSERT_TRUE(PatternFillSetSourceFile(fill_, In("tile.vexopat")));
    Filled(fill_);
    std::string saved = Save();
    const std::size_t data = saved.find(" img_data=", saved.find("<pattern_fill"));
    saved.erase(data, saved.find(" />", data) - data);
    ASSERT_TRUE(OpenBytes(saved));
    EXPECT_EQ(PagePicture(document).At(1.25, 1.25), kRed);
    SetPatternPackageReader({});
}

TEST_F(PatternFill, TheLibraryOffersAllThatIsNamedAPhotoAndIsAPicture) {
    std::filesystem::copy_file(In("tile.png"), In("tile.JPG"));
    ASSERT_TRUE(FileWriteAll(In("broken.jpg"), std::string_view("no picture")));
    CRV_VexoPatternLibrary library;
    ScanPatternFolder(library, PathRemoveFileName(In("tile.png")));
    ASSERT_EQ(library.entries.size(), 1u);
    EXPECT_EQ(library.entries[0]->GetPath(), In("tile.JPG"));
}

TEST_F(PatternFill, SenselessNumbersEndSoon) {
    Filled(fill_);
    const std::string saved = Save();
    for (const char* const name :
         {"width", "height", "origin_x", "offset", "rotate", "skew", "img_w", "img_data_id"}) {
        for (const char* const number : {"0", "-1", "-1e9", "1e12", "1e308", "nan", "1e-30"}) {
            std::string text = saved;
            const std::string start = std::string(" ") + name + "=\"";
            const std::size_t place = text.find(start, text.find("<pattern_fill")) + start.size();
            text.replace(place, text.find('"', place) - place, number);
            ASSERT_TRUE(OpenBytes(text)) << name << number;
            const PagePicture drawn(document, 48);
            EXPECT_EQ(drawn.Area(kWhite), 12 * 12 - 16) << name << ' ' << number;
        }
    }
}

TEST_F(PatternFill, PackagesCarryIt) {
    fill_.offset_type = PatternOffsetType::Column;
    fill_.skew = 12;
    CRV_BitStream stream;
    GetPatternFills()->WriteBitStream(fill_, stream);
    CRV_BitReader reader;
    reader.OpenMemory(stream.Bytes());
    CRV_VexoPatternFill read;
    ASSERT_TRUE(GetPatternFills()->ReadBitStream(reader, read));
    EXPECT_FALSE(PatternFillDiffers(read, fill_));
    EXPECT_EQ(FileReadAll(read.picture.working_copy_path), FileReadAll(In("tile.png")));
    reader.OpenMemory(std::span(stream.Bytes()).first(stream.ByteCount() - 9));
    EXPECT_FALSE(GetPatternFills()->ReadBitStream(reader, read));
}

}  // namespace
