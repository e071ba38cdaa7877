#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numbers>
#include <polyclipping/clipper.hpp>
#include <vector>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "geometry/boolean_operation.h"
#include "geometry/engine_shape.h"

namespace {

using Clock = std::chrono::steady_clock;

double SecondsOf(const auto& work) {
    const auto start = Clock::now();
    work();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

CRV_Point Gear(int corner, int corners, double x) {
    const double angle = 2 * std::numbers::pi * corner / corners;
    const double radius = 1000 + 150 * std::sin(60 * angle);
    return {x + radius * std::cos(angle), 1500 + radius * std::sin(angle)};
}

std::unique_ptr<CRV_VexoObject> GearObject(int corners, double x) {
    auto gear = std::make_unique<CRV_VexoObjectShape>();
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
    const ClipperLib::Path pa = GearPolygon(corners, 1500), pb = GearPolygon(corners, 1900);
    double ours = 0, alone = 0;
    for (auto _ : state) {
        ours += SecondsOf([&] {
            benchmark::DoNotOptimize(type == ClipperLib::ctUnion
                                         ? UnionObjects({a.get(), b.get()}, {})
                                         : BooleanOperation(*a, *b, BooleanOp::Intersection, {}));
        });
        alone += SecondsOf([&] {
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

// Uncrossing a polygon against sorting its edges.
void UncrossAgainstSorting(benchmark::State& state) {
    const int corners = static_cast<int>(state.range(0));
    Shape source;
    for (int i = 0; i < corners; i++) {
        const CRV_Point p = Gear(i, corners, 1500);
        source.AddPoint(p.x, p.y);
    }
    for (int i = 0; i < corners; i++) source.AddEdge(i, (i + 1) % corners);
    double uncrossing = 0, sorting = 0;
    for (auto _ : state) {
        uncrossing += SecondsOf([&] {
            Shape result;
            benchmark::DoNotOptimize(result.ConvertToShape(source, FillRule::OddEven));
        });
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
BENCHMARK(UncrossAgainstSorting)
    ->RangeMultiplier(4)
    ->Range(25000, 400000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity(benchmark::oNLogN);

}  // namespace
