/*
 * Checks which parts of a PostScript file are run, and what remains when a part fails, ends early
 * or is no drawing at all. The cases are put together from small pieces: a shape that adds one
 * object, a failure that stops the program, and the structuring comments between them. Most
 * results are numbers of shapes; others are the importer's notes, or the drawing as text where its
 * color matters.
 */
#include <gtest/gtest.h>

#include "tests/postscript/painted.h"

namespace {

// How many shapes come of a file whose pages draw one after the other.
std::size_t CountShapes(const std::string& file) {
    const auto drawing = CRV_VexoObjectImporterPs().ImportProgram(file);
    // No drawing and an empty one both count as 0.
    return drawing ? drawing->children.size() : 0;
}

// The line breaks at both ends let it follow a structuring comment directly without becoming part
// of it.
const std::string kShape = "\n0 0 moveto 9 0 lineto stroke\n";
// Comparing a string with a number is a type error.
const std::string kFailure = "\n(a) 1 lt\n";

struct Case {
    std::string text;
    std::size_t shapes;
};

void ExpectShapes(std::initializer_list<Case> cases) {
    for (const Case& test : cases) {
        EXPECT_EQ(CountShapes(kPostScriptHeader + test.text), test.shapes) << test.text;
    }
}

TEST(PostScriptDocumentTest, OnlyDocumentsAreRun) {
    EXPECT_EQ(CountShapes("%!PS\n%%EndComments" + kShape), 0u);
    EXPECT_EQ(CountShapes("%!PS-Adobe-3.0\n%%Title: a\n" + kShape), 1u);
    // The header may stand behind other bytes only near the start: with 988 spaces before it the
    // file is accepted, with 990 no longer.
    EXPECT_EQ(CountShapes(std::string(988, ' ') + kPostScriptHeader + kShape), 1u);
    EXPECT_EQ(CountShapes(std::string(990, ' ') + kPostScriptHeader + kShape), 0u);
    // Comments swallow nothing of what follows them.
    EXPECT_EQ(CountShapes("%!PS-Adobe-3.0\n%%Title: a :(\n%%EndComments\n%%Note {" + kShape), 1u);
    EXPECT_EQ(CountShapes(""), 0u);
}

TEST(PostScriptDocumentTest, WhatIsPaintedStays) {
    // A quit or a failure keeps the first shape and loses the second. An unclosed procedure or
    // string, or an unfinished path at the end, takes nothing away. After the trailer nothing is
    // drawn.
    ExpectShapes({
        {kShape, 1},
        {kShape + "quit" + kShape, 1},
        {kShape + kFailure + kShape, 1},
        {kShape + "{ (", 1},
        {"*u 0 0 m 9 0 l 9 9 l f 3 3 m", 1},
        {"%%Trailer" + kShape, 0},
    });
}

TEST(PostScriptDocumentTest, FailuresInPreparationsCostOnlyThese) {
    const std::string page = "%%Page: 1 1" + kShape;
    // A failure in a preparation skips to the end of that section, or to the page if no end comes,
    // so the shapes in between are lost. In the resource, /a was defined before the failure and
    // still works: calling it and the page give 2. A failure in a page ends the whole run, so the
    // page after it is missing.
    ExpectShapes({
        {"%%BeginSetup" + kFailure + kShape + "%%EndSetup\n" + page, 1},
        {"%%BeginProlog" + kFailure + "%%EndProlog" + kShape + "%%EndSetup\n" + page, 1},
        {"%%BeginProlog" + kFailure + "%%EndProlog" + kShape + page, 2},
        {"%%BeginProlog" + kFailure + kShape + page + "%%EndSetup" + kShape, 2},
        {"%%Page: 1 1\n%%BeginPageSetup" + kFailure + "%%EndPageSetup" + kShape + page, 2},
        {"%%BeginResource: procset a\n/a {" + kShape + "} def\n(a) 1 lt\n%%EndResource\na" + page,
         2},
        // Not so in a page, also when its end isn't told.
        {page + kFailure + page, 1},
        {"%%BeginProlog\n%%EndProlog\n" + page + page + kFailure + page, 2},
        // It only found the printer too simple.
        {"%%BeginProlog\nlanguagelevel 3 lt {quit} if" + kShape + "%%EndProlog\n" + page, 2},
    });
}

TEST(PostScriptDocumentTest, ADrawingThatEndsEarlyTellsSo) {
    // The failure in the setup alone must not count as a loss, since the page is complete.
    const std::string prepared = "%%BeginSetup" + kFailure + "%%EndSetup\n%%Page: 1 1" + kShape;
    // A quit is a proper end, a stop is not. Numbers left beneath later drawing do no harm, but in
    // "3 3 moveto 9" the text ends on a number that no operator takes, which shows that it was cut
    // off.
    for (const auto& [text, is_whole] :
         {std::pair{prepared, true}, std::pair{prepared + "quit" + kShape, true},
          std::pair{prepared + "%%Trailer" + kFailure, true},
          std::pair{prepared + kFailure + kShape, false},
          std::pair{prepared + "stop" + kShape, false},
          // Texts leave a place behind, and careless programs numbers.
          std::pair{prepared + "3 3 moveto", true}, std::pair{prepared + "7 8" + kShape, true},
          // Failures that the program itself passes over. Those with fonts cost no shape.
          std::pair{prepared + "{" + kFailure + kShape + "} exec\n%%EOF", false},
          std::pair{"%%BeginProlog\n{" + kFailure + "} exec\n%%EndProlog\n" + prepared, true},
          // A text that is cut off.
          std::pair{prepared + "save 1 0 0 setrgb", false}, std::pair{prepared + "3 3 move", false},
          std::pair{prepared + "3 3 moveto 9", false},
          std::pair{prepared + "gsave\n%%EOF", true}}) {
        CRV_VexoObjectImporterPs importer;
        // There is a drawing in all cases, so only the notes of this same importer tell whether it
        // is whole.
        EXPECT_NE(importer.ImportProgram(kPostScriptHeader + text), nullptr);
        EXPECT_EQ(importer.GetNotes() == 0, is_whole) << text;
    }
}

TEST(PostScriptDocumentTest, SectionsThatAreNoDrawingArePassedOver) {
    // The open strings and braces would swallow the rest if these sections were run. A palette is
    // passed over but a layer is drawn, so that case gives 2. The trailer of the inner document
    // must not end the outer one, whose last shape still counts.
    ExpectShapes({
        {"%AI5_BeginRaster\n(((" + kShape + "%AI5_EndRaster" + kShape, 1},
        {"%AI5_Begin_NonPrinting\n{" + kShape + "%AI5_End_NonPrinting--" + kShape, 1},
        {"%AI5_BeginPalette" + kShape + "%AI5_EndPalette\n%AI5_BeginLayer" + kShape +
             "%AI5_EndLayer--" + kShape,
         2},
        {"%ADOBeginClientInjection: a\n(\n%ADOEndClientInjection: a" + kShape, 1},
        // The pages and the end of another document inside aren't those of the file.
        {"%%BeginDocument: a.eps\n%%Page: 1 1" + kShape + "%%Trailer\n%%EndDocument" + kShape, 2},
    });
}

// As the prologs of drawing programs do it, each before a shape that would be lost.
TEST(PostScriptDocumentTest, PrologsOfDrawingProgramsRun) {
    const auto painted = [](const std::string& program) {
        return Painted("%%Page: 1 1\n" + program + " 0 0 moveto 9 0 lineto stroke");
    };
    const std::string black = "( stroke #000000 open 0,0 9,0)",
                      red = "( stroke #ff0000 open 0,0 9,0)";
    // The open parenthesis stands for font data; read as a string, it would swallow the line.
    EXPECT_EQ(painted("%ADOBeginSubsetFont: ABCDEF+Sans Initial\n"
                      "/ABCDEF+Sans /CIDFont findresource (\n"
                      "%ADOEndSubsetFont\n"),
              black);
    // The ink's procedure adds two zeros to the tint 1, giving 1 0 0, which is red. A version
    // below 2012 would take the other branch and draw in black.
    EXPECT_EQ(painted("/Generic /Category findresource dup length dict copy\n"
                      "dup /InstanceType /dicttype put /Spots exch /Category defineresource pop\n"
                      "/Red [/Separation (Red) /DeviceRGB {0 0}] /Spots defineresource pop\n"
                      "version cvr 2012 lt {0 setgray}\n"
                      "{/Red /Spots findresource setcolorspace 1 setcolor} ifelse\n"),
              red);
    // Each restore must also undo the definition and set pictures back to 0. Otherwise the
    // eleventh of the 20 rounds would stop the program before the line.
    EXPECT_EQ(painted("/pictures 0 def /picture {save /pictures pictures 1 add def\n"
                      "pictures 10 gt {stop} if restore} def 20 {picture} repeat\n"),
              black);
}

}  // namespace
