#include <gmock/gmock.h>

#include <random>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/style/line_style_library.h"
#include "document/style/pen_library.h"
#include "foundation/base64.h"
#include "foundation/version.h"
#include "foundation/xml_writer.h"
#include "raster/png_codec.h"
#include "tests/document/outlines.h"
#include "tests/document/project_harness.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

// A closed square of one inch with its corner at the origin.
constexpr char kSquare[] =
    "<outlines emw=\"1\" emh=\"1\"><path i=\"1\" t=\"e\">"
    "<pt i=\"1\" x=\"0\" y=\"0\" t=\"l\" a=\"c\"/><pt i=\"2\" x=\"96\" y=\"0\" t=\"l\"/>"
    "<pt i=\"3\" x=\"96\" y=\"96\"/><pt i=\"4\" y=\"96\"/><pt i=\"5\"/></path></outlines>";

std::string Shape(int id, const std::string& attributes = "", const std::string& more = "") {
    return "<shape id=\"" + std::to_string(id) + "\" " + attributes + ">" + kSquare + more +
           "</shape>";
}

std::string Row(int id, const std::string& objects, const std::string& attributes = "") {
    return "<layer id=\"" + std::to_string(id) + "\" stype=\"shape\" " + attributes + "><objects>" +
           objects + "</objects></layer>";
}

class ProjectFile : public ProjectTest {
protected:
    void SetUp() override {
        ProjectTest::SetUp();
        LineStyleLibraryLoadDefaults(*CreateLineStyleLibrary());
    }
    void TearDown() override {
        DocumentClearPages(document);
        LineStyleLibraryDestroyAll();
        DestroyPenLibrary();
        ProjectTest::TearDown();
    }
};

TEST_F(ProjectFile, OpensThePresentLayout) {
    ASSERT_TRUE(Open(
        "<vexora version_major=\"3\" version_minor=\"44\" product=\"vexo3\">"
        "<project_notes title=\"Wall &amp; door\" author=\"Zo&#xeb;\"/>"
        "<vexo2_data mat_size=\"24x12\" mat_wu=\"18000\" material_wu=\"6000\" material_hu=\"4000\""
        " mat_orientation=\"horizontal\" mat_units=\"cm\" tool_type=\"hand\"><pages current=\"1\">"
        "<page id=\"7\" name=\"First\" color=\"4294967040\"><layers/></page>"
        "<page id=\"9\" name=\"Second\" color=\"65280\"><selection><select id=\"5\"/>"
        "<select id=\"77\"/></selection><layers current=\"41\">" +
        Row(40, Shape(5, "fill_color=\"128\" stroke_type=\"none\" selected=\"true\" weld=\"true\"",
                      "<transform a=\"1\" g=\"96\" h=\"48\"/>")) +
        Row(41, Shape(6), "name=\"A row\" visible=\"false\" locked=\"TRUE\" color=\"3\"") +
        "</layers></page></pages></vexo2_data></vexora>"));

    EXPECT_EQ(document.notes.title, "Wall & door");
    EXPECT_EQ(document.notes.author, "Zoë");
    EXPECT_EQ(document.mat_width, 18000);
    EXPECT_EQ(document.mat_height, 12000);
    EXPECT_EQ(document.material_width, 6000);
    EXPECT_EQ(document.material_height, 4000);
    EXPECT_EQ(document.orientation, MatOrientation::Horizontal);
    EXPECT_EQ(document.units, MatUnits::Centimetres);
    EXPECT_EQ(document.tool, ToolType::Hand);
    ASSERT_EQ(document.pages.size(), 2u);
    const CRV_VexoPage& page = *document.pages[1];
    EXPECT_EQ(document.current_page, &page);
    EXPECT_EQ(page.name, "Second");
    EXPECT_EQ(page.id, 9);

    CRV_VexoObject& square = Object(5);
    EXPECT_EQ(square.appearance.fill_color, 128u);
    EXPECT_EQ(square.appearance.stroke_type, StrokeType::None);
    EXPECT_TRUE(square.weld);
    EXPECT_DOUBLE_EQ(square.GetX(), 1);
    EXPECT_DOUBLE_EQ(square.GetY(), 0.5);
    EXPECT_TRUE(square.sub_paths[0]->closed);
    EXPECT_EQ(square.sub_paths[0]->nodes[0].smoothness, NodeSmoothness::Corner);
    EXPECT_EQ(square.sub_paths[0]->nodes[1].smoothness, NodeSmoothness::Cusp);
    EXPECT_THAT(page.selection.Objects(), ElementsAre(&square));
    EXPECT_EQ(document.pages[0]->color, 4294967040u);
    ASSERT_NE(page.current_layer, nullptr);
    EXPECT_EQ(page.current_layer->name, "A row");
    EXPECT_FALSE(page.current_layer->visible);
    EXPECT_TRUE(page.current_layer->locked);
}

TEST_F(ProjectFile, OpensRowsThatDontTellTheirKind) {
    ASSERT_TRUE(
        Open("<vexora><vexo2_data><pages><page><layers>"
             "<layer_folder id=\"3\" name=\"Both\" visible=\"true\"><objects>"
             "<group id=\"10\"><transform g=\"96\"/><obj id=\"11\"/><obj id=\"12\"/></group>" +
             Shape(11) + Shape(12) +
             "</objects></layer_folder></layers></page></pages></vexo2_data></vexora>"));
    CRV_VexoObject& group = Object(10);
    EXPECT_EQ(group.children.size(), 2);
    EXPECT_DOUBLE_EQ(group.GetX(), 1);
    EXPECT_DOUBLE_EQ(Object(12).GetX(), 1);
}

TEST_F(ProjectFile, OpensTheEarlierFormat) {
    ASSERT_TRUE(
        Open("<vexora><vexo_data mat_size=\"24x12\" mat_units=\"mm\" mat_zoom=\"2.5\"><pages>"
             "<page name=\"Old\"><layers><layer name=\"My layer\" color=\"221\"><objects>" +
             Shape(1) + Shape(2) + Shape(3) +
             "</objects></layer></layers></page></pages></vexo_data></vexora>"));
    EXPECT_EQ(document.mat_width, 24000);
    EXPECT_EQ(document.material_width, 24000);
    EXPECT_EQ(document.units, MatUnits::Millimetres);
    EXPECT_DOUBLE_EQ(document.zoom, 2.5);
    ASSERT_EQ(document.pages.size(), 1u);
    std::vector<std::string> names;
    for (const auto& row : document.pages[0]->layers) {
        names.push_back(row->name);
        EXPECT_EQ(row->color, 221u);
        EXPECT_EQ(row->Objects().size(), 1u);
    }
    EXPECT_THAT(names, ElementsAre("My_layer", "My_layer", "My_layer"));
    DocumentSetZoom(document, 1);
}

TEST_F(ProjectFile, OpensProjectsOfAnotherProgram) {
    DefaultKeepAspectRatio = true;
    ASSERT_TRUE(
        Open("<vexora><cricut_data mat_size_x=\"12\" mat_size_y=\"12\">"
             "<group_data x=\"2\" y=\"3\" angle=\"90\"><shape x=\"0\" y=\"0\" w=\"4\" h=\"1\">" +
             std::string(kSquare) + "</shape></group_data></cricut_data></vexora>"));
    DefaultKeepAspectRatio = false;
    EXPECT_EQ(document.mat_height, 12000);
    EXPECT_EQ(document.orientation, MatOrientation::Horizontal);
    ASSERT_EQ(document.pages.size(), 1u);
    ASSERT_EQ(document.pages[0]->layers.size(), 1u);
    const CRV_VexoLayer& row = **document.pages[0]->layers.begin();
    EXPECT_EQ(row.name, "<Group>");
    const CRV_VexoObject& group = *row.Objects().front();
    EXPECT_NEAR(group.GetX(), 2, 1e-9);
    EXPECT_NEAR(group.GetY(), 3, 1e-9);
    EXPECT_NEAR(group.GetWidth(), 1, 1e-9);
    EXPECT_NEAR(group.GetHeight(), 4, 1e-9);
}

TEST_F(ProjectFile, SavesTheStatedLayout) {
    ASSERT_TRUE(OpenRows(Row(4, Shape(5, "name=\"Box\""))));
    const std::string text = Save();
    EXPECT_THAT(text, StartsWith("<xml version=\"1.0\" encoding=\"UTF-8\">\r\n"
                                 "<vexora version_major=\"" +
                                 std::to_string(kVersionMajor) + "\" version_minor=\"" +
                                 std::to_string(kVersionMinor) +
                                 "\""
                                 " product=\"vexo3\">\r\n<project_notes title=\"\""));
    EXPECT_THAT(text, HasSubstr("<vexo2_data mat_size=\"12x12\" mat_wu=\"12000\""));
    EXPECT_THAT(text,
                HasSubstr("tool_type=\"arrow\" >\r\n<pages current=\"0\">\r\n<page id=\"1\""));
    EXPECT_THAT(text, HasSubstr("<shape  id=\"5\" name=\"Box\" library=\"\" fill_type=\"color\""));
    EXPECT_THAT(text, HasSubstr("rotate_type=\"angle\" >\r\n<transform a=\"1\" b=\"0\""));
    EXPECT_THAT(text,
                HasSubstr("<path i=\"1\" t=\"e\" xmin=\"0\" xmax=\"96\" ymin=\"0\""
                          " ymax=\"96\" >\r\n<pt i=\"1\" x=\"0\" y=\"0\" t=\"l\" a=\"c\" />"));
    EXPECT_THAT(text, testing::EndsWith("</vexo2_data>\r\n</vexora>\r\n\r\n</xml>\r\n"));
    EXPECT_THAT(text, Not(HasSubstr("cut_machine")));

    CRV_ImagePng preview;
    ASSERT_TRUE(ReadProjectPreview(In("saved.vexd3"), preview));
    EXPECT_EQ(preview.width, 240);
    EXPECT_EQ(preview.height, 240);
}

TEST_F(ProjectFile, APreviewIsASmallPicture) {
    CRV_Image large;
    ASSERT_TRUE(large.SetPixels(24, 4000, 2000));
    const std::vector<std::uint8_t> png = EncodePngMemory(large);
    std::ofstream(In("large.vexd3"))
        << "<xml><vexora><preview data=\"" << Base64Encode(png) << "\"/></vexora></xml>";
    CRV_ImagePng preview;
    EXPECT_FALSE(ReadProjectPreview(In("large.vexd3"), preview));
}

TEST_F(ProjectFile, ASmallPreviewIsReadWithoutTheRest) {
    for (const int size : {10, 400}) {
        std::vector<std::uint8_t> noise(static_cast<std::size_t>(size * size * 3));
        std::mt19937 random(1);
        for (std::uint8_t& value : noise) value = static_cast<std::uint8_t>(random());
        CRV_Image picture;
        ASSERT_TRUE(picture.SetPixels(24, size, size, noise));
        const std::string head = "<xml><vexora><project_notes/><preview data=\"" +
                                 Base64Encode(EncodePngMemory(picture)) + "\"/>";
        std::ofstream(In("whole.vexd3")) << head << "</vexora></xml>";
        std::ofstream(In("cut.vexd3")) << head << "<vexo2_data><pages";
        CRV_ImagePng preview;
        ASSERT_TRUE(ReadProjectPreview(In("whole.vexd3"), preview));
        EXPECT_EQ(preview.width, size);
        EXPECT_EQ(ReadProjectPreview(In("cut.vexd3"), preview), size == 10);
    }
}

TEST_F(ProjectFile, HugeNumbersAreNotSavedAsNone) {
    ASSERT_TRUE(OpenRows(Row(4,
                             "<shape id=\"5\"><outlines emw=\"1\" emh=\"1\"><path i=\"1\" t=\"e\">"
                             "<pt i=\"1\" x=\"1e300\" y=\"0\"/><pt i=\"2\" x=\"9\" y=\"1e250\"/>"
                             "<pt i=\"3\" x=\"9\" y=\"9\"/></path></outlines>"
                             "<transform a=\"1e300\" e=\"-1e200\"/></shape>")));
    const std::string text = Save();
    EXPECT_THAT(text, Not(HasSubstr("nan\"")));
    EXPECT_THAT(text, Not(HasSubstr("inf\"")));
}

TEST_F(ProjectFile, LeavesOutLinesThatAreNothingButHandles) {
    ASSERT_TRUE(OpenRows(Row(4,
                             "<shape id=\"5\"><outlines><path><pt x=\"9\"/><pt/></path><path/>"
                             "<path><pt t=\"co\"/><pt x=\"9\" t=\"co\"/><pt t=\"co\"/></path>"
                             "</outlines></shape>")));
    EXPECT_EQ(document.current_page->layers.Front()->GetObject(0)->sub_paths.size(), 1u);
}

TEST_F(ProjectFile, SavingAgainChangesNoByte) {
    std::mt19937 random(5);
    auto page = std::make_unique<CRV_VexoPage>();
    for (int i = 0; i < 5; ++i) {
        auto group = std::make_unique<CRV_VexoObjectGroup>();
        for (int n = 0; n < 3; ++n) {
            auto shape = MakeRandomShape(random);
            shape->RotateSkew(n * 17.3, n * 17.3);
            shape->SetStyle(static_cast<ObjectStyle>(n), true);
            shape->SetDashPattern(GetLineStyleLibrary()->styles[2].get());
            shape->AddDigiId(70000 + static_cast<std::uint32_t>(n), true);
            group->AddChild(std::move(shape));
        }
        group->Translate(i / 3.0, 0.1);
        PageAddObject(*page, std::move(group));
    }
    DocumentAppendPage(document, std::move(page));
    PageSelectAll(*document.current_page, true);

    Save();
    CRV_VexoVexd first, second;
    ASSERT_TRUE(ReadProjectFile(first, document, In("saved.vexd3"), 0));
    const std::string once = Save();
    ASSERT_TRUE(ReadProjectFile(second, document, In("saved.vexd3"), 0));
    EXPECT_EQ(once, Save());
    EXPECT_EQ(document.current_page->selection.Objects().size(), 5u);
}

TEST_F(ProjectFile, KeepsWhatThisMachineLacks) {
    const std::string text =
        "<group_text id=\"8\" name=\"Hello\" font=\"Lost &amp; found\" ><transform g=\"5\"/>"
        "<glyph char=\"72\"><font src=\"sys\"/></glyph></group_text>";
    ASSERT_TRUE(OpenRows(
        "<layer id=\"2\" stype=\"text\"><objects>" + text + "</objects></layer>" +
        Row(3,
            Shape(9,
                  "stroke_type=\"pen\" stroke_pen_color=\"5\" stroke_pen_name=\"Rose\""
                  " stroke_pen_set_name=\"Lost\" stroke_sz=\"2\" stroke_d1=\"7\""
                  " stroke_g1=\"9\"",
                  "<rhinestone name=\"Ruby\" sizemm=\"3\"/><pattern_fill img_src2=\"a.png\"/>"))));
    const std::string saved = Save();
    EXPECT_THAT(saved,
                HasSubstr("<group_text id=\"8\" name=\"Hello\" font=\"Lost &amp; found\" >"));
    EXPECT_THAT(saved, HasSubstr("<glyph char=\"72\" >\r\n<font src=\"sys\" />\r\n</glyph>"));
    EXPECT_THAT(saved, HasSubstr("stroke_pen_color=\"5\" stroke_pen_name=\"Rose\""
                                 " stroke_pen_set_name=\"Lost\""));
    EXPECT_THAT(saved, HasSubstr("stroke_sz=\"2\" stroke_custom=\"false\" stroke_d1=\"7\""));
    EXPECT_THAT(saved, HasSubstr("<rhinestone name=\"Ruby\" sizemm=\"3\" />"));
    EXPECT_THAT(saved, HasSubstr("<pattern_fill img_src2=\"a.png\" />"));

    // Until the user chooses something else.
    CRV_VexoStrokePen pen;
    pen.name = "Mine";
    Object(9).SetStrokePen(&pen);
    Object(9).SetDashPattern(GetLineStyleLibrary()->styles[3].get());
    const std::string changed = Save();
    EXPECT_THAT(changed, HasSubstr("stroke_pen_name=\"Mine\""));
    EXPECT_THAT(changed, HasSubstr("stroke_d1=\"5\" stroke_g1=\"2\""));
    EXPECT_THAT(changed, Not(HasSubstr("Rose")));
}

TEST_F(ProjectFile, ReadsAttributesAsStated) {
    ASSERT_TRUE(OpenRows(Row(
        2, Shape(1, "cutdraw_type=\"score\" fill_type=\"mixed\" style=\"mixed\" visible=\"1\"") +
               Shape(2, "z=\"2\" z2=\"900\" z3=\"901\" stroke_sz=\"0\" stroke_d1=\"6\"") +
               Shape(3, "z=\"4000000000\" z1=\"7\" z9=\"7\" z10=\"8\" fill_color=\"4294967295\"") +
               Shape(4, "stroke_sz=\"2\" stroke_custom=\"true\" stroke_d1=\"11\""))));
    const auto& styles = GetLineStyleLibrary()->styles;
    EXPECT_EQ(Object(1).appearance.cutdraw_type, CutDrawType::Cut);
    EXPECT_EQ(Object(1).GetDashPattern(), styles[1].get());
    EXPECT_EQ(Object(1).appearance.fill_type, FillType::Color);
    EXPECT_EQ(Object(1).appearance.style, ObjectStyle::Normal);
    EXPECT_FALSE(Object(1).visible);
    EXPECT_THAT(Object(2).content_ids, ElementsAre(900u));
    EXPECT_EQ(Object(2).GetDashPattern(), nullptr);
    EXPECT_THAT(Object(3).content_ids, ElementsAre(7u, 8u));
    EXPECT_EQ(Object(3).appearance.fill_color, 0xFFFFFFFFu);
    ASSERT_EQ(styles.size(), 7u);
    EXPECT_EQ(Object(4).GetDashPattern(), styles[6].get());
    EXPECT_EQ(styles[6]->count, 2);
}

TEST_F(ProjectFile, HostileNamesStayValidXml) {
    const std::string hostile = "\"<>&'\n\r\t\x01 ]]> Übermaß 漢字 😀 --> &#0;";
    const std::string not_even_text = "\x80\xff\xc2<";
    auto page = std::make_unique<CRV_VexoPage>();
    auto shape = MakeBox(0, 0, 96, 96);
    shape->name = shape->library = hostile;
    PageAddObject(*page, std::move(shape));
    PageSetName(*page, hostile);
    (*page->layers.begin())->name = hostile;
    DocumentAppendPage(document, std::move(page));
    document.notes = {hostile, not_even_text, hostile, hostile, hostile, 0};
    const std::string once = Save();
    const std::string command = "xmllint --huge --noout '" + In("saved.vexd3") + "'";
    EXPECT_EQ(std::system(command.c_str()), 0);

    CRV_VexoVexd file;
    ASSERT_TRUE(ReadProjectFile(file, document, In("saved.vexd3"), 0));
    EXPECT_THAT(document.notes.notes, HasSubstr("\"<>&'\n\r\t"));
    EXPECT_THAT(document.notes.notes, HasSubstr("Übermaß 漢字 😀"));
    EXPECT_EQ(once, Save());
}

// ---- other files than projects

TEST_F(ProjectFile, MergesPagesUnderNewIds) {
    ASSERT_TRUE(OpenRows(Row(4, Shape(5))));
    document.notes.title = "Mine";
    const std::string saved = Save();
    CRV_VexoVexd file;
    ASSERT_TRUE(ReadProjectFile(file, document, In("saved.vexd3"), ProjectReadFlags::Merge));
    ASSERT_EQ(document.pages.size(), 2u);
    EXPECT_EQ(document.current_page, document.pages[1].get());
    EXPECT_THAT(document.pages[1]->name, testing::EndsWith(" (saved)"));
    EXPECT_NE(document.pages[0]->id, document.pages[1]->id);
    EXPECT_EQ(document.pages[1]->FindObject(5), nullptr);
    EXPECT_EQ(document.notes.title, "Mine");

    // A lone page without rows makes room.
    DocumentClearPages(document);
    DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    ASSERT_TRUE(ReadProjectFile(file, document, In("saved.vexd3"), ProjectReadFlags::Merge));
    EXPECT_EQ(document.pages.size(), 1u);
}

TEST_F(ProjectFile, UndoRestoresOnePageOrAll) {
    const auto write = [&](const char* name, unsigned flags) {
        CRV_XmlWriter writer;
        ASSERT_TRUE(writer.Open(In(name)));
        DocumentWriteXmlBody(document, writer, flags);
        ASSERT_TRUE(writer.Close());
    };
    const auto undo = [&](const char* name) {
        CRV_VexoVexd file;
        EXPECT_TRUE(ReadProjectFile(file, document, In(name), ProjectReadFlags::UndoRestore));
    };
    ASSERT_TRUE(OpenRows(Row(4, Shape(5))));
    DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    document.current_page = document.pages[0].get();
    const int page_id = document.current_page->id;
    const int number = document.next_page.number;
    write("one", DocumentXmlFlags::UndoPage);
    write("all", DocumentXmlFlags::UndoAllPages);
    EXPECT_THAT(FileReadText(In("one")).value(),
                HasSubstr("<vexo_undo page_index=\"" + std::to_string(number) + "\" page=\"" +
                          std::to_string(page_id) + "\" />\r\n<vexo2_data"));

    Object(5).Translate(3, 3);
    undo("one");
    EXPECT_EQ(document.pages.size(), 2u);
    EXPECT_EQ(document.current_page->id, page_id);
    EXPECT_DOUBLE_EQ(Object(5).GetX(), 0);

    DocumentDeletePage(document, document.pages[0].get());
    undo("one");
    EXPECT_EQ(document.pages.size(), 1u) << "the page is gone, so nothing takes its place";
    undo("all");
    ASSERT_EQ(document.pages.size(), 2u);
    EXPECT_EQ(document.pages[0]->id, page_id);
    EXPECT_EQ(document.next_page.number, number);

    // The open command takes what earlier versions left after a crash for a project.
    write("recovered", DocumentXmlFlags::Project);
    CRV_VexoVexd file;
    ASSERT_TRUE(ReadProjectFile(file, document, In("recovered"), 0));
    EXPECT_EQ(document.pages.size(), 2u);
}

TEST_F(ProjectFile, StoredIdsAreNeverGivenAgain) {
    ASSERT_TRUE(
        Open("<vexora><vexo2_data><pages>"
             "<page id=\"90001\"><layers>" +
             Row(90002, Shape(90003) + Shape(90003)) +
             "</layers></page><page id=\"90001\"><layers/></page>"
             "</pages></vexo2_data></vexora>"));
    EXPECT_EQ(document.pages[0]->id, 90001);
    EXPECT_GT(document.pages[1]->id, 90001);
    const auto& objects = (*document.pages[0]->layers.begin())->Objects();
    ASSERT_EQ(objects.size(), 2u);
    EXPECT_EQ(objects[0]->id, 90003);
    EXPECT_GT(objects[1]->id, 90003);
    EXPECT_GT(CRV_VexoObjectShape().id, objects[1]->id);
    EXPECT_GT(CRV_VexoPage().id, document.pages[1]->id);
    EXPECT_GT(CRV_VexoLayer(*document.pages[0], false).id, 90002);
}

// ---- files that are no projects, or not any more

TEST_F(ProjectFile, WithoutProjectDataNothingIsTouched) {
    ASSERT_TRUE(OpenRows(Row(4, Shape(5))));
    document.notes.title = "Mine";
    const std::string before = Save();
    for (const char* content :
         {"", "<vexora/>", "<vexora><project_notes title=\"Other\"/></vexora>", "<vexo_data/>",
          "<pen_set><pen/></pen_set>"}) {
        EXPECT_FALSE(Open(content)) << content;
        EXPECT_EQ(before, Save()) << content;
    }
    CRV_VexoVexd file;
    EXPECT_FALSE(ReadProjectFile(file, document, In("missing"), 0));
    EXPECT_EQ(file.status, ProjectFileStatus::NotReadable);
    EXPECT_FALSE(WriteProjectFile(document, file, In("no/such/folder/a.vexd3")));
    EXPECT_EQ(file.status, ProjectFileStatus::NotCreated);
}

TEST_F(ProjectFile, DamagedFilesOpenOrFail) {
    ASSERT_TRUE(
        Open("<vexora><project_notes title=\"T\"/><vexo2_data mat_wu=\"12000\"><pages>"
             "<page id=\"1\"><selection><select id=\"10\"/></selection><layers>"
             "<layer_folder id=\"3\" stype=\"group\"><objects><group id=\"10\">"
             "<transform g=\"96\"/><obj id=\"11\"/></group></objects><layers>" +
             Row(4, Shape(11,
                          "z=\"1\" z1=\"5\" stroke_sz=\"2\" stroke_d1=\"6\""
                          " stroke_g1=\"6\"",
                          "<lattice line=\"a\"/>")) +
             "</layers></layer_folder></layers></page></pages></vexo2_data></vexora>"));
    Save();
    // Without the preview's thousands of letters.
    std::string whole = FileReadText(In("saved.vexd3")).value();
    whole.erase(whole.find("<preview"), whole.find("<vexo2_data") - whole.find("<preview"));

    DocumentClearPages(document);
    for (std::size_t length = 0; length < whole.rfind("</xml>") + 6; ++length) {
        ASSERT_FALSE(OpenBytes(whole.substr(0, length))) << length;
        ASSERT_TRUE(document.pages.empty()) << length;
    }
    std::mt19937 random(3);
    int opened = 0;
    for (int i = 0; i < 3000; ++i) {
        std::string damaged = whole;
        damaged[random() % damaged.size()] = static_cast<char>(random());
        if (i % 3 == 0) damaged[random() % damaged.size()] = "0123456789-e."[random() % 13];
        if (!OpenBytes(damaged)) continue;
        ++opened;
        if (document.current_page) PagePicture(document, 10);
    }
    EXPECT_GT(opened, 300);
}

}  // namespace
