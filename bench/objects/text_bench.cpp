/*
 * Times a text object built letter by letter and drawn, against reading the same outlines from the
 * font and filling them with cairo directly. Both draw LetterAt's sequence in the same font and
 * size onto a picture from MakePicture, so the difference is what the objects cost. Neither clears
 * the picture between rounds, so later rounds paint over the earlier ones.
 */
#include <benchmark/benchmark.h>

#include "document/object/draw_flags.h"
#include "foundation/draw_surface.h"
#include "objects/text/text.h"

// A text of 2,000 letters, typed one by one and drawn, and the same letters out of the font and
// onto the picture without any object.

namespace {

constexpr int kLetters = 2'000;
constexpr double kSize = 0.1;  // inches, so that the line fits into the picture
// Gives each of the 2,000 letters 7 pixels on average, at a letter size of 9.6 pixels.
constexpr int kWidth = 14'000, kHeight = 40;

CRV_DrawSurface MakePicture() {
    CRV_DrawSurface picture;
    if (!DrawSurfaceCreate(picture, kWidth, kHeight, DrawSurfaceKind::Window)) std::abort();
    // Puts the baseline, y = 0, at half the height, here row 20, so that the parts above and below
    // it both show.
    cairo_translate(picture.Cairo(), 0, kHeight / 2);
    return picture;
}

char32_t LetterAt(int i) {
    // Starts again after Z: 26 gives A, 27 gives B.
    return U'A' + static_cast<char32_t>(i % 26);
}

void TypeAndDrawText(benchmark::State& state) {
    CRV_DrawSurface picture = MakePicture();
    CRV_VexoGlyphSettings settings;
    settings.size = kSize;
    for (auto _ : state) {
        // Made anew in every round, so the time includes building all the letters and freeing them
        // again, not just the drawing.
        CRV_VexoObjectGroupText text;
        for (int i = 0; i < kLetters; ++i) {
            auto letter = std::make_unique<CRV_VexoObjectGlyph>();
            benchmark::DoNotOptimize(letter->Build(
                {LetterAt(i), CRV_VexoFont("DejaVu Sans"), TextSubtype::Plain, settings}));
            text.AddChild(std::move(letter));
        }
        text.Draw(picture, DrawFlags::Fill);
    }
}
BENCHMARK(TypeAndDrawText)->Unit(benchmark::kMillisecond);

void DrawLettersAlone(benchmark::State& state) {
    const CRV_DrawSurface picture = MakePicture();
    cairo_t* const cairo = picture.Cairo();
    const auto face = OpenFontFace(FindInstalledFont("DejaVu Sans", false, false));
    // From font units to pixels at 96 to the inch: 9.6 pixels for one em, so a font of 2048 units
    // per em gets 0.0046875.
    const double scale = 96 * kSize / face->Measures().units_per_em;
    for (auto _ : state) {
        double x = 0;
        for (int i = 0; i < kLetters; ++i) {
            FontOutline outline;
            benchmark::DoNotOptimize(face->ReadOutline(LetterAt(i), outline));
            cairo_new_path(cairo);
            for (const FontOutline::Contour& contour : outline.contours) {
                // Font outlines count y upwards and cairo counts it downwards, hence the minus
                // sign on every y here.
                cairo_move_to(cairo, x + contour.start.x * scale, -contour.start.y * scale);
                for (const FontOutline::Step& step : contour.steps) {
                    const auto& p = step.point;
                    // The last point in use is where the step ends. A step of one point is a
                    // straight line, any other a curve.
                    const auto end = p[static_cast<std::size_t>(step.points - 1)];
                    if (step.points == 1)
                        cairo_line_to(cairo, x + end.x * scale, -end.y * scale);
                    else
                        cairo_curve_to(cairo, x + p[0].x * scale, -p[0].y * scale,
                                       x + p[0].x * scale, -p[0].y * scale, x + end.x * scale,
                                       -end.y * scale);
                }
            }
            cairo_fill(cairo);
            // Without an object to place the letters, the advance from the font moves each one
            // past the one before.
            x += outline.advance * scale;
        }
    }
}
BENCHMARK(DrawLettersAlone)->Unit(benchmark::kMillisecond);

}  // namespace
