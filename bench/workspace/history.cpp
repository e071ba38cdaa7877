/*
 * Times editing commands together with their undo records, undo and redo, and the writing of a
 * page, on documents of up to 50,000 objects. The edits touch a single object, so the times show
 * what the size of the page adds to a small change. CommandStep and Undo work on pages of stars,
 * the others on a LargePage of boxes and optional pictures. All are measured in real time, which
 * includes waiting for files and for other threads.
 */
#include <benchmark/benchmark.h>

#include "bench/star.h"
#include "document/page/page.h"
#include "foundation/special_folders.h"
#include "foundation/xml_writer.h"
#include "tests/document/side_file_picture.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

// A page of stars, with a hundred nodes each.
void Fill(CRV_VexoPage& page, int count) {
    for (int i = 0; i < count; ++i) PageAddObject(page, MakeStar(i));
}

// One command on a page of so many objects, with all that undo and recovery need of it.
void CommandStep(benchmark::State& state) {
    CRV_VexoWorkspaceUI workspace(MakeTempFilePath("bench", true));
    Fill(DocumentAppendPage(workspace.document, std::make_unique<CRV_VexoPage>()),
         static_cast<int>(state.range(0)));
    // Begins only when the stars are in place, so that the first recorded step is the one being
    // measured.
    workspace.undo.StartRecord(workspace.document);
    CRV_VexoPage& page = *workspace.GetPage();
    // A single star moves whether the page holds 10 or 5,000, so the gap between the two times
    // comes from the rest of the page.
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
    // Gives the loop a step to take back: one more star, at the place of the first.
    WorkspaceCommandStep(workspace, "Add", [](CRV_VexoPage& page) { Fill(page, 1); });
    for (auto _ : state) {
        // Undo and redo cancel each other out, so every round starts from the same document.
        WorkspaceUndo(workspace);
        WorkspaceRedo(workspace);
    }
}
BENCHMARK(Undo)->Arg(5000)->Unit(benchmark::kMillisecond)->UseRealTime();

// Boxes, and behind them pictures of 0.8 MB.
class LargePage {
public:
    explicit LargePage(int pictures) : workspace_(MakeTempFilePath("bench", true)) {
        CRV_VexoPage& page =
            DocumentAppendPage(workspace_.document, std::make_unique<CRV_VexoPage>());
        // Added before the boxes and so behind them. Fifty go to a row, 20 apart: number 120 lies
        // at (400, 40).
        for (int i = 0; i < pictures; ++i)
            PageAddObject(page, SideFilePicture::Make(MakeTempFilePath(std::to_string(i), true),
                                                      800'000, i % 50 * 20, i / 50 * 20));
        for (int i = 0; i < 50'000; ++i) {
            auto box = std::make_unique<CRV_VexoObjectShape>();
            // Rows of 250 boxes, 3 wide and 4 apart: number 251 covers (4, 4) to (7, 7).
            const double x = i % 250 * 4, y = i / 250 * 4;
            ObjectAddRectangle(*box, {x, y, x + 3, y + 3});
            ObjectFinishPaths(*box);
            PageAddObject(page, std::move(box));
        }
        workspace_.undo.StartRecord(workspace_.document);
    }

    // The backmost object is a picture when there are any.
    void Select(bool backmost) {
        CRV_VexoPage& page = *workspace_.GetPage();
        // Exactly one object is selected afterwards, whatever was selected before.
        SelectionClear(page.selection);
        CRV_VexoLayer& layer = backmost ? *page.layers.Front() : *page.layers.Back();
        SelectionAddMarked(page.selection, *layer.GetObject(0));
    }
    void NudgeAndUndo() {
        WorkspaceCommandStep(
            workspace_, "Nudge Object",
            [](CRV_VexoPage& page) { SelectionNudgeRight(page.selection, 0.1); }, UndoFlags::Nudge);
        // Takes the nudge back, so that neither the object's place nor the steps to undo add up
        // over the rounds.
        WorkspaceUndo(workspace_);
    }
    void Write() {
        // Opening and closing the file belong to the measured work. If either fails, the round
        // just ends early.
        CRV_XmlWriter writer;
        CRV_XmlWriterOptions options;
        options.temporary = true;
        if (!writer.Open(MakeTempFilePath("page", true), options)) return;
        DocumentWriteXmlBody(workspace_.document, writer, DocumentXmlFlags::UndoPage);
        if (!writer.Close()) return;
    }

private:
    CRV_VexoWorkspaceUI workspace_;
};

// What the next one is measured by.
void WriteLargePage(benchmark::State& state) {
    LargePage page(0);
    for (auto _ : state) page.Write();
}
BENCHMARK(WriteLargePage)->Unit(benchmark::kMillisecond)->UseRealTime();

// Of a box, of one beside 500 pictures, and of one of these.
void NudgeAndUndoOnLargePage(benchmark::State& state) {
    // The first argument is the number of pictures, the second whether the backmost object is
    // nudged instead of a box. So {500, 0} moves a box while the pictures only lie there, and
    // {500, 1} moves a picture.
    LargePage page(static_cast<int>(state.range(0)));
    page.Select(state.range(1) != 0);
    for (auto _ : state) page.NudgeAndUndo();
}
BENCHMARK(NudgeAndUndoOnLargePage)
    ->Args({0, 0})
    ->Args({500, 0})
    ->Args({500, 1})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

}  // namespace
