/*
 * Times the making of a cut plan from a page of partly welded discs; the page is built once, ahead
 * of the timed loop.
 */
#include <benchmark/benchmark.h>

#include <memory>

#include "cutter/cut_plan.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/page.h"

namespace {

// 5,000 discs, a tenth of them welded in chains, some beyond the material.
void PrepareCut(benchmark::State& state) {
    const int count = static_cast<int>(state.range(0));
    CRV_VexoPage page;
    for (int i = 0; i < count; i++) {
        auto disc = std::make_unique<CRV_VexoObjectShape>();
        disc->PathReset();
        const double x = i % 100 * 15.0, y = i / 100 * 25.0;
        ObjectAddCircle(*disc, {x, y, x + 20, y + 20});
        disc->pen = {};
        ObjectFinishPaths(*disc);
        // In a row of 100, discs 0 to 4 overlap by 5 units (step 15, width 20) and form the chain;
        // 10, 20 and so on to 90 are welded but touch no other welded disc.
        disc->SetWeld(i % 10 == 0 || i % 100 < 5);
        PageAddObject(page, std::move(disc));
    }
    for (auto _ : state) benchmark::DoNotOptimize(MakeCutPlan(&page, {}).outlines.size());
}
BENCHMARK(PrepareCut)->Arg(5000)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace
