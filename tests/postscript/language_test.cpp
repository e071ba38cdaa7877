/*
 * Tests the PostScript language itself: reading, operators, control flow, lookup and save with
 * restore. Each program works out a truth value, and ExpectTrue adds a tail that draws a line when
 * that value is true and alone on the stack. The drawing is the only way a result gets out, so a
 * wrong value, a leftover operand and a program that breaks off all look the same: nothing
 * painted.
 */
#include <gtest/gtest.h>

#include "tests/postscript/painted.h"

namespace {

constexpr const char* kLine = "0 0 moveto 9 0 lineto stroke";

// Each program leaves true on the stack, and no more.
void ExpectTrue(std::initializer_list<const char*> programs) {
    for (const std::string program : programs) {
        // For a stack of just true, count gives 1 and the line is drawn. With 5 true it gives 2,
        // and nothing is. This also shows that operators which fail inside stopped leave no
        // operands behind.
        EXPECT_NE(Painted(program + " count 1 eq and {" + kLine + "} if"), "nothing") << program;
    }
}

TEST(PostScriptLanguageTest, NumbersNamesAndStringsAreRead) {
    // inf, nan and 0x1F must stay names, although C's number parsing would take them. CR LF counts
    // as one character, so a, b and c with two line ends have length 5. Brackets in strings and
    // comments don't close a procedure. 16#gg and the unknown //missing end up as executable
    // names.
    ExpectTrue({
        "-3.5 -7 2 div eq 16#ff 255 eq and 1.0e2 100 eq and .5 5. lt and",
        "/inf 1 def /nan 2 def /0x1F 3 def inf nan add 0x1F eq",
        "(a(b)c) length 5 eq",
        "(C:\\\\) length 4 eq (\\)) length 2 eq and",
        "<48 6g5> length 4 eq <~87cUR~> length 5 eq and",
        "(a\r\nb\rc) length 5 eq",
        "% (\n 1 > ) } 1 eq",
        "/x 7 def {//x //missing} dup 0 get 7 eq exch 1 get xcheck and",
        "{1 {2} (}) % }\n add} length 4 eq",
        "16#gg dup type /nametype eq exch xcheck and",
    });
}

TEST(PostScriptLanguageTest, OperatorsGiveTheirResults) {
    // Integers wrap at 32 bits in add but are held at the limit by cvi. Rolling three by
    // 2147483647 equals rolling by 1, as does -2147483648, whose remainder is -2. The two rand
    // values are those of the Windows C library for seed 1. An interval shares its elements with
    // the array. The length of systemdict is fixed at 280, so a name added there needs this number
    // changed.
    ExpectTrue({
        "2147483647 1 add -2147483648 eq 7 2 div 3.5 eq and -7 2 mod -1 eq and -7 2 idiv -3 eq and",
        "{1 0 idiv} stopped {-2147483648 -1 idiv} stopped and",
        "1 srand rand 41 eq rand 18467 eq and",
        "-1 0 atan 270 eq 90 sin 1 eq and -2.5 round -2 eq and",
        "-8 -1 bitshift -4 eq 1 3 bitshift 8 eq and 12 10 and 8 eq and true true eq and",
        "(abcdef) (cd) search {(ab) eq exch (cd) eq and exch (ef) eq and} {false} ifelse",
        "1 2 3 3 2147483647 roll 3 array astore dup 0 get 3 eq exch 2 get 2 eq and",
        "1 2 3 3 -2147483648 roll 3 array astore 0 get 3 eq",
        "[1 2 3] dup 1 2 getinterval dup 0 9 put pop 1 get 9 eq",
        "{(abc) 1 2147483647 getinterval} stopped {[1 2 3] [0] copy} stopped and",
        "{-1 array} stopped {1000001 string} stopped and",
        "[1 2] [7 8 9] copy length 2 eq",
        "<</a<</b 1>>/c 2>> dup /a get /b get 1 eq exch /c get 2 eq and",
        "{<</a>>} stopped exch pop exch pop",
        "5 dict dup 1 (a) put dup 2.0 (b) put dup length 2 eq exch 2 get (b) eq and",
        "123 2 string cvs (123) eq 255 16 10 string cvrs (FF) eq and",
        "(3.7) cvi 3 eq -3.99 cvi -3 eq and 1e20 cvi 2147483647 eq and",
        "systemdict length 280 eq",
        "(12 (a) b) token {12 eq exch ( (a) b) length 6 eq exch pop and} {false} ifelse",
    });
}

TEST(PostScriptLanguageTest, ExitAndStopEndWhatTheyBelongTo) {
    // exit ends the innermost loop, while stop goes through loops up to the nearest stopped. A
    // type error ends its loop after the first pass, and the program goes on behind it. The last
    // loop must make two passes without its counter wrapping past 2147483647.
    ExpectTrue({
        "0 1 1 3 {pop {exit} loop 1 add} for 3 eq",
        "0 3 {[1 2 3] {2 eq {exit} if} forall 1 add} repeat 3 eq",
        "{{{stop} exec} loop 5} stopped {{} stopped} {2} ifelse not",
        "{{[1] {stop} forall 1 pop} repeat} stopped",
        // Other failures end a loop in silence.
        "0 1 1 3 {pop 1 add (a) 1 lt} for 1 eq",
        "{quit} pop {(a) 1 lt} stopped",
        "0 2147483646 1 2147483647 {pop 1 add} for 2 eq",
    });
}

TEST(PostScriptLanguageTest, WhatRunsMayChange) {
    // A running procedure, array or dictionary lasts until its loop or call is done, even when its
    // name is redefined: the array gives 1 + 2 + 9 = 12. bind fixes add but leaves x to be found
    // later. In stroke it also keeps the new procedure from calling itself without end.
    ExpectTrue({
        "/f {/f {3} def 1 add} def 1 f 2 eq f 3 eq and",
        "/a [1 2 3] def 0 a {a 2 9 put /a null def add} forall 12 eq",
        "/d <</a 1/b 2>> def 0 d {exch pop add /d null def} forall 3 eq",
        // Operators are fixed, the short names of drawing programs are not.
        "/add2 {add x} bind def /add {pop} def /x 5 def 1 2 add2 5 eq exch 3 eq and",
        "/stroke {gsave stroke grestore} bind def 0 0 moveto stroke true",
        "/t (true) token pop exch pop def /u /t cvx def u",
        "/f {3} def /f cvx exec 3 eq /f cvx stopped {false} {3 eq and} ifelse",
        // What a program defines below those short names counts.
        "userdict /m {4} put m 4 eq",
    });
}

TEST(PostScriptLanguageTest, ProgramsFindWhatTheyAskFor) {
    // Text has no width here, and fonts have no letters. For the first path, pathforall adds 3 + 4
    // + 0 + 4 and 1 for closing, which is 12. For the flattened one the procedure for curves is
    // empty, so a curve left in it would leave its numbers on the stack.
    ExpectTrue({
        "/Helvetica findfont dup length dict begin {1 index /FID ne {def} {pop pop} ifelse} forall"
        " currentdict end /Encoding get length 256 eq",
        "(abc) stringwidth 0 eq exch 0 eq and StandardEncoding length 256 eq and",
        "/rectfill where {pop true} {false} ifelse /selectfont load type /operatortype eq and",
        "/x where {false} {true} ifelse",
        "currentpagedevice /PageSize get aload pop 792 eq exch 612 eq and",
        "/Missing /ProcSet findresource begin /a 1 def end true",
        "currentcolorspace setcolorspace currentcolorspace length 2 eq",
        "/Indexed setcolorspace currentcolorspace aload pop 0 eq exch 255 eq and exch 0 eq and "
        "exch pop",
        "/Separation setcolorspace currentcolorspace 2 get /DeviceGray eq currentcolor length 3 eq "
        "and",
        "save gsave gsave restore 1 0 0 setrgbcolor save gsave 0 setgray grestoreall"
        " currentrgbcolor 0 eq exch 0 eq and exch 1 eq and exch pop",
        ".001 .001 scale 1 1 transform itransform 1 sub abs 1e-6 lt exch 1 sub abs 1e-6 lt and",
        "{[1 0 0] concat} stopped",
        // The lines of a path, and those of one that was made flat.
        "0 0 moveto 3 4 lineto 0 4 lineto closepath 0 {pop pop} {add add} {} {1 add} pathforall"
        " 12 sub abs 1e-6 lt",
        "0 0 moveto 1 0 1 0 2 0 curveto flattenpath 0 {pop pop} {pop exch pop} {} {} pathforall"
        " 2 sub abs 1e-6 lt",
        // A font has no letters to ask for, and a table can be bound like a procedure.
        "/Times-Roman findfont /CharStrings get /Agrave known not",
        "/table 2 array bind def table length 2 eq",
    });
}

TEST(PostScriptLanguageTest, RestoreTakesBackWhatWasWrittenSinceItsSave) {
    // Old values come back for names, for arrays written through an interval and for matrices
    // filled by an operator. Restoring the outer save ends the inner one, and using the same save
    // a second time changes nothing, so a stays 4.
    ExpectTrue({
        "/a 1 def save /a 2 def /a 3 def /new 4 def restore a 1 eq /new where {pop false} if",
        "/a [1 2] def a 1 1 getinterval save a 1 3 put 1 index 0 4 put restore 0 get 2 eq",
        "/a matrix def save 5 5 a translate pop restore a 4 get 0 eq",
        // One inside the other, and the outer one alone.
        "/a 1 def save /a 2 def save /a 3 def restore a 2 eq exch restore a 1 eq and",
        "/a 1 def save /a 2 def save pop /a 3 def dup restore /a 4 def restore a 4 eq",
        "/a 1 def save /a 2 def restore save /a 3 def restore a 1 eq",
        // What is made since then keeps what it holds; strings and global things do, too.
        "save [1] dup 0 2 put exch restore 0 get 2 eq",
        "/a (a) def save a 0 98 put restore a (b) eq",
        "true setglobal /a [1] def false setglobal save a 0 2 put globaldict /new 3 put restore"
        " a 0 get new add 5 eq",
        "save true setglobal restore currentglobal not",
    });
}

}  // namespace
