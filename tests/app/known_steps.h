#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

#include "document/page/selection_style.h"
#include "tests/app/program_user.h"
#include "tests/workspace/mat_look.h"

// The steps that a user takes, one row each: commands of the menus with what they promise, and what
// is done with the tools and the panels.

using Workspace = CRV_VexoWorkspaceUI;

// ---- what commands promise

// Tells what is wrong with the page as it is now; nothing when all is well.
using Check = std::function<std::string()>;
// Asked before the command, it gives the check for afterwards.
using Promise = std::function<Check(const Workspace& workspace)>;

inline std::string Tell(const char* what, const std::optional<CRV_Point>& place) {
    if (!place) return "";
    std::ostringstream text;
    text << what << " differs near " << place->x << ", " << place->y;
    return text.str();
}

inline std::string Compare(const ToolWays& before, const ToolWays& after) {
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
inline Promise KeepsCut(const CutView& view_before = {}, const CutView& view_after = {}) {
    return [=](const Workspace& workspace) -> Check {
        const auto before =
            std::make_shared<ToolWays>(FollowCut(*workspace.GetPage(), view_before));
        return [=, &workspace] {
            return Compare(*before, FollowCut(*workspace.GetPage(), view_after));
        };
    };
}

inline Check KeepsPicture(const Workspace& workspace) {
    const auto before = std::make_shared<MatPicture>(DrawOnPaper(workspace.document));
    return [=, &workspace] {
        return Tell("the picture", before->FindDifference(DrawOnPaper(workspace.document)));
    };
}

inline std::vector<CRV_VexoObject*> ObjectsOf(const Workspace& workspace) {
    std::vector<CRV_VexoObject*> objects, leaves;
    PageCollectObjects(*workspace.GetPage(), objects);
    for (CRV_VexoObject* const object : objects) ObjectCollectLeaves(*object, leaves);
    return leaves;
}

inline Check KeepsLook(const Workspace& workspace) {
    return [cut = KeepsCut()(workspace), picture = KeepsPicture(workspace)] {
        const std::string wrong = cut();
        return wrong.empty() ? picture() : wrong;
    };
}

// Stones become the mere lines around them.
inline Check KeepsLookButOfStones(const Workspace& workspace) {
    const bool has_stones =
        std::ranges::any_of(ObjectsOf(workspace), [](const CRV_VexoObject* object) {
            return object->HasRhinestones() || object->kind == ObjectKind::Rhinestone;
        });
    return has_stones ? KeepsCut()(workspace) : KeepsLook(workspace);
}

inline Check ChangesAnything(const Workspace&) {
    return [] { return ""; };
}

inline int Both(int one, int other) {
    return std::min(one, other);
}
inline int Either(int one, int other) {
    return std::max(one, other);
}
inline int OnlyOne(int one, int other) {
    return std::abs(one - other);
}
inline int First(int one, int other) {
    return std::min(one, 255 - other);
}
inline int Second(int one, int other) {
    return First(other, one);
}

inline bool IsEmpty(const MatPicture& area) {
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

// Of new shadows, in inches.
inline double BorderWidth() {
    return AppSettings.default_shadow_size / ShadowUnitsPerInch;
}

// The new shadow covers the selected areas and a border around them. Its pointed
// corners reach out farther.
inline Check AddsShadow(const Workspace& workspace) {
    const CRV_VexoPage& page = *workspace.GetPage();
    const ObjectList objects = page.selection.Objects();
    if (IsEmpty(FillAreas(page, objects))) return ChangesAnything(workspace);
    const auto covered = std::make_shared<MatPicture>(FillAreas(page, objects, BorderWidth()));
    return [=, &page] {
        covered->Combine(FillAreas(page, {page.current_layer->GetObject(0)}), First);
        return Tell("the shadow", covered->FindSpot(MatPicture()));
    };
}

// Around plain outlines the border is as broad as was typed. Single stones have none.
inline Check HasBorder(const Workspace& workspace) {
    const CRV_VexoPage& page = *workspace.GetPage();
    const ObjectList objects = page.selection.Objects();
    ObjectList leaves;
    for (CRV_VexoObject* const object : objects) ObjectCollectLeaves(*object, leaves);
    const bool plain = std::ranges::all_of(leaves, [](const CRV_VexoObject* leaf) {
        return leaf->appearance.style == ObjectStyle::Normal &&
               !leaf->decorations.InPlaceOfOutline() && !leaf->Refuses(Refusal::Shadow);
    });
    if (!plain) return ChangesAnything(workspace);
    const auto area = std::make_shared<MatPicture>(FillAreas(page, objects, BorderWidth()));
    return [=, &page] { return Tell("the border", area->FindSpot(FillAreas(page, objects))); };
}

// ---- commands

inline constexpr CutView kSolid{
    .welded = false, .dashed = false, .with_stones = false, .with_tools = false};
inline constexpr CutView kSolidWithStones{.welded = false, .dashed = false, .with_tools = false};
inline constexpr CutView kBare{
    .welded = false, .dashed = false, .with_stones = false, .with_lattice = false};

// Nothing is cut of it.
inline bool AnyLiesBetweenStrips(const Workspace& workspace) {
    return std::ranges::any_of(ObjectsOf(workspace), [](const CRV_VexoObject* object) {
        const auto& strips = object->decorations.lattice_object;
        return strips && strips->sub_paths.empty();
    });
}

inline Check KeepsBareOutlines(const Workspace& workspace) {
    if (AnyLiesBetweenStrips(workspace)) return ChangesAnything(workspace);
    return [&workspace, cut = KeepsCut(kBare, kBare)(workspace)] {
        return AnyLiesBetweenStrips(workspace) ? "" : cut();
    };
}

struct Command {
    const char* name;
    std::vector<int> ids{};
    Promise promise = ChangesAnything;
    enum { OnOne, OnAll } operands = OnOne;
    bool doubles = false;                      // leaves things that lie exactly on each other
    void (*act)(ProgramUser& user) = nullptr;  // what isn't in the menus
};

// Fields, lists and buttons of the Properties.
inline constexpr int kX = 3501, kY = 3502, kWidth = 3503, kHeight = 3504, kKeepProportions = 3505;
inline constexpr int kRotateType = 3506, kAngle = 3507, kFirstAlignButton = 3591;
inline constexpr int kFill = 3521, kStroke = 3523, kLineStyle = 3525, kCutType = 3526,
                     kStyle = 3527;
inline constexpr int kCorners = 3528, kShadowSize = 3529, kWeld = 3530;
inline constexpr int kBold = 3707, kItalic = 3708, kApart = 3709, kStart = 3710, kTextSize = 3711;
inline constexpr int kTextWidth = 3712, kTracking = 3713, kOffset = 3714, kRotation = 3715,
                     kSkew = 3716;

template <int Field, int Least, int Most>
void EnterAny(ProgramUser& user) {
    user.EnterLength(Field, Least + 0.01 * static_cast<double>(user.Any(100 * (Most - Least))));
}
template <int Command, unsigned Least, unsigned Most>
void RunWithOthers(ProgramUser& user) {
    user.RunWithOthers(Command, Least, Most);
}
template <int List>
void ChooseAny(ProgramUser& user) {
    user.ChooseAny(List);
}
template <int Button>
void Push(ProgramUser& user) {
    user.Push(Button);
}

inline void PullPath(ProgramUser& user, bool line) {
    user.Take(MatToolId::Shape);
    const CRV_Point place = user.AnyNode(line);
    user.Drag(place, user.Near(place));
}

inline void DrawOnPath(ProgramUser& user, bool line) {
    user.Take(MatToolId::Draw);
    const CRV_Point place = user.AnyNode(line);
    user.Click(place);
    user.Click(user.Near(place));
}

inline const Command kCommands[] = {
    {"Group", {CommandId::Group}, KeepsLook, Command::OnAll},
    {"Ungroup", {CommandId::Ungroup}, KeepsLook, Command::OnAll},
    {"Merge", {CommandId::Merge}, KeepsCut(kSolid, kSolid), Command::OnAll},
    {"Break Apart", {CommandId::BreakApart}, KeepsCut({.welded = false}), Command::OnAll},
    {"Object to Path", {CommandId::ObjectToPath}, KeepsLookButOfStones},
    {"Text to Outlines", {CommandId::TextToOutlines}, KeepsLookButOfStones},
    {"Simplify", {CommandId::Simplify}, KeepsBareOutlines},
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
    {"Cut and Auto Fill", {CommandId::Cut, CommandId::PasteAutoFill}},
    {"Duplicate", {CommandId::Duplicate}},
    {"Duplicate Layer", {CommandId::DuplicateLayer}, KeepsPicture, Command::OnOne, true},
    {"Merge Up", {CommandId::MergeLayerUp}, KeepsCut(kSolidWithStones, kSolidWithStones)},
    {"Merge Down", {CommandId::MergeLayerDown}, KeepsCut(kSolidWithStones, kSolidWithStones)},
    {"Bring to Front", {CommandId::BringToFront}, KeepsLook},
    {"Send to Back", {CommandId::SendToBack}, KeepsLook},
    {"Layer Properties", {CommandId::LayerProperties}, KeepsLook},
    {"Lock and Unlock All", {CommandId::Lock, CommandId::UnlockAll}, KeepsLook},

    {"Move by nothing", {CommandId::Move}, KeepsLook},
    {"Scale by nothing", {CommandId::Scale}, KeepsLook},
    {"Flip twice", {CommandId::FlipHorizontal, CommandId::FlipHorizontal}, KeepsLook},
    {"Flip", {CommandId::FlipVertical}, ChangesAnything},
    {"Auto Fit", {CommandId::AutoFit}, ChangesAnything},

    {"Shadow Layer", {CommandId::ShadowLayer}, AddsShadow},
    {"Lattice", {CommandId::Lattice}, ChangesAnything},
    {"Rhinestones", {CommandId::Rhinestones}, ChangesAnything},
    {"Weeding", {CommandId::Weeding}, ChangesAnything},
    {"Extrude", {CommandId::Extrude}, ChangesAnything},

    {.name = "Another lattice", .act = RunWithOthers<CommandId::Lattice, 1, 9>},
    {.name = "Other rhinestones", .act = RunWithOthers<CommandId::Rhinestones, 2, 9>},
    {.name = "Another shadow layer", .act = RunWithOthers<CommandId::ShadowLayer, 0, 3>},
    {.name = "Another extrusion", .act = RunWithOthers<CommandId::Extrude, 1, 9>},
    {.name = "Other weeding", .act = RunWithOthers<CommandId::Weeding, 1, 9>},
    {.name = "Some copies", .act = RunWithOthers<CommandId::Duplicate, 1, 3>},
    {.name = "Scale", .act = RunWithOthers<CommandId::Scale, 50, 150>},
    {.name = "Rotate", .act = RunWithOthers<CommandId::Rotate, 1, 90>},

    {.name = "Border",
     .promise = HasBorder,
     .act =
         [](ProgramUser& user) {
             user.Choose(kStyle, 1);
             user.Choose(kCorners, 1);
             user.EnterLength(kShadowSize, BorderWidth());
         }},
    {.name = "Style", .act = ChooseAny<kStyle>},
    {.name = "Corners", .act = ChooseAny<kCorners>},
    {.name = "Shadow Size", .act = EnterAny<kShadowSize, 0, 1>},
    {.name = "Fill", .act = ChooseAny<kFill>},
    {.name = "Stroke", .act = ChooseAny<kStroke>},
    {.name = "Line Style", .act = ChooseAny<kLineStyle>},
    // The last of them, which is only printed, has no area.
    {.name = "Cut Type", .act = [](ProgramUser& user) { user.Choose(kCutType, user.Any(3)); }},
    {.name = "Weld", .act = Push<kWeld>},
    {.name = "X", .act = EnterAny<kX, 0, 5>},
    {.name = "Y", .act = EnterAny<kY, 0, 5>},
    {.name = "Width", .act = EnterAny<kWidth, 1, 4>},
    {.name = "Height", .act = EnterAny<kHeight, 1, 4>},
    {.name = "Keep Proportions", .act = Push<kKeepProportions>},
    {.name = "Rotate or Skew", .act = ChooseAny<kRotateType>},
    {.name = "Angle",
     .act =
         [](ProgramUser& user) {
             user.Enter(kAngle, user.Any(2) ? 90 : static_cast<double>(user.Any(90)));
             user.not_met = "";  // it is for the next turn again
         }},
    {.name = "Align",
     .act =
         [](ProgramUser& user) { user.Push(kFirstAlignButton + static_cast<int>(user.Any(6))); }},
    {.name = "Bold", .act = Push<kBold>},
    {.name = "Italic", .act = Push<kItalic>},
    {.name = "Skew Letters apart", .act = Push<kApart>},
    {.name = "Text Size", .act = EnterAny<kTextSize, 0, 2>},
    {.name = "Letters",
     .act =
         [](ProgramUser& user) {
             user.Enter(kTextWidth, static_cast<double>(50 + user.Any(100)));
             user.Enter(kTracking, static_cast<double>(50 + user.Any(100)));
             user.EnterLength(kOffset, 0.1 * static_cast<double>(user.Any(5)));
             user.Enter(user.Any(2) ? kRotation : kSkew, static_cast<double>(user.Any(40)));
         }},
    {.name = "Start on Path", .act = EnterAny<kStart, 0, 2>},

    {.name = "Pull a node", .act = [](ProgramUser& user) { PullPath(user, false); }},
    {.name = "Pull a line", .act = [](ProgramUser& user) { PullPath(user, true); }},
    {.name = "Delete a node",
     .act =
         [](ProgramUser& user) {
             user.Take(MatToolId::Shape);
             user.Click(user.AnyNode());
             user.Press(VK_DELETE);
         }},
    {.name = "Pull several nodes",
     .act =
         [](ProgramUser& user) {
             user.Take(MatToolId::Shape);
             user.PullBand();
             const CRV_Point place = user.AnyNode();
             user.Drag(place, user.Near(place));
         }},
    {.name = "Delete several nodes",
     .act =
         [](ProgramUser& user) {
             user.Take(MatToolId::Shape);
             user.PullBand();
             user.Press(VK_DELETE);
         }},
    {.name = "Split Path",
     .act =
         [](ProgramUser& user) {
             user.Take(MatToolId::Shape);
             user.Click(user.AnyNode());
             user.Click(user.AnyNode(), MK_SHIFT);
             user.Workspace().commands.Run(user.Workspace(), CommandId::SplitPath);
         }},
    {.name = "Convert a node",
     .act =
         [](ProgramUser& user) {
             user.Take(MatToolId::Shape);
             user.Click(user.AnyNode());
             user.Workspace().commands.Run(user.Workspace(),
                                           CommandId::NodeToCorner + static_cast<int>(user.Any(4)));
         }},
    {.name = "Draw on a node", .act = [](ProgramUser& user) { DrawOnPath(user, false); }},
    {.name = "Draw on a line", .act = [](ProgramUser& user) { DrawOnPath(user, true); }},
    {.name = "Distort",
     .act =
         [](ProgramUser& user) {
             double x = 0, y = 0;
             SelectionGetPosition(user.Page().selection, x, y);
             user.Take(MatToolId::Distort);
             user.Drag({x, y}, user.Near({x, y}));
         }},
    {.name = "Type a letter",
     .act =
         [](ProgramUser& user) {
             user.Take(MatToolId::Type);
             user.Click(user.AnyNode());
             user.Press('x', WM_CHAR);
         }},
    {.name = "Nudge", .act = [](ProgramUser& user) { user.Press(VK_RIGHT); }},
    {.name = "Move with the mouse",
     .act =
         [](ProgramUser& user) {
             const CRV_Point place = user.AnyNode();
             user.Drag(place, user.Near(place));
         }},
    {.name = "Eyedropper",
     .act =
         [](ProgramUser& user) {
             user.Take(MatToolId::Eyedropper);
             user.Click({4, 3}, user.Any(2) ? MK_SHIFT : 0);
         }},
    {.name = "Drag a row", .act = [](ProgramUser& user) { user.DragAnyRow(); }},
    {.name = "Copy to another page",
     .ids = {CommandId::Copy, CommandId::AddPage, CommandId::PasteInPlace}},
};
