#include <gmock/gmock.h>

#include <array>

#include "document/object/group.h"
#include "document/project/image_temp_registry.h"
#include "document/style/line_style_library.h"
#include "document/style/pen_library.h"
#include "foundation/files.h"
#include "tests/document/outlines.h"
#include "tests/foundation/temporary_folder.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class Libraries : public WithTemporaryFolder {
protected:
    void TearDown() override {
        DestroyPenLibrary();
        LineStyleLibraryDestroyAll();
        WithTemporaryFolder::TearDown();
    }
};

std::unique_ptr<CRV_VexoStrokePen> Pen(ObjectColor color, const char* name) {
    auto pen = std::make_unique<CRV_VexoStrokePen>();
    pen->color = color;
    pen->name = name;
    return pen;
}

TEST_F(Libraries, PenSetsAreFoundAgain) {
    CRV_VexoPenSet set;
    set.name = "Markers <1>";
    set.lock = true;
    PenSetAddPen(set, Pen(0x0102FF, "Rose & co"));
    PenSetAddPen(set, Pen(0x00FF00, "Lime"));
    ASSERT_TRUE(FolderCreate(In("pens")));
    ASSERT_TRUE(WritePenSetFile(set, In("pens/a.pen")));
    ASSERT_TRUE(
        FileWriteAll(In("pens/b.PENS"),
                     "<xml><pen_set name=\"Standard\"><pen r=\"300\" g=\"1\"/></pen_set></xml>"));
    ASSERT_TRUE(FileWriteAll(In("pens/broken.pens"), "<xml><pen_set"));
    ASSERT_TRUE(FileWriteAll(In("pens/c.txt"), "<xml><pen_set/></xml>"));
    EXPECT_THAT(FileReadText(In("pens/a.pen")).value(),
                HasSubstr("<pen_set name=\"Markers &lt;1&gt;\" lock=\"true\" >\r\n"
                          "<pen r=\"255\" g=\"2\" b=\"1\" name=\"Rose &amp; co\" />\r\n"));

    CRV_VexoPenLibrary& library = *CreatePenLibrary();
    EXPECT_EQ(CreatePenLibrary(), nullptr);
    PenLibraryLoadFolder(library, In("pens"));
    ASSERT_EQ(library.sets.size(), 2u);
    EXPECT_TRUE(library.sets[0]->lock);
    EXPECT_EQ(library.sets[0]->path, In("pens/a.pen"));
    EXPECT_EQ(library.current_set, library.sets[1].get());
    EXPECT_EQ(library.sets[1]->pens[0]->color, MakeObjectColor(44, 1, 0));
    const CRV_VexoStrokePen* const rose =
        PenLibraryFindPen(library, 0x0102FF, "Rose & co", "Markers <1>");
    ASSERT_NE(rose, nullptr);
    EXPECT_EQ(rose->set_id, library.sets[0]->id);
    EXPECT_EQ(PenLibraryFindPen(library, 0x0102FF, "Rose & co", "Standard"), nullptr);
}

TEST_F(Libraries, EachPartOfAGroupGetsThePenNearestToItsColor) {
    constexpr ObjectColor kColors[] = {0x0000FF, 0xFF0000, 0x888888};
    CRV_VexoPenLibrary& library = *CreatePenLibrary();
    library.sets.push_back(std::make_unique<CRV_VexoPenSet>());
    library.current_set = library.sets[0].get();
    for (const ObjectColor color : kColors) PenSetAddPen(*library.sets[0], Pen(color, "pen"));
    CRV_VexoObjectGroup group;
    for (const ObjectColor color : kColors) {
        auto part = MakeBox(0, 0, 9, 9);
        part->SetStrokeColor(color);
        group.AddChild(std::move(part));
    }
    CRV_VexoObject& filled = *group.children[2];
    filled.SetStrokeType(StrokeType::None);
    filled.SetStrokeColor(0xFFFFFF);  // unseen
    filled.SetFillType(FillType::Color);
    filled.SetFillColor(kColors[2]);
    group.SetStrokeType(StrokeType::Pen);
    for (std::size_t i = 0; i < std::size(kColors); ++i)
        EXPECT_EQ(group.children[i]->appearance.Pen()->color, kColors[i]);
}

TEST_F(Libraries, TwoWindowsAddToOnePenSet) {
    const std::string path = In("markers.pens");
    CRV_VexoPenSet first;
    first.path = path;
    for (const char* const name : {"Red", "Green", "Blue"}) PenSetAddPen(first, Pen(1, name));
    ASSERT_TRUE(PenSetSave(first));
    CRV_VexoPenSet second;
    ASSERT_TRUE(PenSetLoadFile(second, path));
    const int blue = second.pens[2]->id;

    PenSetRename(first, "Markers");
    PenSetRemovePen(first, first.pens[0]->id);
    PenSetAddPen(first, Pen(4, "Pink"));
    ASSERT_TRUE(PenSetSave(first));
    second.pens[1]->color = 2;
    PenSetAddPen(second, Pen(5, "pink"));
    ASSERT_TRUE(PenSetSave(second));

    CRV_VexoPenSet read;
    ASSERT_TRUE(PenSetLoadFile(read, path));
    for (const CRV_VexoPenSet* const set : {&read, &second}) {
        std::vector<std::string> pens;
        for (const auto& pen : set->pens) pens.push_back(pen->name + std::to_string(pen->color));
        EXPECT_THAT(pens, ElementsAre("Blue1", "Green2", "pink5"));
        EXPECT_EQ(set->name, "Markers");
        EXPECT_EQ(set->pens[0]->set_name, "Markers");
    }
    EXPECT_EQ(second.pens[0]->id, blue) << "objects know it by that";
}

TEST_F(Libraries, TheCurrentSetAnswersForTheNearestPen) {
    CRV_VexoPenSet set;
    PenSetAddPen(set, Pen(MakeObjectColor(250, 0, 0), "first"));
    PenSetAddPen(set, Pen(MakeObjectColor(255, 0, 5), "as near"));
    EXPECT_EQ(PenSetFindNearestPen(set, MakeObjectColor(255, 0, 0))->name, "first");
    EXPECT_FALSE(PenSetPenNameIsFree(set, "FIRST"));

    CRV_VexoPenLibrary library;
    EXPECT_EQ(PenLibraryFindNearestPen(library, 0), nullptr);
    auto pen = Pen(0x112233, "adopted");
    EXPECT_TRUE(PenLibraryAdoptPen(library, *pen));
    ASSERT_NE(library.current_set, nullptr);
    EXPECT_EQ(library.current_set->name, "<Other>");
    EXPECT_EQ(library.current_set->pens[0]->id, pen->id);
    library.sets.push_back(std::make_unique<CRV_VexoPenSet>());
    PenSetAddPen(*library.sets[1], Pen(0, "exact"));
    EXPECT_EQ(PenLibraryFindNearestPen(library, 0)->name, "adopted");
    EXPECT_TRUE(PenLibraryRemoveSet(library, library.current_set->id));
    EXPECT_EQ(library.current_set, library.sets[0].get());
    EXPECT_EQ(PenLibraryFindNearestPen(library, 0)->name, "exact");
    EXPECT_FALSE(PenLibraryRemoveSet(library, 0));
}

TEST_F(Libraries, DashPatternsAreCountedInPairs) {
    const auto count = [](std::initializer_list<double> lengths) {
        const CRV_VexoLineStyle style(std::vector<double>{lengths});
        return std::vector<double>(style.lengths.begin(), style.lengths.begin() + style.count);
    };
    EXPECT_THAT(count({5, 0, 3}), ElementsAre(5, 5));
    EXPECT_THAT(count({0, 4}), ElementsAre());
    EXPECT_THAT(count({6, 3, 2}), ElementsAre(6, 3, 2, 2));
    EXPECT_THAT(count({6, -3}), ElementsAre(6, 6));
    CRV_VexoLineStyle stored(std::array{6.0, 0.0, 3.0, 2.0});
    LineStyleCountDashes(stored);
    EXPECT_EQ(stored.count, 2);
    EXPECT_EQ(count({1, 2, 3, 4, 5, 6, 7, 8, 9}).size(), 10u);
    EXPECT_EQ(count({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}).size(), 10u);
}

TEST_F(Libraries, EqualDashPatternsAreShared) {
    CRV_VexoLineStyleLibrary& library = *CreateLineStyleLibrary();
    LineStyleLibraryLoadDefaults(library);
    ASSERT_EQ(library.styles.size(), 6u);
    EXPECT_EQ(LineStyleForScore(), library.styles[1].get());
    const std::array six{6.0, 6.0}, seven{7.0, 7.0};
    EXPECT_EQ(LineStyleLibraryShare(CRV_VexoLineStyle(six)), library.styles[1].get());
    EXPECT_EQ(LineStyleLibraryShare(CRV_VexoLineStyle(seven)), nullptr);
    const CRV_VexoLineStyle* const own = LineStyleLibraryShare(CRV_VexoLineStyle(six, true));
    EXPECT_EQ(own, library.styles[6].get());
    EXPECT_EQ(LineStyleLibraryShare(CRV_VexoLineStyle(six, true)), own);
    EXPECT_EQ(LineStyleLibraryIndexOf(library, own), 6);
}

TEST_F(Libraries, SamplesStopAtTheRightEdge) {
    const auto dashes = [](std::initializer_list<double> lengths) {
        std::vector<std::pair<int, int>> pieces;
        const CRV_VexoLineStyle style(std::vector<double>{lengths});
        for (const auto& dash : LineStyleSample(style, 0, 0, 40, 10))
            pieces.emplace_back(dash.x1, dash.x2);
        return pieces;
    };
    using Piece = std::pair<int, int>;
    EXPECT_THAT(dashes({4, 4}),
                ElementsAre(Piece{4, 8}, Piece{12, 16}, Piece{20, 24}, Piece{28, 32}));
    EXPECT_EQ(dashes({6, 3}).back(), Piece(31, 37));
    EXPECT_THAT(dashes({}), ElementsAre(Piece{4, 36}));
    EXPECT_LE(dashes({1e-6, 1e-6}).size(), 20u);
}

TEST_F(Libraries, SideFilesGoWithTheirLastUser) {
    for (const char* name : {"a.png", "a_th.png", "other"})
        ASSERT_TRUE(FileWriteAll(In(name), "x"));
    CRV_VexoImageTempRegistry& registry = ImageTempRegistry();
    auto first = std::make_unique<ImageTempReference>(registry, In("a.png"), In("a_th.png"));
    ImageTempReference undo_step = *first;
    // Someone who never had a share can't take one away.
    const ImageTempReference none(registry, In("missing.png"), In("other"));
    EXPECT_FALSE(none.Holds());
    first.reset();
    EXPECT_TRUE(FileExists(In("a.png")));
    EXPECT_EQ(registry.Count(In("a.png")), 1);
    undo_step = ImageTempReference();
    EXPECT_FALSE(FileExists(In("a.png")));
    EXPECT_FALSE(FileExists(In("a_th.png")));
    EXPECT_TRUE(FileExists(In("other")));
}

}  // namespace
