/*
 * Times boolean commands, smoothing, outline growing and uncrossing on generated shapes, and sets
 * each result beside a second measured cost. Every benchmark adds up the processor time of both
 * sides with SecondsOf in the same rounds and reports the quotient of the sums as the counter
 * "ratio". That ratio is the figure to read: the time that the framework prints covers both sides
 * together, and for the combs their construction too. The shapes come from Gear, Letter and Comb,
 * which use fixed formulas, so runs work on the same input.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <numbers>
#include <polyclipping/clipper.hpp>
#include <vector>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "geometry/boolean_operation.h"
#include "geometry/engine_shape.h"
#include "geometry/outline_effects.h"

namespace {

// Of the processor: other programs don't count.
double SecondsOf(const auto& work) {
    // std::clock counts the time of the whole process, so work done on several threads at once
    // adds up.
    const std::clock_t start = std::clock();
    work();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

// The radius swings 60 times a turn between 850 and 1150 around the centre (x, 1500). With 20,000
// corners a wave has about 333 of them, so it is smooth rather than jagged. Corner 0 lies at (x +
// 1000, 1500).
CRV_Point Gear(int corner, int corners, double x) {
    const double angle = 2 * std::numbers::pi * corner / corners;
    const double radius = 1000 + 150 * std::sin(60 * angle);
    return {x + radius * std::cos(angle), 1500 + radius * std::sin(angle)};
}

std::unique_ptr<CRV_VexoObject> GearObject(int corners, double x) {
    auto gear = std::make_unique<CRV_VexoObjectShape>();
    // Runs one step past the last corner, and the modulo brings back corner 0 itself. The end so
    // equals the start to the last bit, which an angle of a full turn put through sine and cosine
    // would not ensure.
    for (int i = 0; i <= corners; i++) {
        const CRV_Point p = Gear(i % corners, corners, x);
        i == 0 ? ObjectMoveTo(*gear, p.x, p.y) : gear->PathLineTo(p.x, p.y);
    }
    gear->pen = {};
    ObjectFinishPaths(*gear);
    return gear;
}

ClipperLib::Path GearPolygon(int corners, double x) {
    ClipperLib::Path polygon;
    for (int i = 0; i < corners; i++) {
        // Clipper calculates in integers, so the factor of 100 keeps two decimals and the cast
        // drops the rest. The first corner isn't repeated, as AddPath closes the polygon by its
        // last argument.
        const CRV_Point p = Gear(i, corners, x) * 100;
        polygon.emplace_back(static_cast<ClipperLib::cInt>(p.x),
                             static_cast<ClipperLib::cInt>(p.y));
    }
    return polygon;
}

// A boolean command against the clipping library alone on the same polygons.
void BooleanAgainstClipper(benchmark::State& state, ClipperLib::ClipType type) {
    const int corners = static_cast<int>(state.range(0));
    const auto a = GearObject(corners, 1500), b = GearObject(corners, 1900);
    // The centres are 400 apart with radii of about 1000, so the gears overlap widely and their
    // wavy edges cross.
    const ClipperLib::Path pa = GearPolygon(corners, 1500), pb = GearPolygon(corners, 1900);
    double ours = 0, alone = 0;
    for (auto _ : state) {
        ours += SecondsOf([&] {
            benchmark::DoNotOptimize(type == ClipperLib::ctUnion
                                         ? UnionObjects({a.get(), b.get()}, {})
                                         : BooleanOperation(*a, *b, BooleanOp::Intersection, {}));
        });
        alone += SecondsOf([&] {
            // A new Clipper for each round: added paths stay in it until they are cleared, so a
            // kept one would clip more polygons every time.
            ClipperLib::Clipper clipper;
            ClipperLib::Paths result;
            clipper.AddPath(pa, ClipperLib::ptSubject, true);
            clipper.AddPath(pb, ClipperLib::ptClip, true);
            clipper.Execute(type, result);
            benchmark::DoNotOptimize(result);
        });
    }
    state.counters["ratio"] = ours / alone;
}
BENCHMARK_CAPTURE(BooleanAgainstClipper, Intersection, ClipperLib::ctIntersection)
    ->Arg(20000)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BooleanAgainstClipper, Union, ClipperLib::ctUnion)
    ->Arg(20000)
    ->Unit(benchmark::kMillisecond);

// A "D" of that height with its hole.
std::unique_ptr<CRV_VexoObject> Letter(double x, double y, double height) {
    auto letter = std::make_unique<CRV_VexoObjectShape>();
    // The second contour is the first one drawn in by 15 percent of the height on all sides. The
    // curve's control points lie at the right edge, so it gets only three quarters of the way
    // there: at a height of 960 it starts at 192 and reaches 192 + 0.75 * 768 = 768.
    for (const double inset : {0.0, 0.15 * height}) {
        const double top = y + inset, bottom = y + height - inset, left = x + inset;
        const double right = x + height - inset;
        ObjectMoveTo(*letter, left, top);
        letter->PathLineTo(left + 0.2 * height, top);
        letter->PathCurveTo(right, top, right, bottom, left + 0.2 * height, bottom);
        letter->PathLineTo(left, bottom);
        letter->PathLineTo(left, top);
    }
    letter->pen = {};
    ObjectFinishPaths(*letter);
    return letter;
}

// Uniting 60 letters of ten inches with smoothing against without.
void SmoothAgainstPlainUnion(benchmark::State& state) {
    std::vector<std::unique_ptr<CRV_VexoObject>> letters;
    std::vector<CRV_VexoObject*> objects;
    for (int i = 0; i < 60; i++) {
        // Ten to a row, so letter 23 stands at (2100, 1800). At 768 wide and 960 high the letters
        // overlap their neighbours, which start 700 further right and 900 further down, and the
        // union has crossings to resolve.
        letters.push_back(Letter(i % 10 * 700, i / 10 * 900, 960));
        // Only borrowed: the vector of letters owns the objects and must live as long as these
        // pointers are used.
        objects.push_back(letters.back().get());
    }
    double smooth = 0, plain = 0;
    for (auto _ : state) {
        smooth += SecondsOf([&] { benchmark::DoNotOptimize(UnionObjects(objects, {true, 0.2})); });
        plain += SecondsOf([&] { benchmark::DoNotOptimize(UnionObjects(objects, {})); });
    }
    state.counters["ratio"] = smooth / plain;
}
BENCHMARK(SmoothAgainstPlainUnion)->Unit(benchmark::kMillisecond);

// Of 5,000 teeth between the two heights.
std::unique_ptr<CRV_VexoObject> Comb(double start, double root, double tip, bool upright) {
    auto comb = std::make_unique<CRV_VexoObjectShape>();
    // Swapping the coordinates turns an upright comb into a lying one with the same lengths, so a
    // difference in time comes from the direction alone.
    const auto line_to = [&](double along, double height) {
        upright ? comb->PathLineTo(along, height) : comb->PathLineTo(height, along);
    };
    // The back lies a fifth of a tooth's height behind the root, whichever way the teeth point:
    // root 100 and tip 200 give 80, root 200.05 and tip 100.05 give 220.05.
    const double back = root - (tip - root) / 5;
    upright ? ObjectMoveTo(*comb, start, back) : ObjectMoveTo(*comb, back, start);
    double at = start;
    // Each tooth is 1.95 wide and the next begins 4 further on, which leaves a gap of 2.05 for a
    // tooth of the other comb.
    for (int i = 0; i < 5000; i++, at += 4) {
        line_to(at, root);
        line_to(at, tip);
        line_to(at + 1.95, tip);
        line_to(at + 1.95, root);
    }
    line_to(at, back);
    line_to(start, back);
    comb->pen = {};
    ObjectFinishPaths(*comb);
    return comb;
}

// Uniting two combs that reach into each other and miss by a hair, against the same ones lying.
void UniteUprightAgainstLyingCombs(benchmark::State& state) {
    const auto unite = [](bool upright) {
        // Teeth of the first comb cover 100 to 101.95, 104 to 105.95 and so on, those of the other
        // 102 to 103.95. That leaves 0.05 at either side, and as much between the tips and the
        // opposite roots, so nothing touches. The combs are built outside SecondsOf and don't
        // count in the ratio.
        const auto comb = Comb(100, 100, 200, upright), other = Comb(102, 200.05, 100.05, upright);
        return SecondsOf([&] {
            benchmark::DoNotOptimize(UnionObjects({comb.get(), other.get()}, {}));
        });
    };
    double standing = 0, lying = 0;
    for (auto _ : state) {
        standing += unite(true);
        lying += unite(false);
    }
    state.counters["ratio"] = standing / lying;
}
BENCHMARK(UniteUprightAgainstLyingCombs)->Unit(benchmark::kMillisecond);

// Growing an outline of 100,000 edges against the same one of 10,000.
void GrowDenseAgainstPlainOutline(benchmark::State& state) {
    // Ten times the edges: work that grows in step with them gives a ratio near 10, and one far
    // above it means that the cost grows faster than the outline.
    const auto dense = GearObject(100'000, 1500), plain = GearObject(10'000, 1500);
    const auto grow = [](const CRV_VexoObject& gear) {
        return SecondsOf([&] { benchmark::DoNotOptimize(GrownOutline(gear, {.distance = 5})); });
    };
    double longer = 0, shorter = 0;
    for (auto _ : state) {
        longer += grow(*dense);
        shorter += grow(*plain);
    }
    state.counters["ratio"] = longer / shorter;
}
BENCHMARK(GrowDenseAgainstPlainOutline)->Unit(benchmark::kMillisecond);

// Uncrossing a polygon against sorting its edges.
void UncrossAgainstSorting(benchmark::State& state) {
    const int corners = static_cast<int>(state.range(0));
    Shape source;
    for (int i = 0; i < corners; i++) {
        const CRV_Point p = Gear(i, corners, 1500);
        source.AddPoint(p.x, p.y);
    }
    // Edges name their points by index, in the order of the loop above. The modulo joins the last
    // point to point 0 and closes the ring.
    for (int i = 0; i < corners; i++) source.AddEdge(i, (i + 1) % corners);
    double uncrossing = 0, sorting = 0;
    for (auto _ : state) {
        uncrossing += SecondsOf([&] {
            Shape result;
            benchmark::DoNotOptimize(result.ConvertToShape(source, FillRule::OddEven));
        });
        // Sorting works in place, so each round takes a fresh copy, made outside both
        // measurements. A sorted one would make the next round's sort easier.
        std::vector<ShapeEdge> edges = source.edges();
        sorting += SecondsOf([&] {
            std::ranges::sort(edges, [&](const ShapeEdge& a, const ShapeEdge& b) {
                return source.points()[a.start].y < source.points()[b.start].y;
            });
        });
        benchmark::DoNotOptimize(edges);
    }
    state.counters["ratio"] = uncrossing / sorting;
    state.SetComplexityN(corners);
}
// The framework fills the range with powers of four, so the sizes are 25,000, 65,536, 262,144 and
// 400,000. The fit to n log n uses the time of whole rounds, sorting included.
BENCHMARK(UncrossAgainstSorting)
    ->RangeMultiplier(4)
    ->Range(25000, 400000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity(benchmark::oNLogN);

}  // namespace
