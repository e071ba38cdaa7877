/*
 * Draws one card with cairo into an SVG, a PDF and a PostScript file and checks that the three
 * importers read the same shapes from them. Each imported drawing is flattened into text, one line
 * for a shape with its dash pattern, so that whole drawings compare as strings. The text from SVG
 * is checked for its number of lines and then serves as the measure for the other two.
 */
#include <cairo-pdf.h>
#include <cairo-ps.h>
#include <cairo-svg.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "document/object/group.h"
#include "document/style/line_style_library.h"
#include "fileio/pdf/pdf_importer.h"
#include "fileio/svg/svg_importer.h"
#include "postscript/postscript_importer.h"
#include "tests/fileio/drawing_text.h"
#include "tests/foundation/temporary_folder.h"

namespace {

// A card with a window, a flap and a colored panel, its folds in dashes, and dots along which a
// ticket is torn off.
void DrawKit(cairo_surface_t* page) {
    cairo_t* const cairo = cairo_create(page);
    cairo_scale(cairo, 0.75, 0.75);  // to internal units
    cairo_set_line_width(cairo, 2);
    // An empty list makes the line solid. The stroke also clears the path, so the next shape
    // starts anew.
    const auto stroke = [&](std::initializer_list<double> dashes) {
        cairo_set_dash(cairo, std::data(dashes), static_cast<int>(dashes.size()), 0);
        cairo_stroke(cairo);
    };
    cairo_rectangle(cairo, 0, 0, 300, 200);
    stroke({});
    cairo_move_to(cairo, 150, 0);
    cairo_line_to(cairo, 150, 200);
    stroke({12, 6});
    cairo_move_to(cairo, 200, 60);
    cairo_curve_to(cairo, 200, 20, 260, 20, 260, 60);
    stroke({});
    cairo_move_to(cairo, 200, 60);
    cairo_line_to(cairo, 260, 60);
    stroke({8, 4, 2, 4});
    cairo_set_line_cap(cairo, CAIRO_LINE_CAP_ROUND);
    cairo_move_to(cairo, 0, 160);
    cairo_line_to(cairo, 150, 160);
    // Dashes of length 0 show only through their round caps, as dots 8 apart.
    stroke({0, 8});
    cairo_rectangle(cairo, 40, 40, 60, 80);
    stroke({});
    cairo_rectangle(cairo, 200, 100, 60, 60);
    cairo_set_source_rgb(cairo, 0, 0.2, 0);
    // Keeps the path for the stroke that follows, so that the fill and outline of the panel can be
    // read back as one shape.
    cairo_fill_preserve(cairo);
    cairo_set_source_rgb(cairo, 0, 0, 0);
    stroke({12, 6});
    cairo_destroy(cairo);
}

void AddLines(const CRV_VexoObject& object, std::string& text) {
    // A group adds only the lines of its members, so formats may nest the shapes differently.
    for (const CRV_VexoObject* const member : object.children) AddLines(*member, text);
    if (object.IsGroup()) return;
    text += DrawingText(&object);
    const CRV_VexoLineStyle* const dashes = object.GetDashPattern();
    for (int i = 0; dashes && i < dashes->count; ++i)
        text +=
            FormatText(i == 0 ? " dashed %g" : " %g", dashes->lengths[static_cast<std::size_t>(i)]);
    text += '\n';
}

class CardKit : public WithTemporaryFolder {
protected:
    template <class Importer>
    std::string Lines(cairo_surface_t* (*make)(const char*, double, double)) {
        const std::string path = In("kit");
        // The card of 300 by 200, scaled by 0.75, fills 225 by 150.
        cairo_surface_t* const page = make(path.c_str(), 225, 150);
        DrawKit(page);
        // Finishes the file, so it has to come before the import.
        cairo_surface_destroy(page);
        std::string text;
        // A failed import gives an empty text, which then fails the comparison.
        if (const auto kit = Importer().Import(path)) AddLines(*kit, text);
        return text;
    }
};

TEST_F(CardKit, ComesWithTheSameLinesInEveryFormat) {
    LineStyleLibraryLoadDefaults(*CreateLineStyleLibrary());
    const std::string lines = Lines<CRV_VexoObjectImporterSvg>(cairo_svg_surface_create);
    // Seven strokes make seven lines. The panel's fill would be an eighth if it were not joined
    // with its outline.
    EXPECT_EQ(std::ranges::count(lines, '\n'), 7) << lines;
    EXPECT_EQ(Lines<CRV_VexoObjectImporterPdf>(cairo_pdf_surface_create), lines);
    EXPECT_EQ(Lines<CRV_VexoObjectImporterPs>(cairo_ps_surface_create), lines);
    LineStyleLibraryDestroyAll();
}

}  // namespace
