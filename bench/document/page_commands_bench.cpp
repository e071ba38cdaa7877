/*
 * Measures page commands through a table that pairs a step to set the page up with the step that
 * is timed. A static initialiser registers one benchmark per table entry, and Run then times it at
 * both sizes through Seconds. Commands change the page they work on, so a new one is built for
 * each round, with its objects selected. The setup step must leave the selection or the row flags
 * as the timed step expects them.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>

#include "document/object/object.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/clipboard.h"
#include "document/page/layer_commands.h"
#include "document/page/merge_commands.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"

// Every command on all objects of a page. Each runs on a page of a given size and on one of twice
// the size: the counter "x2" tells how much longer the second takes. Walks that look at all others
// for each object give 4.

namespace {

constexpr int kObjects = 5000;

// Ellipses of 9 units on a grid of 10, 100 to a row, so that no two overlap. The page is returned
// with everything selected, which the commands below rely on.
std::unique_ptr<CRV_VexoPage> MakePage(int count) {
    auto page = std::make_unique<CRV_VexoPage>();
    for (int i = 0; i < count; ++i) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        ObjectAddEllipse(
            *shape, {i % 100 * 10.0, i / 100 * 10.0, i % 100 * 10.0 + 9.0, i / 100 * 10.0 + 9.0});
        ObjectFinishPaths(*shape);
        PageAddObject(*page, std::move(shape));
    }
    PageSelectAll(*page, true);
    return page;
}

void SelectRows(CRV_VexoPage& page, const CRV_VexoLayerList& rows) {
    // Old flags go first, so that just the given rows end up selected.
    PageClearCurrentLayerFlags(page);
    for (const auto& row : rows) row->SetSelected(true, false);
}

// The prepare step runs before the clock starts, and run is what gets timed. Both are plain
// function pointers, so a lambda in the table can't capture; all it needs has to come from the
// page.
struct Command {
    const char* name;
    void (*prepare)(CRV_VexoPage&);
    void (*run)(CRV_VexoPage&);
};

void Nothing(CRV_VexoPage&) {}
void Group(CRV_VexoPage& page) {
    PageGroupSelection(page, false);
}

const Command kCommands[] = {
    {"add", Nothing,
     [](CRV_VexoPage& page) {
         // The selection serves as the object count, as run gets just the page. Its size is read
         // once, so adding can't change the number of turns.
         for (std::size_t i = page.selection.Objects().size(); i > 0; --i) {
             PageAddObject(page, std::make_unique<CRV_VexoObjectShape>());
         }
     }},
    {"group", Nothing, Group},
    {"ungroup", Group, PageUngroupSelection},
    {"delete", Nothing, PageDeleteSelection},
    {"delete group", Group, PageDeleteSelection},
    {"merge", Nothing, [](CRV_VexoPage& page) { PageMergeSelection(page); }},
    {"break apart", Nothing, PageBreakApartSelection},
    {"bring to front", Nothing, PageBringToFront},
    {"bring forward", Nothing, PageBringForward},
    {"send backward", Nothing, PageSendBackward},
    {"send to back", Nothing, PageSendToBack},
    {"copy and paste", Nothing,
     [](CRV_VexoPage& page) {
         CRV_VexoClipboard clipboard;
         ClipboardCopy(clipboard, &page.selection);
         ClipboardPaste(clipboard, &page);
     }},
    {"duplicate group", Group,
     [](CRV_VexoPage& page) { PageDuplicateLayer(page, *page.current_layer); }},
    {"move", Nothing, [](CRV_VexoPage& page) { SelectionMoveTo(page.selection, 1, 1); }},
    {"move group", Group, [](CRV_VexoPage& page) { SelectionMoveTo(page.selection, 1, 1); }},
    {"move rows to the front", [](CRV_VexoPage& page) { SelectRows(page, page.layers); },
     [](CRV_VexoPage& page) { PageMoveSelectedLayers(page, nullptr, 0); }},
    {"move rows out of a group",
     [](CRV_VexoPage& page) {
         Group(page);
         // The new group is taken to be the front layer, and its children are the rows to move.
         SelectRows(page, page.layers.Front()->children);
     },
     [](CRV_VexoPage& page) { PageMoveSelectedLayers(page, nullptr, 0); }},
    {"select all", Nothing, [](CRV_VexoPage& page) { PageSelectAll(page, true); }},
    {"delete members",
     [](CRV_VexoPage& page) {
         Group(page);
         const auto& rows = page.layers.Front()->children;
         SelectionClear(page.selection);
         // The members are selected in place of the group, each by the first object of its row.
         for (const auto& row : rows) SelectionAdd(page.selection, *row->Objects().front());
     },
     PageDeleteSelection},
    {"hide all", Nothing, [](CRV_VexoPage& page) { PageSetAllLayersVisible(page, false); }},
};

// The best of seven rounds is kept, because interruptions can only lengthen a round. Building,
// preparing and destroying the page all fall outside the measured span.
double Seconds(const Command& command, int count) {
    double best = 1e9;
    for (int round = 0; round < 7; ++round) {
        auto page = MakePage(count);
        command.prepare(*page);
        const auto start = std::chrono::steady_clock::now();
        command.run(*page);
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        best = std::min(best, taken.count());
    }
    return best;
}

// Reports the time for 5,000 objects and puts the growth in the counter: 3 ms against 6 ms gives
// 2, and 3 ms against 12 ms gives 4. One iteration is enough, because Seconds repeats the work
// itself.
void Run(benchmark::State& state, const Command& command) {
    for (auto _ : state) {
        // The larger one first, so that both find their memory mapped already.
        const double twice = Seconds(command, 2 * kObjects);
        const double once = Seconds(command, kObjects);
        state.SetIterationTime(once);
        state.counters["x2"] = twice / once;
    }
}

// Runs during static initialisation, so the table has to be defined above it. The trim threshold
// of 1 GiB keeps freed memory at the top of the heap with the process, so later rounds needn't get
// it from the system again.
const bool registered = [] {
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    for (const Command& command : kCommands) {
        benchmark::RegisterBenchmark(command.name, Run, command)
            ->UseManualTime()
            ->Iterations(1)
            ->Unit(benchmark::kMillisecond);
    }
    return true;
}();

}  // namespace
