/*
 * Times what 5,000 selected stars cost while they are dragged, with and without the properties
 * panel, and what the panel's update and plain drawing cost by themselves. All benchmarks go
 * through TheSelected, which starts the toolkit and builds the one shared workspace on its first
 * call. What one of them leaves behind in that workspace is therefore there for the next.
 */
#include <benchmark/benchmark.h>

#include <optional>

#include "bench/star.h"
#include "document/object/draw_flags.h"
#include "document/page/page.h"
#include "foundation/special_folders.h"
#include "panels/properties/properties_panel.h"
#include "toolkit/windows/message_loop.h"
#include "workspace/mat/mat_scene.h"
#include "workspace/tools/selection_tool.h"

namespace {

// 5,000 selected stars with a hundred nodes each.
class Selected {
public:
    Selected() : workspace(MakeTempFilePath("bench", true)) {
        CRV_VexoPage& page =
            DocumentAppendPage(workspace.document, std::make_unique<CRV_VexoPage>());
        for (int i = 0; i < 5000; ++i) {
            auto shape = MakeStar(i);
            // MakeStar stops at its hundredth node without going back to the first, so the outline
            // still has to be closed.
            shape->ClosePaths();
            PageAddObject(page, std::move(shape));
        }
        PageSelectAll(page, true);
        workspace.mat_view.Follow(workspace.document);
        workspace.DocumentReplaced();
    }

    CRV_VexoWorkspaceUI workspace;
};

// All of them work on the same objects: other ones lie elsewhere in memory, which makes more of a
// difference than the panel.
Selected& TheSelected() {
    static char name[] = "bench";
    static char* arguments[] = {name, nullptr};
    // Statics are set up in the order they are written, once: the toolkit has to run before the
    // workspace below is built. The name and arguments are static so that pointers to them stay
    // valid after the call.
    static const bool started = (StartToolkit(1, arguments), true);
    static Selected selected;
    static_cast<void>(started);
    return selected;
}

class Panel {
public:
    explicit Panel(CRV_VexoWorkspaceUI& workspace) : panel_(workspace) {
        // Stops the whole run, since times taken with a panel that didn't open would mean nothing.
        if (!panel_.Open(nullptr)) std::abort();
        panel_.Show(true);
        workspace.Refresh(WorkspacePart::All);
    }
    void Update() { panel_.UpdateSections(); }

private:
    CRV_VexoPropertiesDialog panel_;
};

// One move of the mouse while all of them are dragged, without or with the panel.
void DragStep(benchmark::State& state) {
    CRV_VexoWorkspaceUI& workspace = TheSelected().workspace;
    // Filled only for the argument 1. It is declared before the drag and the tool and so is
    // destroyed after both.
    std::optional<Panel> panel;
    if (state.range(0) != 0) panel.emplace(workspace);
    MatDragState drag(workspace);
    SelectionTool tool(workspace, drag);
    const CRV_VexoObject& first = *workspace.GetPage()->selection.Objects().front();
    // The middle of the first selected object, in window coordinates, so that the press lands on
    // the selection and not beside it.
    CRV_Point mouse = workspace.mat_view.ToWindow(first.GetX() + first.GetWidth() / 2,
                                                  first.GetY() + first.GetHeight() / 2);
    tool.Press({mouse});
    for (auto _ : state) {
        // One pixel to the right each round and back by 300 once past 500, so 501 is followed by
        // 201. The mouse moves in every round, yet never runs away however many rounds there are.
        mouse.x += mouse.x > 500 ? -300 : 1;
        tool.Move({mouse});
    }
    // Without this check a press that grabbed nothing would pass for a very fast drag.
    if (!drag.undo_action) state.SkipWithError("nothing was dragged");
    tool.Cancel();
}
BENCHMARK(DragStep)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ShowInPanel(benchmark::State& state) {
    Panel panel(TheSelected().workspace);
    for (auto _ : state) panel.Update();
}
BENCHMARK(ShowInPanel)->Unit(benchmark::kMillisecond);

void DrawWithCairo(benchmark::State& state) {
    const CRV_VexoWorkspaceUI& workspace = TheSelected().workspace;
    CRV_DrawSurface surface;
    if (!DrawSurfaceCreate(surface, 1000, 1000, DrawSurfaceKind::Image)) std::abort();
    for (auto _ : state) {
        // Saved and restored in each round, because the view transform is applied to the surface's
        // current one and would otherwise pile up.
        cairo_save(surface.Cairo());
        ApplyViewTransform(surface, workspace.mat_view);
        for (CRV_VexoObject* const object : workspace.GetPage()->selection.Objects())
            object->Draw(surface, DrawFlags::Stroke | DrawFlags::Fill);
        cairo_restore(surface.Cairo());
    }
}
BENCHMARK(DrawWithCairo)->Unit(benchmark::kMillisecond);

}  // namespace
