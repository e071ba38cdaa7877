/*
 * Imports page content written with the short operators of drawing programs and PDF, and compares
 * the resulting shapes as text. The same artwork is run twice, once with its procedure sets merely
 * named and once with a prolog that defines the operators in PostScript. Both must give the same
 * drawing. The last test reads a page stream with PDF operators.
 */
#include <gtest/gtest.h>

#include "tests/postscript/painted.h"

namespace {

// What a drawing program writes: a curve of each kind, fill and stroke in one shape, a named ink,
// and a letter with a hole.
const std::string kArtwork = R"(%AI5_BeginLayer
1 1 1 1 0 0 0 79 128 255 Lb
(Layer 1) Ln
0 A 0 O 0 R 0 i 1 J 1 j .5 w 4 M []0 d 1 XR
0 1 1 0 k
0 0 0 1 K
0 0 m
10 0 20 10 v
20 20 10 20 y
0 20 L
b
1 0 0 0 (Sky Blue) 0 x
30 0 m 40 0 L 40 10 L f
0 0 1 (Ink) 0 1 XX
50 0 m 60 0 L S
u
*u
0 g
0 30 m 30 30 L 30 60 L 0 60 L f
10 40 m 20 40 L 20 50 L 10 50 L f
*U
U
LB
%AI5_EndLayer--
%%PageTrailer
%%Trailer
)";

// Heights are turned over, as 60 is the top: 0,0 becomes 0,60. A ~ marks a control point. The
// operator v repeats the current point as its first one, y the end point as its second. The letter
// and its hole are two outlines in a single fill.
const std::string kDrawing =
    "( fill #ff0000 stroke #000000 closed 0,60 ~0,60 ~10,60 20,50 ~20,40 ~10,40 10,40 0,40 0,60,"
    "  fill #00ffff closed 30,60 40,60 40,50 30,60,"
    "  stroke #0000ff open 50,60 60,60,"
    "  fill #000000 closed 0,30 30,30 30,0 0,0 0,30 closed 10,20 20,20 20,10 10,10 10,20)";

TEST(PostScriptImportTest, DrawingProgramsNeedNoProlog) {
    // The text only names the procedure sets, so their dictionaries and /initialize have to come
    // from the importer, or the setup would already fail.
    EXPECT_EQ(Painted(R"(%%BeginProlog
%%IncludeResource: procset Adobe_level2_AI5 1.0 0
%%IncludeResource: procset Adobe_Illustrator_AI5 1.0 0
%%EndProlog
%%BeginSetup
Adobe_level2_AI5 /initialize get exec
Adobe_Illustrator_AI5 /initialize get exec
%%EndSetup
)" + kArtwork),
              kDrawing);
}

TEST(PostScriptImportTest, DrawingProgramsMayBringTheirProlog) {
    // These definitions must take the place of any built-in ones. Between *u and *U, F does
    // nothing, so both outlines gather in one path, which *U then fills at once and keeps the
    // hole.
    EXPECT_EQ(Painted(R"(%%BeginProlog
%%BeginResource: procset Drawing
userdict /Drawing 60 dict dup begin put
/bdef {bind def} bind def
/ldef {load def} bdef
/x 0 def /y 0 def
/fill_color {0 0 0 1 setcmykcolor} def
/stroke_color {0 0 0 1 setcmykcolor} def
/m /moveto ldef /l /lineto ldef /L /l ldef /c /curveto ldef
/v {currentpoint 6 2 roll curveto} bdef
/y {2 copy curveto} bdef
/k {4 array astore /ink exch def /fill_color {ink aload pop setcmykcolor} def} bdef
/K {4 array astore /line exch def /stroke_color {line aload pop setcmykcolor} def} bdef
/g {1 exch sub 0 0 0 4 -1 roll k} bdef
/x {pop pop k} bdef
/XX {pop pop pop 3 array astore /line exch def /stroke_color {line aload pop setrgbcolor} def} bdef
/holes false def
/F {holes not {gsave fill_color fill grestore newpath} if} bdef
/f {closepath F} bdef
/S {stroke_color stroke} bdef
/s {closepath S} bdef
/B {gsave fill_color fill grestore S} bdef
/b {closepath B} bdef
/*u {/holes true def} bdef
/*U {/holes false def F} bdef
/u {} def /U {} def
/A {pop} def /O /A ldef /R /A ldef /XR /A ldef /i /setflat ldef /w /setlinewidth ldef
/J /setlinecap ldef /j /setlinejoin ldef /M /setmiterlimit ldef /d /setdash ldef
/Lb {9 {pop} repeat} bdef /Ln {pop} def /LB {} def
end
%%EndResource
%%EndProlog
%%BeginSetup
Drawing begin
%%EndSetup
)" + kArtwork),
              kDrawing);
}

// The page as a converter from PDF writes it, behind a prolog that keeps the operators to itself.
TEST(PostScriptImportTest, PagesMayBeWrittenAsInPdf) {
    // The scale of .5 turns the 20 by 40 rectangle into 10 by 20. Q takes back both the scale and
    // the clip, so the line still runs from 20 to 30. The lines of the PDF object around the
    // stream must not disturb the drawing.
    EXPECT_EQ(Painted(R"(5 0 obj
<</Length 99>>stream
q .5 0 0 .5 0 0 cm 0 0 40 40 re W* n
1 0 0 rg 0 0 20 40 re f* Q
0 0 1 RG 20 0 m 30 0 l S
endstream
endobj
)"),
              "( fill #ff0000 closed 0,20 10,20 10,0 0,0 0,20,  stroke #0000ff open 20,20 30,20)");
}

}  // namespace
