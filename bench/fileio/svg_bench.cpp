/*
 * Times the SVG importer on two generated drawings: many small separate paths, and one path with a
 * great many sub-paths. The text is made before the timed loop and doesn't vary between runs, so
 * their results can be compared. Each pass uses a new importer, and the speed is reported in bytes
 * of SVG text.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>
#include <random>

#include "document/object/object.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/string_buffer.h"

namespace {

// Some 200 bytes for each shape: 100,000 of them make a file of 20 MB.
std::string MakeDrawing(std::int64_t shapes) {
    // A fixed seed gives the same numbers each time. Starts below 980 plus offsets below 20 keep
    // all points inside the view box of 1000.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(0, 980), beside(0, 20);
    std::string text = "<svg width='1000' height='1000' viewBox='0 0 1000 1000'>\n";
    for (std::int64_t i = 0; i < shapes; ++i) {
        const double x = place(random), y = place(random);
        // The colour is the shape's number in hexadecimal: shape 255 gets #0000ff.
        text += FormatText("<path style='fill:#%06x' d='M %.3f %.3f", unsigned(i) & 0xFFFFFF, x, y);
        for (int node = 0; node < 9; ++node) {
            // Drawn in declarations of their own, because the order in which function arguments
            // are evaluated isn't fixed.
            const double across = beside(random), down = beside(random);
            // Nodes 0, 3 and 6 begin a new C command, which makes three curves of three points
            // each.
            text += FormatText("%s%.3f %.3f", node % 3 == 0 ? " C " : " ", x + across, y + down);
        }
        text += " z'/>\n";
    }
    return text + "</svg>";
}

void ImportShapes(benchmark::State& state) {
    const std::string text = MakeDrawing(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(CRV_VexoObjectImporterSvg().ImportBuffer(text));
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
}
BENCHMARK(ImportShapes)->Arg(100'000)->Arg(200'000)->Unit(benchmark::kMillisecond);

// A traced picture: one path with thousands of ragged lines, each around the next ones.
std::string MakeTrace(std::int64_t nodes) {
    constexpr int kCurves = 60, kRings = 3;
    // 2,000,000 nodes / 540 = 3703 spots, in 60 columns. Fewer than 540 nodes give no spots, and
    // the loop that divides by columns is then not entered.
    const std::int64_t spots = nodes / (3 * kCurves * kRings);
    const auto columns = static_cast<std::int64_t>(std::sqrt(static_cast<double>(spots)));
    std::string text = "<svg width='1000' height='1000' viewBox='0 0 1000 1000'><path d='";
    for (std::int64_t spot = 0; spot < spots; ++spot) {
        const double x = 20.0 * static_cast<double>(spot % columns + 1);
        const double y = 20.0 * static_cast<double>(spot / columns + 1);
        for (int ring = 0; ring < kRings; ++ring) {
            const auto point = [&](int third) {
                const double turn = third * 2 * std::numbers::pi / (3 * kCurves);
                // The rings have radii near 9, 6 and 3 and sway by at most 0.6, so they nest
                // without touching, and spots 20 apart stay clear of each other.
                const double radius = 9 - 3 * ring + 0.5 * std::sin(9 * turn) + 0.1 * (third % 2);
                return FormatText(" %.3f %.3f", x + radius * std::cos(turn),
                                  y + radius * std::sin(turn));
            };
            text += 'M' + point(0) + 'C';
            // One C command takes all 180 points as 60 curves; point 180 is a full turn and falls
            // on point 0.
            for (int third = 1; third <= 3 * kCurves; ++third) text += point(third);
            text += 'z';
        }
    }
    return text + "'/></svg>";
}

void ImportTrace(benchmark::State& state) {
    const std::string text = MakeTrace(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(CRV_VexoObjectImporterSvg().ImportBuffer(text));
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
}
BENCHMARK(ImportTrace)->Arg(2'000'000)->Unit(benchmark::kMillisecond);

}  // namespace
