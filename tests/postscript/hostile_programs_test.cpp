/*
 * Gives the PostScript importer programs that never end, grow without bounds or are damaged, and
 * requires that it always returns. Its limits on work and memory differ in outcome by flag: with
 * ImportFlags::Preview the shapes painted so far are kept, without it an endless program gives no
 * drawing at all. The damaged programs have no expected result; they only have to be read without
 * a fault.
 */
#include <gtest/gtest.h>

#include <random>

#include "tests/postscript/painted.h"

namespace {

// The space at the end lets another program follow directly.
const std::string kLine = "0 0 moveto 9 0 lineto stroke ";

std::string Repeat(const std::string& text, int times) {
    std::string repeated;
    while (times-- > 0) repeated += text;
    return repeated;
}

// Each would hold the program for ever or take all memory. What was painted before stays.
TEST(PostScriptSafetyTest, EndlessProgramsEnd) {
    // Some loop without growing, and with stopped around them they also try to catch the limit as
    // if it were an ordinary error. Others grow: count copy doubles the stack, so one number
    // becomes 1,048,576 in 20 rounds. The case with 19 rounds reaches 524,288, and 475,712 more
    // make exactly 1,000,000 before matrix adds another object. Values that contain themselves and
    // deep nesting test recursion, also when a chain of 2000 procedures is released.
    for (const std::string& program : std::vector<std::string>{
             "{} loop",
             "{{{} loop} stopped pop} loop",
             "{1} loop",
             "1 {count copy} loop",
             "{1000000 array} loop",
             "0 19 {count copy} repeat 475712 copy matrix",
             "{1000000 string dup 0 1 put cvn pop} loop",
             "1000000 string {dup dup (x) search pop pop pop pop eq pop} loop",
             "/f {f} def f",
             "/f {{f} stopped pop f} def f",
             "{1 dict begin /a 1 def} loop",
             "{gsave} loop",
             "{gsave gstate} loop",
             "{save pop grestore} loop",
             "/a 1000000 array def {save a 0 2 index put restore} loop",
             "/a 1 array def a 0 a put {save pop a 0 a put /a [a] def} loop",
             "0 0 moveto {1 0 rlineto} loop",
             "0 0 moveto {gsave 1 0 rlineto} loop",
             "0 0 moveto {1 0 rlineto gsave stroke grestore} loop",
             "{0 0 moveto 1 0 lineto stroke} loop",
             "{0 0 9 0 1e30 arc} loop",
             "{/a findfont pop} loop",
             "1 array dup 0 2 index put {dup length string pop bind} loop",
             "/a 1 array def a 0 a put a cvx exec",
             "/s (s cvx exec) def s cvx exec",
             "1e9 1e9 8 [] {(a)} image",
             "<<>> dup dup /a exch put {dup {pop pop} forall} loop",
             "/p {} def 2000 {/p [/p load] cvx def} repeat null /p null def",
             Repeat("{", 100'000),
             Repeat("[", 100'000) + Repeat("]", 100'000),
             Repeat("<<1", 100'000) + Repeat(">>", 100'000),
             Repeat("%%BeginDocument: a\n%%BeginProlog\n1 (a) lt\n", 10'000),
         }) {
        const std::string drawn = Painted(kLine + program, ImportFlags::Preview);
        // Only the beginning, which belongs to the line before the program, is compared. How much
        // follows it depends on where the limit strikes.
        EXPECT_EQ(drawn.substr(0, 20), "( stroke #000000 ope") << program.substr(0, 80);
    }
}

TEST(PostScriptSafetyTest, ADrawingComesWholeOrNotAtAll) {
    const std::string dot = "{newpath 1 1 1 0 360 arc fill}";
    // Large but finite: all 500,000 dots must arrive. The endless programs below give nothing
    // without the preview flag, not even the line painted first.
    const auto drawing =
        CRV_VexoObjectImporterPs().ImportProgram(kPostScriptHeader + "500000 " + dot + " repeat");
    ASSERT_TRUE(drawing);
    EXPECT_EQ(drawing->children.size(), 500'000);
    for (const std::string& endless : {dot + " loop", kLine + "{} loop"})
        EXPECT_FALSE(CRV_VexoObjectImporterPs().ImportProgram(kPostScriptHeader + endless));
}

// No check but that of the sanitizers.
TEST(PostScriptSafetyTest, DamagedProgramsAreRead) {
    const std::string program = kPostScriptHeader + R"(%%BeginProlog
/bdef {bind def} bind def /re {4 2 roll moveto 1 index 0 rlineto 0 exch rlineto neg 0 rlineto
closepath} bdef /d <</a [1 2 3] /b (text\)) /c <ff00>>> def
%%EndProlog
%%Page: 1 1
save d begin a 1 2 getinterval {dup 0 exch 10 exch re} forall c 0 get pop end
gsave fill grestore 10 10 5 0 270 arc 5 rotate 3 -1 roll 1 1 3 {2 copy exch lineto} for stroke
[/Separation /S /DeviceCMYK {0 0 0}] setcolorspace .5 setcolor
2 2 8 [2 0 0 2 0 0] currentfile /ASCII85Decode filter image
abc~> {b 10 string cvs (e) search {pop} if} stopped clear 0 0 m 1 1 2 2 v *u f *U
restore
%%Trailer
)";
    // Cuts the program after each byte, from the empty text to the whole, so it also ends inside
    // strings, dictionaries and image data.
    for (std::size_t length = 0; length <= program.size(); ++length) {
        (void)CRV_VexoObjectImporterPs().ImportProgram(program.substr(0, length));
    }
    // The fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int i = 0; i < 3000; ++i) {
        std::string damaged = program;
        // A replacement removes at most 8 bytes, so four faults take at most 32 and the text can't
        // become empty, which the modulo below needs.
        for (int faults = 0; faults < 4; ++faults) {
            // Half of them change one word for another, which gets further than a stray byte.
            const std::size_t place = random() % damaged.size(), other = random() % program.size();
            if (random() % 2) {
                damaged[place] = static_cast<char>(random());
            } else {
                damaged.replace(place, 1 + random() % 8, program.substr(other, random() % 12));
            }
        }
        (void)CRV_VexoObjectImporterPs().ImportProgram(damaged, ImportFlags::Preview);
    }
}

}  // namespace
