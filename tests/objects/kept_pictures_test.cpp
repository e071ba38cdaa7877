#include <sys/resource.h>

#include <filesystem>
#include <random>

#include "document/page/clipboard.h"
#include "document/page/page_commands.h"
#include "document/page/page_render.h"
#include "document/page/page_state.h"
#include "foundation/xml_writer.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/pictures/side_picture_store.h"
#include "platform/system/machine.h"
#include "tests/document/page_checks.h"
#include "tests/objects/picture_test.h"
#include "tests/platform/full_disk.h"

// Photos are what nobody can make again: whatever happens to the temporary files, no project loses
// one.

namespace {

class KeptPictures : public PictureTest {
protected:
    // What no packing makes smaller.
    std::string NoisyPng(int side) {
        CRV_Image image;
        EXPECT_TRUE(image.SetPixels(24, side, side));
        std::mt19937 random;
        for (std::uint8_t& part : image.pixels) part = static_cast<std::uint8_t>(random());
        EXPECT_TRUE(WriteImagePngFile(image, In("noise.png")));
        return In("noise.png");
    }

    CRV_VexoObjectImage& Image(std::size_t index) {
        return dynamic_cast<CRV_VexoObjectImage&>(*Leaves(*document.current_page).at(index));
    }

    // Of pictures on the page, in the project as it would be saved now.
    std::vector<std::string> SavedData() {
        std::vector<std::string> data;
        const std::string text = Save(), start = " img_data=\"";
        for (std::size_t at = 0; (at = text.find(start, at)) != std::string::npos;) {
            at += start.size();
            data.push_back(text.substr(at, text.find('"', at) - at));
        }
        return data;
    }

    bool MaySave(const std::string& path) {
        CRV_VexoVexd file;
        const bool saved = WriteProjectFile(document, file, path);
        EXPECT_EQ(file.status,
                  saved ? ProjectFileStatus::Success : ProjectFileStatus::PicturesMissing);
        return saved;
    }

    bool MayExport() {
        PageRenderTarget target;
        EXPECT_TRUE(RenderPageImage(target, document, document.current_page, {}));
        return target.has_all_pictures;
    }

    static void CleanCache() {
        for (const std::string& path : FolderListEntries(GetAssetsFolder()))
            std::filesystem::remove(path);
    }
};

TEST_F(KeptPictures, ACleanedCacheLosesNone) {
    Place(NoisyPng(800)).SetPosition(1, 1);
    const auto bytes = FileReadAll(In("noise.png"));
    CRV_VexoObject& box = AddBox(*document.current_page, 0, 0);
    CRV_VexoPatternFill fill;
    ASSERT_TRUE(PatternFillSetSourceFile(fill, PngFile(300, 300)));
    box.SetFillType(FillType::Pattern);
    ASSERT_TRUE(box.SetPatternFill(&fill));
    const std::vector<std::string> before = SavedData();
    ASSERT_EQ(before.size(), 2U);
    const auto state = PageKeepState(*document.current_page, In("step"));
    ASSERT_TRUE(state);

    CleanCache();
    EXPECT_TRUE(SavedData() == before);
    Select(*document.current_page, Leaves(*document.current_page));
    PageDeleteSelection(*document.current_page);
    PageRestoring restoring(*document.current_page, *state);
    ASSERT_TRUE(restoring.Read());
    restoring.Finish();
    EXPECT_NE(PagePicture(document).At(2, 2), kWhite) << "shown from the picture itself";
    EXPECT_EQ(PagePicture(document).At(0.1, 0.1), kRed);
    EXPECT_TRUE(SavedData() == before);
    ASSERT_TRUE(OpenBytes(Save()));
    EXPECT_TRUE(SidePictureReadBytes(Image(0).Picture()) == bytes);
}

TEST_F(KeptPictures, ComeBackToACleanedCache) {
    const std::string copy = Place(NoisyPng(200)).Picture().working_copy_path;
    std::filesystem::remove_all(GetAssetsFolder());
    {
        const FullDisk full;
        EXPECT_FALSE(SidePicturesRestoreFiles());
    }
    EXPECT_TRUE(SidePicturesRestoreFiles());
    EXPECT_TRUE(FileReadAll(copy) == FileReadAll(In("noise.png")));
}

TEST_F(KeptPictures, WhatFindsNoRoomAtOpeningIsNeverSavedAway) {
    Place(NoisyPng(200));
    AddBox(*document.current_page, 5, 5);
    const std::string project = Save();
    ASSERT_TRUE(FileWriteAll(In("only.vexd3"), project));
    for (const rlim_t room : {0, 100, 60'000}) {
        SCOPED_TRACE(room);
        CRV_VexoVexd file;
        {
            const FullDisk full(room);
            ASSERT_TRUE(ReadProjectFile(file, document, In("only.vexd3"), 0));
        }
        EXPECT_EQ(file.status, ProjectFileStatus::PicturesMissing);
        EXPECT_NE(file.system_error, 0);
        EXPECT_FALSE(MaySave(In("only.vexd3")));
        EXPECT_FALSE(MayExport());

        // Nor does it get lost through undo or as a copy.
        const auto state = PageKeepState(*document.current_page, In("step"));
        Select(*document.current_page, Leaves(*document.current_page));
        CRV_VexoClipboard clipboard;
        ClipboardCopy(clipboard, &document.current_page->selection);
        PageDeleteSelection(*document.current_page);
        ClipboardPasteInPlace(clipboard, document.current_page);
        EXPECT_FALSE(MaySave(In("only.vexd3")));
        PageRestoring restoring(*document.current_page, *state);
        ASSERT_TRUE(restoring.Read());
        restoring.Finish();
        EXPECT_FALSE(MaySave(In("only.vexd3")));
        EXPECT_TRUE(FileReadText(In("only.vexd3")) == project);

        // The rest can be saved once the user gives the picture up.
        Select(*document.current_page, {&Image(0)});
        PageDeleteSelection(*document.current_page);
        EXPECT_TRUE(MaySave(In("rest.vexd3")));
        EXPECT_TRUE(MayExport());
    }
}

TEST_F(KeptPictures, WhatFindsNoMemoryIsMissedOnPaper) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP() << "its allocator ends the program";
#endif
    const std::string photo = PngFile(5000, 5000);
    CRV_VexoPatternFill fill;
    ASSERT_TRUE(PatternFillSetSourceFile(fill, photo));
    fill.width = fill.height = 12;
    PageRenderOptions options;
    options.horizontal_resolution = options.vertical_resolution = 300;
    options.page_rect = CRV_Bounds{0, 0, 1, 1};
    const auto has_all_pictures = [&] {
        PageRenderTarget target;
        EXPECT_TRUE(RenderPageImage(target, document, document.current_page, options));
        return target.has_all_pictures;
    };
    for (const bool as_pattern : {false, true}) {
        SCOPED_TRACE(as_pattern);
        PageClearLayers(*document.current_page);
        if (as_pattern) {
            CRV_VexoObject& box = AddBox(*document.current_page, 0, 0, 12, 12);
            box.SetFillType(FillType::Pattern);
            ASSERT_TRUE(box.SetPatternFill(&fill));
        } else {
            Place(photo).SetSize(12, 12);
        }
        rlimit before{};
        getrlimit(RLIMIT_AS, &before);
        const MemoryRoom addresses = GetMemoryState().addresses;
        constexpr std::uint64_t kLittle = 40'000'000;
        const rlimit little{addresses.total - addresses.available + kLittle, before.rlim_max};
        setrlimit(RLIMIT_AS, &little);
        const bool had_all = has_all_pictures();
        setrlimit(RLIMIT_AS, &before);
        EXPECT_FALSE(had_all);
        EXPECT_TRUE(has_all_pictures());
    }
}

TEST_F(KeptPictures, DamagedOnesAreSavedAsTheyCame) {
    Place(PngFile(100, 100));
    std::string project = Save();
    const std::size_t data = project.find(" img_data=\"") + 60;
    project.replace(data, 8, "AAAAAAAA");
    std::filesystem::remove(In("photo.png"));
    ASSERT_TRUE(OpenBytes(project));
    EXPECT_EQ(PagePicture(document).At(0.5, 0.5), kWhite);
    const std::string again = Save();
    EXPECT_NE(again.find(project.substr(data - 40, 100)), std::string::npos);
}

TEST_F(KeptPictures, ACrashedSessionGivesThemBackWithoutRoom) {
    Place(NoisyPng(800));
    Place(In("noise.png")).SetPosition(4, 4);
    const std::vector<std::string> before = SavedData();
    CRV_XmlWriterMemory writer;
    writer.OpenBuffer();
    const SideFileShares shares =
        DocumentWriteXmlBody(document, writer, DocumentXmlFlags::UndoAllPages);
    ASSERT_TRUE(writer.Close());
    // As another program would have left it.
    const std::string left = In("crashed");
    std::filesystem::copy(GetAssetsFolder(), left);
    std::string text = writer.Text();
    for (std::size_t at = 0; (at = text.find(GetAssetsFolder(), at)) != std::string::npos;)
        text.replace(at, GetAssetsFolder().size(), left);

    int missing = 0;
    {
        const FullDisk full;
        ASSERT_TRUE(ReadProjectText(document, text, ProjectReadFlags::UndoRestore, left, &missing));
    }
    EXPECT_EQ(missing, 0);
    std::filesystem::remove_all(left);
    EXPECT_TRUE(SavedData() == before);

    ASSERT_TRUE(ReadProjectText(document, text, ProjectReadFlags::UndoRestore, left, &missing));
    EXPECT_EQ(missing, ENOENT) << "they are gone for good";
    EXPECT_FALSE(MaySave(In("saved.vexd3")));
}

TEST_F(KeptPictures, ACrashedSessionGivesThemBackFromAnotherPlace) {
    const std::string noise = NoisyPng(800);
    Place(noise);
    DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    document.current_page = document.pages.back().get();
    Place(noise);
    const std::vector<std::string> before = SavedData();
    ASSERT_EQ(before.size(), 2U);
    // The home folder has got another path since, and each page lies in a file of its own.
    const std::string left = In("crashed");
    std::filesystem::copy(GetAssetsFolder(), left);
    std::vector<std::string> texts;
    for (const auto& page : document.pages) {
        document.current_page = page.get();
        CRV_XmlWriterMemory writer;
        writer.OpenBuffer();
        (void)DocumentWriteXmlBody(
            document, writer,
            texts.empty() ? DocumentXmlFlags::UndoAllPages : DocumentXmlFlags::UndoPage);
        ASSERT_TRUE(writer.Close());
        texts.push_back(writer.Text());
    }
    DocumentReset(document);
    EXPECT_EQ(AssetCount(), 0U);
    for (const std::string& text : texts) {
        int missing = 0;
        ASSERT_TRUE(ReadProjectText(document, text, ProjectReadFlags::UndoRestore, left, &missing));
        EXPECT_EQ(missing, 0);
    }
    EXPECT_EQ(AssetCount(), 1U) << "once for both pages";
    std::filesystem::remove_all(left);
    EXPECT_TRUE(SavedData() == before);
}

TEST_F(KeptPictures, TheSamePictureLiesOnTheDiskOnce) {
    constexpr std::size_t kCopies = 40;
    const std::string photo = PngFile(300, 200);
    for (std::size_t i = 0; i < kCopies; ++i) Place(photo);
    EXPECT_EQ(AssetCount(), 1U);
    std::string project = Save();
    ASSERT_TRUE(OpenBytes(project));
    EXPECT_EQ(Leaves(*document.current_page).size(), kCopies);
    EXPECT_EQ(AssetCount(), 2U) << "a copy, and its second name";

    // With another size on paper it is another one.
    const std::string dpi = "img_dpix=\"72\"";
    ASSERT_NE(project.find(dpi), std::string::npos);
    ASSERT_TRUE(OpenBytes(project.replace(project.find(dpi), dpi.size(), "img_dpix=\"300\"")));
    EXPECT_EQ(Image(0).Picture().dpi_x, 300);
    EXPECT_EQ(Image(1).Picture().dpi_x, 72);
}

TEST_F(KeptPictures, ALargeOneStandsOnceInAProject) {
    constexpr int kCopies = 16;
    const std::string noise = NoisyPng(1300);
    for (int i = 0; i < kCopies; ++i) Place(noise).SetPosition(i * 0.1, 1);
    CRV_VexoObject& box = AddBox(*document.current_page, 8, 8);
    CRV_VexoPatternFill fill;
    ASSERT_TRUE(PatternFillSetSourceFile(fill, noise));
    box.SetFillType(FillType::Pattern);
    ASSERT_TRUE(box.SetPatternFill(&fill));
    const auto bytes = FileReadAll(In("noise.png"));
    ASSERT_GT(bytes->size() * (kCopies - 1), ProjectPictures::kMostRepeated);
    const std::string project = Save();
    EXPECT_LT(project.size(), bytes->size() * 3) << "once on the page, and once as a pattern";
    std::filesystem::remove(In("noise.png"));

    ASSERT_TRUE(OpenBytes(project));
    for (std::size_t i = 0; i < kCopies; ++i)
        EXPECT_TRUE(SidePictureReadBytes(Image(i).Picture()) == bytes);
    EXPECT_LT(Save().size(), bytes->size() * 3);
    // Whoever needs little room keeps the form that all versions read.
    for (int i = 0; i < 8; ++i) {
        Select(*document.current_page, {&Image(0)});
        PageDeleteSelection(*document.current_page);
    }
    EXPECT_GT(Save().size(), bytes->size() * 9);
}

}  // namespace
