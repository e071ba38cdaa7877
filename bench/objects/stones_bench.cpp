/*
 * Times the laying of stones along and inside a round outline, and the drawing of 10,000 stones
 * against as many plain cairo circles. The laying runs with 2,000 and with 4,000 nodes, so that
 * the two times show how the cost grows. The two drawing benchmarks share the grid set by kSide,
 * kApart and kRadius, and are comparable only as long as both use it.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

#include "document/object/draw_flags.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "foundation/draw_surface.h"
#include "objects/stones/rhinestone_object.h"
#include "objects/stones/stone_layout.h"

namespace {

std::unique_ptr<CRV_VexoObject> MakeRound(int nodes) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    // The last step comes back to the first node, up to rounding, but only for an even number of
    // nodes: with an odd one it would end at a reach of 5000 while the start has 5010.
    for (int i = 0; i <= nodes; ++i) {
        const double angle = 2 * std::numbers::pi * i / nodes, reach = i % 2 ? 5000 : 5010;
        const double x = 6000 + reach * std::cos(angle), y = 6000 + reach * std::sin(angle);
        i == 0 ? ObjectMoveTo(*shape, x, y) : shape->PathLineTo(x, y);
    }
    ObjectFinishPaths(*shape);
    return shape;
}

// Twice the nodes may take little more than twice the time.
void LayStonesAlong(benchmark::State& state) {
    const auto shape = MakeRound(static_cast<int>(state.range(0)));
    for (auto _ : state)
        benchmark::DoNotOptimize(StonesAlong(shape->sub_paths, StoneSpacingOf({})));
}
BENCHMARK(LayStonesAlong)->Arg(2000)->Arg(4000)->Unit(benchmark::kMillisecond);

void LayStonesInside(benchmark::State& state) {
    const auto shape = MakeRound(static_cast<int>(state.range(0)));
    for (auto _ : state)
        benchmark::DoNotOptimize(StonesInside(shape->sub_paths, StoneSpacingOf({})));
}
BENCHMARK(LayStonesInside)->Arg(2000)->Arg(4000)->Unit(benchmark::kMillisecond);

constexpr int kSide = 100;  // stones in a row, and rows
constexpr double kApart = 10, kRadius = 3;

void RepaintStones(benchmark::State& state) {
    CRV_VexoObjectShape shape;
    ObjectAddCircle(shape, {0, 0, 10, 10});
    ObjectFinishPaths(shape);
    CRV_VexoRhinestoneSettings settings;
    // The settings hold a plain pointer. The shape is declared before the stones and so outlives
    // them.
    settings.stone = &shape;
    std::vector<CRV_Point> centres;
    // Each stone sits in the middle of a cell of 10 by 10: number 123 at (235, 15). A hundred
    // cells fill the 1000 pixels of the surface exactly, and a radius of 3 leaves 4 between
    // neighbours.
    for (int i = 0; i < kSide * kSide; ++i)
        centres.push_back({(i % kSide + 0.5) * kApart, (i / kSide + 0.5) * kApart});
    CRV_VexoObjectRhinestone stones;
    stones.TakeStones(centres, kRadius, settings);
    CRV_DrawSurface surface;
    (void)DrawSurfaceCreate(surface, 1000, 1000, DrawSurfaceKind::Window);
    for (auto _ : state) stones.Draw(surface, DrawFlags::Stroke | DrawFlags::Fill);
}
BENCHMARK(RepaintStones)->Unit(benchmark::kMillisecond);

// What as many circles cost, to compare with.
void FillCircles(benchmark::State& state) {
    CRV_DrawSurface surface;
    (void)DrawSurfaceCreate(surface, 1000, 1000, DrawSurfaceKind::Window);
    for (auto _ : state)
        for (int i = 0; i < kSide * kSide; ++i) {
            DrawSurfaceAddCircle(surface, (i % kSide + 0.5) * kApart, (i / kSide + 0.5) * kApart,
                                 kRadius);
            // Filling also clears cairo's path, so the next circle starts a new one instead of
            // being added to those before it.
            cairo_fill(surface.Cairo());
        }
}
BENCHMARK(FillCircles)->Unit(benchmark::kMillisecond);

}  // namespace
