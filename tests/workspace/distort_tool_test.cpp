#include "workspace/tools/distort_tool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "document/object/object.h"
#include "geometry/engine_object.h"
#include "objects/special_objects.h"
#include "tests/workspace/hand.h"
#include "tests/workspace/kinds_of_things.h"
#include "tests/workspace/mat_look.h"
#include "workspace/undo/edit_command.h"

namespace {

// The eight numbers of the mapping, from the two equations that each pin gives.
std::array<double, 8> SolveMapping(const DistortPins& from, const DistortPins& to) {
    double rows[8][9]{};
    for (int pin = 0; pin < 4; ++pin) {
        const auto [x, y] = from[static_cast<std::size_t>(pin)];
        const auto [u, v] = to[static_cast<std::size_t>(pin)];
        const double first[9]{x, y, 1, 0, 0, 0, -x * u, -y * u, u};
        const double second[9]{0, 0, 0, x, y, 1, -x * v, -y * v, v};
        std::ranges::copy(first, rows[2 * pin]);
        std::ranges::copy(second, rows[2 * pin + 1]);
    }
    for (int step = 0; step < 8; ++step) {
        int best = step;
        for (int row = step; row < 8; ++row)
            if (std::abs(rows[row][step]) > std::abs(rows[best][step])) best = row;
        std::swap(rows[step], rows[best]);
        for (int row = 0; row < 8; ++row) {
            if (row == step) continue;
            const double factor = rows[row][step] / rows[step][step];
            for (int column = step; column < 9; ++column)
                rows[row][column] -= factor * rows[step][column];
        }
    }
    std::array<double, 8> numbers{};
    for (std::size_t i = 0; i < 8; ++i) numbers[i] = rows[i][8] / rows[i][i];
    return numbers;
}

CRV_Point Map(const std::array<double, 8>& m, CRV_Point p) {
    const double w = m[6] * p.x + m[7] * p.y + 1;
    return {(m[0] * p.x + m[1] * p.y + m[2]) / w, (m[3] * p.x + m[4] * p.y + m[5]) / w};
}

class DistortToolTest : public ::testing::Test {
protected:
    void Choose() {
        hand.tool.FollowPage();
        ASSERT_TRUE(hand.tool.GetOverlay().pins);
    }
    [[nodiscard]] DistortPins Pins() { return hand.tool.GetOverlay().pins.value(); }
    // Inches.
    void Pull(std::size_t pin, double x, double y) {
        const CRV_Point at = Pins()[pin] * (1 / InternalUnitsPerInch);
        hand.Drag(at.x, at.y, x, y);
        hand.tool.FollowPage();
    }
    std::vector<CRV_Point> Nodes() {
        std::vector<CRV_VexoObject*> objects;
        PageCollectObjects(*workspace.GetPage(), objects);
        std::vector<CRV_Point> nodes;
        for (const CRV_VexoObject* const object : objects)
            for (const CRV_Point place : Places(*object)) nodes.push_back(place);
        return nodes;
    }

    DefaultPreferences preferences;
    OpenWorkspace workspace;
    Hand<DistortTool> hand{workspace};
};

TEST_F(DistortToolTest, ObjectsGoAlongWithTheFourPins) {
    CRV_VexoObject& first = workspace.AddBox("first", 2, 2, 2);
    CRV_VexoObject& second = workspace.AddBox("second", 5, 3, 1);
    first.RotateBy(20);
    workspace.Select({&first, &second});
    Choose();
    const DistortPins frame = Pins();
    const std::vector<CRV_Point> before = Nodes();
    Pull(2, 7.5, 6);
    Pull(0, 1, 2.5);
    Pull(1, 5, 1);
    const std::array<double, 8> mapping = SolveMapping(frame, Pins());
    const std::vector<CRV_Point> after = Nodes();
    ASSERT_EQ(after.size(), before.size());
    for (std::size_t i = 0; i < after.size(); ++i) {
        const CRV_Point expected = Map(mapping, before[i]);
        EXPECT_NEAR(after[i].x, expected.x, 1e-6 * InternalUnitsPerInch);
        EXPECT_NEAR(after[i].y, expected.y, 1e-6 * InternalUnitsPerInch);
    }
    EXPECT_EQ(workspace.undo.GetCount(), 3U) << "a step for each pull";
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Distort");
    for (int step = 0; step < 3; ++step) WorkspaceUndo(workspace);
    const std::vector<CRV_Point> undone = Nodes();
    for (std::size_t i = 0; i < undone.size(); ++i) {
        EXPECT_NEAR(undone[i].x, before[i].x, 1e-3);
        EXPECT_NEAR(undone[i].y, before[i].y, 1e-3);
    }
}

TEST_F(DistortToolTest, ChangesNothingButByAPull) {
    CRV_VexoObject& box = workspace.AddBox("box", 2, 2, 2);
    box.Translate(1, 0);
    const CRV_Matrix3 transform = box.transform;
    workspace.Select({&box});
    Choose();
    hand.Drag(4, 2, 4, 1);  // the middle of the upper edge
    hand.Click(3, 2);       // a pin, without a pull
    hand.tool.Finish();
    EXPECT_FALSE(workspace.undo.CanUndo());
    EXPECT_EQ(box.transform, transform);

    Pull(0, 2.5, 1.5);
    const DistortPins pulled = Pins();
    hand.tool.FollowPage();
    EXPECT_EQ(Pins(), pulled) << "the frame stays";
    WorkspaceCommandStep(workspace, "Move", [](CRV_VexoPage& page) {
        SelectionNotifyParentsMoved(page.selection);
        SelectionNudgeLeft(page.selection, 1);
    });
    hand.tool.FollowPage();
    EXPECT_EQ(Pins()[0].x, Pins()[3].x) << "something else has changed: it is laid anew";

    auto line = MakeBox(0, 0, 96, 0);
    workspace.Select(
        {PageAddObject(*workspace.GetPage(), std::move(line))->Objects().front().get()});
    hand.tool.FollowPage();
    EXPECT_FALSE(hand.tool.GetOverlay().pins) << "no frame around a line";
}

TEST_F(DistortToolTest, ShadowsAndTextsOnPathsLieAsTheyDoAfterUndoAndRedo) {
    EnterPathEngine();
    EnterSpecialObjects();
    const ThingDrawer drawer(workspace);
    drawer.Ring();
    SetStyle<ObjectStyle::Shadow>(drawer);
    drawer.Wave();
    drawer.Type(U"Bo", MatToolId::TextOnPath);
    drawer.Group();
    Choose();
    Pull(0, 3, 1.5);
    const ToolWays pulled = FollowCut(*workspace.GetPage());
    WorkspaceUndo(workspace);
    EXPECT_TRUE(pulled.picture.FindDifference(FollowCut(*workspace.GetPage()).picture));
    WorkspaceRedo(workspace);
    EXPECT_FALSE(pulled.picture.FindDifference(FollowCut(*workspace.GetPage()).picture));
}

TEST_F(DistortToolTest, TheCutLineStaysOnItsPicture) {
    EnterSpecialObjects();
    for (const bool grouped : {true, false}) {
        OpenWorkspace place;
        Hand<DistortTool> distorting(place);
        const ThingDrawer drawer(place);
        CRV_VexoObject& photo = drawer.Add(drawer.Photo());
        CRV_VexoObject& line = drawer.Box(2, 2, photo.GetWidth(), photo.GetHeight());
        place.Select({&line, &photo});
        if (grouped) drawer.Group();
        SelectionTurn(drawer.Selection(), 30);
        for (const CRV_Point by : {CRV_Point{-1, 0.5}, {0.7, 0.7}}) {
            distorting.tool.FollowPage();
            const CRV_Point pin =
                distorting.tool.GetOverlay().pins.value()[0] * (1 / InternalUnitsPerInch);
            distorting.Drag(pin.x, pin.y, pin.x + by.x, pin.y + by.y);
            for (const CRV_Point corner : Places(photo)) {
                EXPECT_TRUE(std::ranges::any_of(Places(line), [&](CRV_Point node) {
                    return VectorLength(node - corner) < 0.01;
                })) << grouped;
            }
        }
    }
}

TEST_F(DistortToolTest, LettersOnAPathGoAlongWithThePins) {
    EnterPathEngine();
    EnterSpecialObjects();
    const ThingDrawer drawer(workspace);
    drawer.Wave();
    drawer.Type(U"Bo", MatToolId::TextOnPath);
    const auto letters = [&] {
        std::vector<CRV_Point> nodes;
        for (const CRV_VexoObject* const letter : PageCollectCutObjects(workspace.GetPage()))
            for (const CRV_Point place : Places(*letter)) nodes.push_back(place);
        return nodes;
    };
    Choose();
    const DistortPins frame = Pins();
    const std::vector<CRV_Point> before = letters();
    Pull(0, 3, 1.5);
    const std::array<double, 8> mapping = SolveMapping(frame, Pins());
    const std::vector<CRV_Point> after = letters();
    ASSERT_EQ(after.size(), before.size());
    for (std::size_t i = 0; i < after.size(); ++i)
        EXPECT_LT(VectorLength(after[i] - Map(mapping, before[i])), 0.01) << i;
}

TEST_F(DistortToolTest, NoPullLosesAnything) {
    std::mt19937 random(7);
    std::uniform_real_distribution<double> anywhere(0, 12);
    // Its handles reach out of the frame.
    workspace.Select(
        {PageAddObject(*workspace.GetPage(), MakeRandomShape(random))->Objects().front().get()});
    Choose();
    for (int pull = 0; pull < 100; ++pull) {
        Pull(random() % 4, anywhere(random), anywhere(random));
        for (const CRV_Point node : Nodes()) {
            ASSERT_TRUE(std::isfinite(node.x) && std::isfinite(node.y));
            ASSERT_LE(std::hypot(node.x, node.y), 1e5) << "pull " << pull;
        }
        ASSERT_TRUE(MayStandThere(Pins(), Pins(), {600, 600, 600, 600}));
    }
}

}  // namespace
