#include <QTimer>
#include <cstdlib>
#include <map>

#include "document/project/project_file.h"
#include "tests/app/known_steps.h"
#include "tests/document/project_record.h"
#include "tests/workspace/kinds_of_things.h"
#include "workspace/commands/transform_commands.h"

// One step after another, on things of every kind: what comes out of the machine and the printer is
// what stood on the mat, and so are Undo, Redo and the project when it is opened again.

namespace {

struct Transform {
    const char* name;
    void (*change)(CRV_VexoSelection& selection);
};
const Transform kTransforms[] = {
    {"plain", [](CRV_VexoSelection&) {}},
    {"turned", [](CRV_VexoSelection& selection) { SelectionTurn(selection, 25); }},
    {"mirrored", SelectionFlipHorizontal},
    {"enlarged",
     [](CRV_VexoSelection& selection) {
         double width = 0, height = 0;
         SelectionGetSize(selection, width, height);
         SelectionSetSize(selection, false, width * 1.6, height * 1.3);
         SelectionMoveTo(selection, 2, 2);
     }},
};

// ---- the program and its user

unsigned AskedFor(const char* name, unsigned otherwise) {
    const char* const asked = std::getenv(name);
    return asked ? static_cast<unsigned>(std::atoi(asked)) : otherwise;
}

class StepsInTheProgram : public ProgramUser {
protected:
    void SetUp() override {
        ProgramUser::SetUp();
        QObject::connect(&answering_, &QTimer::timeout, [this] { AnswerDialog(); });
        answering_.start(0);
    }
    void TearDown() override {
        answering_.stop();
        ProgramUser::TearDown();
    }

    void StartAnew() {
        DocumentReset(Workspace().document);
        AppearanceHolderReset(Workspace().document.appearance);
        Workspace().document.units = static_cast<MatUnits>(Any(3));
        window_->NewDocument();
    }

    // False where it isn't offered.
    bool MayRun(const Command& command) {
        CRV_VexoWorkspaceUI& workspace = Workspace();
        WorkspaceSelectTool(workspace, MatToolId::Selection);
        if (Page().selection.Objects().empty()) return false;
        PageMakeLayerCurrent(Page(), Page().selection.Objects().front()->layer);
        WorkspaceUpdateForSelection(workspace);
        workspace.Refresh(WorkspacePart::All);
        return command.act || workspace.commands.IsEnabled(workspace, command.ids.front());
    }
    void Run(const Command& command) {
        for (const int id : command.ids) Workspace().commands.Run(Workspace(), id);
        if (command.act) command.act(*this);
        Workspace().FinishWork();
    }

    // How the project differs from what opening it would give.
    std::string CompareWithStored() {
        const ProjectRecord before(Workspace().document);
        const std::string path = user_.In("saved.vexd3");
        CRV_VexoVexd file;
        CRV_VexoDocument opened;
        if (!WriteProjectFile(Workspace().document, file, path)) return "can't be saved";
        if (!ReadProjectFile(file, opened, path, 0)) return "can't be opened";
        return before.FindDifference(ProjectRecord(opened));
    }

    // How the mat differs from one that is painted anew.
    std::string CompareWithPaintedAnew() {
        Take(MatToolId::Selection);  // the caret of the others blinks
        const QImage shown = ShownMat();
        for (const bool outlines_only : {true, false}) {
            AppSettings.outlines_only = outlines_only;
            Workspace().Refresh(WorkspacePart::Canvas);
            Settle();
        }
        const QImage anew = ShownMat();
        for (int y = 0; y < anew.height(); ++y)
            for (int x = 0; x < anew.width(); ++x)
                if (anew.pixel(x, y) != shown.pixel(x, y))
                    return "pixel " + std::to_string(x) + ", " + std::to_string(y);
        return "";
    }

private:
    UserFolder user_;
    QTimer answering_;
};

// ---- what is derived

TEST_F(StepsInTheProgram, LeaveBordersStonesStripsAndTextsAsReadingThePageMakesThem) {
    StartAnew();
    const ThingDrawer drawer(Workspace());
    CRV_VexoSelection& selection = drawer.Selection();
    CRV_VexoLatticeSettings strips;
    strips.g = 7 / 25.4;  // typed in millimetres
    CRV_VexoRhinestoneSettings stones;
    stones.size = 4;
    stones.spacing = 5;
    drawer.Ring().SetLatticeSettings(&strips, true);
    SetStyle<ObjectStyle::Shadow>(drawer);
    SelectionTurn(selection, 25);
    SelectionMoveTo(selection, 1, 1);
    drawer.Ring().SetRhinestoneSettings(&stones, true);
    SetStyle<ObjectStyle::ShadowBlackout>(drawer);
    SelectionMoveTo(selection, 5, 1);
    const ThingDrawer line(Workspace());
    line.Wave();
    line.Type(U"Bog", MatToolId::TextOnPath);
    SetDashes(selection);
    SetStyle<ObjectStyle::Shadow>(line);
    SelectionFlipHorizontal(selection);
    SelectionMoveTo(selection, 1, 5);
    WorkspaceCommandStep(Workspace(), "Draw", [](CRV_VexoPage&) { CountDocumentEdit(); });

    for (const Command& command : kCommands) {
        const std::size_t start = Workspace().undo.GetPosition();
        PageSelectAll(Page(), true);
        if (!MayRun(command)) continue;
        Run(command);
        EXPECT_EQ(CompareWithStored(), "") << command.name;
        EXPECT_EQ(CompareWithPaintedAnew(), "") << command.name;
        while (Workspace().undo.GetPosition() > start) WorkspaceUndo(Workspace());
    }
}

TEST_F(StepsInTheProgram, BordersFollowThePreferenceThatSimplifiesThem) {
    StartAnew();
    const ThingDrawer drawer(Workspace());
    drawer.Ring();
    SetStyle<ObjectStyle::Shadow>(drawer);
    const auto& border = Page().layers.Front()->GetObject(0)->decorations.shadow_outline;
    const int nodes = border->CountNodes();
    AppSettings.auto_simplify_thresh = 1000;
    window_->ApplyPreferences(false);
    EXPECT_LT(border->CountNodes(), nodes);
    EXPECT_EQ(CompareWithStored(), "");
}

// ---- the search

class CommandChains : public StepsInTheProgram, public testing::WithParamInterface<KindOfThing> {
protected:
    // Draws the thing, and a box or another thing that lies on a part of it.
    void Draw(const Transform& transform) {
        StartAnew();
        const ThingDrawer drawer(Workspace());
        CRV_VexoSelection& selection = drawer.Selection();
        GetParam().draw(drawer);
        const ObjectList thing = selection.Objects();
        if (Any(3)) {
            drawer.Box(3.5, 2.8, 2, 1.13);
        } else {
            const KindOfThing& other = kKindsOfThings[Any(std::size(kKindsOfThings))];
            chain_ += std::string(" beside ") + other.name;
            other.draw(ThingDrawer(Workspace()));
            SelectionMoveTo(selection, 2.7, 2.9);
        }
        const bool behind = Any(2);
        WorkspaceCommandStep(Workspace(), transform.name, [&](CRV_VexoPage& page) {
            if (behind) PageSendToBack(page);
            SelectionClear(selection);
            for (CRV_VexoObject* const object : thing) SelectionAddMarked(selection, *object);
            static_cast<void>(TransformSelection(page, transform.change));
            CountDocumentEdit();
        });
        Workspace().undo.Clear();
        records_.clear();
        Keep();
    }

    // By chance one member of a group is selected in its place.
    void SelectMember() {
        std::vector<CRV_VexoObject*> members;
        for (const CRV_VexoObject* const object : Page().selection.Objects())
            for (CRV_VexoObject* const member : object->children)
                if (object->layer && CanUnfold(*object->layer) && member->visible)
                    members.push_back(member);
        if (members.empty() || Any(3)) return;
        ClickRow(*members[Any(members.size())]->layer);
        chain_ += " (one member)";
    }

    // So that it doesn't matter what lies in front.
    void PaintAlike() {
        WorkspaceCommandStep(Workspace(), "Paint", [this](CRV_VexoPage&) {
            for (CRV_VexoObject* object : ObjectsOf(Workspace())) {
                if (object->appearance.fill_type == FillType::Pattern)
                    object->SetFillType(FillType::Color);
                while (object->parent) object = object->parent;
                object->SetFillColor(DefaultObjectColor);
                object->SetStrokeType(StrokeType::Color);
                object->SetStrokeColor(DefaultObjectColor);
            }
        });
        Keep();
    }

    void Try(const Command& command) {
        if (command.operands == Command::OnAll || Page().selection.Objects().empty())
            PageSelectAll(Page(), true);
        else
            SelectMember();
        if (!MayRun(command)) return;
        if (!command.act) PaintAlike();
        const Check promised = command.promise(Workspace());
        Run(command);
        Expect(promised());
        Expect(std::exchange(not_met, ""));
        Expect(CompareWithStored(), "opened again, ");
        Keep();
    }

    void Keep() {
        records_.insert_or_assign(Workspace().undo.GetPosition(),
                                  ProjectRecord(Workspace().document));
    }

    // All steps go away and come back.
    void TryUndo() {
        const auto look = [this](const char* when) {
            const auto kept = records_.find(Workspace().undo.GetPosition());
            if (kept != records_.end() && !is_broken_)
                Expect(kept->second.FindDifference(ProjectRecord(Workspace().document)), when);
        };
        while (Workspace().undo.CanUndo()) {
            WorkspaceUndo(Workspace());
            look("after undo, ");
        }
        while (Workspace().undo.CanRedo()) {
            WorkspaceRedo(Workspace());
            look("after redo, ");
        }
        Expect(CompareWithPaintedAnew(), "painted anew after redo, ");
    }

    void Expect(const std::string& wrong, const char* when = "") {
        if (wrong.empty()) return;
        ADD_FAILURE() << chain_ << "; " << when << wrong;
        is_broken_ = true;
    }

    std::map<std::size_t, ProjectRecord> records_;  // by the position in the history
    std::string chain_;                             // all that was done, to repeat it
    bool is_broken_ = false;
};

// COMMAND_CHAINS in the environment asks for whole rounds, COMMAND_CHAINS_FROM for the first of
// them. Otherwise it is a part of one.
TEST_P(CommandChains, KeepTheirPromises) {
    constexpr int kLongest = 3;
    constexpr std::size_t kPart = 12;
    const unsigned first = AskedFor("COMMAND_CHAINS_FROM", 0);
    const unsigned rounds = AskedFor("COMMAND_CHAINS", 0);
    for (unsigned round = first; round < first + std::max(rounds, 1U); ++round) {
        for (std::size_t i = 0; i < std::size(kCommands); i += rounds ? 1 : kPart) {
            const Transform& transform = kTransforms[(i + round) % std::size(kTransforms)];
            const Command* command = &kCommands[i];
            chain_ =
                "round " + std::to_string(round) + ": " + GetParam().name + ", " + transform.name;
            const std::string start = chain_ + command->name;
            std::seed_seq seed(start.begin(), start.end());
            random_.seed(seed);
            is_broken_ = false;
            Draw(transform);
            for (int length = 1; !is_broken_; ++length) {
                chain_ += std::string(", ") + command->name;
                Try(*command);
                if (length == kLongest || command->doubles) break;
                command = &kCommands[Any(std::size(kCommands))];
            }
            if (is_broken_) continue;
            Expect(CompareWithPaintedAnew(), "painted anew, ");
            TryUndo();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Of, CommandChains, testing::ValuesIn(kKindsOfThings),
                         [](const auto& kind) { return kind.param.name; });

}  // namespace
