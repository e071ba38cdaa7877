#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <random>
#include <thread>

#include "document/object/object_makers.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "document/project/project_file.h"
#include "foundation/files.h"
#include "tests/document/outlines.h"
#include "tests/document/project_text.h"
#include "tests/document/side_file_picture.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/platform/full_disk.h"
#include "workspace/commands/layers.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

// Holds a workspace with one page in a temporary folder. A test may call SetUpWorkspace again to
// go on with an empty document in another folder; references into the former workspace end there.
class HistoryTest : public WithTemporaryFolder {
protected:
    void SetUp() override {
        WithTemporaryFolder::SetUp();
        SetUpWorkspace("run");
    }
    void SetUpWorkspace(const std::string& folder) {
        workspace_ = std::make_unique<CRV_VexoWorkspaceUI>(In(folder));
        DocumentAppendPage(workspace_->document, std::make_unique<CRV_VexoPage>());
        // Recording starts after the page is added, so the oldest state that undo can reach
        // already has a page.
        workspace_->undo.StartRecord(workspace_->document);
        // The counter lives outside the workspace and would otherwise carry its value over from
        // the workspace before.
        VexoModificationCounter = 0;
    }

    std::string State() { return ProjectText(workspace_->document); }

    void AddBox(double x = 0) {
        WorkspaceCommandStep(*workspace_, "Add", [&](CRV_VexoPage& page) {
            PageAddObject(page, MakeBox(x, 10, 50, 40));
        });
    }

    std::unique_ptr<CRV_VexoWorkspaceUI> workspace_;
};

// Does something that a user might do, as one step.
class RandomSteps {
public:
    RandomSteps(CRV_VexoWorkspaceUI& workspace, unsigned seed)
        : workspace_(workspace), random_(seed) {}

    // Returns whether a step was made. Where a case lacks what it needs, such as two selected
    // objects for a group, the && ends early and nothing is recorded.
    bool Do() {
        CRV_VexoWorkspaceUI& workspace = workspace_;
        // Drawn even for the cases that do not use it, so each call takes two numbers before it
        // acts. The values run from 0 to 999 / 97, about 10.3; a draw of 485 gives 5.
        const double amount = static_cast<double>(random_() % 1000) / 97;
        switch (random_() % 10) {
            case 0:
                // Steps that change the list of pages or touch a second page carry WholeDocument.
                // The other cases change the current page alone.
                return WorkspaceCommandStep(
                    workspace, "Add page",
                    [&](CRV_VexoPage&) {
                        DocumentAppendPage(workspace.document, std::make_unique<CRV_VexoPage>());
                    },
                    UndoFlags::WholeDocument);
            case 1:
                return WorkspaceCommandStep(
                    workspace, "Delete page",
                    [&](CRV_VexoPage& page) { DocumentDeletePage(workspace.document, &page); },
                    UndoFlags::WholeDocument);
            case 2:
                return Selected() > 1 &&
                       Step([&](CRV_VexoPage& page) { PageGroupSelection(page, false); });
            case 3:
                return SelectionIsSingleEditableGroup(workspace.GetPage()->selection) &&
                       Step([&](CRV_VexoPage& page) { PageUngroupSelection(page); });
            case 4:
                return Step([&](CRV_VexoPage& page) {
                    SelectionSetRotationCentre(page.selection, 3, 4);
                    SelectionRotate(page.selection, amount * 36);
                });
            case 5:
                return Step([&](CRV_VexoPage& page) {
                    SelectionMoveTo(page.selection, amount, amount / 2);
                });
            case 6:
                return Step([&](CRV_VexoPage& page) { PageDeleteSelection(page); });
            case 7: {
                CRV_VexoPage& target = *workspace.document.pages.front();
                // The target is the first page, so there is nothing to send while that page is the
                // current one.
                return &target != workspace.GetPage() && Selected() > 0 &&
                       WorkspaceCommandStep(
                           workspace, "Send layer to page",
                           [&](CRV_VexoPage& page) { PageSendLayersTo(page, target); },
                           UndoFlags::WholeDocument);
            }
            default:
                // Takes the draws 8 and 9. Selecting everything afterwards gives the later group,
                // rotate, move and delete cases something to work on.
                return Step([&](CRV_VexoPage& page) {
                    PageAddObject(page, MakeRandomShape(random_));
                    PageSelectAll(page, true);
                });
        }
    }

private:
    std::size_t Selected() const { return workspace_.GetPage()->selection.Objects().size(); }
    bool Step(const std::function<void(CRV_VexoPage&)>& change) {
        return WorkspaceCommandStep(workspace_, "Step", change);
    }

    CRV_VexoWorkspaceUI& workspace_;
    std::mt19937 random_;
};

TEST_F(HistoryTest, EveryStepComesBackByteForByte) {
    for (unsigned seed = 0; seed < 6; ++seed) {
        SCOPED_TRACE(seed);
        RandomSteps user(*workspace_, seed);
        std::mt19937 random(seed);
        // The workspace carries over from seed to seed, so the first entry is the document as the
        // former round left it, not an empty one.
        std::vector<std::string> states{State()};
        const std::size_t start = workspace_->undo.GetPosition();
        // Twelve steps stay below the 25 that the history keeps, so each recorded state can still
        // be reached by undo.
        for (int i = 0; i < 12; ++i)
            if (user.Do()) {
                states.push_back(State());
                ExpectKeptTextsAreFresh(workspace_->document, In("texts"));
            }
        std::size_t position = states.size() - 1;
        ASSERT_LE(start, workspace_->undo.GetPosition());
        for (int i = 0; i < 40; ++i) {
            const bool back = random() % 2 && position > 0;
            // At the newest state there is nothing to redo, so the round is skipped. With three
            // states and position 2, an undo leads to position 1 and a redo back to 2, where only
            // an undo can follow.
            if (!back && position + 1 == states.size()) continue;
            back ? WorkspaceUndo(*workspace_) : WorkspaceRedo(*workspace_);
            position = back ? position - 1 : position + 1;
            ASSERT_EQ(State(), states[position]) << "at step " << position;
        }
    }
}

TEST_F(HistoryTest, AKilledRunComesBackWithEveryPageAtItsLastStep) {
    RandomSteps user(*workspace_, 7);
    for (int i = 0; i < 60; ++i) {
        if (i % 5 == 4) WorkspaceUndo(*workspace_);
        // Where Do makes no step the round ends without a comparison, and the next step that is
        // made gets checked instead.
        if (!user.Do()) continue;
        // Another page may be looked at meanwhile.
        CRV_VexoDocument recovered;
        // Reads the folder while the workspace is still open and nothing has been saved or closed,
        // which is what a killed program leaves behind.
        ASSERT_TRUE(SessionRecover(In("run"), recovered)) << i;
        ASSERT_EQ(ProjectText(recovered), State()) << i;
        workspace_->document.current_page = workspace_->document.pages.front().get();
    }
}

TEST_F(HistoryTest, WhatIsHiddenOrLockedComesBackAfterAKill) {
    for (int i = 0; i < 4; ++i) AddBox(i * 60);
    std::mt19937 random(3);
    for (int i = 0; i < 60; ++i) {
        const auto& layers = workspace_->GetPage()->layers;
        // Looked up in each round, because undo can empty the page or put other layers on it.
        CRV_VexoLayer* const layer = layers.size() > 0 ? layers.Front() : nullptr;
        switch (random() % 5) {
            case 0:
                if (layer) WorkspaceSetLayerVisible(*workspace_, *layer, !layer->visible);
                break;
            case 1:
                if (layer) WorkspaceSetLayerLocked(*workspace_, *layer, !layer->locked);
                break;
            case 2:
                WorkspaceUndo(*workspace_);
                break;
            case 3:
                WorkspaceRedo(*workspace_);
                break;
            default:
                AddBox(i);
        }
        CRV_VexoDocument recovered;
        // Checked after each round, so hiding and locking must reach the recovery files at once,
        // as must an undo or a redo.
        ASSERT_TRUE(SessionRecover(In("run"), recovered)) << i;
        ASSERT_EQ(ProjectText(recovered), State()) << i;
    }
}

// A program that is killed in the middle of its work: the state that comes back is that after the
// last step it had finished, or the one that was just being finished.
TEST_F(HistoryTest, NoMomentOfAKillLosesAFinishedStep) {
    constexpr int kSteps = 400;
    // Memory shared between the processes: the parent sees the child count in it. An ordinary
    // variable would be copied by fork, and the parent would wait for ever.
    auto* const finished = static_cast<std::atomic<int>*>(mmap(nullptr, sizeof(std::atomic<int>),
                                                               PROT_READ | PROT_WRITE,
                                                               MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    ASSERT_NE(finished, MAP_FAILED);
    for (unsigned seed = 0; seed < 8; ++seed) {
        SCOPED_TRACE(seed);
        *finished = 0;
        const std::string folder = "killed" + std::to_string(seed);
        const pid_t program = fork();
        if (program == 0) {
            SetUpWorkspace(folder);
            RandomSteps user(*workspace_, seed);
            // The count goes up only after Do has returned. A kill between the two leaves it one
            // short, which is why the state after one further step is accepted below.
            for (int i = 0; i < kSteps; ++i, ++*finished) user.Do();
            // Leaves without running destructors or exit handlers, so the copy of the test program
            // does not go on with the remaining tests or clean up what the parent still uses.
            _exit(0);
        }
        // Each program gets a few steps further than the one before, however busy the machine is.
        while (*finished < static_cast<int>(seed * 3)) std::this_thread::yield();
        // Shifts the kill to another moment within a step: seed 0 does not wait, seed 7 waits 2653
        // microseconds after its 21st step.
        std::this_thread::sleep_for(std::chrono::microseconds(seed * 379));
        kill(program, SIGKILL);
        // Once the child is gone, neither the count nor its folder changes any more. Both are read
        // only after this.
        waitpid(program, nullptr, 0);

        // The same steps once more, in a folder of their own.
        SetUpWorkspace("again");
        // The same seed on an equally empty document gives the same steps that the killed program
        // made.
        RandomSteps again(*workspace_, seed);
        bool changed = false;
        // |= calls Do in each round. An || would stop calling it after the first change, and the
        // replay would fall behind.
        for (int i = 0; i < *finished; ++i) changed |= again.Do();
        const std::string last = State();
        // If this makes no step, next equals last, and just that one state is accepted.
        again.Do();
        const std::string next = State();

        // A missing session is right only if none of the finished steps had changed anything.
        if (!SessionExists(In(folder))) {
            EXPECT_FALSE(changed);
            continue;
        }
        CRV_VexoDocument recovered;
        ASSERT_TRUE(SessionRecover(In(folder), recovered));
        const std::string state = ProjectText(recovered);
        EXPECT_TRUE(state == last || state == next) << "after " << *finished << " steps";
    }
    munmap(finished, sizeof(std::atomic<int>));
}

TEST_F(HistoryTest, UnsavedMeansThatTheWorkDiffersFromTheSavedOne) {
    CRV_UndoManager_Vexo& undo = workspace_->undo;
    EXPECT_FALSE(undo.HasUnsavedChanges());
    AddBox();
    EXPECT_TRUE(undo.HasUnsavedChanges());
    undo.MarkSaved();
    WorkspaceUndo(*workspace_);
    EXPECT_TRUE(undo.HasUnsavedChanges());
    WorkspaceRedo(*workspace_);
    EXPECT_FALSE(undo.HasUnsavedChanges());
    WorkspaceUndo(*workspace_);
    // Saved with one box, undone to none, and again one box: the number of steps is the same as
    // when it was saved, yet the saved state went away with the undone step. Counting steps alone
    // would call this saved.
    AddBox(70);
    EXPECT_TRUE(undo.HasUnsavedChanges());
    undo.MarkSaved();
    // Marks the work as changed without making a step.
    workspace_->MarkChanged();
    EXPECT_TRUE(undo.HasUnsavedChanges());
    // Thirty steps are more than the 25 that are kept. When nothing can be undone any more, five
    // of these boxes remain, so the saved state is out of reach.
    for (int i = 0; i < 30; ++i) AddBox(i);
    while (undo.CanUndo()) WorkspaceUndo(*workspace_);
    EXPECT_TRUE(undo.HasUnsavedChanges());
}

TEST_F(HistoryTest, KeepsTwentyFiveStepsAndNoFilesOfOthers) {
    for (int i = 0; i < 26; ++i) AddBox(i);
    EXPECT_EQ(workspace_->undo.GetCount(), 25U);
    for (int i = 0; i < 25; ++i) EXPECT_TRUE(workspace_->undo.Undo());
    // The first of the 26 boxes can no longer be taken back.
    EXPECT_FALSE(workspace_->undo.Undo());
    AddBox();
    // A new step drops the 25 undone ones, and their files have to go with them.
    EXPECT_EQ(workspace_->undo.GetCount(), 1U);
    int snapshots = 0;
    // Counts the files whose name lacks the prefix of the recovery files. Two may remain, for the
    // single step that is left.
    for (const std::string& path : FolderListEntries(In("run")))
        snapshots += !PathGetFileName(path).starts_with("_vexoauto_");
    EXPECT_EQ(snapshots, 2);
    // A step that changes nothing returns false and leaves the label of the one before it in
    // place.
    EXPECT_FALSE(WorkspaceCommandStep(*workspace_, "Nothing", [](CRV_VexoPage&) {}));
    EXPECT_EQ(*workspace_->undo.GetUndoLabel(), "Add");
}

// Counts how often the user is told that a step is lost.
class TellingWorkspace : public CRV_VexoWorkspaceUI, WorkspaceView {
public:
    explicit TellingWorkspace(const std::string& folder) : CRV_VexoWorkspaceUI(folder) {
        DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
        // The workspace is its own view. WorkspaceView is a private base, so this conversion is
        // possible only inside the class.
        AddView(*this);
    }
    void AddBox() {
        WorkspaceCommandStep(*this, "Add", [](CRV_VexoPage& page) {
            PageAddObject(page, MakeBox(0, 0, 5, 5));
            // MoveTo works on the selection, so the new box has to be in it.
            PageSelectAll(page, true);
        });
    }
    void MoveTo(double x) {
        WorkspaceCommandStep(*this, "Move",
                             [&](CRV_VexoPage& page) { SelectionMoveTo(page.selection, x, 0); });
    }
    int reports = 0;
    int lost_recoveries = 0;

private:
    void Refresh(unsigned) override {}
    void ReportLostUndo() override { ++reports; }
    void ReportLostRecovery() override { ++lost_recoveries; }
};

TEST_F(HistoryTest, AStepThatCannotBeKeptIsReportedAndNotOffered) {
    TellingWorkspace workspace(In("gone"));
    // The folder vanishes after the workspace has started, so the first step finds no place to
    // write to.
    ASSERT_TRUE(DeleteFolderContents(In("gone"), true) && FolderRemove(In("gone")));
    workspace.AddBox();
    EXPECT_FALSE(workspace.undo.CanUndo());
    // The box is in the document although its step could not be kept, so the work still counts as
    // unsaved.
    EXPECT_TRUE(workspace.undo.HasUnsavedChanges());
    // Either kind of report will do, but the user must be told exactly once.
    EXPECT_EQ(workspace.reports + workspace.lost_recoveries, 1);
}

TEST_F(HistoryTest, AStepThatCannotBeReadIsReportedAndNotOfferedAgain) {
    TellingWorkspace workspace(In("damaged"));
    workspace.AddBox();
    // The list from before the move tells which files the move adds. Only the new _redo files are
    // deleted, so the state with x at 1 is what gets lost.
    const auto files = FolderListEntries(In("damaged"));
    workspace.MoveTo(1);
    for (const std::string& path : FolderListEntries(In("damaged")))
        if (PathGetFileName(path).starts_with("_redo") && !std::ranges::count(files, path))
            FileDeleteIfExists(path);
    workspace.MoveTo(2);
    workspace.MoveTo(3);
    // The first undo goes from 3 to 2. The second would need the lost state with x at 1, so it
    // fails: x stays 2, one report is made, and no older step is offered. The way forward to 3 is
    // still whole.
    WorkspaceUndo(workspace);
    WorkspaceUndo(workspace);
    EXPECT_EQ(workspace.reports, 1);
    EXPECT_FALSE(workspace.undo.CanUndo());
    const auto x = [&] { return workspace.GetPage()->layers.Front()->GetObject(0)->GetX(); };
    EXPECT_DOUBLE_EQ(x(), 2);
    WorkspaceRedo(workspace);
    EXPECT_DOUBLE_EQ(x(), 3) << "what was undone before comes back";
}

// ---- what a step holds

TEST_F(HistoryTest, WhatIsHiddenOrLockedStaysSoWhenOtherStepsAreTakenBack) {
    for (int i = 0; i < 3; ++i) AddBox(i * 60);
    // Looks the layer up on each call, since an undo or a redo may have put another one in its
    // place.
    const auto layer = [&](int i) { return workspace_->GetPage()->layers.At(i); };
    PageSelectAll(*workspace_->GetPage(), true);
    WorkspaceCommandStep(*workspace_, "Move",
                         [](CRV_VexoPage& page) { SelectionMoveTo(page.selection, 3, 3); });
    WorkspaceSetLayerVisible(*workspace_, *layer(0), false);
    WorkspaceSetLayerLocked(*workspace_, *layer(1), true);
    const auto expect_states = [&] {
        EXPECT_FALSE(layer(0)->visible || layer(0)->GetObject(0)->visible);
        EXPECT_FALSE(workspace_->GetPage()->selection.Contains(layer(0)->GetObject(0)));
        EXPECT_TRUE(layer(1)->locked && layer(1)->GetObject(0)->locked);
    };
    // A single undo already takes back the move, from 3 to 0. Hiding and locking, which came after
    // it, are therefore no steps of their own and have to survive it.
    WorkspaceUndo(*workspace_);
    EXPECT_DOUBLE_EQ(layer(0)->GetObject(0)->GetX(), 0);
    expect_states();
    WorkspaceRedo(*workspace_);
    EXPECT_DOUBLE_EQ(layer(0)->GetObject(0)->GetX(), 3);
    expect_states();
    ExpectKeptTextsAreFresh(workspace_->document, In("texts"));
}

TEST_F(HistoryTest, WhatAStepTookAwayComesBackHiddenWhenItWas) {
    const auto hide = [&] {
        WorkspaceSetLayerVisible(*workspace_, *workspace_->GetPage()->layers.Front(), false);
    };
    const auto expect_hidden = [&](const char* what) {
        // A failed ASSERT leaves this lambda alone, not the whole test. It has to come before
        // Front, which needs a layer.
        ASSERT_EQ(workspace_->GetPage()->layers.size(), 1U) << what;
        const CRV_VexoLayer& layer = *workspace_->GetPage()->layers.Front();
        EXPECT_FALSE(layer.visible || layer.GetObject(0)->visible) << what;
        ExpectKeptTextsAreFresh(workspace_->document, In("texts"));
    };
    AddBox();
    hide();
    // The box was visible when its step was made and was hidden only later. The redo must bring
    // back the later state, not the one the step began with.
    WorkspaceUndo(*workspace_);
    WorkspaceRedo(*workspace_);
    expect_hidden("a new object");

    WorkspaceUndo(*workspace_);
    // A different box now stands where the hidden one was, and it must not take over the hidden
    // state.
    AddBox();
    EXPECT_TRUE(workspace_->GetPage()->layers.Front()->visible) << "another one in its place";
    PageSelectAll(*workspace_->GetPage(), true);
    WorkspaceCommandStep(*workspace_, "Delete", PageDeleteSelection);
    WorkspaceUndo(*workspace_);
    // Hidden between the undo and the redo of its deletion. When the deletion is taken back once
    // more, the box has to return hidden.
    hide();
    WorkspaceRedo(*workspace_);
    WorkspaceUndo(*workspace_);
    expect_hidden("a deleted object");

    const auto add_page = [&](CRV_VexoPage&) {
        DocumentAppendPage(workspace_->document, std::make_unique<CRV_VexoPage>());
        // Makes the new page the current one, so the box goes onto it and hide acts on it.
        workspace_->document.current_page = workspace_->document.pages.back().get();
        PageAddObject(*workspace_->GetPage(), MakeBox(0, 10, 50, 40));
    };
    WorkspaceCommandStep(*workspace_, "Add page", add_page, UndoFlags::WholeDocument);
    hide();
    WorkspaceUndo(*workspace_);
    WorkspaceRedo(*workspace_);
    expect_hidden("a new page");
}

TEST_F(HistoryTest, TheColourOfALayerIsAStepOfItsOwn) {
    AddBox();
    CRV_VexoLayer& layer = *workspace_->GetPage()->layers.Front();
    const std::uint32_t color = layer.color;
    WorkspaceSetLayerColor(*workspace_, layer, 0x123456);
    WorkspaceUndo(*workspace_);
    // The undo took back the colour and not the box. Unlike hiding and locking, a colour is
    // recorded as a step.
    ASSERT_EQ(workspace_->GetPage()->layers.size(), 1U);
    EXPECT_EQ(workspace_->GetPage()->layers.Front()->color, color);
    WorkspaceRedo(*workspace_);
    EXPECT_EQ(workspace_->GetPage()->layers.Front()->color, 0x123456U);
}

TEST_F(HistoryTest, LayersThatAStepLeftAloneAreStillTheSame) {
    for (int i = 0; i < 5; ++i) AddBox(i * 60);
    CRV_VexoPage& page = *workspace_->GetPage();
    std::vector<CRV_VexoObject*> objects;
    // The addresses are kept, not copies: the check at the end is that undo did not rebuild the
    // untouched objects.
    for (const auto& layer : page.layers) objects.push_back(layer->GetObject(0));
    SelectionClear(page.selection);
    SelectionAddMarked(page.selection, *objects[2]);
    WorkspaceCommandStep(*workspace_, "Back", PageSendToBack);
    WorkspaceCommandStep(*workspace_, "Delete", PageDeleteSelection);
    WorkspaceUndo(*workspace_);
    WorkspaceUndo(*workspace_);
    ASSERT_EQ(page.layers.size(), objects.size());
    // Index 2 is left out because that object was moved to the back and deleted, so it may come
    // back as a new one. The others must be the very same objects at their old places.
    for (const int i : {0, 1, 3, 4}) EXPECT_EQ(page.layers.At(i)->GetObject(0), objects[i]) << i;
}

TEST_F(HistoryTest, NudgesOfTheSameObjectsInARowAreOneStep) {
    for (int i = 0; i < 2; ++i) AddBox(i * 96);
    CRV_VexoPage& page = *workspace_->GetPage();
    const auto select = [&](int i) {
        SelectionClear(page.selection);
        SelectionAddMarked(page.selection, *page.layers.At(i)->GetObject(0));
    };
    const auto nudge = [&] {
        WorkspaceCommandStep(
            *workspace_, "Nudge Object",
            [](CRV_VexoPage& current) { SelectionNudgeRight(current.selection, 1); },
            UndoFlags::Nudge);
    };
    const std::size_t start = workspace_->undo.GetCount();
    select(0);
    // Three nudges in a row become one step, which the redo further down confirms: it moves the
    // object from 0 to 3 at once.
    for (int i = 0; i < 3; ++i) nudge();
    EXPECT_EQ(workspace_->undo.GetCount(), start + 1);
    // Another object is selected, so its nudge cannot join the step before it.
    select(1);
    nudge();
    EXPECT_EQ(workspace_->undo.GetCount(), start + 2);
    workspace_->undo.MarkSaved();
    nudge();
    EXPECT_EQ(workspace_->undo.GetCount(), start + 3) << "the saved state can be gone back to";
    WorkspaceUndo(*workspace_);
    EXPECT_FALSE(workspace_->undo.HasUnsavedChanges());
    WorkspaceUndo(*workspace_);
    WorkspaceUndo(*workspace_);
    EXPECT_DOUBLE_EQ(page.layers.At(0)->GetObject(0)->GetX(), 0);
    WorkspaceRedo(*workspace_);
    EXPECT_DOUBLE_EQ(page.layers.At(0)->GetObject(0)->GetX(), 3);
    // After an undo and a redo the nudge begins a step of its own. The position is then start + 1,
    // so the new step makes start + 2, and the undone steps after it are dropped.
    nudge();
    EXPECT_EQ(workspace_->undo.GetCount(), start + 2) << "what was undone is no part of it";
}

// ---- room on the disk

// Cuts no strips, and counts how often it should.
class CountingEngine : public PathEngine {
public:
    // Keeps a reference to the caller's counter, so the engine must be taken out of use before
    // that counter goes out of scope.
    explicit CountingEngine(int& lattices) : lattices_(lattices) {}
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> GrowOutline(const CRV_VexoObject&,
                                                              const OutlineGrowth&) const override {
        return nullptr;
    }
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> SimplifyOutline(const CRV_VexoObject&,
                                                                  double) const override {
        return nullptr;
    }
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> ApplyLattice(
        const CRV_VexoLatticeSettings&, const CRV_VexoObject& object) const override {
        ++lattices_;
        // A plain copy of the shape has the same place and width as its object, which lets a test
        // compare the two directly.
        return ObjectToShapeCopy(object);
    }

private:
    int& lattices_;
};

TEST_F(HistoryTest, ALatticeIsCutAgainOnlyWhereAStepHasChangedIt) {
    int lattices = 0;
    SetPathEngine(std::make_unique<CountingEngine>(lattices));
    AddBox();
    const auto step = [&](auto&& change) {
        WorkspaceCommandStep(*workspace_, "Step",
                             [&](CRV_VexoPage& page) { change(*page.layers.At(0)->GetObject(0)); });
    };
    // How often undo and redo cut it, which both leave it where its object is, in its colour.
    const auto count = [&] {
        // Starts anew for each call. A result of 2 means one cut for the undo and one for the
        // redo; 0 means that the lattice was carried along without cutting. Ending with the redo
        // leaves the document as the last step made it.
        lattices = 0;
        for (const bool undo : {true, false}) {
            undo ? WorkspaceUndo(*workspace_) : WorkspaceRedo(*workspace_);
            const CRV_VexoObject& object = *workspace_->GetPage()->layers.At(0)->GetObject(0);
            const CRV_VexoObject& lattice = *object.decorations.lattice_object;
            EXPECT_NEAR(lattice.GetX(), object.GetX(), 1e-6);
            EXPECT_NEAR(lattice.GetWidth(), object.GetWidth(), 1e-6);
            EXPECT_EQ(lattice.appearance.fill_color, object.appearance.fill_color);
        }
        return lattices;
    };
    CRV_VexoLatticeSettings settings;
    const auto cut = [&](CRV_VexoObject& object) {
        // The settings are captured by reference, so a later change of settings.w takes effect at
        // the next cut.
        EXPECT_TRUE(object.SetLatticeSettings(&settings, true));
    };
    step(cut);
    // Moving and colouring leave the form of the strips alone, so 0 cuts are expected for both.
    // Scaling by 2 in one direction and another w change it, so both need 2.
    step([](CRV_VexoObject& object) { object.Translate(1.3, 0); });
    EXPECT_EQ(count(), 0);
    step([](CRV_VexoObject& object) { object.SetFillColor(0x123456); });
    EXPECT_EQ(count(), 0);
    step([](CRV_VexoObject& object) { object.Scale(2, 1); });
    EXPECT_EQ(count(), 2);
    settings.w = 0.3;
    step(cut);
    EXPECT_EQ(count(), 2);
    // The engine refers to the local counter and is not removed by the fixture, so it has to go
    // before the test returns.
    SetPathEngine(nullptr);
}

TEST_F(HistoryTest, PicturesLieOnTheDiskOnce) {
    constexpr int kPictures = 10;
    const auto picture = [&](int i) { return In("run/picture" + std::to_string(i)); };
    for (int i = 0; i < kPictures; ++i)
        WorkspaceCommandStep(*workspace_, "Import", [&](CRV_VexoPage& page) {
            PageAddObject(page, SideFilePicture::Make(picture(i), 50'000, i * 20, 0));
        });
    // The 25 moves fill the whole history, and each of them touches all ten pictures. If a step
    // kept copies of its own, the folder would hold them many times over.
    for (int i = 0; i < 25; ++i)
        WorkspaceCommandStep(*workspace_, "Move", [&](CRV_VexoPage& page) {
            PageSelectAll(page, true);
            SelectionMoveTo(page.selection, i, i);
        });
    CRV_VexoVexd file;
    ASSERT_TRUE(WriteProjectFile(workspace_->document, file, In("project")));
    std::int64_t kept = 0;
    // The sum includes the picture files, as they lie in the same folder. It may be at most one
    // and a half times the size of a project file with everything in it.
    for (const std::string& path : FolderListEntries(In("run"))) kept += FileGetStamp(path).size;
    EXPECT_LE(kept, FileGetStamp(In("project")).size * 3 / 2);

    WorkspaceCommandStep(*workspace_, "Delete", PageDeleteSelection);
    // The picture is no longer on the page, but an undo can bring it back, so its file has to
    // stay.
    EXPECT_TRUE(FileExists(picture(0)));
    WorkspaceUndo(*workspace_);
    EXPECT_EQ(workspace_->GetPage()->layers.size(), std::size_t{kPictures});
    CRV_VexoDocument recovered;
    EXPECT_TRUE(SessionRecover(In("run"), recovered));
    EXPECT_EQ(ProjectText(recovered), State());
    WorkspaceRedo(*workspace_);
    // The file can go only when nothing refers to it any more: the recovered document is emptied,
    // then the history, and the recovery state is written anew from a document in which the
    // pictures are deleted.
    DocumentClearPages(recovered);
    workspace_->undo.Clear();
    workspace_->undo.KeepForRecovery(workspace_->document);
    EXPECT_FALSE(FileExists(picture(0))) << "nobody can bring it back";
}

// Each of these layers was written by a step of its own.
TEST_F(HistoryTest, ALongSessionKeepsFewFiles) {
    for (int i = 0; i < 230; ++i) AddBox(i);
    // Far fewer files than the 230 steps, so the layers cannot each keep a file of their own.
    EXPECT_LT(FolderListEntries(In("run")).size(), 160U);
    const std::string last = State();
    for (int i = 0; i < 25; ++i) WorkspaceUndo(*workspace_);
    // 230 boxes less the 25 steps that are kept.
    EXPECT_EQ(workspace_->GetPage()->layers.size(), 205U);
    for (int i = 0; i < 25; ++i) WorkspaceRedo(*workspace_);
    EXPECT_EQ(State(), last);
    CRV_VexoDocument recovered;
    ASSERT_TRUE(SessionRecover(In("run"), recovered));
    EXPECT_EQ(ProjectText(recovered), last);
}

TEST_F(HistoryTest, AFullDiskIsToldOnceAndNothingOldIsRecovered) {
    TellingWorkspace workspace(In("full"));
    workspace.AddBox();
    int told_when_full = 0;
    // Both begin with the opposite of what is expected, so a missing assignment would fail the
    // test.
    bool offered_before_save = false, offered_after_save = true;
    {
        const FullDisk full;
        workspace.AddBox();
        // The second step fails in the same way, but must not be reported again.
        workspace.AddBox();
        told_when_full = workspace.lost_recoveries;
        offered_before_save = SessionExists(In("full"));
        // Once the work is saved, the older recovery state would bring back less than the user
        // has, so it is withdrawn even though the disk is full.
        workspace.undo.MarkSaved();
        offered_after_save = SessionExists(In("full"));
    }
    EXPECT_EQ(told_when_full, 1);
    EXPECT_TRUE(offered_before_save) << "better than nothing";
    EXPECT_FALSE(offered_after_save);
    // With room on the disk again, the next step has to write a complete recovery state, including
    // the boxes that could not be written before.
    workspace.AddBox();
    CRV_VexoDocument recovered;
    ASSERT_TRUE(SessionRecover(In("full"), recovered));
    EXPECT_EQ(ProjectText(recovered), ProjectText(workspace.document));
}

}  // namespace
