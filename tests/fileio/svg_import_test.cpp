#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>
#include <chrono>

#include "document/object/group.h"
#include "document/page/layer.h"
#include "document/style/line_style_library.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/files.h"
#include "foundation/string_buffer.h"
#include "tests/fileio/drawing_text.h"
#include "tests/foundation/temporary_folder.h"

namespace {

std::unique_ptr<CRV_VexoObject> Import(const std::string& text) {
    return CRV_VexoObjectImporterSvg().ImportBuffer(text, ImportFlags::KeepPlace);
}

// What comes of the elements on a page where one unit is one of ours.
std::string Imported(const std::string& elements) {
    return DrawingText(Import("<svg xmlns='http://www.w3.org/2000/svg' "
                              "xmlns:xlink='http://www.w3.org/1999/xlink'>" +
                              elements + "</svg>")
                           .get());
}

struct Case {
    const char* elements;
    const char* expected;
};

// As drawing programs write letters that run into each other.
TEST(SvgImportTest, StrokesThatRunIntoEachOtherAreOneArea) {
    const std::string cross = "d='M0 4H9V6H0zM4 0H6V9H4z'/>";
    const std::string joined =
        " fill #000000 closed 6,4 9,4 9,6 6,6 6,9 4,9 4,6 0,6 0,4 4,4 4,0 6,0 6,4";
    const std::string as_drawn =
        " fill #000000 closed 0,4 9,4 9,6 0,6 0,4 closed 4,0 6,0 6,9 4,9 4,0";
    const std::string stroked = " fill #000000 stroke #ff0000" + as_drawn.substr(13);
    const std::string same = " fill #000000 stroke #000000";
    const std::pair<std::string, std::string> cases[] = {
        {"<path " + cross, joined},
        {"<path fill-rule='evenodd' " + cross, as_drawn},
        {"<g style='fill-rule:evenodd'><path " + cross + "</g>", as_drawn},
        {"<g fill-rule='evenodd'><path fill-rule='nonzero' " + cross + "</g>", joined},
        // What is stroked keeps its lines, also when the stroke comes as a path of its own.
        {"<path stroke='red' " + cross, stroked},
        {"<path " + cross + "<path fill='none' stroke='red' " + cross, stroked},
        // But for a stroke that nobody sees on the fill.
        {"<path stroke='red' stroke-width='0' " + cross, joined},
        {"<path fill='black' stroke='#000' " + cross, same + joined.substr(13)},
        {"<path stroke='black' " + cross, same + as_drawn.substr(13)},
    };
    for (const auto& [elements, expected] : cases) EXPECT_EQ(Imported(elements), expected);
}

TEST(SvgImportTest, EveryShapeComesAsItIsDrawn) {
    const Case cases[] = {
        {"<path d='M10,10 20,20 l5 0 z l0,5'/>",
         " fill #000000 closed 10,10 20,20 25,20 10,10 closed 10,10 10,15 10,10"},
        {"<path fill='none' stroke='red' d='M0 0H9V9M3 3q3 6 6 0T15 3T21 3'/>",
         " stroke #ff0000 open 0,0 9,0 9,9 open 3,3 ~5,7 ~7,7 9,3 ~11,-1 ~13,-1 15,3 ~17,7 ~19,7 "
         "21,3"},
        // Flags need no blanks around them, and an odd end is dropped.
        {"<path stroke='#00f' d='m0 0a1 1 0 012 2 4'/>",
         " fill #000000 stroke #0000ff open 0,0 ~0.55,-0.55 ~1.45,-0.55 2,0 ~2.55,0.55 ~2.55,1.45 "
         "2,2"},
        // Old programs write a line to the middle of each round, which no fill shows.
        {"<path d='M0 0H9V9H0V0L5 5z'/>", " fill #000000 closed 0,0 9,0 9,9 0,9 0,0"},
        {"<path d='M5 5L0 0H9V9H0V0z'/>", " fill #000000 closed 0,0 9,0 9,9 0,9 0,0"},
        {"<path d='M0 0H1V1H0V0C0 0 0 0 .5 .5C.3 .3 .2 .2 0 0'/>",
         " fill #000000 closed 0,0 1,0 1,1 0,1 0,0"},
        {"<path d='M0 0H9V9H0V0L3 3V6H6V3H3z'/>",
         " fill #000000 closed 0,0 9,0 9,9 0,9 0,0 closed 3,3 3,6 6,6 6,3 3,3"},
        {"<path d='M0 0H9V9H0V0L3 3V6H6V3H3zM30 0H21V9H30V0L27 3V6H24V3H27z'/>",
         " fill #000000 closed 0,0 9,0 9,9 0,9 0,0 closed 3,3 3,6 6,6 6,3 3,3 "
         "closed 30,0 21,0 21,9 30,9 30,0 closed 27,3 27,6 24,6 24,3 27,3"},
        // That is no hole where both run the same way round.
        {"<path d='M0 0H9V9H0V0L3 3H6V6H3V3z'/>", " fill #000000 closed 0,0 9,0 9,9 0,9 0,0"},
        // What is nothing but a line stays one, and what is thin has an area.
        {"<path d='M0 0L9 9L0 0L0 0L0 0'/>", " fill #000000 closed 0,0 9,9 0,0 0,0 0,0"},
        {"<path d='M0 0H9V.02H0z'/>", " fill #000000 closed 0,0 9,0 9,0.02 0,0.02 0,0"},
        // A letter for a pen, whose lines all run there and back.
        {"<path d='M0 0V5H5V9H0V5V0zM0 5V9H5V5z'/>",
         " fill #000000 closed 0,0 0,5 5,5 5,9 0,9 0,5 0,0 closed 0,5 0,9 5,9 5,5 0,5"},
        // But a pen follows it.
        {"<path id='h.DRAW' d='M0 0V9V5H5V9'/>", "h fill #000000 closed 0,0 0,9 0,5 5,5 5,9 0,0"},
        // A curve that comes back to its start has only one node, but is seen.
        {"<path d='M0 0C9 0 0 9 0 0z'/>", " fill #000000 closed 0,0 ~9,0 ~0,9 0,0"},
        {"<rect width='20' height='10' rx='0'/>", " fill #000000 closed 0,0 20,0 20,10 0,10 0,0"},
        {"<rect width='4' height='2' rx='9'/>",
         " fill #000000 closed 2,0 ~3.1,0 ~4,0.45 4,1 ~4,1.55 ~3.1,2 2,2 ~0.9,2 ~0,1.55 0,1 "
         "~0,0.45 ~0.9,0 2,0"},
        {"<polygon points='0,0 5,0 5,5 9'/>", " fill #000000 closed 0,0 5,0 5,5 0,0"},
        {"<ellipse rx='0'/><ellipse ry='1'/>",
         " fill #000000 closed -1,0 ~-1,-0.55 ~-0.55,-1 0,-1 ~0.55,-1 ~1,-0.55 1,0 ~1,0.55 ~0.55,1 "
         "0,1 ~-0.55,1 ~-1,0.55 -1,0"},
        {"<circle cx='5'/><line x2='9' stroke='lime' fill='none'/>",
         " stroke #00ff00 open 0,0 9,0"},
        {"<rect width='5' height='5' transform='rotate(90 5 5) scale(2)'/>",
         " fill #000000 closed 10,0 10,10 0,10 0,0 10,0"},
        // Packed drawings leave out what isn't needed between numbers.
        {"<path transform='matrix(1 0 0-1 3-2)' d='M0-2H5l-5+5z'/>",
         " fill #000000 closed 3,0 8,0 3,-5 3,0"},
        {"<polygon points='.5.5-1+2 1e1-3' transform='translate(5e-1-1)scale(+2-2)'/>",
         " fill #000000 closed 1.5,-2 -1.5,-5 20.5,5 1.5,-2"},
        {"<path d='M0 0H5V5z' style='transform:translate(9px-3px)rotate(90-1-1)'/>",
         " fill #000000 closed 7,-3 7,2 2,2 7,-3"},
        // The stroke is often written as a path of its own, or as one for each line. With a name it
        // is a shape of its own.
        {"<path fill='red' d='M0 0H9V9zM5 1H7V3z'/><path fill='none' stroke='blue' d='M0 0H9V9z'/>"
         "<path fill='none' stroke='blue' d='M5 1H7V3z'/>",
         " fill #ff0000 stroke #0000ff closed 0,0 9,0 9,9 0,0 closed 5,1 7,1 7,3 5,1"},
        {"<path fill='red' stroke='red' stroke-width='0' d='M0 0H9V9z'/>"
         "<path fill='none' stroke='blue' d='M0 0H9V9z'/>",
         " fill #ff0000 stroke #0000ff closed 0,0 9,0 9,9 0,0"},
        {"<path d='M0 0H9V9z'/><path id='a' fill='none' stroke='red' d='M0 0H9V9z'/>",
         "( fill #000000 closed 0,0 9,0 9,9 0,0, a stroke #ff0000 closed 0,0 9,0 9,9 0,0)"},
        // The other half of it shows where it comes first.
        {"<path fill='none' stroke='blue' d='M0 0H9V9z'/><path id='a' fill='red' d='M0 0H9V9z'/>",
         "a fill #ff0000 stroke #0000ff closed 0,0 9,0 9,9 0,0"},
        // So is the one around a gradient, which has curves where that has corners.
        {"<linearGradient id='a'/><path fill='url(#a)' d='M0 0L1 .1 2 .2 3 .3 4 .4 5 .3 6 .2 7 .1 "
         "8 0V9H0z'/><path fill='none' stroke='blue' d='M0 0C3 .5 5 .5 8 0V9H0z'/>",
         " fill #ffffff stroke #0000ff closed 0,0 ~3,0.5 ~5,0.5 8,0 8,9 0,9 0,0"},
        // What says nothing is left out, and what comes after it counts.
        {"<rect width='9'/><path d='M1 1'/><path d='M0 0L1e999 3'/><g/><text>no</text>"
         "<path odd='&lt;' transform='twist(3)' d='M0 0H5V5z'/>",
         " fill #000000 closed 0,0 5,0 5,5 0,0"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Imported(test.elements), test.expected) << test.elements;
}

std::size_t CountLines(const CRV_VexoObject* object) {
    std::size_t lines = object ? object->sub_paths.size() : 0;
    for (int i = 0; object && i < static_cast<int>(object->children.size()); ++i)
        lines += CountLines(object->GetChild(i));
    return lines;
}

struct LinesCase {
    std::string elements;
    std::size_t lines;
};
void ExpectLines(std::initializer_list<LinesCase> cases) {
    for (const auto& [elements, lines] : cases)
        EXPECT_EQ(CountLines(Import("<svg viewBox='0 0 200 200'>" + elements + "</svg>").get()),
                  lines)
            << elements;
}

// Many programs paint a shape in several steps.
TEST(SvgImportTest, EachLineThatOneSeesComesOnce) {
    const std::string card = "d='M0 0H90V60H0Z' ",
                      defs = "<defs><path id='a' d='M0 0H9V9z'/></defs>";
    ExpectLines({
        {"<path " + card + "fill='red'/><path " + card + "fill='blue' stroke='red'/>", 1},
        {"<g><path " + card + "/></g><g><path fill='none' stroke='red' " + card + "/></g>", 1},
        {defs + "<use href='#a'/><use href='#a' fill='none' stroke='red'/>", 1},
        {defs + "<use href='#a' fill='none' stroke='red'/><use href='#a'/>", 1},
        {defs +
             "<clipPath id='c'><use href='#a'/></clipPath><g clip-path='url(#c)'><rect width='9' "
             "height='9'/></g><use href='#a' fill='none' stroke='red'/>",
         1},
        // A tracing site fills the gaps between its areas.
        {"<g fill='none' stroke='#888'><path vector-effect='non-scaling-stroke' d='M50 0V60'/></g>"
         "<path fill='#fee' d='M0 0H50V60H0z'/><path fill='#eef' d='M50 60V0H90V60z'/>",
         2},
        {"<clipPath id='c'><circle r='9'/></clipPath><rect x='-9' y='-9' width='18' height='18' "
         "clip-path='url(#c)'/><circle r='9' fill='none' stroke='red' "
         "vector-effect='non-scaling-stroke'/>",
         1},
        // A border that is drawn within the shape.
        {"<rect width='90' height='60' rx='8' fill='#fff'/><rect x='.5' y='.5' width='89' "
         "height='59' rx='7.5' fill='none' stroke='red'/>",
         1},
        {"<rect width='90' height='60' fill='#fff'/><rect x='5' y='5' width='80' height='50' "
         "fill='none' stroke='red' stroke-width='10'/>",
         2},
    });
}

TEST(SvgImportTest, LayersAndLinesOnShapesStay) {
    constexpr std::size_t kPixels = 100;
    std::string hinge, ragged, pixels;
    for (int i = 0; i < 20; ++i) hinge += FormatText("M0 %dH90", i * 9);
    for (int i = 0; i < 20'000; ++i) ragged += "h1v1";
    for (std::size_t i = 0; i < kPixels; ++i)
        pixels += FormatText("<rect x='%zu' width='1' height='1'/>", i);
    const std::string card = "<path d='M0 0H90V60H0Z' ";
    const std::string crossing = "d='M0 0H50V50H0ZM25 25H75V75H25Z'";
    const std::string cut = "<g id='Cut'>" + card + "fill='red'/></g>";
    const std::string pen = "<g id='Pen'>" + card + "fill='none' stroke='blue'/></g>";
    const std::string clip = "<clipPath id='c'><circle cx='45' cy='45' r='45'/></clipPath>";
    const std::string photo = " clip-path='url(#c)'><rect width='90' height='90'/></g>";
    ExpectLines({
        {cut + "<g id='Spacer'>" + card + "fill='#a53'/></g>", 2},
        {cut + pen, 2},
        {pen + cut, 2},
        {cut + card + "fill='blue'/>", 2},
        {card + "id='Backing'/>" + card + "id='Spacer'/>", 2},
        {card + "id='path1'/>" + card + "id='path2-3'/>", 1},
        {card + "id='path-red'/>" + card + "id='path-blue'/>", 2},
        {card + "id='path1' x:label='Backing'/>" + card + "id='path2' x:label='Spacer'/>", 2},
        {"<rect width='90' height='90' fill='#fff'/><circle cx='45' cy='45' r='44.5' fill='none' "
         "stroke='red'/>",
         2},
        {"<path fill='none' stroke='red' d='" + hinge + "'/>", 20},
        {"<g id='Fold' fill='none' stroke='blue' stroke-dasharray='4 2'><path d='M50 0V60'/></g>"
         "<rect width='50' height='60' fill='#fee'/><rect x='50' width='50' height='60' "
         "fill='#eef'/>",
         3},
        {"<path stroke='black' d='M0 0H50V50H0ZM25 25H75V75H25Z'/>", 2},
        {"<path fill='red' fill-opacity='.2' stroke='red' d='M0 0H50V50H0ZM25 25H75V75H25Z'/>", 2},
        {clip + "<g id='Card'" + photo + "<g id='Photo'" + photo, 2},
        {card + "/><path id='a.DRAW' d='M0 0H90V60H0Z'/>", 2},
        {"<g data-name='Back'>" + card + "/></g><g data-name='Front'>" + card + "/></g>", 2},
        {"<path " + crossing + "/><path fill-rule='evenodd' " + crossing + "/>", 2},
        {"<path fill='red' " + crossing + "/><path opacity='.5' stroke='red' " + crossing + "/>",
         2},
        {"<clipPath id='c'><path d='M0 0" + ragged + "'/></clipPath><g clip-path='url(#c)'>" +
             pixels + "</g>",
         kPixels},
    });
}

// Programs write them in many ways. Only the marks in its corners tell a code from a mosaic.
TEST(SvgImportTest, ACodeToScanIsOneArea) {
    constexpr std::size_t kLines = 9;
    std::string boxes, strokes, upright, squares, stripes, rings;
    std::size_t count = 0;
    for (const auto& [left, top] : {std::pair{0, 0}, std::pair{14, 0}, std::pair{0, 14}}) {
        rings += FormatText("M%d %dh7v7h-7zm1 1v5h5v-5zm1 1h3v3h-3z", left, top);
        for (int y = 0; y < 7; ++y) {
            for (int x = 0; x < 7; ++x) {
                if (std::max(std::abs(x - 3), std::abs(y - 3)) == 2) continue;
                const int column = left + x, row = top + y;
                boxes += FormatText("M%d %dh1v.99h-1z", column, row);
                strokes += FormatText("M%d %d.5h1", column, row);
                upright += FormatText("M%d.5 %dv1", column, row);
                squares += FormatText("<rect width='1' height='1' x='%d' y='%d'/>", column, row);
                ++count;
            }
        }
    }
    for (int y = 0; y < 21; ++y) stripes += FormatText("M0 %d.5h21", y);
    const std::string stroked = "<path fill='none' stroke='#000' d='", path = "<path d='";
    const std::string thin = "<path vector-effect='non-scaling-stroke'" + stroked.substr(5);
    const std::string one_less = squares.substr(squares.find('>') + 1);
    ExpectLines({
        {path + boxes + "'/>", kLines},
        {"<path fill-rule='evenodd' d='" + boxes + "'/>", kLines},
        {path + rings + "'/>", kLines},
        {stroked + strokes + "'/>", kLines},
        {"<g transform='rotate(90) scale(3)'>" + stroked + upright + "'/></g>", kLines},
        {thin + strokes + "'/>" + thin + strokes + "'/>", kLines},
        {squares, kLines},
        {"<rect width='29' height='29' fill='#fff'/><g transform='scale(.7)'>" + squares + "</g>",
         kLines + 1},
        {"<g>" + squares + "</g><g transform='translate(30)'>" + squares + "</g>", 2 * kLines},
        // Hatches, mosaics, and areas that only stand side by side.
        {stroked + strokes + "' stroke-width='.5'/>", count},
        {stroked + stripes + "'/>", 21},
        {path + boxes.substr(boxes.find('z') + 1) + "'/>", count - 1},
        {stroked + strokes.substr(strokes.find('M', 1)) + "'/>", count - 1},
        {one_less, count - 1},
        {"<g stroke='red'>" + squares + "</g>", count},
        {"<path d='M0 0H50V50H0ZM50 0H100V50H50Z'/>", 2},
        // The wall of a castle.
        {"<path d='M0 1H8V2H0zM0 0H1V1H0zM2 0H3V1H2zM4 0H5V1H4zM6 0H7V1H6z'/>", 5},
    });
}

TEST(SvgImportTest, ADataMatrixIsOneAreaToo) {
    // "123456", as it is, turned, and in a frame that ends otherwise.
    const std::vector<std::string> rows = {"#.#.#.#.#.", "##..#.##.#", "##.....#..", "##...###.#",
                                           "##....#...", "#.....####", "###.##....", "####.##..#",
                                           "#..###.#..", "##########"};
    std::string path = "<path d='", turned = path, framed = path, squares;
    std::size_t count = 0;
    for (int row = 0; row < 10; ++row) {
        for (int column = 0; column < 10; ++column) {
            if (rows[row][column] != '#') continue;
            ++count;
            path += FormatText("M%d %dh1v1h-1z", column, row);
            turned += FormatText("M%d %dh1v1h-1z", 9 - row, column);
            framed += FormatText("M%d %dh1v1h-1z", column == 0 ? 9 : column == 9 ? 0 : column, row);
            squares += FormatText("<rect width='1' height='1' x='%d' y='%d'/>", column, row);
        }
    }
    std::string lattice, panel = "<rect y='1' width='9' height='9'/>";
    for (int i = 0; i < 10; i += 2) {
        lattice += FormatText("M%d.5 0v10M0 %d.5h10", i, i + 1);
        panel += FormatText("<rect x='%d' width='1' height='1'/>", i) +
                 FormatText("<rect x='9' y='%d' width='1' height='1'/>", i + 1);
    }
    constexpr std::size_t kLines = 11;
    ExpectLines({{path + "'/>", kLines},
                 {turned + "'/>", kLines},
                 {squares, kLines},
                 {framed + "'/>", count},
                 // Others have such sides, too.
                 {"<path fill='none' stroke='red' d='" + lattice + "'/>", 10},
                 {panel, 11}});
}

TEST(SvgImportTest, WhatAClipOrAMaskShowsIsTheShape) {
    const std::string square = "<rect width='9' height='9' ";
    const std::string by_clip = square + "clip-path='url(#c)'/>",
                      by_mask = square + "mask='url(#m)'/>";
    const std::string corner = "<path d='M0 0H9V9z'/>";
    const std::string grey = "<mask id='m'><g fill='#888'>" + corner + "</g></mask>";
    const std::string shown = " fill #000000 closed 0,0 9,0 9,9 0,0",
                      whole = " fill #000000 closed 0,0 9,0 9,9 0,9 0,0";
    const std::pair<std::string, std::string> cases[] = {
        {"<clipPath id='c'>" + corner + "</clipPath>" + by_clip, shown},
        // As a group, of a copy, through the rectangle around it, and as several that touch.
        {"<clipPath id='c'><use href='#p'/></clipPath><clipPath id='f'>" + square +
             "/></clipPath><defs><path id='p' d='M0 0H9V9z'/></defs><g clip-path=\"url('#c')\">"
             "<g clip-path='url(#f)'>" +
             square + "/></g></g>",
         "p" + shown},
        {"<clipPath id='c'><path d='M0 0H4V4H0z'/><path d='M4 0H9V4H4z'/></clipPath>" + by_clip,
         " fill #000000 closed 0,0 9,0 9,4 0,4 0,0"},
        {"<clipPath id='c'>" + corner +
             "</clipPath><g clip-path='url(#c)'>"
             "<g transform='translate(5)'>" +
             by_clip + "</g></g>",
         " fill #000000 closed 5,0 14,0 14,9 5,0"},
        // What it cuts through stays whole.
        {"<clipPath id='c'><path d='M0 0H19V9z'/></clipPath>" + by_clip, whole},
        {"<clipPath id='c'>" + square +
             "/></clipPath><g clip-path='url(#c)'><path d='M-9 0H9V9z'/></g>",
         " fill #000000 closed -9,0 9,0 9,9 -9,0"},
        {"<mask id='m'><g fill='#fff'>" + corner + "</g></mask>" + by_mask, shown},
        {"<mask id='m' mask-type='alpha'>" + corner + "</mask>" + by_mask, shown},
        {"<mask id='m'><path fill='none' stroke='#fff' d='M0 0L9 9'/></mask>" + by_mask,
         " stroke #000000 open 0,0 9,9"},
        {"<mask id='m'><path fill='#fff' stroke='#fff' d='M0 0H9V9z'/>"
         "<path fill='none' stroke='#000' d='M5 1L8 4'/></mask>" +
             by_mask,
         "(" + shown + ",  stroke #ffffff open 5,1 8,4)"},
        // Nobody can tell where something grey ends, but it lies in the clip around it.
        {grey + by_mask, whole},
        {grey + "<clipPath id='c'>" + corner + "</clipPath><g clip-path='url(#c)'>" + by_mask +
             "</g>",
         shown},
        {grey + "<clipPath id='c'><path d='M2 2H5V8H2z'/></clipPath><g clip-path='url(#c)'>" +
             by_mask + "</g>",
         " fill #000000 closed 2,2 5,2 5,8 2,8 2,2"},
        // A clip by the shape, and then by a leaning frame around that.
        {"<clipPath id='c'><path d='M5 -9L19 5 5 19 -9 5z'/></clipPath><clipPath id='s'>" + corner +
             "</clipPath><g clip-path='url(#s)'>" + by_clip + "</g>",
         shown},
    };
    for (const auto& [elements, expected] : cases)
        EXPECT_EQ(Imported(elements), expected) << elements;
}

// Maps often go on far beyond the frame that clips them.
TEST(SvgImportTest, WhatLiesBesideAClipStaysOut) {
    const std::string frame = "<clipPath id='c'><path d='M0 0H90V90H0z'/></clipPath>",
                      map = "<g clip-path='url(#c)'>", house = "<path d='M9 9h9v9z'/>",
                      far = "<path d='M150 9h9v9z'/>", line = "<path fill='none' stroke='red' ";
    const std::string letters = "<clipPath id='t'><text>Ada</text></clipPath>";
    const std::string photo =
        "<image x='90' width='90' height='90' href='data:image/png;base64,"
        "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAMAAAAoyzS7AAAAA1BMVEX/AAAZ4gk3AAAACklEQVQI12NgAAAAAgAB"
        "4iG8MwAAAABJRU5ErkJggg=='/>";
    const std::string part = "<clipPath id='p'><path d='M5 5H200V30H5z'/></clipPath>";
    const auto map_with = [&](const std::string& more) {
        return frame + map + house + more + "</g>";
    };
    ExpectLines({
        {map_with(far), 1},
        {map_with("<g transform='translate(-140)'>" + far + "</g>"), 2},
        {frame + part + map + "<g clip-path='url(#p)'>" + house + far + "</g></g>" + far, 2},
        // Lines on the edge stay, and so does what reaches into the frame, or covers it.
        {map_with(line + "d='M0 90.5H90M-.5 0V90'/>"), 3},
        {map_with(line + "stroke-width='30' d='M0 104H90'/>"), 2},
        {map_with(line + "stroke-width='5' d='M0 104H90'/>"), 1},
        {map_with(line + "stroke-width='10' d='M40 140L45 104L50 140'/>"), 2},
        {map_with("<g filter='url(#moved)'>" + far + "</g>"), 2},
        {map_with("<path stroke-width='30' d='M0 104H90V120z'/>"), 1},
        {map_with("<path d='M-9 -9H200V200H-9z'/>"), 2},
        // The next tile of a pattern only touches it, or covers a hair of it. A line may be written
        // as a narrow area.
        {map_with("<path d='M90 0H180V90H90z'/><path d='M0 89.95H90V180H0z'/>"), 1},
        {"<g transform='rotate(30)'>" + map_with("<path d='M90 0H180V90H90z'/>") + "</g>", 1},
        {map_with(photo), 1},
        {map_with("<g transform='translate(-9)'>" + photo + "</g>"), 2},
        {map_with("<path d='M90 0H90.5V90H90z'/>"), 2},
        {"<g transform='rotate(30)'>" + map_with("<path d='M90 0H90.1V90H90z'/>") + "</g>", 2},
        {map_with("<path d='M90 50V90H50V89.9H89.9V50z'/>"), 2},
        {map_with("<path d='M89.9 50h.1v.1h-.1z'/>"), 2},
        {map_with("<path d='M-200 45L45 200V-200z'/>"), 2},
        // A strip of a gradient can be as narrow as a hair.
        {"<clipPath id='c'><path d='M0 0L90 90H90.05L.05 0z'/></clipPath>" + house + map +
             "<path d='M0 0L90 90H180V0z'/></g>",
         2},
        // A road that only passes a corner, and one that turns around it.
        {map_with(line + "d='M60 140L140 60'/>"), 1},
        {map_with(line + "d='M-20 50V110H50'/>"), 1},
        {map_with("<path d='M-20 50V110H50'/>"), 2},
        // A clip goes with a copy.
        {frame + house +
             "<defs><path id='h' d='M9 9h9v9z'/></defs>"
             "<use href='#h' x='150' clip-path='url(#c)'/>",
         2},
        // Its percents are told of what holds the copy.
        {"<clipPath id='s'><rect width='100%' height='100%'/></clipPath>"
         "<svg width='20' height='20'><g clip-path='url(#s)'>" +
             house + "</g></svg><g clip-path='url(#s)'>" + far + "</g>",
         2},
        // Nobody knows where these end.
        {letters + house + "<g clip-path='url(#t)'>" + far + "</g>", 2},
        {"<clipPath id='c'/>" + house + map + far + "</g>", 2},
        {"<clipPath id='c' clipPathUnits='objectBoundingBox'><path d='M0 0H1V1H0z'/></clipPath>" +
             house + map + far + "</g>",
         2},
        // It is better than nothing.
        {frame + map + far + "</g>", 1},
    });
}

// They need most of what a preview may take.
TEST(SvgImportTest, CopiesWithAClipComeInWhereverTheyGo) {
    constexpr int kCopies = 900, kCorners = 700;
    std::string corners = "d='M0 0", copies;
    for (int i = 0; i < kCorners; ++i) corners += i % 2 ? "v1" : "h1";
    for (int i = 0; i < kCopies; ++i)
        copies += FormatText("<g transform='translate(%d)' clip-path='url(#c)'>", i) +
                  "<use href='#a'/></g>";
    const auto drawing = CRV_VexoObjectImporterSvg().ImportBuffer(
        "<svg><defs><path id='a' fill='none' stroke='red' " + corners +
            "'/></defs><clipPath id='c'><path " + corners + "'/></clipPath>" + copies + "</svg>",
        ImportFlags::Preview);
    ASSERT_NE(drawing, nullptr);
    EXPECT_EQ(drawing->children.size(), kCopies);
}

// Converters write a shape as a coloured page that is seen through a clip or a mask.
TEST(SvgImportTest, ConvertedPagesKeepTheirShapes) {
    constexpr int kClips = 50;
    std::string steps, across, clips;
    for (int i = 0; i < 3000; ++i) steps += "h1v1", across += "h.05";
    const std::string page = "<rect width='200' height='200' ";
    for (int i = 0; i < kClips; ++i)
        clips += FormatText("<clipPath id='c%d'><path d='M%d 0", i, i) + steps + "'/></clipPath>" +
                 page + FormatText("clip-path='url(#c%d)'/>", i);
    ExpectLines({
        {clips, kClips},
        {"<mask id='m'><path fill='#fff' d='M-1 0" + across + "H180V90H-1z'/><path d='M1 1" +
             across + "V80H1z'/></mask>" + page + "mask='url(#m)'/>",
         2},
    });
    // Some of them go on beyond the page, and many curves have handles there.
    for (const auto& [clip, height, expected] :
         {std::tuple{"M9 9H30V30z", 20, " fill #000000 closed 9,9 30,9 30,30 9,9"},
          std::tuple{"M0 9C0-2 20-2 20 9z", 10, " fill #000000 closed 0,9 ~0,-2 ~20,-2 20,9 0,9"}})
        EXPECT_EQ(DrawingText(Import(FormatText("<svg viewBox='0 0 20 20'><clipPath id='c'>"
                                                "<path d='%s'/></clipPath><rect width='20' "
                                                "height='%d' clip-path='url(#c)'/></svg>",
                                                clip, height))
                                  .get()),
                  expected);
}

TEST(SvgImportTest, BoundsFollowWhatShows) {
    const std::string frame = "d='M0 0H9V9H0z'/>";
    for (const auto& [elements, bounds] :
         {std::pair{
              "<clipPath id='c'><path d='M5 5H9V9z'/></clipPath><path clip-path='url(#c)' " + frame,
              CRV_Bounds{5, 5, 9, 9}},
          std::pair{"<path d='M1 1H2V2z'/><path fill='none' stroke='red' " + frame +
                        "<path d='M0 0H9V9H0zM9 9H20V20z'/>",
                    CRV_Bounds{0, 0, 20, 20}}})
        EXPECT_EQ(Import("<svg>" + elements + "</svg>")->bounds, bounds) << elements;
}

TEST(SvgImportTest, ColoursComeFromTheNearestThatSaysSomething) {
    const Case cases[] = {
        {"<g fill='red'><g><g fill='blue'>P</g>P</g>P</g>", "#0000ff #ff0000 #ff0000"},
        // Attributes, then style sheets, then the element's own style.
        {"<style>/* .a{fill:red} */ .a , .b{fill:lime;} .b{ stroke : none }</style>"
         "<g class='a' fill='blue'>P</g><g class='x b' style='fill:#123456 ;odd'>P</g>",
         "#00ff00 #123456"},
        {"<style><![CDATA[path{fill:#f00}#i{fill:#00f}]]></style><g fill='lime'>P</g><g "
         "id='i'>P</g>",
         "#ff0000 #ff0000"},
        // Elements that stand in others; what is important wins, and conditions don't count.
        {"<style>g path{fill:red}.a>.b{fill:lime !important}path.c.d{fill:blue}.a:hover{fill:red}"
         "@media print{path{fill:blue}}#i .e{fill:navy}</style><g class='a'>"
         "<path class='b' style='fill:red' d='M0 0H9V9'/><path class='d c' d='M0 0H9V9'/>P</g>"
         "<g id='i'><g><path class='e' d='M0 0H9V9'/></g></g><path class='b' d='M0 0H9V9'/>",
         "#00ff00 #0000ff #ff0000 #000080 #000000"},
        {"<g fill=' Navy '><g fill='inherit'>P</g><g fill='url(#none)'>P</g>"
         "<g fill='currentColor'>P</g><g fill='url(#late) red'>P</g></g><linearGradient "
         "id='late'/>",
         "#000080 #000080 #000000 #ffffff"},
        // Letter case only counts in names that the drawing gives.
        {"<style>path{FILL:None;Stroke:RED}</style><g class='a'>P</g>"
         "<path style='Fill:URL(#p)' d='M0 0H9V9'/><path style='fill:RGBA(255,0,0,1)' "
         "d='M0 0H9V9'/><path style='Display:NONE;fill:lime' d='M0 0H9V9'/>"
         "<path style='visibility:Hidden;fill:lime' d='M0 0H9V9'/><pattern id='p'/>",
         "#ffffff #ff0000"},
        {"<g fill='rgb(100%,50%,0)'>P</g><g fill='#ff000'>P</g><g fill='#12'>P</g>",
         "#fe7f00 #ffff00 #000000"},
    };
    for (const Case& test : cases) {
        std::string elements = test.elements, colors;
        for (std::size_t at; (at = elements.find(">P<")) != std::string::npos;)
            elements.replace(at + 1, 1, "<path d='M0 0H9V9'/>");
        // Each has lines of its own, or only the last one showed.
        for (std::size_t at = 0; (at = elements.find("M0 0", at)) != std::string::npos; ++at)
            elements.replace(at, 2, FormatText("M%zu", at));
        const std::string drawing = Imported(elements);
        for (std::size_t at = 0; (at = drawing.find("fill ", at)) != std::string::npos; ++at)
            colors += (colors.empty() ? "" : " ") + drawing.substr(at + 5, 7);
        EXPECT_EQ(colors, test.expected) << test.elements << '\n' << drawing;
    }
}

TEST(SvgImportTest, GroupsAndCopiesStandWhereTheyShow) {
    const Case cases[] = {
        {"<g id='a'><path id='b' d='M0 0H9V9'/></g><g id='c'><path id='d.SCORE1' d='M0 0H9'/>"
         "<a><path id='e' d='M0 0V9'/></a></g>",
         "(a fill #000000 closed 0,0 9,0 9,9 0,0, c(d fill #000000 closed 0,0 9,0 0,0, "
         "e fill #000000 closed 0,0 0,9 0,0))"},
        // Copies of what comes later, with the sizes of both.
        {"<use href='#s' x='10' width='20' height='20'/><use xlink:href='#p' y='5'/>"
         "<symbol id='s' viewBox='0 0 2 2'><rect width='2' height='2'/></symbol>"
         "<defs><path id='p' d='M0 0H1V1'/></defs>",
         "(s fill #000000 closed 10,0 30,0 30,20 10,20 10,0, "
         "p fill #000000 closed 0,5 1,5 1,6 0,5)"},
        {"<use href='#s' x='9'/><defs><svg id='s' y='5'><path d='M0 0H1V1'/></svg></defs>",
         "s fill #000000 closed 9,5 10,5 10,6 9,5"},
        {"<svg x='5' width='10' height='20' viewBox='0 0 1 1'><path d='M0 0H1V1'/></svg>",
         " fill #000000 closed 5,5 15,5 15,15 5,5"},
        {"<g id='g'><use href='#g'/><path d='M0 0H1V1'/></g>",
         "g fill #000000 closed 0,0 1,0 1,1 0,0"},
        {"<g display='none'><path d='M0 0H1V1'/></g><g visibility='hidden'><path d='M0 0H1V1'/>"
         "<path visibility='visible' d='M0 0H2V2'/></g>",
         " fill #000000 closed 0,0 2,0 2,2 0,0"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Imported(test.elements), test.expected) << test.elements;
}

TEST(SvgImportTest, APictureThatCantBeReadIsTold) {
    const std::string inside = " href='data:image/svg+xml;base64,PHN2Zy8+'/>";
    for (const auto& [picture, is_whole] :
         {std::pair{"<image width='9' height='9'" + inside, false},
          std::pair{"<image" + inside, true},
          std::pair{"<g display='none'><image width='9' height='9'" + inside + "</g>", true},
          std::pair{std::string("<pattern id='p'><use href='#i'/></pattern><defs><image id='i'/>"
                                "</defs>"),
                    false},
          // A file beside the drawing.
          std::pair{std::string("<image width='9' height='9' href='photo.jpg'/>"), false}}) {
        CRV_VexoObjectImporterSvg importer;
        EXPECT_NE(importer.ImportBuffer("<svg>" + picture + "<path d='M0 0H9V9'/></svg>"), nullptr);
        EXPECT_EQ(importer.GetNotes() == 0, is_whole) << picture;
    }
}

TEST(SvgImportTest, ShapesThatMayOnlyShowAGradientAreTold) {
    for (const auto& [step, notes] :
         {std::pair{2, ImportNotes::ManyLines + 0U}, std::pair{0, 0U}, std::pair{9, 0U}}) {
        std::string strips;
        for (int i = 0; i < 25; ++i)
            strips += FormatText("<path fill='rgb(%d,0,0)' d='M%d 0h1v9'/>", i * step, i);
        CRV_VexoObjectImporterSvg importer;
        EXPECT_NE(importer.ImportBuffer("<svg>" + strips + "</svg>"), nullptr);
        EXPECT_EQ(importer.GetNotes(), notes) << step;
    }
}

TEST(SvgImportTest, TransformsStandInStylesToo) {
    const std::string square = "<rect width='2' height='2' ";
    const std::pair<std::string, const char*> cases[] = {
        {square + "transform='scale(9)' style='transform: translate(3px, 1px)'/>", "3,1 5,3"},
        {"<style>.a{transform:translateX(25.4mm) rotate(90deg)}</style>" + square + "class='a'/>",
         "94,0 96,2"},
        {"<g style='transform:translateY(2px)'>" + square + "/></g>", "0,2 2,4"},
        {square + "style='transform:none' transform='scale(9)'/>", "0,0 2,2"},
        {square + "style='transform:var(--x)' transform='scale(9)'/>", "0,0 18,18"},
        {"<g style='transform-box:fill-box' transform='translate(3 1)'>" + square + "/></g>",
         "3,1 5,3"},
        {square + "style='transform:rotate(.5turn);transform-origin:2px 2px'/>", "2,2 4,4"},
        {square + "transform='scale(2)' transform-origin='right bottom'/>", "-40,-20 -36,-16"},
        {square + "transform='scale(2)' transform-origin='50%'/>", "-20,-10 -16,-6"},
        {square +
             "x='4' style='transform:scale(2);transform-origin:center;transform-box:fill-box'/>",
         "3,-1 7,3"},
    };
    for (const auto& [elements, expected] : cases) {
        const auto shape = Import("<svg viewBox='0 0 40 20'>" + elements + "</svg>");
        ASSERT_NE(shape, nullptr) << elements;
        const CRV_Bounds& box = shape->bounds;
        EXPECT_EQ(FormatText("%g,%g %g,%g", box.min_x, box.min_y, box.max_x, box.max_y), expected)
            << elements;
    }
}

TEST(SvgImportTest, AWholeDrawingCanBeMirrored) {
    for (const std::string how : {"transform='scale(-1 1)'", "style='transform:scaleX(-1)'"}) {
        const auto drawing = CRV_VexoObjectImporterSvg().ImportBuffer(
            "<svg viewBox='0 0 9 9' " + how + "><path d='M0 0H9V5z'/></svg>");
        EXPECT_EQ(DrawingText(drawing.get()), " fill #000000 closed 9,0 0,0 0,5 9,0") << how;
    }
}

TEST(SvgImportTest, TextsThatStayOutAreTold) {
    for (const auto& [text, notes] :
         {std::pair{"<text>Ada</text>", ImportNotes::NoTexts + 0U},
          std::pair{"<text><tspan>Ada</tspan></text>", ImportNotes::NoTexts + 0U},
          std::pair{"<text> <tspan/></text><defs><text>Ada</text></defs>", 0U},
          std::pair{"<g opacity='0'><text>Ada</text></g><text display='none'>Ada</text>", 0U}}) {
        CRV_VexoObjectImporterSvg importer;
        EXPECT_NE(
            importer.ImportBuffer("<svg>" + (text + std::string("<path d='M0 0H9V9'/></svg>"))),
            nullptr);
        EXPECT_EQ(importer.GetNotes(), notes) << text;
    }
}

TEST(SvgImportTest, OfSeveralAlternativesTheFirstThatFitsComes) {
    const Case cases[] = {
        {"<switch><title/><foreignObject requiredExtensions='x'/><g id='a'><path d='M0 0H1V1'/></g>"
         "<path d='M0 0H2V2'/></switch>",
         "a fill #000000 closed 0,0 1,0 1,1 0,0"},
        {"<switch><path systemLanguage='de, fr' d='M0 0H1V1'/>"
         "<path systemLanguage='de,en-GB' d='M0 0H2V2'/><path d='M0 0H3V3'/></switch>",
         " fill #000000 closed 0,0 2,0 2,2 0,0"},
        {"<switch><path requiredExtensions='' d='M0 0H1V1'/>"
         "<path requiredFeatures='http://www.w3.org/TR/SVG11/feature#Extensibility' d='M0 0H2V2'/>"
         "<path requiredFeatures='http://www.w3.org/TR/SVG11/feature#Shape' d='M0 "
         "0H3V3'/></switch>",
         " fill #000000 closed 0,0 3,0 3,3 0,0"},
        {"<switch><text>a</text><path d='M0 0H1V1'/></switch>", "nothing"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Imported(test.elements), test.expected) << test.elements;
}

TEST(SvgImportTest, StrokesThatStayApartAreTold) {
    std::string bars;
    for (int bar = 0; bar < 4000; ++bar) bars += FormatText("M%d 0H9000V9000H%dz", bar, bar);
    for (const auto& [fill, notes] : {std::pair{"red", ImportNotes::CrossingStrokes + 0U},
                                      std::pair{"none' stroke='red", 0U}}) {
        CRV_VexoObjectImporterSvg importer;
        EXPECT_NE(
            importer.ImportBuffer("<svg><path fill='" + (fill + ("' d='" + bars)) + "'/></svg>"),
            nullptr);
        EXPECT_EQ(importer.GetNotes(), notes) << fill;
    }
}

// Names have any prefix, and old programs write the code page of their country.
TEST(SvgImportTest, FilesOfOtherProgramsAreUnderstood) {
    const auto drawing = Import(
        "<?xml version='1.0' encoding='windows-1252'?>"
        "<ns0:svg xmlns:ns0='http://www.w3.org/2000/svg' "
        "xmlns:ns1='http://www.w3.org/1999/xlink'><ns0:defs><ns0:path id='p' d='M0 0H1V1'/>"
        "</ns0:defs><ns0:use ns1:href='#p' y='5'/></ns0:svg>");
    EXPECT_EQ(DrawingText(drawing.get()), "p fill #000000 closed 0,5 1,5 1,6 0,5");
}

// The knife would cut them.
TEST(SvgImportTest, LinesThatNobodySeesAreLeftOut) {
    const std::string unseen = "<path fill='none' d='M0 0H24V24'/>";
    EXPECT_EQ(Imported(unseen + "<path d='M3 3H9V9'/>"), " fill #000000 closed 3,3 9,3 9,9 3,3");
    EXPECT_EQ(Imported(unseen), " open 0,0 24,0 24,24");

    const std::string path = " d='M0 0H9V9'/>";
    for (const std::string& clear :
         {"<path opacity='0'" + path, "<path style='fill-opacity: 0%'" + path,
          "<path stroke='#1234' stroke-opacity='0.0' fill='#12345600'" + path,
          "<path fill='rgba(1,2,3,0)'" + path, "<path fill='rgb(1 2 3 / 0)'" + path,
          "<g opacity='0'><path opacity='1'" + path + "</g>"})
        EXPECT_EQ(Imported(clear + "<path d='M3 3H9V9'/>"), " fill #000000 closed 3,3 9,3 9,9 3,3")
            << clear;
    EXPECT_EQ(Imported("<g fill-opacity='0' stroke='red' opacity='.1'><path" + path +
                       "<path fill-opacity='.1' stroke-opacity='0' d='M5 0V9H0'/></g>"),
              "( stroke #ff0000 open 0,0 9,0 9,9,  fill #000000 closed 5,0 5,9 0,9 5,0)");
}

TEST(SvgImportTest, ASquareOf100MillimetresIsOne) {
    constexpr double kSize = 100 / 25.4 * 96;
    for (const int svg_dpi : {0, 1}) {
        SetSvgUnitsPerInch(svg_dpi);
        const std::pair<const char*, double> units[] = {
            {"mm", 25.4},
            {"MM", 25.4},
            {"cm", 2.54},
            {"in", 1},
            {"pt", 72},
            {"pc", 6},
            {"px", SvgUnitsPerInch},
            {"", SvgUnitsPerInch},
        };
        for (const auto& [unit, per_inch] : units) {
            const std::string side = FixedToText(100 / 25.4 * per_inch, 6) + unit;
            for (const std::string& sides : {"width='" + side + "' height='" + side + "'",
                                             "width='" + side + "'", "height='" + side + "'"}) {
                for (const std::string& rest :
                     {std::string(
                          " viewBox='5 5 10 10'><rect x='5' y='5' width='10' height='10'/>"),
                      "><rect width='" + side + "' height='" + side + "'/>"}) {
                    const auto square = Import("<svg " + sides + rest + "</svg>");
                    ASSERT_NE(square, nullptr);
                    EXPECT_NEAR(square->bounds.Width(), kSize, 0.001) << sides << rest << svg_dpi;
                    EXPECT_NEAR(square->bounds.Height(), kSize, 0.001) << sides << rest << svg_dpi;
                }
            }
        }
    }
    SetSvgUnitsPerInch(0);
}

TEST(SvgImportTest, DashesAreSharedAndScaled) {
    CreateLineStyleLibrary();
    const auto drawing = Import(
        "<svg><g stroke='red' stroke-dasharray='1 2 3'><path d='M0 0H9V9'/><path d='M0 0H9V9'/>"
        "<path transform='scale(2)' d='M0 0H9V9'/></g></svg>");
    ASSERT_NE(drawing, nullptr);
    const CRV_VexoLineStyle* const dashes = drawing->GetChild(0)->GetDashPattern();
    ASSERT_NE(dashes, nullptr);
    EXPECT_EQ(dashes, drawing->GetChild(1)->GetDashPattern());
    EXPECT_EQ(dashes->count, 6);
    EXPECT_EQ(drawing->GetChild(2)->GetDashPattern()->lengths[2], 6);
    EXPECT_EQ(GetLineStyleLibrary()->styles.size(), 2u);
    LineStyleLibraryDestroyAll();
}

TEST(SvgImportTest, DashesHaveUnitsAndDotsAreShortOnes) {
    CreateLineStyleLibrary();
    const auto drawing = Import(
        "<svg><g stroke='red' stroke-linecap='round'><path stroke-dasharray='0,6' d='M0 0H9V9'/>"
        "<path stroke-dasharray='9 6 .01 6' stroke-width='5' d='M0 0H9V9'/>"
        "<path stroke-dasharray='0,0' d='M0 0H9V9'/>"
        "<path style='stroke-dasharray:9px, 0.5em' d='M0 0H9V9'/></g></svg>");
    ASSERT_NE(drawing, nullptr);
    const auto lengths = [&](int i) {
        const CRV_VexoLineStyle& style = *drawing->GetChild(i)->GetDashPattern();
        return std::vector(style.lengths.begin(), style.lengths.begin() + style.count);
    };
    EXPECT_EQ(lengths(0), (std::vector<double>{1, 5}));
    EXPECT_EQ(lengths(1), (std::vector<double>{9, 6, 2, 4}));
    EXPECT_EQ(drawing->GetChild(2)->GetDashPattern(), nullptr);
    EXPECT_EQ(lengths(3), (std::vector<double>{9, 8}));
    LineStyleLibraryDestroyAll();
}

// With the dashes on it, the filled shape would only be perforated.
TEST(SvgImportTest, DashedCutsAreShapesOfTheirOwn) {
    LineStyleLibraryLoadDefaults(*CreateLineStyleLibrary());
    const auto drawing = Import(
        "<svg><path fill='red' d='M0 0H9V9Z'/>"
        "<path fill='none' stroke='red' stroke-dasharray='4' d='M0 0H9V9Z'/>"
        "<path id='fold.SCORE' stroke='red' d='M0 0V9'/></svg>");
    ASSERT_NE(drawing, nullptr);
    ASSERT_EQ(drawing->children.size(), 3u);
    EXPECT_EQ(drawing->GetChild(0)->GetDashPattern(), nullptr);
    EXPECT_NE(drawing->GetChild(1)->GetDashPattern(), nullptr);
    const CRV_VexoObject& fold = *drawing->GetChild(2);
    EXPECT_EQ(fold.name, "fold");
    EXPECT_EQ(fold.appearance.cutdraw_type, CutDrawType::Cut);
    EXPECT_EQ(fold.GetDashPattern(), LineStyleForScore());
    LineStyleLibraryDestroyAll();
}

TEST(SvgImportTest, LinesThatAreCutInDashesAreTold) {
    LineStyleLibraryLoadDefaults(*CreateLineStyleLibrary());
    for (const auto& [path, notes] :
         {std::pair{"stroke='red' stroke-dasharray='4'", ImportNotes::DashedLines + 0U},
          std::pair{"stroke='red' stroke-dasharray='none'", 0U},
          std::pair{"stroke='red' stroke-dasharray='4 0'", 0U},
          // Animations draw a line as one long dash.
          std::pair{"stroke='red' stroke-dasharray='500'", 0U},
          // Who strokes them may stand elsewhere.
          std::pair{"stroke-dasharray='4'", ImportNotes::DashedLines + 0U},
          // Nobody sees them, or they are for a pen.
          std::pair{"stroke='none' stroke-dasharray='4'", 0U},
          std::pair{"stroke='red' stroke-width='0' stroke-dasharray='4'", 0U},
          std::pair{"id='a.DRAW' stroke='red' stroke-dasharray='4'", 0U},
          std::pair{"id='a.SCORE' stroke='red'", 0U}}) {
        CRV_VexoObjectImporterSvg importer;
        const auto shape =
            importer.ImportBuffer(FormatText("<svg><path d='M0 0H9V9z' %s/></svg>", path));
        ASSERT_NE(shape, nullptr);
        EXPECT_EQ(importer.GetNotes(), notes) << path;
    }
    LineStyleLibraryDestroyAll();
}

// ---- files that aren't as they should be

class SvgFileTest : public WithTemporaryFolder {
protected:
    const std::string path_ = In("drawing.svgz");
};

TEST_F(SvgFileTest, ACompressedFileCountsAsFarAsItGoes) {
    const std::string text =
        "<svg><g><path d='M0 0H9V9'/><path d='M0 0H5V5'/></g><path d='M0 0H3V3'/></svg>";
    gzFile file = gzopen(path_.c_str(), "wb");
    gzputs(file, text.c_str());
    gzclose(file);
    const auto whole = CRV_VexoObjectImporterSvg().Import(path_);
    ASSERT_NE(whole, nullptr);
    EXPECT_EQ(whole->name, "drawing.svgz");
    EXPECT_EQ(whole->children.size(), 2);
    // Cut at every length: never less than what stands before.
    std::size_t most = 0;
    for (std::size_t length = 0; length <= text.size(); ++length) {
        CRV_VexoObjectImporterSvg importer;
        const auto read = importer.ImportBuffer(text.substr(0, length), ImportFlags::KeepPlace);
        EXPECT_TRUE(!read || (importer.GetNotes() == 0) == (length == text.size())) << length;
        const std::string drawing = DrawingText(read.get());
        const auto shapes = static_cast<std::size_t>(std::ranges::count(drawing, '#'));
        EXPECT_GE(shapes, most) << length;
        most = shapes;
    }
    EXPECT_EQ(most, 3u);
}

// The group "g0", which each further one shows ten times as often as the one before.
std::string MakeCopies(const std::string& shown, int groups) {
    std::string text = "<svg><g id='g0'>" + shown + "</g>";
    for (int i = 1; i < groups; ++i) {
        text += FormatText("<g id='g%d'>", i);
        for (int copy = 0; copy < 10; ++copy) text += FormatText("<use href='#g%d'/>", i - 1);
        text += "</g>";
    }
    return text + "</svg>";
}

TEST_F(SvgFileTest, HugeDrawingsInSmallFilesEndSoon) {
    const std::string shape = "<path d='M0 0H9V9'/>";
    std::string nodes, classes, rules;
    for (int i = 0; i < 20'000; ++i) nodes += "h1v1", classes += "a ";
    for (int i = 0; i < 100; ++i) rules += ".a{fill:red}";
    EXPECT_EQ(Import(MakeCopies("<path visibility='hidden' d='M0 0H9V9'/>", 20)), nullptr);
    // Whoever looks through files doesn't want to wait.
    const std::string large = MakeCopies(shape, 5);
    EXPECT_NE(Import(large), nullptr);
    for (const std::string& huge :
         {large, MakeCopies("<path d='M0 0" + nodes + "'/>", 3),
          "<svg><style>" + rules + "</style>" + shape + "<g class='" + classes + "'/></svg>"})
        EXPECT_EQ(CRV_VexoObjectImporterSvg().ImportBuffer(huge, ImportFlags::Preview), nullptr)
            << huge.substr(0, 80);

    // Each line of a shape has its stroke.
    constexpr std::size_t kLines = 50'000;
    std::string filled = "<svg><path d='", strokes;
    for (std::size_t i = 0; i < kLines; ++i) {
        const std::string line = FormatText("M%zu 0h1v1z", i);
        filled += line;
        strokes += "<path fill='none' stroke='red' d='" + line + "'/>";
    }
    EXPECT_EQ(CountLines(Import(filled + "'/>" + strokes).get()), kLines);

    // Each shape names the same long clip.
    const auto start = std::chrono::steady_clock::now();
    std::string clipped = "<svg><clipPath id='c'><path d='M0 0";
    for (int i = 0; i < 40'000; ++i) clipped += "c1 3 2-3 2 0";
    clipped += "V9H0z'/></clipPath>";
    for (std::size_t i = 0; i < kLines; ++i)
        clipped += FormatText("<path clip-path='url(#c)' d='M%zu 9l9-9'/>", i);
    EXPECT_EQ(CountLines(Import(clipped + "</svg>").get()), kLines);
    // Small and fine.
    std::string fine = "<svg><path d='M0 0H9V9";
    for (int i = 0; i < 100'000; ++i) fine += "l.001 0 0 .001-.001 0 0-.001";
    EXPECT_EQ(CountLines(Import(fine + "'/></svg>").get()), 1);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::minutes(1));

    gzFile file = gzopen(path_.c_str(), "wb");
    const std::string blank(1'000'000, ' ');
    gzputs(file, ("<svg>" + shape).c_str());
    for (int i = 0; i < 10; ++i) gzputs(file, blank.c_str());
    gzclose(file);
    EXPECT_EQ(CRV_VexoObjectImporterSvg().Import(path_), nullptr);
    // Deeper than the panel of layers can show.
    std::string deep = "<svg>";
    for (int i = 0; i < 900; ++i) deep += "<g><path d='M0 0H9V9'/>";
    const auto drawing = Import(deep);
    int depth = 0;
    for (const CRV_VexoObject* group = drawing.get(); group->IsGroup();
         group = group->GetChild(group->children.size() - 1))
        ++depth;
    EXPECT_LE(depth, MostLayersDeep);
}

}  // namespace
