/*
 * Times what the mat repaints when objects are dragged, put down, scrolled or redrawn as a whole.
 * CrowdedMat sets up 5,000 overlapping wheels and paints them once, so that the loops measure
 * later repaints and not the first. The benchmarks named CairoAlone draw matching outlines with
 * nothing but cairo and give the figure to hold DragStep and Repaint against. RepaintOneOf uses a
 * workspace of its own, with photos or long texts, to see whether objects that stay put add to the
 * cost of one that moves.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "objects/pictures/image_object.h"
#include "objects/special_objects.h"
#include "objects/text/text.h"
#include "objects/text/text_style.h"
#include "raster/still_importers.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/mat/mat_display.h"

namespace {

// 5,000 objects with 100 nodes each, and some of them selected.
class CrowdedMat {
public:
    explicit CrowdedMat(int selected) {
        constexpr int kRows = 50, kColumns = 100;
        workspace.mat_view.SetWindowSize(1280, 1280);
        // The wheels are up to 40 across but only 11 and 22 apart, so each one overlaps many
        // others.
        for (int i = 0; i < kRows * kColumns; ++i) AddWheel(i % kColumns * 11, i / kColumns * 22);
        CRV_VexoSelection& selection = workspace.GetPage()->selection;
        // Takes the first object of one layer after another until enough are selected. The
        // selected wheels thus follow each other in the stack and aren't spread at random.
        for (const auto& row : workspace.GetPage()->layers) {
            if (static_cast<int>(selection.Objects().size()) == selected) break;
            SelectionAddMarked(selection, *row->GetObject(0));
        }
        // The display needs its size before the mat is rendered, and the mat before objects are
        // composed over it.
        static_cast<void>(display.Resize(1280, 1280, 1));
        display.RenderMatPicture(workspace.mat_view, {});
        Compose();
    }

    PixelRegion Compose() {
        return display.Compose(
            {workspace.mat_view, workspace.GetPage(), overlay, MatToolId::Selection, {600, 600}});
    }
    // There and back, so that the mat stays as it is.
    void MoveSelection() {
        // The first call moves by -0.1 and the second by 0.1, so after every second call the
        // objects are back in place.
        way = -way;
        SelectionMoveBy(way);
    }

    OpenWorkspace workspace;
    MatOverlay overlay;
    MatDisplay display;

private:
    void AddWheel(double x, double y) {
        constexpr int kNodes = 100;
        auto wheel = std::make_unique<CRV_VexoObjectShape>();
        wheel->PathReset();
        // Step 100 returns to the first node. As it is even, like step 0, it gets the same reach
        // of 16.
        for (int i = 0; i <= kNodes; ++i) {
            const double angle = i * 2 * 3.14159265358979 / kNodes, reach = i % 2 ? 20 : 16;
            const double to_x = x + 20 + reach * std::cos(angle);
            const double to_y = y + 20 + reach * std::sin(angle);
            if (i == 0)
                ObjectMoveTo(*wheel, to_x, to_y);
            else
                wheel->PathLineTo(to_x, to_y);
        }
        ObjectFinishPaths(*wheel);
        PageAddObject(*workspace.GetPage(), std::move(wheel));
    }
    void SelectionMoveBy(double by) {
        for (CRV_VexoObject* const object : workspace.GetPage()->selection.Objects())
            object->Translate(by, by);
    }

    double way = 0.1;
};

// What one move of the mouse repaints while objects are being dragged. Compare it with the next.
void DragStep(benchmark::State& state) {
    CrowdedMat mat(static_cast<int>(state.range(0)));
    // Both flags stay on for the whole loop, and MarkObjects isn't called. That is the difference
    // from Repaint.
    mat.overlay.moving_selection = mat.overlay.only_place_changes = true;
    for (auto _ : state) {
        // Moving the objects isn't part of the repaint, so the clock stands still meanwhile.
        state.PauseTiming();
        mat.MoveSelection();
        state.ResumeTiming();
        benchmark::DoNotOptimize(mat.Compose());
    }
}

// The outlines of objects as cairo holds them, ready to be drawn.
class CairoPaths {
public:
    CairoPaths(const CrowdedMat& mat, const std::vector<CRV_VexoObject*>& objects) {
        static_cast<void>(DrawSurfaceCreate(surface, 1280, 1280, DrawSurfaceKind::Window));
        ApplyViewTransform(surface, mat.workspace.mat_view);
        for (const CRV_VexoObject* const object : objects) {
            for (const auto& line : object->sub_paths) {
                // On an empty path the first cairo_line_to acts as a move. Nodes are joined by
                // straight lines only, which is enough for wheels.
                for (const CRV_VexoPathNode& node : line->nodes)
                    cairo_line_to(surface.Cairo(), node.x, node.y);
                cairo_close_path(surface.Cairo());
            }
            // The copy is in the coordinates of the view transform set above. Draw appends it
            // under the same transform, so the outline ends up where it was. The path is then
            // cleared, or each copy would contain all objects before it.
            paths.push_back(cairo_copy_path(surface.Cairo()));
            cairo_new_path(surface.Cairo());
        }
    }
    ~CairoPaths() {
        for (cairo_path_t* const path : paths) cairo_path_destroy(path);
    }
    // The object owns the cairo paths, and a copy would free them a second time.
    CairoPaths(const CairoPaths&) = delete;
    CairoPaths& operator=(const CairoPaths&) = delete;

    void Draw(bool filled) const {
        cairo_t* const cairo = surface.Cairo();
        for (const cairo_path_t* const path : paths) {
            cairo_append_path(cairo, path);
            // Keeps the path for the stroke after it. The stroke then clears it, so the next
            // outline starts from nothing.
            if (filled) cairo_fill_preserve(cairo);
            cairo_stroke(cairo);
        }
    }

private:
    CRV_DrawSurface surface;
    std::vector<cairo_path_t*> paths;
};

void CairoAloneForDragged(benchmark::State& state) {
    CrowdedMat mat(static_cast<int>(state.range(0)));
    // The same selection that DragStep moves, with outlines only and no filling.
    const CairoPaths paths(mat, mat.workspace.GetPage()->selection.Objects());
    for (auto _ : state) paths.Draw(false);
}

// What the mat repaints when objects have been put down elsewhere, among others that lie there.
void Repaint(benchmark::State& state) {
    CrowdedMat mat(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        state.PauseTiming();
        mat.MoveSelection();
        state.ResumeTiming();
        // Inside the timing, unlike the move: here the objects count as changed and the mat has to
        // paint them and what lies around them anew.
        mat.display.MarkObjects();
        benchmark::DoNotOptimize(mat.Compose());
    }
}

void CairoAloneForTouched(benchmark::State& state) {
    CrowdedMat mat(static_cast<int>(state.range(0)));
    // Moves and composes once before looking for neighbours, so that the bounds compared are those
    // after a move, as in Repaint.
    mat.MoveSelection();
    mat.display.MarkObjects();
    mat.Compose();
    std::vector<CRV_VexoObject*> touched;
    for (const auto& row : mat.workspace.GetPage()->layers) {
        CRV_VexoObject* const object = row->GetObject(0);
        for (const CRV_VexoObject* const moved : mat.workspace.GetPage()->selection.Objects()) {
            if (!object->OverlapsBoundsOf(moved)) continue;
            touched.push_back(object);
            // One overlap is enough. Without leaving the loop, a wheel that meets several selected
            // ones would be drawn several times.
            break;
        }
    }
    const CairoPaths paths(mat, touched);
    for (auto _ : state) paths.Draw(true);
    // Says how many objects were drawn, which is more than were selected when neighbours overlap
    // them.
    state.counters["touched"] = static_cast<double>(touched.size());
}

// The mat pulled along by the hand tool.
void Scroll(benchmark::State& state) {
    CrowdedMat mat(0);
    mat.workspace.mat_view.SetWindowSize(900, 900);
    int place = 0;
    for (auto _ : state) {
        // Steps of 12 that start over at 200: 192 is followed by 4. The offset so stays below 200
        // for any number of rounds, at the price of one long jump back in about 17.
        place = (place + 12) % 200;
        mat.workspace.mat_view.SetScroll(place, place);
        mat.display.RenderMatPicture(mat.workspace.mat_view, {});
        benchmark::DoNotOptimize(mat.Compose());
    }
}

void WholePage(benchmark::State& state) {
    CrowdedMat mat(0);
    for (auto _ : state) {
        // Repeats in every round what the constructor of CrowdedMat does once: size, mat and
        // objects.
        static_cast<void>(mat.display.Resize(1280, 1280, 1));
        mat.display.RenderMatPicture(mat.workspace.mat_view, {});
        benchmark::DoNotOptimize(mat.Compose());
    }
}

// Has no use for the workspace, but needs the parameter to fit the function pointer that
// RepaintOneOf takes.
std::unique_ptr<CRV_VexoObject> MakePhoto(CRV_VexoWorkspaceUI&) {
    CRV_Image pixels;
    auto photo = std::make_unique<CRV_VexoObjectImage>();
    if (pixels.SetPixels(24, 1200, 900)) static_cast<void>(photo->SaveImageFiles(pixels));
    return photo;
}

std::unique_ptr<CRV_VexoObject> MakeLongText(CRV_VexoWorkspaceUI& workspace) {
    auto text = std::make_unique<CRV_VexoObjectGroupText>();
    for (char32_t i = 0; i < 500; ++i) {
        CRV_VexoGlyphSpec spec;
        spec.character = 'a' + i % 26;
        spec.font = CurrentTextStyle(workspace).font;
        auto letter = std::make_unique<CRV_VexoObjectGlyph>();
        // A letter that can't be built is left out, so the text may have fewer than 500.
        if (letter->Build(spec)) text->AddChild(std::move(letter));
    }
    return text;
}

// What the mat repaints when one of so many has moved. Compare it with one alone.
void RepaintOneOf(benchmark::State& state,
                  std::unique_ptr<CRV_VexoObject> (*make)(CRV_VexoWorkspaceUI&)) {
    EnterSpecialObjects();
    if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
        RegisterStillImporters(*registry);
    OpenWorkspace workspace;
    workspace.mat_view.SetWindowSize(1280, 1280);
    for (int i = 0; i < state.range(0); ++i) {
        auto object = make(workspace);
        object->SetSize(1.2, 0.9);
        // Eight to a row, with gaps of 0.25 and 0.3 between them: number 49 lies at (1.65, 7.4).
        // The move of 0.1 below is smaller than the gap, so the moved object doesn't reach its
        // neighbour.
        object->SetPosition(0.2 + i % 8 * 1.45, 0.2 + i / 8 * 1.2);
        PageAddObject(*workspace.GetPage(), std::move(object));
    }
    MatDisplay display;
    static_cast<void>(display.Resize(1280, 1280, 1));
    display.RenderMatPicture(workspace.mat_view, {});
    const auto compose = [&] {
        return display.Compose(
            {workspace.mat_view, workspace.GetPage(), {}, MatToolId::Selection, {600, 600}});
    };
    // The first picture contains everything and is painted before the timing starts.
    compose();
    double way = 0.1;
    for (auto _ : state) {
        // The assignment flips the sign on each call, so the object swings between two places.
        // This one move is timed along with the repaint.
        workspace.GetPage()->layers.Front()->GetObject(0)->Translate(way = -way, 0);
        display.MarkObjects();
        benchmark::DoNotOptimize(compose());
    }
}

// The arguments are how many objects lie on the page. Only one of them moves, so the closer the
// two times, the less the others cost.
BENCHMARK_CAPTURE(RepaintOneOf, Photos, MakePhoto)->Arg(1)->Arg(50)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RepaintOneOf, Texts, MakeLongText)
    ->Arg(1)
    ->Arg(20)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(DragStep)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);
BENCHMARK(CairoAloneForDragged)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);
BENCHMARK(Repaint)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);
BENCHMARK(CairoAloneForTouched)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);
BENCHMARK(Scroll)->Unit(benchmark::kMillisecond);
BENCHMARK(WholePage)->Unit(benchmark::kMillisecond);

}  // namespace
