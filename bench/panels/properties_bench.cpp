#include <benchmark/benchmark.h>

#include <cmath>
#include <optional>

#include "document/object/draw_flags.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/page.h"
#include "foundation/special_folders.h"
#include "panels/properties/properties_panel.h"
#include "toolkit/message_loop.h"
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
            auto shape = std::make_unique<CRV_VexoObjectShape>();
            shape->PathReset();
            const double x = 20 + i % 70 * 15, y = 20 + i / 70 * 15;
            ObjectMoveTo(*shape, x + 7, y);
            for (int corner = 1; corner < 100; ++corner) {
                const double angle = corner * M_PI / 50;
                const double radius = corner % 2 ? 4.25 : 7;
                shape->PathLineTo(x + radius * std::cos(angle), y + radius * std::sin(angle));
            }
            ObjectFinishPaths(*shape);
            shape->ClosePaths();
            PageAddObject(page, std::move(shape));
        }
        PageSelectAll(page, true);
        workspace.mat_view.Follow(workspace.document);
        workspace.DocumentReplaced();
    }

    CRV_VexoWorkspaceUI workspace;
};

void OpenPanel(std::optional<CRV_VexoPropertiesDialog>& panel, CRV_VexoWorkspaceUI& workspace) {
    static char name[] = "bench";
    static char* arguments[] = {name, nullptr};
    StartToolkit(1, arguments);
    panel.emplace(workspace);
    if (!panel->Open(nullptr)) std::abort();
    panel->Show(true);
    workspace.Refresh(WorkspacePart::All);
}

// One move of the mouse while all of them are dragged, without or with the panel.
void DragStep(benchmark::State& state) {
    Selected selected;
    std::optional<CRV_VexoPropertiesDialog> panel;
    if (state.range(0) != 0) OpenPanel(panel, selected.workspace);
    MatDragState drag(selected.workspace);
    SelectionTool tool(selected.workspace, drag);
    const CRV_VexoObject& first = *selected.workspace.GetPage()->selection.Objects().front();
    CRV_Point mouse = selected.workspace.mat_view.ToWindow(first.GetX() + first.GetWidth() / 2,
                                                           first.GetY() + first.GetHeight() / 2);
    tool.Press({mouse});
    for (auto _ : state) {
        mouse.x += mouse.x > 500 ? -300 : 1;
        tool.Move({mouse});
    }
    if (!drag.undo_action) state.SkipWithError("nothing was dragged");
    tool.Cancel();
}
BENCHMARK(DragStep)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ShowInPanel(benchmark::State& state) {
    Selected selected;
    std::optional<CRV_VexoPropertiesDialog> panel;
    OpenPanel(panel, selected.workspace);
    for (auto _ : state) panel->UpdateSections();
}
BENCHMARK(ShowInPanel)->Unit(benchmark::kMillisecond);

void DrawWithCairo(benchmark::State& state) {
    Selected selected;
    CRV_DrawSurface surface;
    if (!DrawSurfaceCreate(surface, 1000, 1000, DrawSurfaceKind::Image)) std::abort();
    for (auto _ : state) {
        cairo_save(surface.Cairo());
        ApplyViewTransform(surface, selected.workspace.mat_view);
        for (CRV_VexoObject* const object : selected.workspace.GetPage()->selection.Objects())
            object->Draw(surface, DrawFlags::Stroke | DrawFlags::Fill);
        cairo_restore(surface.Cairo());
    }
}
BENCHMARK(DrawWithCairo)->Unit(benchmark::kMillisecond);

}  // namespace
