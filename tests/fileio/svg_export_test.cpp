#include <gtest/gtest.h>

#include <filesystem>

#include "document/object/group.h"
#include "document/object/path_object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "document/style/line_style_library.h"
#include "fileio/svg/svg_exporter.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/base64.h"
#include "foundation/files.h"
#include "objects/pictures/image_object.h"
#include "objects/special_objects.h"
#include "raster/image.h"
#include "raster/still_importers.h"
#include "tests/document/outlines.h"
#include "tests/fileio/drawing_text.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/platform/full_disk.h"
#include "tests/raster/turned_jpeg.h"

namespace {

// A page that leaves as SVG, and comes back.
class SvgExportTest : public WithTemporaryFolder {
protected:
    void SetUp() override {
        DocumentReset(document_);
        DocumentAppendPage(document_, std::make_unique<CRV_VexoPage>());
        LineStyleLibraryLoadDefaults(*CreateLineStyleLibrary());
    }
    void TearDown() override {
        LineStyleLibraryDestroyAll();
        SetSvgUnitsPerInch(0);
    }

    CRV_VexoObject& Add(std::unique_ptr<CRV_VexoObject> object, const std::string& name) {
        object->name = name;
        return *PageAddObject(*document_.current_page, std::move(object))->Objects().front();
    }
    [[nodiscard]] bool Export() const {
        return CRV_VexoObjectExporterSvg().Export(document_, *document_.current_page, path_);
    }

    CRV_VexoDocument document_;
    const std::string path_ = In("page.svg");
};

TEST_F(SvgExportTest, APageIsAsLargeAsTheMatAndHasAGroupForEachLayer) {
    Add(MakeBox(0, 0, 96, 96), "a<b>").SetStrokeType(StrokeType::None);
    Add(MakeBox(0, 0, 96, 96), "hidden").layer->SetVisible(false);
    DocumentSetMatSize(document_, 24000, 12000);
    document_.orientation = MatOrientation::Horizontal;
    ASSERT_TRUE(Export());
    std::string text = FileReadText(path_).value_or("");
    std::erase(text, '\r');
    EXPECT_NE(text.find("width=\"24in\" height=\"12in\" viewBox=\"0 0 1728 864\""), text.npos)
        << text;
    EXPECT_NE(text.find("<g id=\"a&lt;b&gt;\">\n<path style=\"fill:rgb("), text.npos) << text;
    EXPECT_NE(text.find("d=\"M 0 0 L 72 0 L 72 72 L 0 72 L 0 0 z\"/>\n</g>\n\n</svg>"), text.npos);
    EXPECT_EQ(text.find("hidden"), text.npos);
}

TEST_F(SvgExportTest, WhatComesBackIsWhatHasLeft) {
    std::mt19937 random(7);
    CRV_VexoObject& curves = Add(MakeRandomShape(random), "\u0151\"&");
    curves.Scale(1.3, 0.7);
    curves.RotateSkew(20, 20);
    curves.SetFillColor(0x123456);
    CRV_VexoObject& dashed = Add(MakeRandomShape(random), "dashed");
    dashed.SetDashPattern(GetLineStyleLibrary()->styles[2].get());
    CRV_VexoObject& bare = Add(MakeRandomShape(random), "bare");
    bare.SetFillType(FillType::None);
    bare.SetStrokeType(StrokeType::None);
    for (const auto& [svg_dpi, older] : {std::pair{0, false}, {1, false}, {0, true}, {1, true}}) {
        SetSvgUnitsPerInch(svg_dpi);
        ASSERT_TRUE(Export());
        if (older) {
            // Earlier versions wrote no view box: the reader must count the same pixels.
            std::string text = FileReadText(path_).value_or("");
            const std::size_t size = text.find(" width=");
            text.replace(size, text.find(" xml:space") - size,
                         " width=\"1152px\" height=\"1152px\"");
            ASSERT_TRUE(FileWriteAll(path_, text));
        } else {
            SetSvgUnitsPerInch(0);
        }
        CRV_VexoObjectImporterSvg importer;
        const auto page = importer.Import(path_, ImportFlags::KeepPlace);
        ASSERT_TRUE(page && page->children.size() == 3);
        EXPECT_EQ(importer.GetNotes(), 0U) << "nobody has to be told of his own dashes";
        for (int i = 0; i < 3; ++i) {
            const CRV_VexoObject& left = *std::array{&curves, &dashed, &bare}[i];
            const CRV_VexoObject& back = *page->GetChild(i);
            EXPECT_EQ(back.name, left.layer->name);
            EXPECT_EQ(back.GetDashPattern(), left.GetDashPattern());
            EXPECT_EQ(back.appearance.stroke_type, left.appearance.stroke_type);
            if (!left.HasDashPattern() && left.appearance.fill_type == FillType::Color) {
                EXPECT_EQ(back.appearance.fill_color, left.appearance.fill_color);
            }
            ASSERT_EQ(back.sub_paths.size(), left.sub_paths.size());
            for (std::size_t line = 0; line < left.sub_paths.size(); ++line) {
                const auto& sent = left.sub_paths[line]->nodes;
                const auto& got = back.sub_paths[line]->nodes;
                ASSERT_EQ(got.size(), sent.size());
                for (std::size_t n = 0; n < sent.size(); ++n) {
                    EXPECT_NEAR(got[n].x, sent[n].x, 0.001 * InternalUnitsPerInch);
                    EXPECT_NEAR(got[n].y, sent[n].y, 0.001 * InternalUnitsPerInch);
                }
            }
        }
    }
}

// Other programs fill them, too.
TEST_F(SvgExportTest, OpenLinesLeaveWithoutTheFillThatNobodySees) {
    CRV_VexoObject& corner = Add(MakeBox(0, 0, 96, 96), "corner");
    SubPathTruncateAfter(*corner.sub_paths[0], 2);
    corner.sub_paths[0]->closed = false;
    ASSERT_TRUE(Export());
    EXPECT_NE(FileReadText(path_).value_or("").find("fill:none;stroke:rgb("), std::string::npos);
}

TEST_F(SvgExportTest, LinesOfAPenThatThisComputerLacksAreStillSeen) {
    CRV_VexoObject& line = Add(MakeBox(0, 0, 96, 96), "line");
    line.SetFillType(FillType::None);
    line.SetStrokeType(StrokeType::Pen);
    line.SetStrokeColor(0x0000FF);
    ASSERT_TRUE(Export());
    EXPECT_NE(FileReadText(path_).value_or("").find("stroke:rgb(255,0,0)"), std::string::npos);
}

TEST_F(SvgExportTest, PicturesComeBackWithEachPixelAtItsPlace) {
    CRV_Image pixels;
    ASSERT_TRUE(pixels.SetPixels(32, 3, 2));
    for (std::size_t i = 0; i < pixels.pixels.size(); ++i)
        pixels.pixels[i] = i % 4 == 3 ? 255 : static_cast<std::uint8_t>(i * 9);
    auto image = std::make_unique<CRV_VexoObjectImage>();
    ASSERT_TRUE(image->SaveImageFiles(pixels));
    image->Scale(40, 60);
    image->RotateSkew(30, 30);
    image->SetPosition(1, 2);
    const CRV_Matrix3 placed = Add(std::move(image), "photo").transform;
    ASSERT_TRUE(Export());
    const auto read = CRV_VexoObjectImporterSvg().Import(path_, ImportFlags::KeepPlace);
    const auto* const back = dynamic_cast<const CRV_VexoObjectImage*>(read.get());
    ASSERT_TRUE(back);
    CRV_Image returned;
    ASSERT_TRUE(back->LoadSourceImage(returned));
    EXPECT_EQ(returned.pixels, pixels.pixels);
    for (std::size_t i = 0; i < 9; ++i)
        EXPECT_NEAR(back->GetImageMatrix()[i], placed[i], 0.01) << i;

    // Some programs don't say what kind of picture it is.
    std::string drawing = FileReadText(path_).value();
    const std::string kind = "image/png";
    drawing.erase(drawing.find(kind), kind.size());
    const auto unnamed = CRV_VexoObjectImporterSvg().ImportBuffer(drawing);
    ASSERT_NE(unnamed, nullptr);
    EXPECT_EQ(unnamed->kind, ObjectKind::Image);
}

TEST_F(SvgExportTest, WithoutItsPicturesNothingIsWritten) {
    CRV_Image pixels;
    ASSERT_TRUE(pixels.SetPixels(24, 3, 2));
    auto image = std::make_unique<CRV_VexoObjectImage>();
    ASSERT_TRUE(image->SaveImageFiles(pixels));
    const std::string picture = image->Picture().working_copy_path;
    Add(std::move(image), "photo");
    CRV_VexoObjectExporterSvg whole, lacking;
    EXPECT_TRUE(whole.Export(document_, *document_.current_page, path_));
    EXPECT_FALSE(whole.LacksPictures());
    const auto written = FileReadText(path_);
    std::filesystem::resize_file(picture, 1);
    EXPECT_FALSE(lacking.Export(document_, *document_.current_page, path_));
    EXPECT_TRUE(lacking.LacksPictures());
    EXPECT_EQ(FileReadText(path_), written);
}

TEST_F(SvgExportTest, CopiesOfAPhotoStandInTheDrawingOnce) {
    if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
        RegisterStillImporters(*registry);
    CRV_Image pixels;
    ASSERT_TRUE(pixels.SetPixels(24, 400, 200));
    for (std::size_t i = 0; i < pixels.pixels.size(); ++i)
        pixels.pixels[i] = static_cast<std::uint8_t>(i * i >> 9);
    const std::string path = In("photo.jpg");
    const std::vector<std::uint8_t> file = TurnedJpeg(pixels, 6);
    ASSERT_TRUE(FileWriteAll(path, file));
    auto photo = std::make_unique<CRV_VexoObjectImage>();
    ASSERT_TRUE(photo->LoadFromFile(path));
    photo->RotateSkew(20, 20);
    std::vector<CRV_VexoObject*> sent{&Add(std::move(photo), "photo")};
    for (int i = 1; i < 4; ++i) {
        auto copy = sent.front()->Clone(true);
        copy->Scale(0.5 * i, 0.3);
        copy->FlipVertical();
        copy->SetPosition(i, 2 * i);
        sent.push_back(&Add(std::move(copy), "copy"));
    }
    ASSERT_TRUE(Export());
    const std::string text = FileReadText(path_).value();
    EXPECT_LT(text.size(), file.size() * 2);
    EXPECT_EQ(text.find(Base64Encode(std::span(file).first(60))), std::string::npos)
        << "other programs would turn it once more";

    const auto read = CRV_VexoObjectImporterSvg().Import(path_, ImportFlags::KeepPlace);
    ASSERT_TRUE(read);
    std::vector<const CRV_VexoObject*> back;
    const auto collect = [&](const CRV_VexoObject& object, const auto& next) -> void {
        if (object.children.empty()) back.push_back(&object);
        for (const CRV_VexoObject* const member : object.children) next(*member, next);
    };
    collect(*read, collect);
    ASSERT_EQ(back.size(), sent.size());
    for (std::size_t i = 0; i < sent.size(); ++i)
        for (int corner = 0; corner < 4; ++corner) {
            const auto place = [&](const CRV_VexoObject& object) {
                return object.sub_paths.front()->nodes[static_cast<std::size_t>(corner)].Position();
            };
            EXPECT_NEAR(place(*back[i]).x, place(*sent[i]).x, 0.05) << i;
            EXPECT_NEAR(place(*back[i]).y, place(*sent[i]).y, 0.05) << i;
        }
}

TEST_F(SvgExportTest, ATurnedPhotoInADrawingStandsUpright) {
    CRV_Image photo;
    ASSERT_TRUE(photo.SetPixels(24, 16, 8));
    // Some drawings call a photo something else.
    for (const std::string type : {"jpeg", "png"}) {
        const std::string text = "<svg><image width='8' height='16' href='data:image/" + type +
                                 ";base64," + Base64Encode(TurnedJpeg(photo, 6)) + "'/></svg>";
        const auto read = CRV_VexoObjectImporterSvg().ImportBuffer(text, ImportFlags::KeepPlace);
        const auto* const image = dynamic_cast<const CRV_VexoObjectImage*>(read.get());
        ASSERT_TRUE(image) << type;
        EXPECT_EQ(image->Picture().width, 8);
    }
}

TEST_F(SvgExportTest, StonesInADashedShapeAreSolid) {
    EnterSpecialObjects();
    CRV_VexoObject& box = Add(MakeBox(0, 0, 96, 96), "stones");
    box.SetDashPattern(GetLineStyleLibrary()->styles[2].get());
    const CRV_VexoRhinestoneSettings stones;
    ASSERT_TRUE(box.SetRhinestoneSettings(&stones, true));
    ASSERT_TRUE(box.HasRhinestones());
    ASSERT_TRUE(Export());
    EXPECT_EQ(FileReadText(path_).value_or("dash").find("dash"), std::string::npos);
}

// In any other program, too, the dashes of one would fill the gaps of the other.
TEST_F(SvgExportTest, DashedShapesSideBySideHaveOneFoldBetweenThem) {
    for (const double x : {0.0, 96.0})
        Add(MakeBox(x, 0, 96, 90), "panel").SetDashPattern(GetLineStyleLibrary()->styles[2].get());
    ASSERT_TRUE(Export());
    const std::string text = FileReadText(path_).value_or("");
    EXPECT_NE(text.find("dasharray"), std::string::npos);
    EXPECT_EQ(text.find("dasharray"), text.rfind("dasharray"));
    const auto back = CRV_VexoObjectImporterSvg().ImportBuffer(text, ImportFlags::KeepPlace);
    ASSERT_TRUE(back);
    EXPECT_GT(back->GetChild(1)->sub_paths.size(), 30u);
}

TEST_F(SvgExportTest, WhatIsNeitherSeenNorCutStaysHere) {
    ASSERT_TRUE(ObjectMakePathObject(Add(MakeBox(0, 0, 96, 96), "line of a text"), false));
    CRV_VexoObject& earlier = Add(MakeBox(0, 0, 96, 96), "outline of an earlier trace");
    earlier.SetFillType(FillType::None);
    earlier.SetStrokeType(StrokeType::None);
    earlier.SetCutDrawType(CutDrawType::PrintCutPrint);
    ASSERT_TRUE(Export());
    EXPECT_EQ(FileReadText(path_).value_or("<path").find("<path"), std::string::npos);
}

TEST_F(SvgExportTest, AFullDiskLeavesTheOldFile) {
    ASSERT_TRUE(FileWriteAll(path_, "old"));
    std::mt19937 random(7);
    Add(MakeRandomShape(random), "new");
    {
        const FullDisk disk(100);
        EXPECT_FALSE(Export());
    }
    EXPECT_EQ(FileReadText(path_), "old");
}

}  // namespace
