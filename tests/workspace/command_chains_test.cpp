#include <QTimer>
#include <cstdlib>
#include <random>

#include "cutter/cutter_catalogue.h"
#include "cutter/cutter_list.h"
#include "document/project/project_file.h"
#include "geometry/engine_object.h"
#include "objects/special_objects.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/planned_user.h"
#include "tests/workspace/hand.h"
#include "tests/workspace/kinds_of_things.h"
#include "tests/workspace/mat_look.h"
#include "workspace/commands/transform_commands.h"
#include "workspace/undo/edit_command.h"

// One command after another, on things of every kind: what comes out of the machine and the printer
// is what stood on the mat.

namespace {

using Workspace = CRV_VexoWorkspaceUI;

// ---- what commands promise

// Tells what is wrong with the page as it is now; nothing when all is well.
using Check = std::function<std::string()>;
// Asked before the command, it gives the check for afterwards.
using Promise = std::function<Check(const Workspace& workspace)>;

std::string Tell(const char* what, const std::optional<CRV_Point>& place) {
    if (!place) return "";
    std::ostringstream text;
    text << what << " differs near " << place->x << ", " << place->y;
    return text.str();
}

std::string Compare(const ToolWays& before, const ToolWays& after) {
    const std::string wrong = Tell("the cut", before.picture.FindDifference(after.picture));
    if (!wrong.empty()) return wrong;
    for (std::size_t tool = 0; tool < before.lengths.size(); ++tool) {
        const double was = before.lengths[tool], is = after.lengths[tool];
        if (std::abs(is - was) <= 0.1 + 0.02 * was) continue;
        return "cuts " + std::to_string(is) + " inches, not " + std::to_string(was);
    }
    return "";
}

// The machine does afterwards, looked at in one way, what it did before, looked at in another.
Promise KeepsCut(const CutView& view_before = {}, const CutView& view_after = {}) {
    return [=](const Workspace& workspace) -> Check {
        const auto before =
            std::make_shared<ToolWays>(FollowCut(*workspace.GetPage(), view_before));
        return [=, &workspace] {
            return Compare(*before, FollowCut(*workspace.GetPage(), view_after));
        };
    };
}

Check KeepsPicture(const Workspace& workspace) {
    const auto before = std::make_shared<MatPicture>(DrawOnPaper(workspace.document));
    return [=, &workspace] {
        return Tell("the picture", before->FindDifference(DrawOnPaper(workspace.document)));
    };
}

std::vector<CRV_VexoObject*> ObjectsOf(const Workspace& workspace) {
    std::vector<CRV_VexoObject*> objects, leaves;
    PageCollectObjects(*workspace.GetPage(), objects);
    for (CRV_VexoObject* const object : objects) ObjectCollectLeaves(*object, leaves);
    return leaves;
}

Check KeepsLook(const Workspace& workspace) {
    return [cut = KeepsCut()(workspace), picture = KeepsPicture(workspace)] {
        const std::string wrong = cut();
        return wrong.empty() ? picture() : wrong;
    };
}

// For shadows that are made anew, as when a page is read again. Whether the last stone finds room
// along one may hang on the last digits of its outline.
Check ComesBack(const Workspace& workspace) {
    const bool stones_on_shadow =
        std::ranges::any_of(ObjectsOf(workspace), [](const CRV_VexoObject* object) {
            return object->decorations.shadow_outline && object->decorations.rhinestone_object;
        });
    return stones_on_shadow ? KeepsCut({.with_stones = false}, {.with_stones = false})(workspace)
                            : KeepsLook(workspace);
}

// Stones become the mere lines around them.
Check KeepsLookButOfStones(const Workspace& workspace) {
    const bool has_stones =
        std::ranges::any_of(ObjectsOf(workspace), &CRV_VexoObject::HasRhinestones);
    return has_stones ? KeepsCut()(workspace) : KeepsLook(workspace);
}

Check ChangesAnything(const Workspace&) {
    return [] { return ""; };
}

int Both(int one, int other) {
    return std::min(one, other);
}
int Either(int one, int other) {
    return std::max(one, other);
}
int OnlyOne(int one, int other) {
    return std::abs(one - other);
}
int First(int one, int other) {
    return std::min(one, 255 - other);
}
int Second(int one, int other) {
    return First(other, one);
}

bool IsEmpty(const MatPicture& area) {
    return !area.FindSpot(MatPicture());
}

// Of the selected objects, the frontmost ones and the one at the back, one area is made. Where next
// to nothing would be left they may stay.
template <int (*Covered)(int front, int back)>
Check MakesArea(const Workspace& workspace) {
    const CRV_VexoPage& page = *workspace.GetPage();
    ObjectList front = PageTopmostSelected(page);
    CRV_VexoObject* back = front.front();
    for (CRV_VexoObject* const object : front) back = PageFirstInStackOrder(*back, *object);
    std::erase(front, back);
    const auto area = std::make_shared<MatPicture>(FillAreas(page, front));
    area->Combine(FillAreas(page, {back}), Covered);
    if (IsEmpty(*area)) return ChangesAnything(workspace);
    return [=, &page] {
        return Tell("the area", area->FindSpot(FillAreas(page, page.selection.Objects())));
    };
}

constexpr double kBorder = 0.2;  // inches

// The new shadow covers the selected areas and a border around them. Its pointed
// corners reach out farther.
Check AddsShadow(const Workspace& workspace) {
    const CRV_VexoPage& page = *workspace.GetPage();
    const ObjectList objects = page.selection.Objects();
    if (IsEmpty(FillAreas(page, objects))) return ChangesAnything(workspace);
    const auto covered = std::make_shared<MatPicture>(FillAreas(page, objects, kBorder));
    return [=, &page] {
        covered->Combine(FillAreas(page, {page.current_layer->GetObject(0)}), First);
        return Tell("the shadow", covered->FindSpot(MatPicture()));
    };
}

void SetBorder(CRV_VexoSelection& selection) {
    SelectionSetStyle(selection, ObjectStyle::Shadow, true);
    SelectionSetShadowType(selection, ShadowType::Rounded);
    SelectionSetShadowLength(selection, kBorder);
    SelectionRebuildEffects(selection);
}

// Around plain outlines the border is as broad as was typed. Single stones have none.
Check HasBorder(const Workspace& workspace) {
    const CRV_VexoPage& page = *workspace.GetPage();
    const ObjectList objects = page.selection.Objects();
    ObjectList leaves;
    for (CRV_VexoObject* const object : objects) ObjectCollectLeaves(*object, leaves);
    const bool plain = std::ranges::all_of(leaves, [](const CRV_VexoObject* leaf) {
        return leaf->appearance.style == ObjectStyle::Normal &&
               !leaf->decorations.InPlaceOfOutline() && !leaf->Refuses(Refusal::Shadow);
    });
    if (!plain) return ChangesAnything(workspace);
    const auto area = std::make_shared<MatPicture>(FillAreas(page, objects, kBorder));
    return [=, &page] { return Tell("the border", area->FindSpot(FillAreas(page, objects))); };
}

// ---- commands

constexpr CutView kSolid{
    .welded = false, .dashed = false, .with_stones = false, .with_tools = false};
constexpr CutView kSolidWithStones{.welded = false, .dashed = false, .with_tools = false};
constexpr CutView kBare{
    .welded = false, .dashed = false, .with_stones = false, .with_lattice = false};

struct Command {
    const char* name;
    std::vector<int> ids;
    Promise promise;
    enum { OnOne, OnAll } operands = OnOne;
    bool doubles = false;  // leaves things that lie exactly on each other
    void (*change)(CRV_VexoSelection& selection) = nullptr;  // of a panel, without a number
};

const Command kCommands[] = {
    {"Group", {CommandId::Group}, KeepsLook, Command::OnAll},
    {"Ungroup", {CommandId::Ungroup}, KeepsLook},
    {"Merge", {CommandId::Merge}, KeepsCut(kSolid, kSolid), Command::OnAll},
    {"Break Apart", {CommandId::BreakApart}, KeepsCut({.welded = false}), Command::OnAll},
    {"Object to Path", {CommandId::ObjectToPath}, KeepsLookButOfStones},
    {"Text to Outlines", {CommandId::TextToOutlines}, KeepsLookButOfStones},
    {"Simplify", {CommandId::Simplify}, KeepsCut(kBare, kBare)},
    {"Reverse Path twice", {CommandId::ReversePath, CommandId::ReversePath}, KeepsLook},
    {"Reverse Path", {CommandId::ReversePath}, ChangesAnything},
    {"Close Path", {CommandId::ClosePath}, ChangesAnything},

    {"Union", {CommandId::Union}, MakesArea<Either>, Command::OnAll},
    {"Intersection", {CommandId::Intersection}, MakesArea<Both>, Command::OnAll},
    {"Exclude", {CommandId::Exclude}, MakesArea<OnlyOne>, Command::OnAll},
    {"Front Minus Back", {CommandId::FrontMinusBack}, MakesArea<First>, Command::OnAll},
    {"Back Minus Front", {CommandId::BackMinusFront}, MakesArea<Second>, Command::OnAll},

    {"Cut and Paste in Place", {CommandId::Cut, CommandId::PasteInPlace}, KeepsLook},
    {"Copy and Paste in Place",
     {CommandId::Copy, CommandId::PasteInPlace},
     KeepsPicture,
     Command::OnOne,
     true},
    {"Duplicate", {CommandId::Duplicate}, KeepsLook},
    {"Duplicate Layer", {CommandId::DuplicateLayer}, KeepsPicture, Command::OnOne, true},
    {"Merge Up", {CommandId::MergeLayerUp}, KeepsCut(kSolidWithStones, kSolidWithStones)},
    {"Merge Down", {CommandId::MergeLayerDown}, KeepsCut(kSolidWithStones, kSolidWithStones)},
    {"Bring to Front", {CommandId::BringToFront}, KeepsLook},
    {"Send to Back", {CommandId::SendToBack}, KeepsLook},
    {"Layer Properties", {CommandId::LayerProperties}, KeepsLook},

    {"Move by nothing", {CommandId::Move}, KeepsLook},
    {"Scale by nothing", {CommandId::Scale}, KeepsLook},
    {"Flip twice", {CommandId::FlipHorizontal, CommandId::FlipHorizontal}, ComesBack},
    {"Flip", {CommandId::FlipVertical}, ChangesAnything},
    {"Auto Fit", {CommandId::AutoFit}, ChangesAnything},

    {"Shadow Layer", {CommandId::ShadowLayer}, AddsShadow},
    {"Border", {}, HasBorder, Command::OnOne, false, SetBorder},
    {"Lattice", {CommandId::Lattice}, ChangesAnything},
    {"Rhinestones", {CommandId::Rhinestones}, ChangesAnything},
    {"Weeding", {CommandId::Weeding}, ChangesAnything},
    {"Extrude", {CommandId::Extrude}, ChangesAnything},
};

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

// ---- the search

unsigned AskedFor(const char* name, unsigned otherwise) {
    const char* const asked = std::getenv(name);
    return asked ? static_cast<unsigned>(std::atoi(asked)) : otherwise;
}

class CommandChains : public PlannedUser, public testing::WithParamInterface<KindOfThing> {
protected:
    void SetUp() override {
        PlannedUser::SetUp();
        EnterSpecialObjects();
        EnterPathEngine();
        CreateCutterLists();
        AppSettings.default_shadow_size = kBorder * ShadowUnitsPerInch;
        // Presses Enter in every dialog.
        QObject::connect(&answering_, &QTimer::timeout, [] {
            if (QMessageBox* const message = Message()) return message->defaultButton()->click();
            if (const HWND dialog = FindDialog(IDOK)) Key(dialog, Qt::Key_Return);
        });
        answering_.start(0);
    }
    void TearDown() override {
        answering_.stop();
        CutterManagerDestroyAll();
        PlannedUser::TearDown();
    }

    std::size_t Any(std::size_t count) { return random_() % count; }

    // Draws the thing, and a box or another thing that lies on a part of it.
    void Draw(Workspace& workspace, const Transform& transform) {
        const ThingDrawer drawer(workspace);
        CRV_VexoSelection& selection = drawer.Selection();
        GetParam().draw(drawer);
        WorkspaceCommandStep(workspace, transform.name, [&](CRV_VexoPage& page) {
            static_cast<void>(TransformSelection(page, transform.change));
        });
        const ObjectList thing = selection.Objects();
        if (Any(3)) {
            drawer.Box(3.5, 2.8, 2, 1.13);
        } else {
            const KindOfThing& other = kKindsOfThings[Any(std::size(kKindsOfThings))];
            chain_ += std::string(" beside ") + other.name;
            other.draw(ThingDrawer(workspace));
            SelectionMoveTo(selection, 2.7, 2.9);
        }
        if (Any(2)) PageSendToBack(drawer.Page());
        SelectionClear(selection);
        for (CRV_VexoObject* const object : thing) SelectionAddMarked(selection, *object);
    }

    // By chance one member of a group is selected in its place.
    void SelectMember(CRV_VexoPage& page) {
        std::vector<CRV_VexoObject*> members;
        PageCollectObjects(page, members);
        std::erase_if(members, [](const CRV_VexoObject* object) {
            return !object->parent || !object->parent->selected || !object->visible;
        });
        if (members.empty() || Any(3)) return;
        SelectionClear(page.selection);
        SelectionAddMarked(page.selection, *members[Any(members.size())]);
        chain_ += " (one member)";
    }

    // So that it doesn't matter what lies in front.
    static void PaintAlike(const Workspace& workspace) {
        for (CRV_VexoObject* object : ObjectsOf(workspace)) {
            while (object->parent) object = object->parent;
            object->SetFillColor(DefaultObjectColor);
            object->SetStrokeColor(DefaultObjectColor);
        }
    }

    // All that the command has done goes away and comes back.
    void TryUndo(Workspace& workspace, std::size_t steps, const Check& before, const Check& after) {
        if (workspace.undo.GetPosition() == steps) return;
        while (workspace.undo.GetPosition() > steps) WorkspaceUndo(workspace);
        Expect(before(), "after undo ");
        while (workspace.undo.CanRedo()) WorkspaceRedo(workspace);
        Expect(after(), "after redo ");
    }

    void Run(Workspace& workspace, const Command& command) {
        CRV_VexoPage& page = *workspace.GetPage();
        if (command.operands == Command::OnAll || page.selection.Objects().empty())
            PageSelectAll(page, true);
        else
            SelectMember(page);
        if (page.selection.Objects().empty()) return;
        PaintAlike(workspace);
        PageMakeLayerCurrent(page, page.selection.Objects().front()->layer);
        WorkspaceUpdateForSelection(workspace);
        if (!command.change && !workspace.commands.IsEnabled(workspace, command.ids.front()))
            return;
        const std::size_t steps = workspace.undo.GetPosition();
        const Check promised = command.promise(workspace);
        const Check before = ComesBack(workspace);
        for (const int id : command.ids) workspace.commands.Run(workspace, id);
        if (command.change) {
            WorkspaceCommandStep(workspace, command.name,
                                 [&](CRV_VexoPage& current) { command.change(current.selection); });
        }
        Expect(promised(), "");
        TryUndo(workspace, steps, before, ComesBack(workspace));
    }

    void TrySaving(Workspace& workspace) {
        const Check saved = ComesBack(workspace);
        const std::string path = user_.In("saved.vexd3");
        CRV_VexoVexd file;
        EXPECT_TRUE(WriteProjectFile(workspace.document, file, path));
        EXPECT_TRUE(ReadProjectFile(file, workspace.document, path, 0));
        Expect(saved(), "opened again ");
    }

    void Expect(const std::string& wrong, const char* when) {
        if (wrong.empty()) return;
        ADD_FAILURE() << chain_ << "; " << when << wrong;
        is_broken_ = true;
    }

    UserFolder user_;
    DefaultPreferences preferences_;
    QTimer answering_;
    std::mt19937 random_;
    std::string chain_;  // all that was done, to repeat it
    bool is_broken_ = false;
};

// COMMAND_CHAINS in the environment asks for more rounds, COMMAND_CHAINS_FROM for the first of
// them.
TEST_P(CommandChains, KeepTheirPromises) {
    constexpr int kLongest = 3;
    const unsigned first = AskedFor("COMMAND_CHAINS_FROM", 0);
    const unsigned rounds = AskedFor("COMMAND_CHAINS", 1);
    for (unsigned round = first; round < first + rounds; ++round) {
        for (std::size_t i = 0; i < std::size(kCommands); ++i) {
            const Transform& transform = kTransforms[(i + round) % std::size(kTransforms)];
            const Command* command = &kCommands[i];
            chain_ =
                "round " + std::to_string(round) + ": " + GetParam().name + ", " + transform.name;
            const std::string start = chain_ + command->name;
            std::seed_seq seed(start.begin(), start.end());
            random_.seed(seed);
            is_broken_ = false;
            OpenWorkspace workspace;
            Draw(workspace, transform);
            for (int length = 1; !is_broken_; ++length) {
                chain_ += std::string(", ") + command->name;
                Run(workspace, *command);
                if (length == kLongest || command->doubles) break;
                command = &kCommands[Any(std::size(kCommands))];
            }
            if (!is_broken_) TrySaving(workspace);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Of, CommandChains, testing::ValuesIn(kKindsOfThings),
                         [](const auto& kind) { return kind.param.name; });

}  // namespace
