#include "fileio/pdf/pdf_importer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numbers>

#include "document/object/group.h"
#include "document/style/line_style_library.h"
#include "foundation/files.h"
#include "foundation/string_buffer.h"
#include "tests/foundation/temporary_folder.h"

namespace {

std::string MakeStream(const std::string& entries, const std::string& content) {
    return "<<" + entries + FormatText("/Length %zu>>stream\n", content.size()) + content +
           "\nendstream";
}

// A file of one page with that content. Further objects count from 5.
std::string MakePdf(const std::string& content, const std::string& page_entries = "",
                    const std::vector<std::string>& further_objects = {},
                    const std::string& catalog_entries = "") {
    std::vector<std::string> objects = {
        "<</Type/Catalog/Pages 2 0 R" + catalog_entries + ">>",
        "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 720 720]/Contents 4 0 R" + page_entries + ">>",
        MakeStream("", content),
    };
    objects.insert(objects.end(), further_objects.begin(), further_objects.end());
    const std::size_t count = objects.size() + 1;
    std::string file = "%PDF-1.4\n",
                table = FormatText("xref\n0 %zu\n0000000000 65535 f \n", count);
    int number = 0;
    for (const std::string& object : objects) {
        table += FormatText("%010zu 00000 n \n", file.size());
        file += FormatText("%d 0 obj\n", ++number) + object + "\nendobj\n";
    }
    const std::size_t start = file.size();
    return file + table +
           FormatText("trailer\n<</Size %zu/Root 1 0 R>>\nstartxref\n%zu\n%%%%EOF\n", count, start);
}

class PdfImport : public WithTemporaryFolder {
protected:
    std::unique_ptr<CRV_VexoObject> Import(const std::string& file) {
        EXPECT_TRUE(FileWriteAll(In("page.pdf"), file));
        return CRV_VexoObjectImporterPdf().Import(In("page.pdf"));
    }
    std::unique_ptr<CRV_VexoObject> ImportContent(const std::string& content) {
        return Import(MakePdf(content));
    }
    // Their widths in points, with a "w" for white ones and an "s" for those with a stroke.
    std::string Shapes(const std::string& file) {
        EXPECT_TRUE(FileWriteAll(In("page.pdf"), file));
        CRV_VexoObjectImporterPdf importer;
        const auto page = importer.Import(In("page.pdf"));
        notes_ = importer.GetNotes();
        std::string shapes;
        for (int i = 0; page && i < static_cast<int>(page->children.size()); ++i) {
            const CRV_VexoObject& shape = *page->GetChild(i);
            shapes += FormatText(i == 0 ? "%.0f" : " %.0f", shape.GetWidth() * 72);
            if (shape.appearance.fill_color == 0xFFFFFF) shapes += 'w';
            if (shape.appearance.stroke_type != StrokeType::None) shapes += 's';
        }
        return shapes;
    }

    unsigned notes_ = 0;
};

TEST_F(PdfImport, PaintedPathsComeUprightAndInInches) {
    const auto page = ImportContent(
        "0 0 720 720 re W n "  // only clips
        "q 2 0 0 2 0 0 cm 1 0 0 1 36 0 cm 1 0 0 rg 0 0 36 72 re f Q "
        "0 1 0 RG 216 0 m 288 0 l 288 72 l S "  // stays open
        "0 0 1 rg 360 0 m 432 0 l 432 72 l f "  // looks closed
        "0 0 m 5 5 10 10 y BT (text) Tj ET n");
    ASSERT_NE(page, nullptr);
    EXPECT_EQ(page->name, "page.pdf");
    ASSERT_EQ(page->children.size(), 3u);
    const CRV_VexoObject &box = *page->GetChild(0), &line = *page->GetChild(1),
                         &triangle = *page->GetChild(2);
    EXPECT_NEAR(page->GetX(), 0, 1e-9);
    EXPECT_NEAR(box.GetWidth(), 1, 1e-9);
    EXPECT_NEAR(box.GetHeight(), 2, 1e-9);
    EXPECT_NEAR(line.GetY() - box.GetY(), 1, 1e-9) << "both stand on the same line";
    EXPECT_EQ(box.appearance.fill_color, 0xFFu);
    EXPECT_EQ(box.appearance.stroke_type, StrokeType::None);
    EXPECT_EQ(line.appearance.fill_type, FillType::None);
    EXPECT_EQ(line.appearance.stroke_color, 0xFF00u);
    EXPECT_FALSE(line.sub_paths.front()->closed);
    EXPECT_TRUE(triangle.sub_paths.front()->closed);
}

TEST_F(PdfImport, StrokesThatRunIntoEachOtherAreOneArea) {
    const std::pair<const char*, std::size_t> lines[] = {
        {"f", 1}, {"F", 1}, {"f*", 2}, {"1 0 0 RG B", 2}, {"B", 1}, {"B*", 2}, {"b*", 2}, {"S", 2}};
    for (const auto& [paints, count] : lines) {
        const auto cross = ImportContent("0 40 90 10 re 40 0 10 90 re " + std::string(paints));
        ASSERT_NE(cross, nullptr);
        ASSERT_EQ(cross->children.size(), 1u);
        EXPECT_EQ(cross->GetChild(0)->sub_paths.size(), count) << paints;
    }
}

TEST_F(PdfImport, WhatIsFilledAndStrokedIsOneShape) {
    struct Case {
        const char* content;
        std::size_t shapes;
        bool closed = true;
    };
    const Case cases[] = {
        {"0 0 90 90 re f 0 0 90 90 re S", 1},
        {"0 0 90 90 re B", 1},
        {"0 0 90 90 re S 0 0 90 90 re f", 1},
        // Only one of them has the closing step.
        {"0 0 m 90 0 l 90 90 l f 0 0 m 90 0 l 90 90 l h S", 1},
        {"0 0 m 90 0 l 90 90 l h f* 0 0 m 90 0 l 90 90 l S", 1},
        {"0 0 m 90 0 l 90 90 l f 0 0 m 90 0 l 90 90 l S", 1, false},
        // Other numbers, another start and the other way, and something is clipped between.
        {"10 20 90 30 re f* q 9 9 99 99 re W n q 1 0 0 1 10 20 cm [3 2] 0 d 4 w "
         "0 30.002 m 90 30 l 90 0 l 0 0 l s Q Q",
         1},
        {"0 0 m 0 9 9 9 9 0 c h f 9 0 m 9 9 0 9 0 0 c h 5 5 m S", 1},
        // A ring, whose lines are stroked one after another.
        {"0 0 90 90 re 30 30 30 30 re f* 0 0 90 90 re S 30 30 30 30 re S", 1},
        {"0 0 90 90 re f 5 5 m S 0 0 90 90 re S", 1},
        {"0 0 90 90 re f 0 0 90 80 re S", 2},
        {"0 0 90 90 re f 0 0 90 90 re f", 2},
        {"0 0 90 90 re f 5 5 9 9 re f 0 0 90 90 re S", 3},
    };
    for (const Case& test : cases) {
        const auto page = ImportContent(std::string("1 0 0 rg 0 0 1 RG ") + test.content);
        ASSERT_NE(page, nullptr) << test.content;
        EXPECT_EQ(std::max<std::size_t>(page->children.size(), 1), test.shapes) << test.content;
        if (test.shapes > 1) continue;
        const CRV_VexoObject& shape = page->children.empty() ? *page : *page->GetChild(0);
        EXPECT_EQ(shape.appearance.fill_color, 0x0000FFu) << test.content;
        EXPECT_EQ(shape.appearance.stroke_type, StrokeType::Color) << test.content;
        EXPECT_EQ(shape.appearance.stroke_color, 0xFF0000u) << test.content;
        EXPECT_EQ(shape.sub_paths.front()->closed, test.closed) << test.content;
    }
}

TEST_F(PdfImport, WhatIsWhollyTransparentIsntThere) {
    const auto page = Import(
        MakePdf("/Clear gs 0 0 90 90 re f 9 9 9 9 re B q /Half gs 0 0 30 30 re f Q 0 0 50 50 re S",
                "/Resources<</ExtGState<</Clear<</ca 0/CA 1.0>>/Half<</ca 0.5>>>>>>"));
    ASSERT_NE(page, nullptr);
    ASSERT_EQ(page->children.size(), 3u);
    EXPECT_EQ(page->GetChild(0)->appearance.fill_type, FillType::None);
    EXPECT_EQ(page->GetChild(0)->appearance.stroke_type, StrokeType::Color);
    EXPECT_EQ(page->GetChild(1)->appearance.fill_type, FillType::Color);
}

TEST_F(PdfImport, ProtectedFilesThatAnybodyMayRead) {
    const auto page = CRV_VexoObjectImporterPdf().Import(TEST_DATA "/protected.pdf");
    ASSERT_NE(page, nullptr);
    EXPECT_NEAR(page->GetWidth(), 1, 1e-9);
    EXPECT_EQ(page->GetChild(0)->appearance.fill_color, 0xFFu);
}

// They are mostly shadows.
TEST_F(PdfImport, GroupsComeOnlyWhereThePageHasNothingElse) {
    const std::string symbol = "/Type/XObject/Subtype/Form/BBox[0 0 99 99]";
    const std::string form = symbol + "/Group<</S/Transparency>>";
    const std::vector<std::string> objects{
        MakeStream(form + "/Matrix[2 0 0 2 0 0]", "0 0 9 9 re f"),
        MakeStream(form, "/Box Do BT (text) Tj ET"),
        MakeStream(form + "/Resources<</XObject<</Inner 6 0 R>>>>", "q q /Inner Do"),
        MakeStream(form, "/Loop Do 0 0 9 9 re f"),
        MakeStream(form, "BT (text) Tj ET 0 0 9 9 re W n"),
        MakeStream(form + "/Filter/FlateDecode", "damaged"),
        MakeStream("/Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8", "0"),
        "(no form)",
        MakeStream(form, "0 g q 1 0 0 1 9 9 cm /Fade sh Q"),
        MakeStream(symbol, "0 0 7 7 re f"),
        MakeStream(form, "/Symbol Do"),
    };
    const std::string resources =
        "/Resources<</ExtGState<</Clear<</ca 0>>>>/XObject<</Box 5 0 R/Outer 6 0 R/Nested 7 0 R"
        "/Loop 8 0 R/Text 9 0 R/Damaged 10 0 R/Photo 11 0 R/Odd 12 0 R/Ground 13 0 R"
        "/Symbol 14 0 R/Around 15 0 R>>>>";
    struct Case {
        const char* content;
        const char* shapes;
        unsigned notes = 0;
    };
    const Case cases[] = {
        {"/Box Do 1 0 0 1 50 50 cm /Box Do", "18 18"},
        {"/Nested Do", "18", ImportNotes::NoTexts},
        {"0 0 40 40 re W /Box Do", "18"},
        {"5 5 m 5 5 l S /Loop Do /Text Do /Odd Do /None Do", "9", ImportNotes::NoTexts},
        {"/Box Do /Damaged Do", "18", ImportNotes::NotWhole},
        {"/Clear gs /Box Do", ""},
        {"0 0 5 5 re f /Text Do /Odd Do /None Do Do", "5", ImportNotes::NoTexts},
        {"/Box Do 0 0 5 5 re f", "5", ImportNotes::NotWhole},
        {"0 0 5 5 re f /Text Do /Nested Do", "5", ImportNotes::NotWhole | ImportNotes::NoTexts},
        {"0 0 5 5 re f /Damaged Do", "5", ImportNotes::NotWhole},
        {"0 0 5 5 re f /Clear gs /Box Do /Photo Do", "5"},
        // Other forms are only written once for several places.
        {"0 0 5 5 re f /Symbol Do 1 0 0 1 50 50 cm /Symbol Do", "5 7 7"},
        {"/Symbol Do /Box Do", "7 18"},
        {"0 0 5 5 re f /Around Do", "5", ImportNotes::NotWhole},
        // Gradients of the page are mostly the ground for them.
        {"q 0 0 90 90 re W n /Fade sh Q /Box Do", "90w 18"},
        {"q 0 0 90 90 re W n /Ground Do Q", "90w"},
        {"0 0 5 5 re f q 0 0 90 90 re W n /Ground Do Q", "5 90w"},
        {"0 0 5 5 re f q 0 0 90 90 re W n /Clear gs /Ground Do Q", "5"},
        // Pictures never come. Many programs paint the paper.
        {"/Photo Do", "", ImportNotes::NoPictures},
        {"1 g 0 0 720 720 re f /Photo Do", "", ImportNotes::NoPictures},
        {"1 g 0 0 720 720 re f 0 g 0 0 5 5 re f", "5"},
        {"1 g 0 0 720 720 re f", "720w"},
        {"1 g 0 0 720 720 re f BT (letters) Tj ET", "", ImportNotes::NoTexts},
        {"1 g 0 0 m 720 0 l 720 720 l 9 720 l 9 9 l 0 9 l f 0 0 5 5 re f", "720w 5w"},
        {"1 g 0 0 720 720 re 9 9 5 5 re f* /Photo Do", "720w", ImportNotes::NoPictures},
        {"0 0 5 5 re f BI /W 1 /H 1 /BPC 8 /CS /G ID 0 EI 0 0 6 6 re f", "5 6",
         ImportNotes::NoPictures},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(Shapes(MakePdf(test.content, resources, objects)), test.shapes) << test.content;
        EXPECT_EQ(notes_, test.notes) << test.content;
    }
}

TEST_F(PdfImport, TextsThatShowAreToldOf) {
    const std::pair<const char*, bool> cases[] = {
        {"(text) Tj", true},
        {"[-200 (te) 30 <7874>] TJ", true},
        {"0 0 (text) \"", true},
        {"(text) '", true},
        {"1 Tr (text) Tj", true},
        {"<00030024> Tj", true},
        {"3 Tr (a scanned page) Tj", false},
        {"q 3 Tr Q (text) Tj", true},
        {"() Tj [( ) 9 ()] TJ <00030003> Tj Tj [] TJ", false},
        {"/Clear gs (text) Tj", false},
        {"/Clear gs 1 Tr (text) Tj", true},
        {"/OC /Off BDC (text) Tj EMC", false},
        {"7 Tr (filled with a gradient) Tj ET /Fade sh BT", true},
        {"7 Tr (only clips) Tj", false},
    };
    for (const auto& [text, shows] : cases) {
        const std::string file =
            MakePdf("0 0 9 9 re f BT " + std::string(text) + " ET",
                    "/Resources<</ExtGState<</Clear<</ca 0>>>>/Properties<</Off 5 0 R>>>>",
                    {"<</Type/OCG/Name(off)>>"}, "/OCProperties<</OCGs[5 0 R]/D<</OFF[5 0 R]>>>>");
        EXPECT_EQ(Shapes(file), "9") << text;
        EXPECT_EQ(notes_, shows ? ImportNotes::NoTexts + 0U : 0U) << text;
    }
}

TEST_F(PdfImport, LinesThatCantBeSeenDontCome) {
    const std::string cross = "0 40 90 10 re 40 0 10 90 re ";
    const std::string larger = "3 0 0 3 0 0 cm ";
    std::string code = "1 w ";
    unsigned squares = 0;
    for (const auto& [left, low] : {std::pair{0, 0}, std::pair{14, 0}, std::pair{0, 14}})
        for (int i = 0; i < 49; ++i)
            if (const int x = i % 7, y = i / 7; std::max(std::abs(x - 3), std::abs(y - 3)) != 2) {
                code +=
                    FormatText("%d %d.5 m %d %d.5 l ", left + x, low + y, left + x + 1, low + y);
                ++squares;
            }
    const std::string mark =
        "0 0 7 1 re f 0 6 7 1 re f 0 1 1 4.99 re f 6 1 1 5 re f 2 2 3 3 re f 1 0 0 1 ";
    for (const auto& [content, lines] : {
             std::pair{cross + "B", 1U},
             // Half of the stroke is seen through the fill, or on a pattern.
             std::pair{"/Half gs " + cross + "B", 2U},
             std::pair{"/Pattern cs /None scn 1 G " + cross + "B", 2U},
             // A code to scan, in strokes; a thinner pen draws lines.
             std::pair{larger + code + "S", 9U},
             std::pair{larger + code + "f " + code + "S", 9U},
             std::pair{larger + code + ".5 w S", squares},
             // One in shapes that stand side by side.
             std::pair{larger + mark + "14 0 cm " + mark + "0 14 cm " + mark + "0 0 cm", 9U},
             // A border that is drawn within the shape.
             std::pair{std::string("2 w 0 0 90 90 re f 1 1 88 88 re S"), 1U},
         }) {
        const auto page = Import(MakePdf(content, "/Resources<</ExtGState<</Half<</ca .5>>>>>>"));
        ASSERT_NE(page, nullptr) << content;
        ASSERT_EQ(page->children.size(), 1U) << content;
        EXPECT_EQ(page->GetChild(0)->sub_paths.size(), lines) << content;
    }
}

// The dashes and gaps of each shape in points, or a "-" for a whole line.
std::string Dashes(const CRV_VexoObject* page) {
    std::string text;
    for (int i = 0; page && i < static_cast<int>(page->children.size()); ++i) {
        if (i > 0) text += ", ";
        const CRV_VexoLineStyle* const style = page->GetChild(i)->GetDashPattern();
        if (!style) text += '-';
        for (int j = 0; style && j < style->count; ++j)
            text += FormatText(j == 0 ? "%.3g" : " %.3g",
                               style->lengths[static_cast<std::size_t>(j)] * 72 / 96);
    }
    return text;
}

TEST_F(PdfImport, DashedLinesStayDashed) {
    LineStyleLibraryLoadDefaults(*CreateLineStyleLibrary());
    const std::string line = " 0 0 m 90 0 l S ", box = " 0 0 90 60 re ";
    const std::string resources =
        "/Resources<</ExtGState<</Dashed<</D[[6 3]0]>>/Far<</D[5 0 R 0]>>/Whole<</D[[]0]>>"
        "/Thick<</LW 5>>/Odd<</D[]>>>>/XObject<</Fold 6 0 R>>>>";
    const std::vector<std::string> objects{
        "[9 3]", MakeStream("/Type/XObject/Subtype/Form/BBox[0 0 99 99]", line + "[3] 0 d" + line)};
    const std::pair<std::string, const char*> cases[] = {
        {"[6 3] 0 d" + line + "[] 0 d" + line, "6 3, -"},
        {"q [6 3] 2 d" + line + "Q" + line, "6 3, -"},
        {"[6 3] 0 d 0 -2 2 0 9 9 cm" + line + "-.5 0 0 .5 0 0 cm" + line, "12 6, 6 3"},
        {"[6 3] 0 d /Fold Do" + line, "6 3, 3 3, 6 3"},
        {"/Dashed gs /Thick gs /Odd gs" + line + "/Far gs" + line + "/Whole gs" + line,
         "6 3, 9 3, -"},
        // A dash follows a dash, has no length, or no gap behind it.
        {"[6] 0 d" + line + "[1 2 3] 0 d" + line, "6 6, 1 2 3 1 2 3"},
        {"2 w [0 12] 0 d" + line + "[6 3 0 3] 0 d" + line, "2 10, 6 3 1 2"},
        {"[6 0] 0 d" + line + "[6 0 6 3] 0 d" + line + "[6 3 4 0] 0 d" + line, "-, 12 3, 10 3"},
        {"[0 0] 0 d" + line + "[-6 3] 0 d" + line + "[6 3] 0 d [6 (3)] 0 d 0 d" + line,
         "-, -, 6 3"},
        // A shape that is filled, too, unless there is a whole line on it.
        {"[6 3] 0 d" + box + "B" + box + "f", "6 3, -"},
        {box + "f [6 3] 0 d" + box + "S", "6 3"},
        {box + "B [6 3] 0 d" + box + "S", "-"},
    };
    for (const auto& [content, dashes] : cases) {
        EXPECT_EQ(Dashes(Import(MakePdf(content, resources, objects)).get()), dashes) << content;
    }
    std::string many = "[";
    for (int i = 1; i < 500; ++i) many += FormatText("%d ", i);
    EXPECT_EQ(Dashes(ImportContent(many + "] 0 d" + line).get()), "1 2 3 4 5 6 7 8");

    // Whoever only looks at a drawing leaves no styles in the user's list.
    const std::size_t styles = GetLineStyleLibrary()->styles.size();
    ASSERT_TRUE(FileWriteAll(In("page.pdf"), MakePdf("[7 2] 0 d" + line)));
    CRV_VexoObjectImporterPdf importer;
    EXPECT_EQ(Dashes(importer.Import(In("page.pdf"), ImportFlags::Preview).get()), "-");
    EXPECT_EQ(GetLineStyleLibrary()->styles.size(), styles);
    EXPECT_EQ(Dashes(importer.Import(In("page.pdf")).get()), "7 2");
    EXPECT_EQ(importer.GetNotes(), ImportNotes::DashedLines + 0U);
    LineStyleLibraryDestroyAll();
}

TEST_F(PdfImport, TheFirstOfSeveralPagesTellsOfThem) {
    const std::string one = MakePdf("0 0 9 9 re f", "", {"[3 0 R 3 0 R 3 0 R]"}),
                      kids = "/Kids[3 0 R]/Count 1";
    std::string three = one;
    three.replace(three.find(kids), kids.size(), "/Kids 5 0 R /Count 3");
    CRV_VexoObjectImporterPdf importer;
    for (const auto& [file, pages] : {std::pair{three, 3}, std::pair{one, 1}}) {
        ASSERT_TRUE(FileWriteAll(In("page.pdf"), file));
        EXPECT_NE(importer.Import(In("page.pdf")), nullptr);
        EXPECT_EQ(importer.GetPageCount(), pages);
        EXPECT_EQ(importer.GetNotes(), pages > 1 ? ImportNotes::FurtherPages + 0U : 0U);
    }
}

// Many programs colour a shape by a rectangle that shows only inside of it.
TEST_F(PdfImport, WhatAClipShowsIsTheShape) {
    const std::string triangle = "0 0 m 60 0 l 30 40 l h W n ";
    for (const auto& [content, width, nodes] :
         {std::tuple{triangle + "0 0 60 40 re f", 60, 4U},
          std::tuple{triangle + "-9 -9 99 99 re f", 60, 4U},
          std::tuple{triangle + "0 0 30 40 re f", 30, 5U},
          std::tuple{triangle + "0 0 60 40 re S", 60, 5U},
          std::tuple{std::string("0 0 m 60 0 l 60 9 l 9 9 l 9 40 l 0 40 l h W n 0 0 60 40 re f"),
                     60, 7U},
          std::tuple{std::string("0 0 60 40 re W n 0 0 99 40 re f"), 99, 5U}}) {
        const auto page = ImportContent(content);
        ASSERT_NE(page, nullptr) << content;
        EXPECT_NEAR(page->GetWidth() * 72, width, 1e-6) << content;
        EXPECT_EQ(page->GetChild(0)->sub_paths.front()->nodes.size(), nodes) << content;
    }
}

TEST_F(PdfImport, WhatLiesBesideAClipStaysOut) {
    const std::pair<const char*, const char*> cases[] = {
        {"0 0 9 9 re f q 0 0 50 50 re W n 1 1 8 8 re f 70 0 7 7 re f Q 70 0 6 6 re f", "9 8 6"},
        {"0 0 9 9 re f q 0 0 50 50 re W n q 0 60 50 50 re W n 1 1 8 8 re f Q 1 1 7 7 re f Q",
         "9 7"},
        // So does what only touches it, alone or with a clip of its own.
        {"q 0 0 50 50 re W n 1 1 9 9 re f 50 0 48 50 re f q 50 0 50 50 re W n 0 0 99 50 re f Q Q",
         "9"},
        {"0 0 9 9 re f .8 .6 -.6 .8 99 0 cm 0 0 50 50 re W n 1 1 5 5 re f 50 0 50 50 re f", "9 7"},
        // A line may have a clip of its own, in rounded numbers.
        {"0 0 9 9 re f q 0 50 60 0 re W n 0 49.9 60 .2 re f Q", "9 60"},
        // The page is one, too. What lies on its edge stays, and so does a stroke that reaches it.
        {"0 0 9 9 re f 0 720.5 m 8 720.5 l S 0 730 m 7 730 l S 30 w 0 730 m 6 730 l S", "9 8s 6s"},
        {"q 0 0 50 50 re W n 1 1 9 9 re f q 60 0 20 20 re W n /Fade sh Q 1 1 8 8 re f Q", "9 8"},
        // It is better than nothing.
        {"q 0 0 50 50 re W n 70 0 9 9 re f Q 800 0 8 8 re S", "9 8s"},
    };
    for (const auto& [content, shapes] : cases)
        EXPECT_EQ(Shapes(MakePdf(content)), shapes) << content;
}

TEST_F(PdfImport, AGradientIsTheOutlineThatItShowsIn) {
    const std::pair<const char*, const char*> cases[] = {
        {"q 0 0 90 90 re W n /Fade sh Q 5 5 9 9 re f", "90w 9"},
        {"q 0 0 90 90 re W n /Fade sh /Fade sh Q 0 0 90 90 re S", "90ws"},
        {"q 0 0 90 90 re W n Q /Fade sh 5 5 9 9 re f", "9"},
        {"q 0 0 90 90 re W n q 5 5 20 20 re W n /Fade sh Q Q", "20w"},
        {"0 0 90 90 re f q 0 0 90 90 re W n /Fade sh Q q 0 0 90 90 re W n /Fade sh Q", "90w"},
        {"q 0 0 90 90 re W n /Fade sh Q q 0 0 90 90 re W n 5 5 9 9 re f 5 5 8 8 re f Q", "90w 9 8"},
        // Behind the shape may come a frame for it.
        {"q 0 0 m 60 0 l 30 40 l h W* n q 1 0 0 1 -9 0 cm 0 0 99 40 re W n /Fade sh Q Q", "60w"},
        {"q 0 0 m 60 0 l 30 40 l h W n q 30 -40 m 100 30 l 30 100 l -40 30 l h W n /Fade sh Q Q",
         "60w"},
        {"q 0 0 m 60 0 l 30 40 l h W n q 30 0 m 45 15 l 30 30 l 15 15 l h W n /Fade sh Q Q", "30w"},
        // It can be written in pieces.
        {"q 0 0 m 60 0 l 30 40 l h W n q 0 0 20 40 re W n /Fade sh Q q 20 0 20 40 re W n /Fade sh "
         "Q q 40 0 20 40 re W n /Fade sh Q Q",
         "60w"},
        // Or it is a card inside of a round one.
        {"q 0 45 m 0 105 90 105 90 45 c 90 -15 0 -15 0 45 c h W n q 15 15 20 20 re W n /Fade sh Q "
         "q 55 55 20 20 re W n /Fade sh Q Q",
         "20w 20w"},
        // The page, and a rectangle around several things, are no shapes.
        {"0 0 720 720 re W n /Fade sh 5 5 9 9 re f", "9"},
        {"0 0 720 720 re W n /Fade sh", "720w"},
        {"q 0 0 90 90 re W n /Fade sh 5 5 9 9 re f Q", "9"},
        {"q 0 0 90 90 re W n 5 5 9 9 re f q 0 0 8 8 re W n /Fade sh Q /Fade sh Q", "9 8w"},
        {"q 0 0 m 60 0 l 30 40 l h W n /Fade sh 5 5 9 9 re f Q", "60w 9"},
        {"/Clear gs 0 0 90 90 re W n /Fade sh", ""},
        {"q 0 0 90 90 re W n BT 7 Tr (letters) Tj ET /Fade sh Q", ""},
    };
    for (const auto& [content, shapes] : cases)
        EXPECT_EQ(Shapes(MakePdf(content, "/Resources<</ExtGState<</Clear<</ca 0>>>>>>")), shapes)
            << content;
}

// The stroke has curves, the outline that the gradient shows in has corners.
TEST_F(PdfImport, AStrokeAroundAGradientIsCutOnce) {
    constexpr int kCorners = 60;
    const std::string circle =
        " 45 0 m 45 25 25 45 0 45 c -25 45 -45 25 -45 0 c -45 -25 -25 -45 0 -45 c "
        "25 -45 45 -25 45 0 c h S";
    std::string clip = "q 1 0 0 1 99 99 cm q 45 0 m";
    for (int i = 1; i <= kCorners; ++i)
        clip += FormatText(" %f %f l", 45 * std::cos(i * 2 * std::numbers::pi / kCorners),
                           45 * std::sin(i * 2 * std::numbers::pi / kCorners));
    const auto page = ImportContent(clip + " h W n /Fade sh Q" + circle);
    ASSERT_NE(page, nullptr);
    ASSERT_EQ(page->children.size(), 1U);
    EXPECT_EQ(page->GetChild(0)->appearance.fill_color, 0xFFFFFFU);
    EXPECT_EQ(page->GetChild(0)->sub_paths.front()->nodes.size(), 13U) << "four curves";
}

TEST_F(PdfImport, StripsThatOnlyShowAGradientAreOneShape) {
    struct Strips {
        int count;
        double color_step;  // of 255
        double width;       // of the 90 points that they share
        const char* clip = "0 0 m 90 0 l 45 45 l h W n";
    };
    const auto paint = [](const Strips& strips) {
        std::string content = std::string("q ") + strips.clip;
        for (int i = 0; i < strips.count; ++i) {
            const double step = 90.0 / strips.count;
            content += FormatText(" %f 0 1 rg %f 0 %f 45 re f", i * strips.color_step / 255,
                                  i * step, step * strips.width);
        }
        return MakePdf(content + " Q 0 0 5 5 re f");
    };
    for (const Strips& strips : {Strips{60, 2, 1}, Strips{200, 1, 1}}) {
        EXPECT_EQ(Shapes(paint(strips)), "90w 5") << strips.count;
        EXPECT_EQ(notes_, 0U) << strips.count;
    }
    // Shapes that lie one on the other, and one that is told by its rows.
    std::string circles = "0 0 90 90 re f ", rows;
    for (int i = 0; i < 60; ++i)
        circles += FormatText("%f 0 0 rg %f 45 m 45 %f l %f 45 %f 45 45 %f c f ", i * 2 / 255.0,
                              i * .7, i * .7, 90 - i * .7, 90 - i * .7, 90 - i * .7);
    for (int i = 0; i < 90; ++i) rows += FormatText("%d %d %d .9 re ", i / 2, i, 90 - i);
    EXPECT_EQ(Shapes(MakePdf("q 0 0 90 90 re W n " + circles + "Q 0 0 5 5 re f")), "90w 5");
    EXPECT_EQ(Shapes(MakePdf("q " + rows + "W n " + circles + "Q 0 0 5 5 re f")), "90w 5");
    // What stands in front of it is a shape.
    EXPECT_EQ(Shapes(MakePdf("q 0 0 90 90 re W n " + circles + "9 0 m 40 0 l 9 9 l h f Q")), "31");
    // A rainbow, layers of paper, steps of colour that are seen, well or hardly, planks, a comb,
    // strips without a shape, and a card on a page that is hardly larger.
    for (const auto& [strips, notes] :
         {std::pair{Strips{7, 8, 1}, 0U}, std::pair{Strips{16, 2, 1}, 0U},
          std::pair{Strips{25, 10, 1}, 0U},
          std::pair{Strips{25, 6, 1}, ImportNotes::ManyLines + 0U}, std::pair{Strips{60, 0, 1}, 0U},
          std::pair{Strips{60, 2, .8}, ImportNotes::ManyLines + 0U},
          std::pair{Strips{60, 2, 1, ""}, ImportNotes::ManyLines + 0U},
          std::pair{Strips{60, 2, 1, "0 0 90 47 re W n"}, ImportNotes::ManyLines + 0U}}) {
        const std::string shapes = Shapes(paint(strips));
        EXPECT_EQ(std::ranges::count(shapes, ' '), strips.count) << shapes;
        EXPECT_EQ(notes_, notes) << shapes;
    }
}

// Large ones have more corners, the innermost has no hole, and its colour can take two steps.
TEST_F(PdfImport, RingsThatOnlyShowAGradientAreOneShape) {
    const auto circle = [](double radius) {
        const int corners = radius > 45 ? 96 : 48;
        std::string path;
        for (int i = 0; i < corners; ++i)
            path += FormatText(
                "%f %f %c ", 50 + radius * std::cos(i * 2 * std::numbers::pi / corners),
                50 + radius * std::sin(i * 2 * std::numbers::pi / corners), i == 0 ? 'm' : 'l');
        return path + "h ";
    };
    const auto paint = [&](int rings, double growth) {
        const auto radius = [&](int i) { return 80 * std::pow(1 - i / (rings + 0.0), growth); };
        std::string content = "q 0 0 100 100 re W n 0 0 100 100 re " + circle(radius(0)) + "f* ";
        for (int i = 1; i <= rings; ++i)
            content += FormatText("0 0 %f rg ", i < rings ? i / (rings + 1.0) : 1) +
                       circle(radius(i - 1)) + (i < rings ? circle(radius(i)) : "") + "f* ";
        return MakePdf(content + "Q 0 0 5 5 re f");
    };
    for (const int rings : {64, 100, 255}) EXPECT_EQ(Shapes(paint(rings, 1)), "100w 5") << rings;
    // Steps that are seen, and rings that somebody has drawn.
    for (const auto& [rings, growth] : {std::pair{30, 1.0}, std::pair{100, 1.3}}) {
        const std::string shapes = Shapes(paint(rings, growth));
        EXPECT_EQ(std::ranges::count(shapes, ' '), rings + 1) << shapes;
    }
}

TEST_F(PdfImport, LayersThatAreOffStayOut) {
    const std::string form = "/Type/XObject/Subtype/Form/BBox[0 0 99 99]";
    const std::vector<std::string> objects{
        "<</Type/OCG/Name(on)>>",
        "<</Type/OCG/Name(off)>>",
        "<</Type/OCMD/OCGs[5 0 R 6 0 R]>>",
        "<</Type/OCMD/OCGs[5 0 R 6 0 R]/P/AllOn>>",
        MakeStream(form + "/OC 6 0 R", "0 0 7 7 re f"),
        MakeStream(form, "0 0 8 8 re f"),
    };
    const std::string resources =
        "/Resources<</Properties<</On 5 0 R/Off 6 0 R/Any 7 0 R/All 8 0 R>>"
        "/XObject<</Hidden 9 0 R/Seen 10 0 R>>>>";
    const std::pair<const char*, const char*> cases[] = {
        {"/OC /On BDC 0 0 1 1 re f EMC /OC /Off BDC 0 0 2 2 re f EMC 0 0 3 3 re f", "1 3"},
        {"/OC /Off BDC /OC /On BDC /P BMC 0 0 1 1 re f EMC EMC 0 0 2 2 re f EMC 0 0 3 3 re f", "3"},
        {"/OC /Any BDC 0 0 1 1 re f EMC /OC /All BDC 0 0 2 2 re f EMC", "1"},
        {"/Span /Off BDC 0 0 1 1 re f EMC /Span <</A 1>> BDC 0 0 2 2 re f EMC", "1 2"},
        {"/OC /Off BDC 0 0 2 2 re f /Seen Do EMC /Hidden Do", ""},
        {"/Hidden Do /Seen Do", "8"},
    };
    for (const char* const state : {"/OFF[6 0 R]", "/BaseState/OFF/ON[5 0 R]"}) {
        const std::string catalog =
            std::string("/OCProperties<</OCGs[5 0 R 6 0 R]/D<<") + state + ">>>>";
        for (const auto& [content, shapes] : cases) {
            EXPECT_EQ(Shapes(MakePdf(content, resources, objects, catalog)), shapes) << content;
            EXPECT_EQ(notes_, 0U) << content;
        }
    }
}

struct ColorCase {
    const char* operators;
    ObjectColor color;
};

TEST_F(PdfImport, ColoursOfAllSpaces) {
    const ColorCase cases[] = {
        {"0.5 g", 0x7F7F7F},
        {"1.2 g", 0xFFFFFF},
        {"1 0 0 0 k", 0xFFFF00},
        {"0 0 0 1 k", 0},
        {"/DeviceRGB cs 0 0 1 sc", 0xFF0000},
        {"/DeviceCMYK cs 0 1 1 0 scn", 0x0000FF},
        {"/Ink cs 1 scn", 0},
        {"/Ink cs 0 scn", 0xFFFFFF},
        {"1 0 0 rg /Pattern cs /P1 scn", 0xFFFFFF},
        {"1 0 0 rg 0 1 rg", 0x0000FF},  // lacks an operand
    };
    for (const ColorCase& test : cases) {
        const auto shape = Import(MakePdf(std::string(test.operators) + " 0 0 9 9 re f",
                                          "/Resources<</ColorSpace<</Ink[/Separation/All"
                                          "/DeviceGray<<>>]>>>>"));
        ASSERT_NE(shape, nullptr) << test.operators;
        ObjectColor color = 1;
        shape->GetFillColor(color);
        EXPECT_EQ(color, test.color) << test.operators;
    }
}

TEST_F(PdfImport, ATurnedPageStandsAsItIsRead) {
    // Wider than high, its mark in the left bottom corner.
    const std::string content = "0 0 144 72 re f 0 0 9 9 re f";
    const auto page = Import(MakePdf(content, "/Rotate 90"));
    ASSERT_NE(page, nullptr);
    EXPECT_NEAR(page->GetWidth(), 1, 1e-9);
    EXPECT_NEAR(page->GetHeight(), 2, 1e-9);
    EXPECT_NEAR(page->GetChild(1)->GetX(), 0, 1e-9);
    EXPECT_NEAR(page->GetChild(1)->GetY(), page->GetY(), 1e-9) << "in the left upper one now";
    EXPECT_EQ(Shapes(MakePdf(content, "/Rotate 90/UserUnit 2")), "144 18") << "a large page";
}

TEST_F(PdfImport, WhatGivesNothingEndsSoon) {
    const auto start = std::chrono::steady_clock::now();
    const std::string deep(200'000, '[');
    for (const std::string& file :
         {std::string(), std::string("%PDF-1.4 nothing"), MakePdf("BT (text) Tj ET"),
          MakePdf(deep + " 0 0 9 9 re f"), MakePdf("0 0 9 9 re f", "/X " + deep),
          MakePdf("0 0 9 9 re f").substr(0, 150)})
        EXPECT_EQ(Import(file), nullptr);
    EXPECT_EQ(CRV_VexoObjectImporterPdf().Import(In("no such file")), nullptr);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::minutes(1));
}

TEST_F(PdfImport, ManyThingsInALongClipComeSoon) {
    const auto start = std::chrono::steady_clock::now();
    constexpr std::size_t kLines = 3000;
    std::string content = "0 0 m ";
    for (int i = 0; i < 40'000; ++i) content += FormatText("%d %d l ", i / 100, 9 + i % 2 * 90);
    content += "W n ";
    // Each in frames of its own, as some programs write them.
    for (const std::string frames : {"0 0 600 700 re W n 0 0 500 600 re W n",
                                     "-500 300 m 300 -500 l 1100 300 l 300 1100 l h W n "
                                     "-400 300 m 300 -400 l 1000 300 l 300 1000 l h W n"})
        for (std::size_t i = 0; i < kLines; ++i) content += "q " + frames + " 9 9 m 90 90 l S Q ";
    EXPECT_EQ(ImportContent(content)->children.size(), 2 * kLines);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::minutes(1));
}

}  // namespace
