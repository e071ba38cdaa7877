#include <gtest/gtest.h>

#include "fileio/svg/svg_importer.h"
#include "tests/fileio/drawing_text.h"

namespace {

constexpr const char* kNamespaces =
    "xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\"";

// What comes of the elements on a page where one unit is one of ours.
std::string Imported(const std::string& elements) {
    const std::string text = std::string("<svg ") + kNamespaces + '>' + elements + "</svg>";
    return DrawingText(
        CRV_VexoObjectImporterSvg().ImportBuffer(text, ImportFlags::KeepPlace).get());
}

struct Case {
    const char* elements;
    const char* expected;
};

TEST(SvgImportTest, EveryShapeComesAsItIsDrawn) {
    const Case cases[] = {
        {"<path d='M10,10 20,20 l5 0 z l0,5'/>",
         " fill #000000 closed 10,10 20,20 25,20 10,10 closed 10,10 10,15 10,10"},
        {"<path fill='none' stroke='red' d='M0 0H9V9M3 3q3 6 6 0T15 3'/>",
         " stroke #ff0000 open 0,0 9,0 9,9 open 3,3 ~5,7 ~7,7 9,3 ~11,-1 ~13,-1 15,3"},
        // Flags need no blanks around them, and an odd end is dropped.
        {"<path stroke='#00f' d='m0 0a1 1 0 012 2 4'/>",
         " fill #000000 stroke #0000ff open 0,0 ~0.55,-0.55 ~1.45,-0.55 2,0 ~2.55,0.55 ~2.55,1.45 "
         "2,2"},
        {"<rect width='20' height='10' rx='0'/>", " fill #000000 closed 0,0 20,0 20,10 0,10 0,0"},
        {"<polygon points='0,0 5,0 5,5 9'/>", " fill #000000 closed 0,0 5,0 5,5 0,0"},
        {"<circle cx='5'/><line x2='9' stroke='lime' fill='none'/>",
         " stroke #00ff00 open 0,0 9,0"},
        {"<rect width='5' height='5' transform='rotate(90 5 5) scale(2)'/>",
         " fill #000000 closed 10,0 10,10 0,10 0,0 10,0"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Imported(test.elements), test.expected) << test.elements;
}

}  // namespace
