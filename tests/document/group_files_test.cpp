#include <gmock/gmock.h>

#include "document/page/page_commands.h"
#include "tests/document/page_checks.h"
#include "tests/document/project_harness.h"

using testing::HasSubstr;

namespace {

std::string Shape(int id) {
    return "<shape id=\"" + std::to_string(id) +
           "\"><outlines><path><pt/><pt x=\"96\"/><pt x=\"96\" y=\"96\"/><pt/></path></outlines>"
           "</shape>";
}

std::string Group(int id, std::initializer_list<int> members) {
    std::string text = "<group id=\"" + std::to_string(id) + "\">";
    for (const int member : members) text += "<obj id=\"" + std::to_string(member) + "\"/>";
    return text + "</group>";
}

std::string Row(const std::string& objects, const std::string& rows = "",
                const std::string& attributes = "") {
    return "<layer_folder " + attributes + "><objects>" + objects + "</objects><layers>" + rows +
           "</layers></layer_folder>";
}

class GroupFiles : public ProjectTest {
protected:
    // The page is sound, nothing is lost, and from the second save on no byte changes.
    void ExpectSound(std::size_t leaves) {
        for (int round = 0; round < 3; ++round) {
            PageCheck(*document.current_page).Run();
            EXPECT_EQ(Leaves(*document.current_page).size(), leaves);
            const std::string saved = Save();
            EXPECT_TRUE(round == 0 || saved == last_);
            last_ = saved;
            ASSERT_TRUE(OpenBytes(saved));
        }
    }

private:
    std::string last_;
};

TEST_F(GroupFiles, WholeTreesStandInOneElement) {
    CRV_VexoObjectGroup group;
    auto inner = std::make_unique<CRV_VexoObjectGroup>();
    inner->AddChild(MakeBox(0, 0, 10, 10));
    inner->children[0]->SetFillColor(77);
    inner->children[0]->SetShadowSize(3);
    inner->Translate(1, 0);
    group.AddChild(std::move(inner));
    group.AddChild(MakeBox(0, 50, 10, 10));
    group.Scale(2, 2);

    CRV_XmlWriterMemory writer;
    CRV_VexoProjectXmlContext context;
    writer.OpenBuffer();
    group.WriteObjectXml(writer, context);
    ASSERT_TRUE(writer.Close());
    CRV_XmlReader reader;
    ASSERT_TRUE(reader.LoadFromText(writer.Text()));
    CRV_VexoObjectGroup read;
    read.ReadObjectXml(XmlNodeFindChild(reader.GetFirstChild(), "object_group"), context);
    ASSERT_EQ(read.children.size(), 2);
    ASSERT_EQ(read.children[0]->children.size(), 1);
    const CRV_VexoObject& box = *read.children[0]->children[0];
    EXPECT_EQ(box.appearance.fill_color, 77u);
    EXPECT_EQ(box.appearance.shadow_size, 3);
    EXPECT_EQ(box.bounds, group.children[0]->children[0]->bounds);
    EXPECT_EQ(read.bounds, group.bounds);
}

TEST_F(GroupFiles, WhateverCommandsPileUpOpensAgain) {
    CRV_VexoPage& page = DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    AddBox(page, 0, 0);
    std::size_t boxes = 1;
    do {
        AddBox(page, 1, 1);
        ++boxes;
        PageSelectAll(page, true);
    } while (PageGroupSelection(page, false) && boxes < 2000);
    EXPECT_GT(boxes, 300u);
    EXPECT_LT(boxes, 2000u);
    ExpectSound(boxes);
}

}  // namespace

TEST_F(GroupFiles, MembersKeepTheirGroupHoweverItIsStored) {
    const struct {
        const char* what;
        std::string rows;
    } cases[] = {
        {"rows below the group's row",
         Row(Group(1, {2, 3}),
             Row(Shape(2), "", "stype=\"shape\"") + Row(Shape(3), "", "stype=\"shape\""),
             "stype=\"group\"")},
        {"in a folder below the group's row",
         Row(Group(1, {}),
             Row("", Row(Shape(2), "", "stype=\"shape\"") + Row(Shape(3), "", "stype=\"shape\""),
                 "stype=\"folder\""),
             "stype=\"group\"")},
        {"one row for all", Row(Shape(2) + Group(1, {2, 3}) + Shape(3))},
        {"rows of their own", Row(Shape(2)) + Row(Shape(3)) + Row(Group(1, {2, 3}))},
        {"some below, some beside", Row(Shape(3)) + Row(Group(1, {2, 3}), Row(Shape(2)))},
    };
    for (const auto& [what, rows] : cases) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(OpenRows(rows));
        EXPECT_EQ(Object(2).parent, &Object(1));
        EXPECT_EQ(Object(3).parent, &Object(1));
        ExpectSound(2);
        EXPECT_EQ(Object(2).parent, &Object(1));
    }
}

TEST_F(GroupFiles, GroupsOfTheEarlierFormatGetARow) {
    ASSERT_TRUE(Open(
        "<vexora><vexo_data><pages><page><layers>"
        "<layer name=\"Old\" color=\"5\" visible=\"false\" locked=\"true\"><objects>" +
        Shape(2) + Shape(3) + Shape(4) + "</objects></layer></layers><groups>" + Group(8, {9, 4}) +
        Group(9, {2, 3}) + Group(10, {77}) + "</groups></page></pages></vexo_data></vexora>"));
    EXPECT_EQ(Object(2).parent, &Object(9));
    EXPECT_EQ(Object(9).parent, &Object(8));
    EXPECT_EQ(Object(4).parent, &Object(8));
    EXPECT_EQ(document.current_page->FindObject(10), nullptr);
    EXPECT_FALSE(Object(2).visible);
    EXPECT_TRUE(Object(2).layer->locked);
    ExpectSound(3);
    EXPECT_FALSE(Object(2).layer->visible);
}

TEST_F(GroupFiles, ImpossibleGroupsAreTakenApart) {
    const struct {
        const char* what;
        std::string rows;
        std::size_t leaves;
    } cases[] = {
        {"a circle",
         Row(Group(1, {2, 5})) + Row(Group(2, {3, 6})) + Row(Group(3, {1, 7})) +
             Row(Shape(5) + Shape(6) + Shape(7)),
         3},
        {"a member of two",
         Row(Group(1, {5, 6})) + Row(Group(2, {5, 7})) + Row(Shape(5) + Shape(6) + Shape(7)), 3},
        {"itself", Row(Group(1, {1, 5})) + Row(Shape(5)), 1},
        {"equal ids", Row(Shape(5) + Shape(5) + Group(5, {5})), 2},
    };
    for (const auto& [what, rows, leaves] : cases) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(OpenRows(rows));
        ExpectSound(leaves);
    }

    for (const bool innermost_first : {true, false}) {
        constexpr int depth = 20000;
        std::string rows = Row(Shape(depth + 1));
        for (int i = 1; i <= depth; ++i) {
            const int id = innermost_first ? depth + 1 - i : i;
            rows += Row(Group(id, {id + 1}));
        }
        ASSERT_TRUE(OpenRows(rows));
        EXPECT_EQ(Leaves(*document.current_page).size(), 1u);
        Save();
    }
}
