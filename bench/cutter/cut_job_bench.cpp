#include <benchmark/benchmark.h>

#include <cmath>
#include <memory>
#include <numbers>

#include "cutter/cut_path_sorter.h"
#include "cutter/ecraft_builder.h"
#include "cutter/gpgl_builder.h"
#include "cutter/hpgl_builder.h"
#include "cutter/sweep_walk.h"
#include "document/object/shape_object.h"

namespace {

constexpr int kPaths = 10'000;
constexpr int kNodes = 100;  // of each path

using Shapes = std::vector<std::unique_ptr<CRV_VexoObjectShape>>;

// A round path of short curves.
void AddRound(CRV_VexoObject& shape, CRV_Point centre, double radius) {
    constexpr int kArcs = kNodes / 3;
    constexpr double kAngle = 2 * std::numbers::pi / kArcs;
    const double arm = 4.0 / 3.0 * std::tan(kAngle / 4);
    shape.PathBeginAt(centre.x + radius, centre.y);
    for (int i = 0; i < kArcs; ++i) {
        const auto at = [&](int k) {
            const double angle = k % kArcs * kAngle;
            return CRV_Point{std::cos(angle), std::sin(angle)} * radius;
        };
        const CRV_Point from = at(i);
        const CRV_Point to = at(i + 1);
        shape.PathCurveToDeferred(centre.x + from.x - from.y * arm,
                                  centre.y + from.y + from.x * arm, centre.x + to.x + to.y * arm,
                                  centre.y + to.y - to.x * arm, centre.x + to.x, centre.y + to.y);
    }
}

// Stacks of so many paths, each inside the one before; every stack is an object.
Shapes MakeStacks(int paths, int levels) {
    Shapes shapes;
    const int columns = static_cast<int>(std::sqrt(paths / levels)) + 1;
    for (int i = 0; i < paths / levels; ++i) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        const CRV_Point centre{i % columns * 110.0, i / columns * 110.0};
        for (int k = 0; k < levels; ++k) AddRound(*shape, centre, 50.0 - k * 45.0 / levels);
        ObjectFinishPaths(*shape);
        shapes.push_back(std::move(shape));
    }
    return shapes;
}

std::vector<CRV_VexoObject*> Pointers(const Shapes& shapes) {
    std::vector<CRV_VexoObject*> objects;
    for (const auto& shape : shapes) objects.push_back(shape.get());
    return objects;
}

// What ordering is held against: every box measured from every other.
void AllBoxDistances(benchmark::State& state) {
    const Shapes shapes = MakeStacks(kPaths, 1);
    std::vector<CRV_Bounds> boxes;
    for (const auto& shape : shapes) boxes.push_back(SubPathGetBounds(*shape->sub_paths[0]));
    for (auto _ : state) {
        double sum = 0;
        for (const CRV_Bounds& from : boxes) {
            for (const CRV_Bounds& to : boxes) sum += SorterBoxDistance(from, to).length;
        }
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(AllBoxDistances)->Unit(benchmark::kMillisecond);

void OrderSideBySide(benchmark::State& state) {
    const Shapes shapes = MakeStacks(static_cast<int>(state.range(0)), 1);
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(Pointers(shapes));
    for (auto _ : state) sorter.Sort(static_cast<SweepDirection>(state.range(1)));
}
BENCHMARK(OrderSideBySide)
    ->ArgNames({"paths", "direction"})
    ->Args({kPaths, 1})
    ->Args({kPaths, 3})
    ->Args({2 * kPaths, 1})
    ->Args({2 * kPaths, 3})
    ->Unit(benchmark::kMillisecond);

void OrderInOneObject(benchmark::State& state) {
    const Shapes shapes = MakeStacks(kPaths, 1);
    CRV_VexoObjectShape all;
    for (const auto& shape : shapes) all.AppendPathsFrom(*shape);
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects({&all});
    for (auto _ : state) sorter.Sort(SweepDirection::BottomToTop);
}
BENCHMARK(OrderInOneObject)->Unit(benchmark::kMillisecond);

void OrderNested(benchmark::State& state) {
    const Shapes shapes = MakeStacks(kPaths, static_cast<int>(state.range(0)));
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(Pointers(shapes));
    for (auto _ : state) sorter.Sort(SweepDirection::BottomToTop);
}
BENCHMARK(OrderNested)->ArgName("levels")->Arg(10)->Arg(20)->Unit(benchmark::kMillisecond);

// A plan of a CAD program: so many boxes of four lines each, in a frame of four lines.
void OrderSingleLines(benchmark::State& state) {
    Shapes shapes;
    const auto add_box = [&](double x, double y, double size) {
        const CRV_Point corners[] = {{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}};
        for (std::size_t i = 0; i < 4; ++i) {
            const CRV_Point from = corners[i], to = corners[(i + 1) % 4];
            shapes.push_back(std::make_unique<CRV_VexoObjectShape>());
            shapes.back()->PathBeginAt(from.x, from.y);
            shapes.back()->PathLineToDeferred(to.x, to.y);
            ObjectFinishPaths(*shapes.back());
        }
    };
    const int boxes = static_cast<int>(state.range(0)) / 4;
    const int columns = static_cast<int>(std::sqrt(boxes)) + 1;
    add_box(-10, -10, columns * 20.0 + 10);
    for (int i = 0; i < boxes; ++i) add_box(i % columns * 20, i / columns * 20, 10);
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(Pointers(shapes));
    for (auto _ : state) sorter.Sort(SweepDirection::BottomToTop);
}
BENCHMARK(OrderSingleLines)
    ->ArgName("lines")
    ->Arg(kPaths)
    ->Arg(10 * kPaths)
    ->Unit(benchmark::kMillisecond);

class PlainCutter : public PathOutputDevice {
public:
    int GetPasses() const override { return 1; }
    CRV_Point MapPoint(CRV_Point place) const override { return place * (1016.0 / 96); }
};

void FlattenCurves(benchmark::State& state) {
    const Shapes shapes = MakeStacks(static_cast<int>(state.range(0)), 1);
    for (auto _ : state) {
        for (const auto& shape : shapes) {
            benchmark::DoNotOptimize(SubPathFlatten(*shape->sub_paths[0], 3.0, 1016.0 / 96));
        }
    }
}
BENCHMARK(FlattenCurves)->ArgName("paths")->Arg(kPaths)->Unit(benchmark::kMillisecond);

void BuildCommands(benchmark::State& state) {
    const Shapes shapes = MakeStacks(static_cast<int>(state.range(0)), 1);
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(Pointers(shapes));
    sorter.Sort(SweepDirection::AsDrawn);
    for (auto _ : state) {
        CRV_VexoHpglCommandBuilder builder;
        builder.SetCompensation({12, 40, true});
        if (builder.Begin()) sorter.EmitCommands(PlainCutter(), builder);
    }
}
BENCHMARK(BuildCommands)
    ->ArgName("paths")
    ->Arg(kPaths / 2)
    ->Arg(kPaths)
    ->Arg(2 * kPaths)
    ->Unit(benchmark::kMillisecond);

// For the machines that don't speak HPGL, in their own steps.
template <class Builder>
void BuildOtherCommands(benchmark::State& state) {
    class Cutter : public PathOutputDevice {
    public:
        explicit Cutter(double steps) : steps_(steps) {}
        int GetPasses() const override { return 1; }
        CRV_Point MapPoint(CRV_Point place) const override { return place * (steps_ / 96); }

    private:
        double steps_;
    };
    const Shapes shapes = MakeStacks(kPaths, 1);
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(Pointers(shapes));
    sorter.Sort(SweepDirection::AsDrawn);
    const Cutter cutter(static_cast<double>(state.range(0)));
    for (auto _ : state) {
        Builder builder;
        if (builder.Begin()) sorter.EmitCommands(cutter, builder);
    }
}
BENCHMARK(BuildOtherCommands<CRV_VexoGpglCommandBuilder>)
    ->ArgName("steps")
    ->Arg(508)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(BuildOtherCommands<CRV_VexoEcraftCommandBuilder>)
    ->ArgName("steps")
    ->Arg(96)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(BuildOtherCommands<CRV_VexoHpglCommandBuilder>)  // the Pazzles
    ->ArgName("steps")
    ->Arg(1595)
    ->Unit(benchmark::kMillisecond);

}  // namespace
