#include <benchmark/benchmark.h>

#include <cmath>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/page.h"
#include "foundation/special_folders.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

// A page of stars, with a hundred nodes each.
void Fill(CRV_VexoPage& page, int count) {
    for (int i = 0; i < count; ++i) {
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
        PageAddObject(page, std::move(shape));
    }
}

// One command on a page of so many objects, with all that undo and recovery need of it.
void CommandStep(benchmark::State& state) {
    CRV_VexoWorkspaceUI workspace(MakeTempFilePath("bench", true));
    Fill(DocumentAppendPage(workspace.document, std::make_unique<CRV_VexoPage>()),
         static_cast<int>(state.range(0)));
    workspace.undo.StartRecord(workspace.document);
    CRV_VexoPage& page = *workspace.GetPage();
    SelectionAddMarked(page.selection, *page.layers.Front()->Objects().front());
    for (auto _ : state)
        WorkspaceCommandStep(workspace, "Move", [](CRV_VexoPage& current) {
            SelectionNudgeRight(current.selection, 0.1);
        });
}
BENCHMARK(CommandStep)->Arg(10)->Arg(5000)->Unit(benchmark::kMillisecond)->UseRealTime();

void Undo(benchmark::State& state) {
    CRV_VexoWorkspaceUI workspace(MakeTempFilePath("bench", true));
    Fill(DocumentAppendPage(workspace.document, std::make_unique<CRV_VexoPage>()),
         static_cast<int>(state.range(0)));
    WorkspaceCommandStep(workspace, "Add", [](CRV_VexoPage& page) { Fill(page, 1); });
    for (auto _ : state) {
        WorkspaceUndo(workspace);
        WorkspaceRedo(workspace);
    }
}
BENCHMARK(Undo)->Arg(5000)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
