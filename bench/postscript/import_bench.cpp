/*
 * Times the import of a generated PostScript program and reports bytes per second, with 50,000 and
 * with 100,000 shapes. If the cost grows in step with the input, both rates are about the same.
 */
#include <benchmark/benchmark.h>

#include <random>

#include "document/object/object.h"
#include "foundation/string_buffer.h"
#include "postscript/postscript_importer.h"

// A drawing of many small filled shapes: 50,000 of them are 5 MB.

namespace {

std::string MakeProgram(std::int64_t shapes) {
    // The fixed seed gives the same numbers in every run.
    std::mt19937 random(1);
    const auto number = [&](double from, double to) {
        return std::uniform_real_distribution(from, to)(random);
    };
    std::string program = "%!PS-Adobe-3.0\n%%EndComments\n";
    for (; shapes > 0; --shapes) {
        const double x = number(0, 990), y = number(0, 990), size = number(1, 9);
        program += FormatText("%.2f %.2f %.2f setrgbcolor %.2f %.2f moveto\n", number(0, 1),
                              number(0, 1), number(0, 1), x, y);
        // A line to the right, then a curve back to the start. With size 4 it goes from (x, y) to
        // (x + 4, y), then by the control points (x + 4, y + 4) and (x, y + 4) to (x, y) again.
        program += FormatText("%.2f 0 rlineto 0 %.2f %.2f %.2f %.2f 0 rcurveto closepath fill\n",
                              size, size, -size, size, -size);
    }
    return program;
}

void ImportShapes(benchmark::State& state) {
    const std::string program = MakeProgram(state.range(0));
    for (auto _ : state) {
        benchmark::DoNotOptimize(CRV_VexoObjectImporterPs().ImportProgram(program));
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(program.size()));
}
BENCHMARK(ImportShapes)->Arg(50'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace
