/*
 * Times two operations on large sets of nodes: translating whole objects and classifying the
 * sub-paths of one object. The first has a counterpart on a plain array that does a matrix product
 * and a bounding box for each point; both report 500,000 items per pass, so their rates can be
 * compared directly. The test data is built before the timed loops and reused from pass to pass.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"

// A page's worth of outlines: 5,000 objects with 100 nodes each.

namespace {

constexpr int kObjects = 5'000;
constexpr int kNodes = 100;

std::vector<std::unique_ptr<CRV_VexoObjectShape>> MakeStars() {
    std::vector<std::unique_ptr<CRV_VexoObjectShape>> stars;
    for (int i = 0; i < kObjects; ++i) {
        auto star = std::make_unique<CRV_VexoObjectShape>();
        star->PathReset();
        for (int k = 0; k < kNodes; ++k) {
            // A hundred steps of 0.0628 make about one full turn, with a radius of 40 for even
            // nodes and 20 for odd ones.
            const double angle = k * 0.0628, radius = k % 2 ? 20 : 40;
            const double x = i % 100 * 10 + radius * std::cos(angle);
            const double y = i / 100.0 + radius * std::sin(angle);
            k == 0 ? ObjectMoveTo(*star, x, y) : star->PathLineTo(x, y);
        }
        ObjectFinishPaths(*star);
        stars.push_back(std::move(star));
    }
    return stars;
}

void MoveObjects(benchmark::State& state) {
    const auto stars = MakeStars();
    for (auto _ : state) {
        for (const auto& star : stars) star->Translate(0.01, 0);
    }
    state.SetItemsProcessed(state.iterations() * kObjects * kNodes);
}
BENCHMARK(MoveObjects)->Unit(benchmark::kMillisecond);

// What the same numbers cost in a bare array, to compare with.
void MoveBarePoints(benchmark::State& state) {
    struct Point {
        double x, y, source_x, source_y;
    };
    // Every point has its source at (3, 4); results go to x and y alone, so each pass starts from
    // the same input.
    std::vector<Point> points(kObjects * kNodes, {1, 2, 3, 4});
    CRV_Matrix3 m;
    for (auto _ : state) {
        MatrixTranslate(m, 0.96, 0);
        // The box starts inside out, so that the first point replaces all four limits.
        CRV_Bounds box{1e9, 1e9, -1e9, -1e9};
        for (Point& p : points) {
            p.x = m[0] * p.source_x + m[3] * p.source_y + m[6];
            p.y = m[1] * p.source_x + m[4] * p.source_y + m[7];
            box = {std::min(box.min_x, p.x), std::min(box.min_y, p.y), std::max(box.max_x, p.x),
                   std::max(box.max_y, p.y)};
        }
        benchmark::DoNotOptimize(box);
    }
    state.SetItemsProcessed(state.iterations() * kObjects * kNodes);
}
BENCHMARK(MoveBarePoints)->Unit(benchmark::kMillisecond);

// A traced picture: one frame around thousands of spots.
void FindHoles(benchmark::State& state) {
    CRV_VexoObjectShape trace;
    const int side = static_cast<int>(std::sqrt(state.range(0)));
    // The frame encloses all spots: for 2,500 the side is 50, the last spot ends at 49 x 30 + 20 =
    // 1490 and the frame at 1500.
    ObjectAddRectangle(trace, {-10, -10, side * 30.0, side * 30.0});
    for (int i = 0; i < side * side; ++i) {
        const double x = i % side * 30, y = i / side * 30;
        ObjectAddCircle(trace, {x, y, x + 20, y + 20});
    }
    ObjectFinishPaths(trace);
    for (auto _ : state) ClassifySubPaths(trace.sub_paths);
}
BENCHMARK(FindHoles)->Arg(2'500)->Arg(10'000)->Unit(benchmark::kMillisecond);

}  // namespace
