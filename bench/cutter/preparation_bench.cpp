#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "cutter/cut_path_set.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"

namespace {

// 5,000 discs, a tenth of them welded in chains, some beyond the material.
void PrepareCut(benchmark::State& state) {
    const int count = static_cast<int>(state.range(0));
    std::vector<std::unique_ptr<CRV_VexoObject>> discs;
    CutObjectList objects;
    for (int i = 0; i < count; i++) {
        auto disc = std::make_unique<CRV_VexoObjectShape>();
        disc->PathReset();
        const double x = i % 100 * 15.0, y = i / 100 * 25.0;
        ObjectAddCircle(*disc, {x, y, x + 20, y + 20});
        disc->pen = {};
        ObjectFinishPaths(*disc);
        disc->SetWeld(i % 10 == 0 || i % 100 < 5);
        objects.push_back(disc.get());
        discs.push_back(std::move(disc));
    }
    CRV_VexoCutPathSetOptions options;
    options.clipRight = options.clipBottom = 12;
    for (auto _ : state) {
        benchmark::DoNotOptimize(CutPathSetPrepare(objects, options).objects.size());
    }
}
BENCHMARK(PrepareCut)->Arg(5000)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace
