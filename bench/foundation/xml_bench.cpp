/*
 * Measures how much the XML reader costs beyond bare Expat parsing. One generated text, built
 * once, goes through ParseAlone and then through loading and walking in each pass, so both sides
 * meet much the same machine conditions. The counters are quotients of the summed times.
 */
#include <benchmark/benchmark.h>
#include <expat.h>

#include <chrono>
#include <cmath>

#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

namespace {

using Clock = std::chrono::steady_clock;

// A project of 5,000 objects with 500,000 nodes.
const std::string& Project() {
    static const std::string text = [] {
        CRV_XmlWriterMemory writer;
        writer.OpenBuffer();
        for (int object = 0; object < 5000; ++object) {
            writer.WriteText("<shape").WriteAttribute("id", object).WriteText(">\n");
            for (int node = 0; node < 100; ++node) {
                writer.WriteText("<node").WriteAttribute("x", std::sin(node) * object);
                writer.WriteAttribute("y", std::cos(node) * object)
                    .WriteAttribute("kind", node % 3);
                writer.WriteText("/>\n");
            }
            writer.WriteText("</shape>\n");
        }
        (void)writer.Close();
        return writer.Text();
    }();
    return text;
}

// Expat hands back the pointer given to XML_SetUserData, here the long in ParseAlone.
void XMLCALL CountElement(void* count, const XML_Char*, const XML_Char**) {
    ++*static_cast<long*>(count);
}

double ParseAlone() {
    const auto start = Clock::now();
    long count = 0;
    const XML_Parser parser = XML_ParserCreate(nullptr);
    XML_SetUserData(parser, &count);
    XML_SetStartElementHandler(parser, CountElement);
    XML_Parse(parser, Project().data(), static_cast<int>(Project().size()), 1);
    XML_ParserFree(parser);
    benchmark::DoNotOptimize(count);
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// Adds up x and y of all elements below the given one, not of that element itself. The recursion
// goes as deep as the elements are nested.
double Walk(const CRV_XmlNodeHandle& element) {
    double sum = 0;
    double value = 0;
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        // The value is added just when the read succeeds, so a missing attribute can't add the
        // number left from the one before.
        if (XmlReadAttribute(child, "x", value)) sum += value;
        if (XmlReadAttribute(child, "y", value)) sum += value;
        sum += Walk(child);
    }
    return sum;
}

// Loads the project and reads every coordinate through handles; "ratio" is that time in times of
// the parser alone, side by side in the same run.
void ReadXml(benchmark::State& state) {
    // Builds the text now, so that its making isn't charged to the first ParseAlone.
    Project();
    double alone = 0;
    double load = 0;
    double all = 0;
    for (auto _ : state) {
        alone += ParseAlone();
        const auto start = Clock::now();
        CRV_XmlReader reader;
        if (!reader.LoadFromText(Project())) state.SkipWithError("not read");
        load += std::chrono::duration<double>(Clock::now() - start).count();
        benchmark::DoNotOptimize(Walk(reader.GetFirstChild()));
        // Counted from the same start as load, so it includes loading. The reader is destroyed
        // after this, outside the sum.
        all += std::chrono::duration<double>(Clock::now() - start).count();
    }
    // With 50 ms alone, 100 ms to load and 120 ms in all, the ratios are 2 and 2.4.
    state.counters["ratio_load"] = load / alone;
    state.counters["ratio"] = all / alone;
}
BENCHMARK(ReadXml)->Unit(benchmark::kMillisecond)->MinTime(2);

}  // namespace
