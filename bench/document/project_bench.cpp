/*
 * Measures opening, saving and drawing of a large project, with a bare counterpart for each: Expat
 * parsing, number formatting and plain Cairo calls. The benchmarks share one BigProject, which
 * Project() builds on first use by writing a page to a temporary folder and reading it back, so
 * its document is in the state that opening leaves. That document must stay unchanged, since later
 * measurements walk its first page; the benchmarks that open files read into documents of their
 * own. Files they write go into the same folder and are removed with it at exit.
 */
#include <benchmark/benchmark.h>
#include <expat.h>
#include <malloc.h>

#include <charconv>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "document/object/draw_flags.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "document/project/project_file.h"
#include "foundation/draw_surface.h"
#include "foundation/files.h"
#include "foundation/xml_writer.h"

// A page of 5,000 objects with 500,000 nodes, each measured beside the least that the same work
// could cost. Read the times of one run as ratios: opening at most 3 times Expat, saving at most
// 3 times FormatNumbers, drawing at most 1.3 times DrawPlainArrays.

namespace {

constexpr int kObjects = 5000;
constexpr int kNodesEach = 100;

// One closed outline of 100 nodes: the start and 33 curves of three nodes each. Flowers stand 70
// to a row, and the uneven steps give their coordinates several decimals.
std::unique_ptr<CRV_VexoObjectShape> MakeFlower(int number) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    const double cx = 20 + number % 70 * 16.1234, cy = 20 + number / 70 * 16.4321;
    const auto at = [&](int i, double radius) {
        // Divided by 99, not 100, so that node 99 falls on a full turn and meets node 0.
        const double angle = i * 2 * 3.14159265358979 / (kNodesEach - 1);
        return CRV_Point{cx + radius * std::cos(angle), cy + radius * std::sin(angle)};
    };
    shape->PathReset();
    ObjectMoveTo(*shape, at(0, 7).x, at(0, 7).y);
    for (int i = 1; i + 2 < kNodesEach; i += 3) {
        const CRV_Point a = at(i, 8.5), b = at(i + 1, 5.5), c = at(i + 2, 7);
        shape->PathCurveTo(a.x, a.y, b.x, b.y, c.x, c.y);
    }
    ObjectFinishPaths(*shape);
    shape->UpdateGeometry();
    return shape;
}

// Adds the bytes in separately mapped blocks to those in use on the heap; malloc may serve big
// requests by mapping, and the first figure leaves those out.
std::size_t HeapInUse() {
    const struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

// The big page, saved and open, shared by all measurements.
struct BigProject {
    std::filesystem::path folder;
    std::string path;
    std::string text;
    CRV_VexoDocument document;
    // Heap growth from reading the file, divided by the 500,000 nodes; Open shows it as a counter.
    double bytes_per_node = 0;

    BigProject() {
        // mkdtemp replaces the X's in the buffer itself, so the pattern has to be a string that
        // can be written to.
        std::string pattern = "/tmp/vexora-bench-XXXXXX";
        folder = mkdtemp(pattern.data());
        path = folder / "big.vexd3";
        auto page = std::make_unique<CRV_VexoPage>();
        for (int i = 0; i < kObjects; ++i) PageAddObject(*page, MakeFlower(i));
        DocumentAppendPage(document, std::move(page));
        CRV_VexoVexd file;
        if (!WriteProjectFile(document, file, path)) std::abort();
        // The page built in memory is dropped, and the text loaded, before the first heap figure
        // is taken; otherwise either would distort the growth measured across the reading.
        DocumentClearPages(document);
        text = FileReadText(path).value();
        malloc_trim(0);
        const std::size_t before = HeapInUse();
        if (!ReadProjectFile(file, document, path, 0)) std::abort();
        // If the heap grew by 60,000,000 bytes, this gives 120 for each node.
        bytes_per_node =
            static_cast<double>(HeapInUse() - before) / (double{kObjects} * kNodesEach);
    }
    ~BigProject() { std::filesystem::remove_all(folder); }
};

// Built on the first call and kept until the program ends, so benchmarks may hold references and
// object pointers into it.
BigProject& Project() {
    static BigProject project;
    return project;
}

void Expat(benchmark::State& state) {
    const std::string& text = Project().text;
    for (auto _ : state) {
        const XML_Parser parser = XML_ParserCreate(nullptr);
        int elements = 0;
        XML_SetUserData(parser, &elements);
        XML_SetStartElementHandler(parser, [](void* count, const XML_Char*, const XML_Char**) {
            ++*static_cast<int*>(count);
        });
        // The file is read from disk in each pass, as it is in Open; the copy in text just gives
        // the byte count.
        const std::string again = FileReadText(Project().path).value();
        if (XML_Parse(parser, again.data(), static_cast<int>(again.size()), 1) != XML_STATUS_OK)
            state.SkipWithError("not XML");
        benchmark::DoNotOptimize(elements);
        XML_ParserFree(parser);
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(text.size() * state.iterations()));
}
BENCHMARK(Expat)->Unit(benchmark::kMillisecond);

void Open(benchmark::State& state) {
    CRV_VexoDocument document;
    for (auto _ : state) {
        CRV_VexoVexd file;
        if (!ReadProjectFile(file, document, Project().path, 0)) state.SkipWithError("not read");
        // Freeing the pages isn't part of opening, so the clock stops for it, and the next pass
        // starts with a cleared document.
        state.PauseTiming();
        DocumentClearPages(document);
        state.ResumeTiming();
    }
    state.counters["bytes_per_node"] = Project().bytes_per_node;
}
BENCHMARK(Open)->Unit(benchmark::kMillisecond);

// Twice the objects may take at most 2.5 times as long.
void OpenSmallObjects(benchmark::State& state) {
    CRV_VexoDocument document;
    const std::string path = Project().folder / "small.vexd3";
    auto page = std::make_unique<CRV_VexoPage>();
    for (int i = 0; i < state.range(0); ++i) {
        auto box = std::make_unique<CRV_VexoObjectShape>();
        ObjectAddRectangle(*box, {0, 0, 9, 9});
        ObjectFinishPaths(*box);
        PageAddObject(*page, std::move(box));
    }
    DocumentAppendPage(document, std::move(page));
    PageSelectAll(*document.current_page, true);
    CRV_VexoVexd file;
    if (!WriteProjectFile(document, file, path)) std::abort();
    for (auto _ : state)
        if (!ReadProjectFile(file, document, path, 0)) state.SkipWithError("not read");
}
// Each size doubles the one before, so neighbouring times can be divided: 20 ms and 44 ms give
// 2.2.
BENCHMARK(OpenSmallObjects)->Unit(benchmark::kMillisecond)->Arg(10000)->Arg(20000)->Arg(40000);

// Visits the nodes of the first page in order, from layers through objects and sub-paths. Taking
// the callable as a template parameter lets the compiler inline it, so the walk adds little to
// what is measured.
template <class Use>
void ForEachNode(Use&& use) {
    for (const auto& row : Project().document.pages[0]->layers)
        for (const auto& object : row->Objects())
            for (const auto& sub_path : object->sub_paths)
                for (const CRV_VexoPathNode& node : sub_path->nodes) use(node);
}

void FormatNumbers(benchmark::State& state) {
    std::string text;
    const auto append = [&](double value) {
        char number[32];
        // Six significant digits: 1139.5146 becomes 1139.51. A long result such as -1.23457e-100
        // has 13 characters and fits the buffer.
        text.append(number, std::to_chars(number, number + sizeof number, value,
                                          std::chars_format::general, 6)
                                .ptr);
    };
    for (auto _ : state) {
        // Clearing keeps the string's memory, so passes after the first hardly allocate.
        text.clear();
        ForEachNode([&](const CRV_VexoPathNode& node) {
            append(node.source_x);
            append(node.source_y);
        });
        benchmark::DoNotOptimize(text.data());
    }
}
BENCHMARK(FormatNumbers)->Unit(benchmark::kMillisecond);

void Save(benchmark::State& state) {
    for (auto _ : state) {
        // Each pass has a new writer, so setting up its buffer counts towards the time.
        CRV_XmlWriterMemory writer;
        writer.OpenBuffer();
        DocumentWriteXmlBody(Project().document, writer, DocumentXmlFlags::Project);
        if (!writer.Close()) state.SkipWithError("not written");
        benchmark::DoNotOptimize(writer.Text().data());
    }
}
BENCHMARK(Save)->Unit(benchmark::kMillisecond);

void SaveToDisk(benchmark::State& state) {
    const std::string path = Project().folder / "saved.vexd3";
    for (auto _ : state) {
        CRV_XmlWriter writer;
        const bool opened = writer.Open(path);
        DocumentWriteXmlBody(Project().document, writer, DocumentXmlFlags::Project);
        // Close is skipped if opening failed; either failure marks the run as an error.
        if (!opened || !writer.Close()) state.SkipWithError("not written");
    }
}
BENCHMARK(SaveToDisk)->Unit(benchmark::kMillisecond);

// ---- drawing: filled and outlined, at 96 dots per inch

void PrepareSurface(CRV_DrawSurface& surface) {
    // 1152 pixels are 12 inches at 96 dots per inch. Both drawing benchmarks start from this same
    // white surface.
    if (!DrawSurfaceCreate(surface, 1152, 1152, DrawSurfaceKind::Image)) std::abort();
    DrawSurfaceClear(surface, 0xFFFFFF);
}

void DrawPlainArrays(benchmark::State& state) {
    // Positions are copied out first, so that the timed loop reads contiguous points and no
    // objects. The first sub-path of the first object in each layer is enough, as MakeFlower makes
    // just one.
    std::vector<std::vector<CRV_Point>> paths;
    for (const auto& row : Project().document.pages[0]->layers) {
        std::vector<CRV_Point>& path = paths.emplace_back();
        for (const CRV_VexoPathNode& node : row->Objects()[0]->sub_paths[0]->nodes)
            path.push_back(node.Position());
    }
    CRV_DrawSurface surface;
    PrepareSurface(surface);
    cairo_t* const cairo = surface.Cairo();
    // At a limit of 1, Cairo bevels the corners instead of drawing miters.
    cairo_set_miter_limit(cairo, 1);
    for (auto _ : state) {
        for (const std::vector<CRV_Point>& path : paths) {
            cairo_move_to(cairo, path[0].x, path[0].y);
            // Nodes after the start are taken in threes, as MakeFlower laid them; the bound stops
            // before an incomplete triple.
            for (std::size_t i = 1; i + 2 < path.size(); i += 3)
                cairo_curve_to(cairo, path[i].x, path[i].y, path[i + 1].x, path[i + 1].y,
                               path[i + 2].x, path[i + 2].y);
            cairo_close_path(cairo);
            cairo_set_source_rgb(cairo, 0.53, 0.53, 0.53);
            cairo_fill_preserve(cairo);
            cairo_stroke(cairo);
        }
    }
}
BENCHMARK(DrawPlainArrays)->Unit(benchmark::kMillisecond);

void Draw(benchmark::State& state) {
    CRV_DrawSurface surface;
    PrepareSurface(surface);
    // These point into the shared project and are gathered ahead of the loop, so that walking the
    // page isn't timed. Passes paint over each other, as the surface isn't cleared between them.
    std::vector<CRV_VexoObject*> objects;
    PageCollectObjects(*Project().document.pages[0], objects);
    for (auto _ : state)
        for (CRV_VexoObject* const object : objects)
            object->Draw(surface, DrawFlags::Stroke | DrawFlags::Fill);
}
BENCHMARK(Draw)->Unit(benchmark::kMillisecond);

}  // namespace
