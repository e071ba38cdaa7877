/*
 * Compares printing a page of curved shapes with drawing the same outlines through Cairo directly.
 * Both benchmarks take their places from PlaceOf and make a new sheet in each pass, so the cost of
 * creating and clearing it is in both times. The page benchmark builds its document once and keeps
 * the cutter lists from before the page is made until rendering has ended.
 */
#include <benchmark/benchmark.h>

#include <memory>

#include "cutter/cutter_catalogue.h"
#include "cutter/cutter_list.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "document/page/page_render.h"
#include "document/project/document.h"

namespace {

// A sheet of 8.5 x 11 inches at 600 dots per inch, with so many shapes on it.
constexpr int kShapes = 5000, kColumns = 70, kStep = 11, kSide = 9;
// 8.5 x 600 = 5100 and 11 x 600 = 6600 pixels.
constexpr int kWidth = 5100, kHeight = 6600;
// Shapes are placed in units of 1/96 inch, so one unit covers 6.25 pixels.
constexpr double kScale = 600 / 96.0;

// Rows fill from the left: shape 75 is in column 5 of row 1, at (60, 16). A step of 11 for a side
// of 9 leaves 2 units between neighbours.
CRV_Point PlaceOf(int i) {
    return {5.0 + i % kColumns * kStep, 5.0 + i / kColumns * kStep};
}

CRV_DrawSurface MakeSheet() {
    CRV_DrawSurface sheet;
    benchmark::DoNotOptimize(DrawSurfaceCreate(sheet, kWidth, kHeight, DrawSurfaceKind::Window));
    DrawSurfaceClear(sheet, 0xFFFFFF);
    cairo_scale(sheet.Cairo(), kScale, kScale);
    return sheet;
}

void Printing_Page(benchmark::State& state) {
    CreateCutterLists();
    CRV_VexoDocument document;
    CRV_VexoPage& page = DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    for (int i = 0; i < kShapes; ++i) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        const auto [x, y] = PlaceOf(i);
        shape->PathBeginAt(x, y);
        shape->PathCurveToDeferred(x + kSide, y, x + kSide, y, x + kSide, y + kSide);
        shape->PathCurveToDeferred(x, y + kSide, x, y + kSide, x, y);
        ObjectFinishPaths(*shape);
        shape->SetFillType(FillType::Color);
        PageAddObject(page, std::move(shape));
    }
    PageRenderOptions options;
    options.printing = true;
    for (auto _ : state) {
        CRV_DrawSurface sheet = MakeSheet();
        RenderPageOnSheet(sheet, document, page, options);
    }
    CutterManagerDestroyAll();
}
BENCHMARK(Printing_Page)->Unit(benchmark::kMillisecond);

// What it is held against.
void Printing_CairoAlone(benchmark::State& state) {
    for (auto _ : state) {
        const CRV_DrawSurface sheet = MakeSheet();
        cairo_t* const cairo = sheet.Cairo();
        cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
        for (int i = 0; i < kShapes; ++i) {
            const auto [x, y] = PlaceOf(i);
            cairo_move_to(cairo, x, y);
            cairo_curve_to(cairo, x + kSide, y, x + kSide, y, x + kSide, y + kSide);
            cairo_curve_to(cairo, x, y + kSide, x, y + kSide, x, y);
            cairo_close_path(cairo);
            cairo_set_source_rgb(cairo, 0.5, 0.5, 0.5);
            // Preserving the path lets the stroke below use it again; cairo_stroke then clears it,
            // so that the next shape starts empty.
            cairo_fill_preserve(cairo);
            cairo_set_source_rgb(cairo, 0, 0, 0);
            cairo_stroke(cairo);
        }
    }
}
BENCHMARK(Printing_CairoAlone)->Unit(benchmark::kMillisecond);

}  // namespace
