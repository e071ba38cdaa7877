#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sys/resource.h>

#include <filesystem>
#include <fstream>
#include <functional>

#include "document/object/group.h"
#include "fileio/packages/digi_file.h"
#include "fileio/packages/shape_library.h"
#include "fileio/pelmo/wpc_importer.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "objects/pictures/side_picture_store.h"
#include "objects/special_objects.h"
#include "platform/system/machine.h"
#include "tests/foundation/temporary_folder.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

std::string Data(const std::string& name) {
    return TEST_DATA "/" + name;
}

void ExpectSize(const CRV_VexoObject& object, double width, double height) {
    EXPECT_NEAR(object.GetWidth(), width, 1e-6) << object.name;
    EXPECT_NEAR(object.GetHeight(), height, 1e-6) << object.name;
}

TEST(ShapeLibrary, ShapesAreAsLargeAsTheyAreDrawn) {
    CRV_VexoShapeLibrary library;
    ASSERT_TRUE(ReadShapeLibraryFile(library, Data("shapes.vexl2")));
    EXPECT_EQ(library.Name(), "Test Shapes");
    const auto& shapes = library.GetObjects();
    ASSERT_THAT(shapes, SizeIs(4));
    EXPECT_EQ(shapes[0]->name, "Box");
    EXPECT_EQ(shapes[0]->library, "Test Shapes");
    EXPECT_TRUE(shapes[0]->children.empty()) << "a single member takes its group's place";
    EXPECT_EQ(shapes[1]->children.size(), 2u);
    EXPECT_TRUE(shapes[2]->children.empty()) << "an outline of its own makes a shape";
    EXPECT_EQ(shapes[3]->name, "Höhe");
    for (const auto& shape : shapes) ExpectSize(*shape, 1, shape == shapes[3] ? 0.375 : 0.5);
}

TEST(ShapeLibrary, TheNamesCheckNumberTellsDamage) {
    CRV_VexoShapeLibrary library;
    ASSERT_TRUE(ReadShapeLibraryFile(library, Data("old_name.vexl2")));
    EXPECT_EQ(library.Name(), "Größe");
    EXPECT_TRUE(ReadShapeLibraryFile(library, Data("counted_name.vexl2")));
    EXPECT_EQ(library.Name(), "Größe");
    EXPECT_FALSE(ReadShapeLibraryFile(library, Data("wrong_name.vexl2")));
    EXPECT_FALSE(ReadShapeLibraryFile(library, Data("drawing.wpc")));
    EXPECT_EQ(library.Name(), "Größe");

    ShapeLibraryList list;
    ScanShapeLibraryFolder(list, TEST_DATA);
    EXPECT_THAT(list, SizeIs(3));
}

class LargeLibrary : public WithTemporaryFolder {};

// A file with a hole, which takes no room on the disk.
TEST_F(LargeLibrary, OneWithoutRoomInTheMemoryIsLeftOut) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "its allocator ends the program";
#endif
    const std::string path = In("large.vexl2");
    std::filesystem::copy_file(Data("shapes.vexl2"), path);
    const MemoryRoom addresses = GetMemoryState().addresses;
    rlimit before{};
    getrlimit(RLIMIT_AS, &before);
    const rlimit little{addresses.total - addresses.available + 500'000'000, before.rlim_max};
    setrlimit(RLIMIT_AS, &little);
    for (const std::uintmax_t size : {std::uintmax_t{1} << 30, std::uintmax_t{1} << 40}) {
        std::filesystem::resize_file(path, size);
        ShapeLibraryList list;
        ScanShapeLibraryFolder(list, PathRemoveFileName(path));
        EXPECT_THAT(list, IsEmpty());
    }
    setrlimit(RLIMIT_AS, &before);
}

TEST(DigiFile, APackageGivesItsDesign) {
    const auto group = ImportDigiContents(Data("group.vexo"));
    ASSERT_NE(group, nullptr);
    EXPECT_EQ(group->name, "Two");
    EXPECT_EQ(group->children.size(), 2u);
    ExpectSize(*group, 1, 0.5);
    EXPECT_EQ(group->GetChild(0)->appearance.fill_color, 0xFF8000u);
    EXPECT_THAT(group->GetChild(0)->content_ids, ElementsAre(1234));

    const auto shape = ImportDigiContents(Data("shape.vexo"));
    ASSERT_NE(shape, nullptr);
    ExpectSize(*shape, 1, 0.5);
    EXPECT_EQ(ImportDigiContents(Data("pixels.vexopat")), nullptr);
}

TEST(DigiFile, PackagesHoldPicturesAndFonts) {
    CRV_Image image;
    ASSERT_TRUE(LoadDigiPatternImage(Data("pixels.vexopat"), image));
    EXPECT_THAT(image.pixels, ElementsAre(1, 2, 3, 255, 4, 5, 6, 255));
    ASSERT_TRUE(LoadDigiPatternImage(Data("picture.vexopat"), image));
    EXPECT_EQ(image.width, 3);
    EXPECT_EQ(image.pixels[0], 9);
    EXPECT_FALSE(LoadDigiPatternImage(Data("shape.vexo"), image));

    const auto font = LoadDigiFont(Data("accent.vexofont"));
    ASSERT_TRUE(font);
    EXPECT_EQ(font->name, "Café");
    EXPECT_EQ(font->texts[1], "third");
    EXPECT_EQ(std::string(font->data.begin(), font->data.end()), "font data");
    const auto sample = LoadDigiFontSample(Data("accent.vexofont"));
    ASSERT_TRUE(sample);
    EXPECT_EQ(sample->picture.width, 4);
}

class PelmoDrawing : public WithTemporaryFolder {
protected:
    PelmoDrawing() { EnterSpecialObjects(); }
    // Thousands of times, so that the disk isn't waited for.
    void Write(std::string_view content) const {
        std::ofstream(In("damaged"), std::ios::binary) << content;
    }
};

TEST_F(PelmoDrawing, ComesInUprightAndInInches) {
    const auto drawing = CRV_VexoObjectImporterWpc().Import(Data("drawing.wpc"));
    ASSERT_NE(drawing, nullptr);
    ASSERT_EQ(drawing->children.size(), 3u);
    EXPECT_NEAR(drawing->GetHeight(), 3.5, 1e-3);

    const CRV_VexoObject& triangle = *drawing->GetChild(0);
    ExpectSize(triangle, 2, 1);
    EXPECT_NEAR(triangle.GetY() - drawing->GetY(), 2, 1e-3) << "y pointed up";
    EXPECT_EQ(triangle.appearance.fill_color, 0xFFu);
    EXPECT_TRUE(triangle.sub_paths.front()->closed);

    const CRV_VexoObject& half_round = *drawing->GetChild(1);
    EXPECT_NEAR(half_round.GetWidth(), 1, 1e-3);
    EXPECT_NEAR(half_round.GetHeight(), 0.5, 1e-3);
    EXPECT_EQ(half_round.appearance.fill_type, FillType::None);

    const CRV_VexoObject& group = *drawing->GetChild(2);
    ASSERT_EQ(group.children.size(), 2u);
    EXPECT_NEAR(group.GetChild(0)->GetWidth(), 1, 1e-3);
    ExpectSize(*group.GetChild(1), 2, 1);
    EXPECT_EQ(group.GetChild(1)->kind, ObjectKind::Image);
}

TEST_F(PelmoDrawing, PicturesFillAndLettersStandUpright) {
    ASSERT_TRUE(CreateAppTempFolder());
    const auto drawing = CRV_VexoObjectImporterWpc().Import(Data("letters.wpc"));
    ASSERT_NE(drawing, nullptr);
    ASSERT_EQ(drawing->children.size(), 2u);
    const CRV_VexoPatternFill* const fill = drawing->GetChild(0)->GetPatternFillSource();
    ASSERT_NE(fill, nullptr);
    EXPECT_EQ(drawing->GetChild(0)->appearance.fill_type, FillType::Pattern);
    CRV_Image picture;
    ASSERT_TRUE(SidePictureLoad(fill->picture, picture));
    EXPECT_EQ(picture.pixels[0], 255) << "stored with blue first";

    const CRV_VexoObject& line = *drawing->GetChild(1);
    ASSERT_EQ(line.children.size(), 1u) << "a blank leaves nothing";
    const CRV_VexoObject& letter = *line.GetChild(0);
    ExpectSize(letter, 1, 2);
    EXPECT_NEAR(letter.GetX() - drawing->GetX(), 0, 1e-3);
    EXPECT_NEAR(letter.GetY() - drawing->GetY(), 0, 1e-3) << "y pointed up";
    // The foot of an L lies below, its stem on the left.
    const auto has_ink = [&](double across, double down) {
        return letter.HitTestOutline(letter.GetX() + across * letter.GetWidth(),
                                     letter.GetY() + down * letter.GetHeight(), 0);
    };
    EXPECT_TRUE(has_ink(0.9, 0.97));
    EXPECT_TRUE(has_ink(0.05, 0.1));
    EXPECT_FALSE(has_ink(0.9, 0.1));
    RemoveAppTempFolder();
}

// Each file cut at many lengths, and with bytes damaged, gives a result or none in no time.
TEST_F(PelmoDrawing, DamagedFilesDoNoHarm) {
    const std::function<void(const std::string&)> readers[] = {
        [](const std::string& path) { (void)CRV_VexoObjectImporterWpc().Import(path); },
        [](const std::string& path) { (void)ImportDigiContents(path); },
        [](const std::string& path) {
            CRV_VexoShapeLibrary library;
            if (ReadShapeLibraryFile(library, path)) (void)library.GetObjects();
        },
        [](const std::string& path) {
            CRV_Image image;
            (void)LoadDigiPatternImage(path, image);
        },
        [](const std::string& path) { (void)LoadDigiFont(path); },
    };
    const char* const files[] = {"drawing.wpc", "group.vexo", "shapes.vexl2", "picture.vexopat",
                                 "accent.vexofont"};
    for (std::size_t i = 0; i < std::size(files); ++i) {
        const std::string whole = FileReadText(Data(files[i])).value();
        for (std::size_t at = 0; at < whole.size(); at += 5) {
            Write(std::string_view(whole).substr(0, at));
            readers[i](In("damaged"));
            std::string damaged = whole;
            damaged[at] = static_cast<char>(at % 3 == 0 ? 0xFF : damaged[at] ^ (1 << at % 8));
            Write(damaged);
            readers[i](In("damaged"));
        }
    }
}

}  // namespace
