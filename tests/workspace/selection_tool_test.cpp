#include "workspace/tools/selection_tool.h"

#include <gmock/gmock.h>

#include "geometry/engine_object.h"
#include "objects/special_objects.h"
#include "tests/workspace/hand.h"
#include "tests/workspace/kinds_of_things.h"
#include "workspace/undo/edit_command.h"

namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

class SelectionToolTest : public ::testing::Test {
protected:
    // Where the handle stands around the box, in inches.
    static CRV_Point HandleAt(const CRV_VexoWorkspaceUI& workspace, MatDragMode mode) {
        const auto frame = GetSelectionFrame(workspace.GetPage()->selection, workspace.mat_view);
        for (const TransformHandle& handle : TransformHandles) {
            if (handle.mode != mode) continue;
            const CRV_IntPoint corner = GetHandleCorner(handle, *frame);
            return workspace.mat_view.ToInches(corner.x + 16, corner.y + 16);
        }
        return {};
    }

    void DragHandle(MatDragMode mode, double dx, double dy, bool shift = false) {
        const CRV_Point at = HandleAt(workspace, mode);
        hand.Drag(at.x, at.y, at.x + dx, at.y + dy, shift);
    }

    std::string LastStep() const {
        const std::string* const label = workspace.undo.GetUndoLabel();
        return label ? *label : "";
    }

    DefaultPreferences preferences;
    OpenWorkspace workspace;
    CRV_VexoObject& box = workspace.AddBox("box", 2, 3, 2);
    Hand<SelectionTool> hand{workspace};
};

TEST_F(SelectionToolTest, AClickSelectsAndADragMovesInOneStep) {
    CRV_VexoObject& other = workspace.AddBox("other", 8, 8);
    const ObjectList& selected = workspace.GetPage()->selection.Objects();

    hand.Click(3, 4);
    EXPECT_THAT(selected, ElementsAre(&box));
    EXPECT_FALSE(workspace.undo.CanUndo());
    hand.Click(8.5, 8.5, true);
    EXPECT_THAT(selected, ElementsAre(&box, &other));
    hand.Click(3, 4, true);
    EXPECT_THAT(selected, ElementsAre(&box, &other)) << "Shift lets no object go";
    hand.Click(6, 6);
    EXPECT_THAT(selected, IsEmpty());

    hand.Drag(3, 4, 4.5, 4.25);
    EXPECT_NEAR(box.GetX(), 3.5, 1e-9);
    EXPECT_NEAR(box.GetY(), 3.25, 1e-9);
    EXPECT_EQ(LastStep(), "Move Object");
    EXPECT_EQ(workspace.undo.GetCount(), 1u);
    WorkspaceUndo(workspace);
    EXPECT_NEAR(workspace.GetPage()->layers.Front()->GetObject(0)->GetX(), 2, 1e-6);
}

TEST_F(SelectionToolTest, AClickWithShiftThatMissesChangesNothing) {
    CRV_VexoObject& fold = workspace.AddBox("fold", 8, 8);
    SubPathTruncateAfter(*fold.sub_paths[0], 2);
    fold.sub_paths[0]->closed = false;
    const ObjectList& selected = workspace.GetPage()->selection.Objects();
    hand.Click(3, 4);
    for (const CRV_Point miss : {CRV_Point{6, 6}, {8.2, 8.8}}) {
        hand.Click(miss.x, miss.y, true);
        EXPECT_THAT(selected, ElementsAre(&box));
        EXPECT_EQ(workspace.GetPage()->current_layer, box.layer);
        hand.Press(miss.x, miss.y, true);
        hand.Release(miss.x, miss.y);
        EXPECT_THAT(selected, ElementsAre(&box)) << "Shift was let go first";
    }
    hand.Drag(7, 7, 8.5, 8.5, true);
    EXPECT_THAT(selected, ElementsAre(&fold)) << "a rectangle selects anew";
    workspace.Select({});
    hand.Click(8.2, 8.8, true);
    EXPECT_THAT(selected, IsEmpty());
}

TEST_F(SelectionToolTest, AClickOnOneOfSeveralSelectsItAlone) {
    CRV_VexoObject& other = workspace.AddBox("other", 8, 8);
    const ObjectList& selected = workspace.GetPage()->selection.Objects();
    const auto select_both = [&] { workspace.Select({&box, &other}); };
    select_both();
    hand.Press(3, 4);
    EXPECT_THAT(selected, ElementsAre(&box, &other)) << "it may become a drag";
    hand.Release(3, 4);
    EXPECT_THAT(selected, ElementsAre(&box));
    EXPECT_EQ(workspace.GetPage()->current_layer, box.layer);

    select_both();
    hand.Click(3, 4, true);
    EXPECT_THAT(selected, ElementsAre(&box, &other));
    hand.Drag(3, 4, 3.5, 4);
    EXPECT_THAT(selected, ElementsAre(&box, &other));
    hand.Press(3.5, 4);
    hand.tool.Finish();
    EXPECT_THAT(selected, ElementsAre(&box, &other)) << "a command came between";
}

TEST_F(SelectionToolTest, AClickMayMissByAFewPixels) {
    const double pixel = 1 / workspace.mat_view.PixelsPerInch();
    CRV_VexoObject& letter = workspace.AddBox("letter", 3, 4, 2 * pixel);
    CRV_VexoObject& overlapping = workspace.AddBox("overlapping", 3.5, 4.5);
    auto made = MakeBox(6 * 96, 3 * 96, 96, 96);
    ObjectAddRectangle(*made, {6 * 96 + 20, 3 * 96 + 20, 7 * 96 - 20, 4 * 96 - 20});
    ObjectFinishPaths(*made);
    CRV_VexoObject& ring = *made;
    PageAddObject(*workspace.GetPage(), std::move(made));
    CRV_VexoObject& inside = workspace.AddBox("inside", 6 + 22 * pixel, 3 + 22 * pixel, 0.5);
    const struct {
        CRV_Point place;
        CRV_VexoObject* meant;
    } cases[] = {{{2 - 3 * pixel, 4}, &box},      {{2 - 6 * pixel, 4}, nullptr},
                 {{3 - 3 * pixel, 4}, &letter},   {{3 - 6 * pixel, 4}, &box},
                 {{3.5 - 3 * pixel, 4.7}, &box},  {{3.5 + 3 * pixel, 4.7}, &overlapping},
                 {{6 + 19 * pixel, 3.5}, &ring},  {{6 + 21.2 * pixel, 3.5}, &inside},
                 {{6 + 0.5 * pixel, 3.5}, &ring}, {{7 + 3 * pixel, 3.5}, &ring}};
    for (const auto& [place, meant] : cases) {
        SCOPED_TRACE(std::to_string(place.x) + ", " + std::to_string(place.y));
        workspace.Select({});
        EXPECT_EQ(hand.Move(place.x, place.y).cursor, meant ? MatCursor::Move : MatCursor::Select);
        hand.Press(place.x, place.y);
        EXPECT_EQ(hand.drag.mode, meant ? MatDragMode::Move : MatDragMode::RubberBand);
        hand.Release(place.x, place.y);
        const ObjectList& selected = workspace.GetPage()->selection.Objects();
        EXPECT_EQ(selected.empty() ? nullptr : selected.front(), meant);
    }
}

// A text of two letters, an inch high, and what a click between them selects.
TEST_F(SelectionToolTest, AClickBetweenLettersMeansTheTextUnlessSomethingStandsThere) {
    EnterSpecialObjects();
    const ThingDrawer drawer(workspace);
    const auto write = [&](std::u32string_view letters) -> CRV_VexoObject& {
        drawer.Type(letters);
        return *drawer.Selection().Objects().front();
    };
    const auto click = [&](CRV_Point place) {
        workspace.Select({});
        hand.Click(place.x, place.y);
        const ObjectList& selected = drawer.Selection().Objects();
        return selected.empty() ? nullptr : selected.front();
    };
    const auto click_between = [&](const CRV_VexoObject& text) {
        return click((text.children[0]->GetCenter() + text.children[1]->GetCenter()) * 0.5);
    };
    PageClearLayers(drawer.Page());
    CRV_VexoObject& alone = write(U"11");
    EXPECT_EQ(click_between(alone), &alone) << "on the mat";
    CRV_VexoObject& plate = drawer.Box(1, 1, 8, 8);
    CRV_VexoObject& number = write(U"11");
    EXPECT_EQ(click_between(number), &number) << "on a plate";
    number.RotateBy(90);
    number.SetSize(-1, 6);
    number.SetPosition(3, 2);
    EXPECT_EQ(click_between(number), &number) << "turned, stretched and mirrored";
    EXPECT_EQ(click({number.GetX() - 0.1, number.GetCenter().y}), &plate);
    PageDeleteObject(drawer.Page(), number);

    CRV_VexoObject& dot = drawer.Box(0, 0, 0.1, 0.1);
    CRV_VexoObject& far = write(U"11");
    dot.SetPosition(far.GetCenter().x, far.GetCenter().y);
    EXPECT_EQ(click({dot.GetCenter()}), &dot) << "also behind the letters";
    far.AsText()->SetTrackingForRange(4, true);
    EXPECT_EQ(click_between(far), &plate) << "there is room for other things";
    PageDeleteObject(drawer.Page(), far);

    drawer.Box(1.5, 2.5, 1, 1.2);  // a label that ends below the second letter
    CRV_VexoObject& hanging = write(U"HHH");
    const double pixel = 1 / workspace.mat_view.PixelsPerInch();
    const CRV_VexoObject& first = *hanging.children[0];
    EXPECT_EQ(click({first.GetX() - 3 * pixel, first.GetCenter().y}), &hanging);

    // The line is drawn around a name that stands there already.
    PageClearLayers(drawer.Page());
    CRV_VexoObject& name = write(U"11");
    drawer.Box(1, 1, 4, 4);
    drawer.Type(U"around", MatToolId::TextOnPath);
    CRV_VexoObject& ring = *drawer.Selection().Objects().front();
    EXPECT_EQ(click_between(name), &name);
    EXPECT_EQ(click(name.children[0]->GetCenter()), &name);
    EXPECT_EQ(click({3, 4.5}), &ring) << "nothing else lies there";
    const CRV_Point letter = name.children[0]->GetCenter();
    EXPECT_EQ(PageFindMember(drawer.Page(), letter.x, letter.y, 4), &name) << "to take its color";
}

TEST_F(SelectionToolTest, BetweenLettersWhatIsSelectedStaysMeant) {
    EnterSpecialObjects();
    const ThingDrawer drawer(workspace);
    PageClearLayers(drawer.Page());
    CRV_VexoObject& plate = drawer.Box(1, 1, 8, 8);
    CRV_VexoObject& other = drawer.Box(10, 10, 1, 1);
    drawer.Type(U"OO");
    CRV_VexoObject& name = *drawer.Selection().Objects().front();
    const CRV_Point hole = name.children[0]->GetCenter();
    const auto selected = [&] { return drawer.Selection().Objects(); };
    const double plate_x = plate.GetX(), name_x = name.GetX();

    for (const ObjectList& chosen : {ObjectList{&plate}, ObjectList{&plate, &other}}) {
        workspace.Select({});
        for (CRV_VexoObject* const object : chosen) SelectionAddMarked(drawer.Selection(), *object);
        hand.tool.SelectForMenu({workspace.mat_view.ToWindow(hole.x, hole.y)});
        EXPECT_EQ(selected(), chosen) << "for its menu";
        hand.Drag(hole.x, hole.y, hole.x + 0.5, hole.y);
        EXPECT_EQ(selected(), chosen);
        EXPECT_NEAR(plate.GetX(), plate_x + 0.5, 0.02);
        EXPECT_EQ(name.GetX(), name_x);
        hand.Drag(hole.x, hole.y, hole.x - 0.5, hole.y);
    }
    hand.Click(hole.x, hole.y);
    EXPECT_EQ(selected(), ObjectList{&plate}) << "one of several";

    workspace.Select({&name});
    hand.Click(hole.x, hole.y, true);
    EXPECT_EQ(selected(), (ObjectList{&name, &plate})) << "to center the name";
    workspace.Select({&other});
    hand.Click(hole.x, hole.y, true);
    EXPECT_EQ(selected(), (ObjectList{&other, &name}));

    // On the bare mat a pull draws a band, unless the text is selected.
    PageDeleteObject(drawer.Page(), plate);
    CRV_VexoObject& dot = drawer.Box(hole.x + 0.02, hole.y + 0.02, 0.02, 0.02);
    workspace.Select({});
    hand.Drag(hole.x - 0.05, hole.y - 0.05, hole.x + 0.06, hole.y + 0.06);
    EXPECT_EQ(selected(), ObjectList{&dot});
    PageDeleteObject(drawer.Page(), dot);
    workspace.Select({&other});
    hand.Click(hole.x, hole.y, true);
    EXPECT_EQ(selected(), (ObjectList{&other, &name}));
    workspace.Select({&name});
    hand.Drag(hole.x, hole.y, hole.x + 0.5, hole.y);
    EXPECT_NEAR(name.GetX(), name_x + 0.5, 0.02);
}

TEST_F(SelectionToolTest, AClickOnAHandleSelectsWhatLiesBelow) {
    CRV_VexoObject& neighbour = workspace.AddBox("neighbour", 4.1, 3.5);
    CRV_VexoObject& plate = workspace.AddBox("plate", 1, 1, 8);
    plate.layer->MoveToBack();
    const ObjectList& selected = workspace.GetPage()->selection.Objects();
    workspace.Select({&box});
    const CRV_Point wider = HandleAt(workspace, MatDragMode::ScaleWidth);
    const CRV_Point lower = HandleAt(workspace, MatDragMode::ScaleHeight);
    hand.Click(lower.x, lower.y);
    EXPECT_THAT(selected, ElementsAre(&box)) << "only the plate lies there";
    hand.Click(lower.x, lower.y, true);
    EXPECT_THAT(selected, ElementsAre(&box, &plate)) << "to take the box out of it";
    workspace.Select({&box});
    hand.Click(wider.x, wider.y, true);
    EXPECT_THAT(selected, ElementsAre(&box, &neighbour));
    workspace.Select({&box});
    hand.Click(wider.x, wider.y);
    EXPECT_THAT(selected, ElementsAre(&neighbour));
    workspace.Select({&box});
    hand.tool.SelectForMenu({workspace.mat_view.ToWindow(wider.x, wider.y)});
    EXPECT_THAT(selected, ElementsAre(&neighbour));
    EXPECT_FALSE(workspace.undo.CanUndo());

    // The handle is round.
    const double corner = 15 / workspace.mat_view.PixelsPerInch();
    workspace.Select({&box});
    hand.Drag(wider.x + corner, wider.y + corner, 6, 6);
    EXPECT_EQ(LastStep(), "Move Object");
    EXPECT_THAT(selected, ElementsAre(&neighbour));
}

TEST_F(SelectionToolTest, SnappingCutsMovesOffAndRoundsSizes) {
    constexpr int kQuarterInches = 4;
    AppSettingsSetGrid(AppSettings, kQuarterInches);
    hand.Click(3, 4);
    hand.Drag(3, 4, 3 + 1.37 - 2, 4);
    EXPECT_NEAR(box.GetX(), 1.25, 1e-9);
    hand.Drag(2, 4, 2 - 0.1 - 1.25, 4);
    EXPECT_NEAR(box.GetX(), 0, 1e-9);
    constexpr int kSixtyFourths = 8;  // less than a pixel
    const double tremble = 2 / workspace.mat_view.PixelsPerInch();
    for (const auto& [grid, y, by] : {std::tuple{kQuarterInches, 3.0, 0.0},
                                      {kQuarterInches, 3.0, -tremble},
                                      {kQuarterInches, 3.0, tremble},
                                      {kQuarterInches, -0.5, tremble},
                                      {kSixtyFourths, 3.0, 0.0}}) {
        AppSettingsSetGrid(AppSettings, grid);
        box.SetPosition(0, y - 0.0001);  // as Union may leave it
        hand.Drag(1, y + 1, 1.5, y + 1 + by);
        EXPECT_NEAR(box.GetY(), y, 1e-9) << grid << ' ' << by;
    }
    AppSettingsSetGrid(AppSettings, kQuarterInches);

    box.SetSize(1.1, 1.1);
    DragHandle(MatDragMode::ScaleHeight, 0, -1.05);
    EXPECT_NEAR(box.GetWidth(), 1.1, 1e-9) << "which nobody has pulled";
    EXPECT_NEAR(box.GetHeight(), 0.25, 1e-9) << "a step, and not nothing";
    box.SetSize(2, 1.1);
    DragHandle(MatDragMode::ScaleWidth, 1.38 - 2, 0);
    EXPECT_NEAR(box.GetWidth(), 1.5, 1e-9);
    EXPECT_NEAR(box.GetHeight(), 1.1, 1e-9) << "which nobody has pulled";
    EXPECT_EQ(LastStep(), "Scale Width");
    box.SetHeight(0.1);
    DragHandle(MatDragMode::Scale, 0.01, 0.01);
    EXPECT_NEAR(box.GetHeight(), 0.1, 1e-9) << "less than a step, and hardly pulled";
    DragHandle(MatDragMode::ScaleHeight, 0, 0.1);
    EXPECT_NEAR(box.GetHeight(), 0.25, 1e-9);

    EnterPathEngine();
    box.SetStyle(ObjectStyle::Shadow, true);
    box.SetShadowLength(0.25);
    DragHandle(MatDragMode::ScaleWidth, 1.5, 0);
    EXPECT_NEAR(box.GetWidth(), 3.5, 5e-4) << "with a new shadow";
}

TEST_F(SelectionToolTest, ScalingKeepsTheCornerAndWithShiftTheProportions) {
    hand.Click(3, 4);
    DragHandle(MatDragMode::Scale, 1, 0.5);
    EXPECT_NEAR(box.GetWidth(), 3, 1e-9);
    EXPECT_NEAR(box.GetHeight(), 2.5, 1e-9);
    EXPECT_NEAR(box.GetX(), 2, 1e-9);
    EXPECT_NEAR(box.GetY(), 3, 1e-9);

    DragHandle(MatDragMode::ScaleWidth, 3, 0, true);
    EXPECT_NEAR(box.GetWidth(), 6, 1e-9);
    EXPECT_NEAR(box.GetHeight(), 5, 1e-9);

    DragHandle(MatDragMode::Scale, -20, -20);
    EXPECT_NEAR(box.GetWidth(), 0.005, 1e-9);
    EXPECT_NEAR(box.GetHeight(), 0.005, 1e-9);

    // Their sizes come with rounding errors.
    EnterSpecialObjects();
    const ThingDrawer drawer(workspace);
    drawer.Wave();
    drawer.Type(U"Bog", MatToolId::TextOnPath);
    const CRV_VexoObject& text = *drawer.Selection().Objects().front();
    for (int i = 0; i < 8; ++i) {
        const double height = text.GetHeight();
        DragHandle(MatDragMode::ScaleHeight, 0, 0.1, true);
        EXPECT_NEAR(text.GetHeight(), height + 0.1, 1e-6) << i;
    }
}

TEST_F(SelectionToolTest, AFlatSelectionHasNoWidthToPull) {
    auto line = std::make_unique<CRV_VexoObjectShape>();
    ObjectMoveTo(*line, 700, 300);
    line->PathLineTo(700, 300 + 2 * InternalUnitsPerInch);
    ObjectFinishPaths(*line);
    CRV_VexoObject& flat = *line;
    PageAddObject(*workspace.GetPage(), std::move(line));
    workspace.Select({&flat});
    DragHandle(MatDragMode::ScaleWidth, 1, 0);
    EXPECT_FALSE(workspace.undo.CanUndo());
    DragHandle(MatDragMode::Scale, 1, 1);
    EXPECT_NEAR(flat.GetWidth(), 0, 1e-9);
    EXPECT_NEAR(flat.GetHeight(), 3, 1e-9);
}

TEST_F(SelectionToolTest, AGroupWithinAGroupIsPulledLikeAnyOther) {
    const ThingDrawer outer(workspace), inner(workspace);
    inner.Box(5, 5, 1, 1);
    inner.Box(7, 7, 1, 1);
    CRV_VexoObject& pulled = inner.Group();
    outer.Box(1, 1, 1, 1);
    outer.Group();
    workspace.Select({&pulled});
    DragHandle(MatDragMode::Scale, 1, 2);
    EXPECT_NEAR(pulled.GetWidth(), 4, 1e-9);
    EXPECT_NEAR(pulled.GetHeight(), 5, 1e-9);
}

TEST_F(SelectionToolTest, TurnsAboutTheMiddleAndEscapePutsBack) {
    hand.Click(3, 4);
    const CRV_Matrix3 before = box.transform;
    const CRV_Point at = HandleAt(workspace, MatDragMode::Rotate);
    const CRV_Point arm = at - CRV_Point{3, 4};
    hand.Press(at.x, at.y);
    hand.Move(3 - arm.x, 4 + arm.y);  // a quarter to the left
    EXPECT_NEAR(box.GetCenter().x, 3, 1e-6);
    EXPECT_NEAR(box.GetCenter().y, 4, 1e-6);
    EXPECT_THAT(workspace.status_text, ::testing::StartsWith("Rotate ("));
    EXPECT_NE(box.transform, before);
    const std::string quarter = workspace.status_text;
    hand.Move(3 - arm.x, 4 + arm.y + 0.1);
    EXPECT_NE(workspace.status_text, quarter);
    hand.Move(3 - arm.x, 4 + arm.y + 0.1, true);
    EXPECT_EQ(workspace.status_text, quarter) << "with Shift";
    workspace.mat_view.SetZoom(2);
    workspace.mat_view.SetScroll(300, 200);
    hand.Move(3 - arm.x, 4 + arm.y);
    EXPECT_EQ(workspace.status_text, quarter) << "after a turn of the wheel";
    hand.tool.Cancel();
    EXPECT_EQ(box.transform, before);
    EXPECT_FALSE(workspace.undo.CanUndo());
    EXPECT_FALSE(workspace.undo.HasUnsavedChanges());
}

TEST(ConstrainedAngle, IsCutOffToWholeSteps) {
    EXPECT_DOUBLE_EQ(ConstrainAngle(29.9, 15), 15);
    EXPECT_DOUBLE_EQ(ConstrainAngle(-29.9, 15), -15);
    EXPECT_DOUBLE_EQ(ConstrainAngle(91, 2.5), 90);
}

TEST_F(SelectionToolTest, StaysOnTheMatWhenAsked) {
    AppSettings.keep_drag_objects_on_mat = true;
    hand.Click(3, 4);
    hand.Drag(3, 4, -9, 30);
    EXPECT_NEAR(box.GetX(), -2, 1e-9);
    EXPECT_NEAR(box.GetY(), 12, 1e-9);
}

TEST_F(SelectionToolTest, ABandTakesWhatLiesInsideOrWithShiftWhatItTouches) {
    CRV_VexoObject& other = workspace.AddBox("other", 5, 3);
    const ObjectList& selected = workspace.GetPage()->selection.Objects();
    hand.Drag(5.5, 6, 1, 2);
    EXPECT_THAT(selected, ElementsAre(&box));
    hand.Drag(5.5, 6, 1, 2, true);
    EXPECT_THAT(selected, ElementsAre(&box, &other));
    EXPECT_FALSE(hand.tool.GetOverlay().band);
}

TEST_F(SelectionToolTest, HandlesShowWhatTheyDoAndATurnLeavesNoTextBehind) {
    constexpr struct {
        MatDragMode mode;
        MatCursor cursor;
    } kCases[] = {{MatDragMode::Move, MatCursor::Move},
                  {MatDragMode::MoveVertically, MatCursor::ResizeVertically},
                  {MatDragMode::ScaleWidth, MatCursor::ResizeHorizontally},
                  {MatDragMode::Scale, MatCursor::ResizeFalling}};
    workspace.Select({&box});
    for (const auto& each : kCases) {
        const CRV_Point at = HandleAt(workspace, each.mode);
        EXPECT_EQ(hand.Move(at.x, at.y).cursor, each.cursor);
    }
    workspace.SetStatusText("Selection Tool");
    const CRV_Point at = HandleAt(workspace, MatDragMode::Rotate);
    hand.Press(at.x, at.y);
    hand.Move(at.x, at.y + 1);
    EXPECT_EQ(workspace.status_text.substr(0, 8), "Rotate (");
    hand.Release(at.x, at.y + 1);
    EXPECT_EQ(workspace.status_text, "Selection Tool");
}

}  // namespace
