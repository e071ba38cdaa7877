#include "fileio/pdf/pdf_importer.h"

#include <gtest/gtest.h>

#include <chrono>

#include "document/object/group.h"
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
                    const std::vector<std::string>& further_objects = {}) {
    std::vector<std::string> objects = {
        "<</Type/Catalog/Pages 2 0 R>>",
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
        {"f", 1}, {"F", 1}, {"f*", 2}, {"B", 2}, {"S", 2}};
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
TEST_F(PdfImport, FormsComeOnlyWhereThePageHasNothingElse) {
    const std::string form = "/Type/XObject/Subtype/Form/BBox[0 0 99 99]";
    const std::vector<std::string> objects{
        MakeStream(form + "/Matrix[2 0 0 2 0 0]", "0 0 9 9 re f"),
        MakeStream(form, "/Box Do BT (text) Tj ET"),
        MakeStream(form + "/Resources<</XObject<</Inner 6 0 R>>>>", "q q /Inner Do"),
        MakeStream(form, "/Loop Do 0 0 9 9 re f"),
        MakeStream(form, "BT (text) Tj ET 0 0 9 9 re W n"),
        MakeStream(form + "/Filter/FlateDecode", "damaged"),
        MakeStream("/Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8", "0"),
        "(no form)",
    };
    const std::string resources =
        "/Resources<</ExtGState<</Clear<</ca 0>>>>/XObject<</Box 5 0 R/Outer 6 0 R/Nested 7 0 R"
        "/Loop 8 0 R/Text 9 0 R/Damaged 10 0 R/Photo 11 0 R/Odd 12 0 R>>>>";
    struct Case {
        const char* content;
        const char* shapes;  // their widths in points
        bool is_whole = true;
    };
    const Case cases[] = {
        {"/Box Do 1 0 0 1 50 50 cm /Box Do", "18 18"},
        {"/Nested Do", "18"},
        {"0 0 40 40 re W /Box Do", "18"},
        {"5 5 m 5 5 l S /Loop Do /Text Do /Photo Do /Odd Do /None Do", "9"},
        {"/Box Do /Damaged Do", "18", false},
        {"/Clear gs /Box Do", ""},
        {"0 0 5 5 re f /Text Do /Photo Do /Odd Do /None Do Do", "5"},
        {"/Box Do 0 0 5 5 re f", "5", false},
        {"0 0 5 5 re f /Text Do /Nested Do", "5", false},
        {"0 0 5 5 re f /Damaged Do", "5", false},
        {"0 0 5 5 re f /Clear gs /Box Do", "5"},
    };
    for (const Case& test : cases) {
        ASSERT_TRUE(FileWriteAll(In("page.pdf"), MakePdf(test.content, resources, objects)));
        CRV_VexoObjectImporterPdf importer;
        const auto page = importer.Import(In("page.pdf"));
        std::string shapes;
        for (int i = 0; page && i < static_cast<int>(page->children.size()); ++i)
            shapes += FormatText(i == 0 ? "%.0f" : " %.0f", page->GetChild(i)->GetWidth() * 72);
        EXPECT_EQ(shapes, test.shapes) << test.content;
        EXPECT_EQ(importer.GetNotes() == 0, test.is_whole) << test.content;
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

}  // namespace
