/*
 * Runs small PostScript programs through the importer and compares what comes out with a text.
 * Outlines, colours, gradients and clips go through Painted, which puts a header and a scale of
 * .75 before the program; the tests of dashes, notes and EPS files call the importer themselves,
 * since they need its shapes, its notes or a file on disk. Programs are joined from shared
 * fragments. In the expected text y runs down from the top of the drawing, as 9 - y for a square
 * of 9.
 */
#include <gtest/gtest.h>

#include "document/style/line_style_library.h"
#include "foundation/files.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/postscript/painted.h"

namespace {

// The program goes to Painted without header or scale, and the expected text is the whole answer,
// compared for equality, so a shape too many fails as well.
struct Case {
    std::string program;
    std::string expected;
};

void ExpectPainted(std::initializer_list<Case> cases) {
    for (const Case& test : cases) EXPECT_EQ(Painted(test.program), test.expected) << test.program;
}

// Runs counter-clockwise from the bottom left. The space at the end lets an operator follow
// directly.
const std::string kSquare = "0 0 moveto 9 0 lineto 9 9 lineto 0 9 lineto closepath ";
// The same square with y turned over: the corner 9 0 comes out as 9,9. A closed outline names its
// first point again at the end.
const std::string kSquareOutline = " closed 0,9 9,9 9,0 0,0 0,9";

// A fill and a stroke of the same outline come out as one shape with both paints, even when the
// path is built anew in between. Two fills stay two shapes, and so do two strokes when the second
// has a further line to 9 9.
TEST(PostScriptImportTest, OutlinesComeAsTheyArePainted) {
    // A ~ marks a control point. In the case with arc, the scale of 2 turns radius 3 into 6, and
    // the controls lie 0.5523 * 6 = 3.31 from the ends of the arc, so the first has y 3.31, shown
    // as 6 - 3.31 = 2.69. The points from 0 0 div and 1e30 are left out, and the line goes
    // straight on to 9 0.
    ExpectPainted({
        {kSquare + "1 0 0 setrgbcolor fill", "( fill #ff0000" + kSquareOutline + ")"},
        // Filled and stroked it is one shape, whatever happens in between.
        {kSquare + "gsave 1 0 0 setrgbcolor fill grestore 0 0 1.2 setrgbcolor stroke",
         "( fill #ff0000 stroke #0000ff" + kSquareOutline + ")"},
        {kSquare + "1 0 0 setrgbcolor fill 0 0 1 setrgbcolor " + kSquare + "stroke",
         "( fill #ff0000 stroke #0000ff" + kSquareOutline + ")"},
        {kSquare + "fill 5 5 moveto stroke " + kSquare + "1 0 0 setrgbcolor stroke",
         "( fill #000000 stroke #ff0000" + kSquareOutline + ")"},
        {kSquare + "fill " + kSquare + "fill",
         "( fill #000000" + kSquareOutline + ",  fill #000000" + kSquareOutline + ")"},
        {kSquare + "gsave stroke grestore 9 9 lineto stroke",
         "( stroke #000000" + kSquareOutline + ",  stroke #000000 open 0,9 9,9 9,0 0,0 0,9 9,0)"},
        // Only what is filled alone is closed; places and single points draw nothing.
        {"0 0 moveto 9 0 lineto 9 9 lineto 5 5 moveto fill",
         "( fill #000000 closed 0,9 9,9 9,0 0,9)"},
        {"0 0 moveto 9 0 lineto 9 9 lineto 5 5 moveto closepath stroke",
         "( stroke #000000 open 0,9 9,9 9,0)"},
        {"0 0 moveto 2 2 scale 1 1 rlineto 0 0 3 0 90 arc stroke",
         "( stroke #000000 open 0,6 2,4 6,6 ~6,2.69 ~3.31,0 0,0)"},
        {"0 0 moveto 10 0 10 10 3 arct 10 10 lineto stroke",
         "( stroke #000000 open 0,10 7,10 ~8.66,10 ~10,8.66 10,7 10,0)"},
        {"0 0 moveto 0 0 div 1 lineto 1e30 0 lineto 9 0 lineto 1 1 moveto 1 9 lineto stroke",
         "( stroke #000000 open 0,9 9,9 open 1,8 1,0)"},
        {"0 0 9 9 rectfill [1 1 2 2 5 5 2 2] rectstroke",
         "( fill #000000" + kSquareOutline +
             ",  stroke #000000 closed 1,8 3,8 3,6 1,6 1,8 closed 5,4 7,4 7,2 5,2 5,4)"},
        {kSquare + "clip newpath (text) show 5 5 moveto fill", "nothing"},
    });
}

TEST(PostScriptImportTest, StrokesThatRunIntoEachOtherAreOneArea) {
    // Both bars run the same way round and cross between 4 and 6 in both directions. There the
    // winding number is 2, so fill paints the crossing and eofill leaves it open.
    const std::string bars =
        "0 4 moveto 9 4 lineto 9 6 lineto 0 6 lineto closepath "
        "4 0 moveto 6 0 lineto 6 9 lineto 4 9 lineto closepath ";
    const std::string as_drawn = " closed 0,5 9,5 9,3 0,3 0,5 closed 4,9 6,9 6,0 4,0 4,9)";
    // One outline with twelve corners around the whole cross. It may stand for the two bars only
    // where the edges inside the crossing can't be seen; a red stroke on black would show them, so
    // that case keeps both bars.
    const std::string joined = " closed 6,5 9,5 9,3 6,3 6,0 4,0 4,3 0,3 0,5 4,5 4,9 6,9 6,5)";
    ExpectPainted({
        {bars + "fill", "( fill #000000" + joined},
        {bars + "eofill", "( fill #000000" + as_drawn},
        {bars + "gsave fill grestore 1 0 0 setrgbcolor stroke",
         "( fill #000000 stroke #ff0000" + as_drawn},
        // Nobody sees that stroke on the fill.
        {bars + "gsave fill grestore stroke", "( fill #000000 stroke #000000" + joined},
    });
}

TEST(PostScriptImportTest, ColoursComeFromEverySpace) {
    // The colour is set before the path is built and the fill comes last, so a colour space that
    // leaves something on the stack or fails shows in the paint.
    const auto expect = [](const std::string& colour, const char* expected) {
        EXPECT_EQ(Painted(colour + " " + kSquare + "fill"),
                  "( fill " + std::string(expected) + kSquareOutline + ")")
            << colour;
    };
    expect("0 1 1 0 setcmykcolor", "#ff0000");
    expect("1 3 div 1 1 sethsbcolor", "#00ff00");
    expect("/DeviceCMYK setcolorspace 1 0 0 0 setcolor", "#00ffff");
    // Traced with tint 1: dup 0 exch gives 1 0 1, then 0 0 makes it 1 0 1 0 0. Rolling the lowest
    // to the top and dropping it leaves 0 1 0 0, which is full magenta.
    expect(
        "[/Separation /Gold /DeviceCMYK {dup 0 exch 0 0 5 -1 roll pop}] setcolorspace 1 setcolor",
        "#ff00ff");
    // The procedure adds a 0 to the two tints 1 0, which gives the three RGB values 1 0 0.
    expect("[/DeviceN [/A /B] /DeviceRGB {0}] setcolorspace 1 0 setcolor", "#ff0000");
    expect("[/CIEBasedABC <<>>] setcolorspace 0 0 1 setcolor", "#0000ff");
    // An uncoloured pattern takes its colour from the numbers below the dictionary, here 0 1 0.
    expect("[/Pattern /DeviceRGB] setcolorspace 0 1 0 <<>> setcolor", "#00ff00");
}

// Where programs tell them by their own words, too.
TEST(PostScriptImportTest, DashedLinesStayDashed) {
    // The line styles are made before the first import and destroyed after the last case, when no
    // drawing of this test is alive any more.
    LineStyleLibraryLoadDefaults(*CreateLineStyleLibrary());
    const std::string line = " 0 0 moveto 90 0 lineto stroke ";
    // Lengths are measured with the scale that holds when the line is stroked, so -2 2 scale after
    // setdash turns 8 4 into 16 8, without a sign. The short names d, m, L and S work undefined,
    // but a program's own d goes first: {pop pop} sets no dashes, and the one that doubles its
    // first number makes 4 4 into 8 4.
    const std::pair<std::string, const char*> cases[] = {
        {"[8 4] 0 setdash" + line + "[] 0 setdash" + line, "8 4, -"},
        {"gsave [8 4] 0 setdash" + line + "grestore" + line, "8 4, -"},
        {"[8 4] 0 setdash 90 rotate -2 2 scale" + line + "initgraphics" + line, "16 8, -"},
        {"[8 4] 3 setdash currentdash [] 0 setdash setdash" + line, "8 4"},
        {"[8 4] 0 setdash gstate currentgstate [] 0 setdash setgstate" + line, "8 4"},
        {"[8 4] 0 d 0 0 m 90 0 L S [] 0 d 0 0 m 90 0 L S", "8 4, -"},
        {"/d {pop pop} def [8 4] 0 d" + line, "-"},
        {"/d {exch 2 mul exch 2 array astore 0 setdash} def 4 4 d" + line, "8 4"},
        {"[8 4] 0 setdash 0 0 90 60 rectstroke", "8 4"},
        {"0 0 moveto 9 9 lineto 0 9 lineto closepath gsave fill grestore [8 4] 0 setdash stroke",
         "8 4"},
        {"0 0 moveto 90 0 lineto gsave stroke grestore 1 setgray [8 4] 0 setdash stroke", "-"},
    };
    for (const auto& [program, dashes] : cases) {
        // Put together like the text in Painted, with the same scale, because the shapes
        // themselves are needed to ask for their patterns.
        const auto drawing = CRV_VexoObjectImporterPs().ImportProgram(kPostScriptHeader +
                                                                      ".75 .75 scale " + program);
        ASSERT_NE(drawing, nullptr) << program;
        std::string text;
        for (const CRV_VexoObject* const shape : drawing->children) {
            if (!text.empty()) text += ", ";
            // A null pattern means a solid line and is written as a dash. Two lengths are enough,
            // as the patterns in the cases have two.
            const CRV_VexoLineStyle* const style = shape->GetDashPattern();
            text += style ? FormatText("%g %g", style->lengths[0], style->lengths[1]) : "-";
        }
        EXPECT_EQ(text, dashes) << program;
    }
    LineStyleLibraryDestroyAll();
}

// Data in the text are no program, whoever reads them.
TEST(PostScriptImportTest, GoesOnBehindPictures) {
    // The line end finishes the data that some readers take up to the end of the line, and keeps
    // the square apart from the last word before it.
    const std::string shape = "\n" + kSquare + "fill";
    // The data hold opening brackets. Read as program, they would begin a string that swallows the
    // square, so it appears only when exactly the data are skipped. 2 2 8 asks for 2 * 2 = 4
    // bytes, hence four brackets; colorimage with 1 2 8 and 3 colours asks for 6, in two reads of
    // 3.
    for (const std::string picture : {
             "2 2 8 [2 0 0 2 0 0] currentfile image\n((((",
             "2 2 8 [2 0 0 2 0 0] currentfile image\r\n((((",
             "/s 2 string def 2 2 8 [2 0 0 2 0 0] {currentfile s readhexstring pop} image 28\n28 "
             "2828",
             "1 2 8 [1 0 0 2 0 0] {currentfile 3 string readstring pop} false 3 colorimage ((((((",
             "<</Width 1/Height 1/DataSource currentfile /ASCII85Decode filter>> image ((~>",
             "<</Width 1/Height 1/DataSource currentfile /ASCIIHexDecode filter /FlateDecode "
             "filter>>"
             " imagemask 28 (>",
             // A filter for each line, and one that reads ahead.
             "1 2 8 [1 0 0 2 0 0] {currentfile /ASCII85Decode filter 1 string readstring pop} image"
             " (~>\n(~>",
             "/f currentfile /ASCII85Decode filter /ReusableStreamDecode filter\n((~> def",
             "/f currentfile 0 (END) /SubFileDecode filter def f flushfile ( END",
             "/f currentfile /FlateDecode filter def f closefile ((\n%%EndData",
             "currentfile 0 (\\045End\\)\\n) /SubFileDecode filter flushfile\n((%End (%End)\n",
             "currentfile 0 (missing) /SubFileDecode filter flushfile\n((\n%%EndData",
             "5 dict currentfile eexec (((\n000 cleartomark",
             "currentfile 9 string readline ((((\npop pop",
         }) {
        EXPECT_EQ(Painted(picture + shape), "( fill #000000" + kSquareOutline + ")") << picture;
    }
    CRV_VexoObjectImporterPs importer;
    // With a picture and nothing else there is no drawing to return, and the note tells why. The
    // importer is kept in a variable because the note is asked for after the import.
    EXPECT_EQ(importer.ImportProgram(kPostScriptHeader + "1 1 8 [] currentfile image\n("), nullptr);
    EXPECT_EQ(importer.GetNotes(), ImportNotes::NoPictures + 0U) << "they stay out";
}

using PostScriptFileTest = WithTemporaryFolder;

TEST_F(PostScriptFileTest, ThePreviewOfADrawingIsPassedOver) {
    // The preview is full of opening brackets, so reading any of it as program would lose the
    // square.
    const std::string program = kPostScriptHeader + kSquare + "fill\n", preview(2000, '('),
                      mark = "\xC5\xD0\xD3\xC6";
    const auto number = [](std::size_t value) {
        std::string bytes;
        // Lowest byte first: 30 becomes 1E 00 00 00.
        for (int i = 0; i < 4; ++i) bytes += static_cast<char>(value >> 8 * i & 0xFF);
        return bytes;
    };
    const auto header = [&](std::size_t place, std::size_t length) {
        // The mark, two numbers of 4 bytes and 18 zeros make the 30 bytes of kHeader, so the
        // places in the cases count from the start of the file.
        return mark + number(place) + number(length) + std::string(18, '\0');
    };
    constexpr std::size_t kHeader = 30, kFar = 0xFFFFFFFF;
    // The program is found behind the preview or before it. It is also found when the header is
    // wrong about it: a length of 0 or beyond the file, a place beyond the file, or one 5 bytes
    // into the program. A file that ends inside the header gives no drawing.
    const std::pair<std::string, bool> files[] = {
        {header(kHeader + preview.size(), program.size()) + preview + program, true},
        {header(kHeader, program.size()) + program + preview, true},
        {header(kHeader, kFar) + program, true},
        {header(kFar, kFar) + program, true},
        {header(kHeader + 5, kFar) + program, true},
        {header(kHeader, 0) + program, true},
        {mark + "\x1E", false},
        {mark, false},
    };
    for (const auto& [file, shows] : files) {
        ASSERT_TRUE(FileWriteAll(In("a.eps"), file));
        const auto square = CRV_VexoObjectImporterPs().Import(In("a.eps"));
        EXPECT_EQ(square != nullptr, shows) << file.size();
    }
}

TEST(PostScriptImportTest, AGradientIsTheOutlineThatItShowsIn) {
    const std::string corner = "0 0 moveto 9 0 lineto 9 9 lineto closepath ";
    const std::string white = " fill #ffffff closed 0,9 9,9 9,0 0,9";
    std::string strips;
    // Sixty strips of .15 side by side cover the 9 units of the corner, and their reds differ by
    // 1/255 from one to the next. They are expected as one gradient, not as sixty shapes.
    for (int i = 0; i < 60; ++i)
        strips += FormatText("%f 0 0 setrgbcolor %f 0 .15 9 rectfill ", i / 255.0, i * .15);
    // A gradient comes out as its clip in white, and a later stroke of the same outline joins it.
    // Without a clip, as after the grestore, shfill adds nothing; with a square filled in the same
    // clip, only the square comes out.
    ExpectPainted({
        {"gsave " + corner + "clip newpath <<>> shfill grestore", "(" + white + ")"},
        {"gsave " + corner + "eoclip newpath -1 -1 20 20 rectclip <<>> shfill grestore <<>> shfill",
         "(" + white + ")"},
        {"gsave " + corner + "clip newpath " + strips + " grestore", "(" + white + ")"},
        {"gsave " + corner + "clip newpath <<>> shfill grestore " + corner + "stroke",
         "( fill #ffffff stroke #000000 closed 0,9 9,9 9,0 0,9)"},
        {"gsave 0 0 20 20 rectclip <<>> shfill 0 0 9 9 rectfill grestore",
         "( fill #000000 closed 0,9 9,9 9,0 0,0 0,9)"},
        {"<</PatternType 2>> matrix makepattern setpattern " + corner + "fill", "(" + white + ")"},
    });
}

TEST(PostScriptImportTest, WhatLiesBesideAClipStaysOut) {
    // The clip reaches from 0 to 20 and the far square starts at 50, so that square shows only
    // after the clip has ended or moved.
    const std::string frame = "gsave 0 0 20 20 rectclip ", square = "0 0 9 9 rectfill ",
                      far = "50 0 9 9 rectfill ";
    const std::string one = "( fill #000000" + kSquareOutline + ")",
                      two = "( fill #000000" + kSquareOutline +
                            ",  fill #000000 closed 50,9 59,9 59,0 50,0 50,9)";
    // In the last case the line is 8 wide along y = -3 and covers -7 to 1. The far square starts
    // at y = 0, so it lies beside the path but meets the stroke's area, and it is kept whole.
    ExpectPainted({
        {frame + square + far, one},
        {frame + square + "grestore " + far, two},
        // Some programs end one clip and begin the next, without saving anything.
        {frame + square + "initclip 40 0 20 20 rectclip " + far, two},
        {"gstate " + frame + square + "setgstate " + far, two},
        // All shows again, whole, until the next one.
        {"0 0 moveto 9 0 lineto 9 9 lineto clip newpath initclip " + square, one},
        // Half of a thick line lies beside its path.
        {square + "8 setlinewidth 50 -3 moveto 70 -3 lineto strokepath clip newpath " + far, two},
    });
}

// Where it asks for them, with its dictionary, and as far as they go.
TEST(PostScriptImportTest, RunsPartsOfItself) {
    // The length of the line tells which dictionary was open when it ran: 9 inside the program's
    // own run, 3 outside.
    const std::string line = "0 0 moveto side 0 lineto stroke\n";
    const std::string run =
        "/side 3 def /run {1 dict begin /side 9 def cvx exec end} def currentfile ";
    const std::string drawn = " stroke #000000 open 0,0 9,0";
    // A part ends at %End, and what follows runs with side 3 again. A picture inside a part takes
    // its two bytes from that part. When stop leaves the part early, the end in run is skipped, so
    // the caller does it, and the open bracket behind stop must not be read.
    ExpectPainted({
        {run + "0 (%End) /SubFileDecode filter run " + line + "%End" + line,
         "(" + drawn + ",  stroke #000000 open 0,0 3,0)"},
        {run + "0 (%End) /SubFileDecode filter run 1 2 8 [] currentfile image\n((" + line + "%End",
         "(" + drawn + ")"},
        {run + "0 (%End) /SubFileDecode filter {{run} stopped pop end} exec " + line +
             "stop ( %End" + line,
         "(" + drawn + ",  stroke #000000 open 0,0 3,0)"},
        {run + "run " + line + "%%Trailer", "(" + drawn + ")"},
        {run + "0 () /SubFileDecode filter run " + line, "(" + drawn + ")"},
    });
}

}  // namespace
