#include <benchmark/benchmark.h>

#include <random>

#include "document/object/object.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/string_buffer.h"

namespace {

// Some 200 bytes for each shape: 100,000 of them make a file of 20 MB.
std::string MakeDrawing(std::int64_t shapes) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(0, 980), beside(0, 20);
    std::string text = "<svg width='1000' height='1000' viewBox='0 0 1000 1000'>\n";
    for (std::int64_t i = 0; i < shapes; ++i) {
        const double x = place(random), y = place(random);
        text += FormatText("<path style='fill:#%06x' d='M %.3f %.3f", unsigned(i) & 0xFFFFFF, x, y);
        for (int node = 0; node < 9; ++node) {
            const double across = beside(random), down = beside(random);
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

}  // namespace
