/*
 * Checks which stretches of a cutting line CRV_VexoObjectWeedBox keeps when it meets shapes. The
 * tests work in inches, while the document's coordinates have 96 units to the inch, so the helpers
 * convert on the way in and InInches converts the pieces back. The box must be set around its
 * source before lines are added, because its bounds give the lines their ends. One test uses a
 * fixed layout with worked numbers, one compares random layouts with a simple geometric model, and
 * one looks at the box's size alone.
 */
#include "objects/weeding/weed_box.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "document/object/object_makers.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "geometry/engine_object.h"
#include "tests/document/outlines.h"

namespace {

using Pieces = std::vector<std::pair<double, double>>;

// Inches.
std::unique_ptr<CRV_VexoObject> Square(double x, double y, double side) {
    return MakeBox(x * 96, y * 96, side * 96, side * 96);
}

// The outer circle goes in first. The random test depends on that, as it reads sub_paths.front()
// for the size, and on the count of two sub-paths to tell a ring from a square.
std::unique_ptr<CRV_VexoObject> Ring(double x, double y, double radius, double hole) {
    auto ring = std::make_unique<CRV_VexoObjectShape>();
    for (const double r : {radius, hole})
        ObjectAddCircle(*ring, {(x - r) * 96, (y - r) * 96, (x + r) * 96, (y + r) * 96});
    ObjectFinishPaths(*ring);
    return ring;
}

// Rounds to a thousandth of an inch so that the doubles can be compared exactly. A null line gives
// an empty list, the same as a line without pieces.
Pieces InInches(const CRV_VexoWeedLine* line) {
    Pieces pieces;
    if (!line) return pieces;
    for (const auto& [from, to] : line->pieces)
        pieces.emplace_back(std::round(from / 96 * 1e3) / 1e3, std::round(to / 96 * 1e3) / 1e3);
    return pieces;
}

TEST(WeedBox, LinesCoverWhatTheirKindSays) {
    // Square spans 1 to 2 both ways, the ring 3 to 5 across with its hole from 3.5 to 4.5, and
    // inner lies wholly inside square. The shapes reach from 1 to 5 and 0.5 to 2.5, so a margin of
    // 0.5 makes the box 0.5 to 5.5 by 0 to 3.
    const auto square = Square(1, 1, 1), ring = Ring(4, 1.5, 1, 0.5),
               inner = Square(1.25, 1.25, 0.5);
    CRV_VexoObjectWeedBox box({square.get(), ring.get(), inner.get()});
    ASSERT_TRUE(box.SetBoxAroundSource(0.5));
    const auto pieces = [&](WeedLineKind kind, double x, double y) {
        return InInches(box.AddLine({x, y}, kind, true));
    };
    using enum WeedLineKind;
    // The hole counts as waste for AllWaste but not for AroundShapes, and inner doesn't split the
    // stretch from 1 to 2. At y = 2, half an inch from the ring's centre, half the chord is sqrt(1
    // - 0.25) = 0.866, hence 4 - 0.866 = 3.134 and 4.866.
    EXPECT_EQ(pieces(AroundShapes, 0.7, 1.5), (Pieces{{0.5, 1}, {2, 3}, {5, 5.5}}));
    EXPECT_EQ(pieces(AllWaste, 0.7, 1.5), (Pieces{{0.5, 1}, {2, 3}, {3.5, 4.5}, {5, 5.5}}));
    EXPECT_EQ(pieces(InsideShapes, 0.7, 1.5), (Pieces{{1, 2}, {3, 3.5}, {4.5, 5}}));
    EXPECT_EQ(pieces(OneGap, 2.5, 1.5), (Pieces{{2, 3}}));
    EXPECT_EQ(pieces(OneGap, 1.5, 1.5), Pieces{}) << "inside a shape there is no gap";
    // Through a corner and along a side.
    EXPECT_EQ(pieces(AroundShapes, 0.7, 2), (Pieces{{0.5, 3.134}, {4.866, 5.5}}));
    EXPECT_EQ(InInches(box.AddLine({0.5, 0.1}, AllWaste, false)), (Pieces{{0, 3}}));

    EXPECT_EQ(box.AddLine({1, 9}, AllWaste, true), nullptr);
    // The reach of a line ends somewhere between 2 and 3.01 units from it.
    EXPECT_NE(box.FindLineAt({3, 1.5 + 2.0 / 96}), nullptr);
    EXPECT_EQ(box.FindLineAt({3, 1.5 + 3.01 / 96}), nullptr);
    // Lines outlive a change of the box and are fitted to it again: with a margin of 1 the left
    // end moves from 0.5 to 0.
    ASSERT_TRUE(box.SetBoxAroundSource(1));
    EXPECT_EQ(InInches(box.GetLines().front().get()).front(), std::pair(0.0, 1.0));

    const auto shape = box.BuildWeedObject();
    EXPECT_EQ(shape->name, "<Weeding>");
    EXPECT_TRUE(shape->sub_paths.front()->closed);
}

// Wherever shapes lie, no line enters one, and together with the shapes the lines leave no gap.
TEST(WeedBox, NoLineEntersAShapeAndNoneIsMissing) {
    std::mt19937 random(4);
    std::uniform_real_distribution<double> place(0, 4), size(0.2, 1.5);
    for (int round = 0; round < 40; ++round) {
        std::vector<std::unique_ptr<CRV_VexoObject>> shapes;
        std::vector<CRV_VexoObject*> source;
        for (int i = 0; i < 5; ++i) {
            // Round numbers, so that corners often lie on a line.
            const double x = std::round(place(random) * 4) / 4,
                         y = std::round(place(random) * 4) / 4;
            // Sides come out in quarter inches too, from 0.5 to 1.75. Radii stay unrounded and are
            // at least 0.2, so the hole of 0.1 always fits.
            shapes.push_back(i % 2 ? Square(x, y, std::round(size(random) * 4 + 1) / 4)
                                   : Ring(x, y, size(random), 0.1));
            source.push_back(shapes.back().get());
        }
        CRV_VexoObjectWeedBox box(source);
        ASSERT_TRUE(box.SetBoxAroundSource(0.25));
        for (double y = 0.25; y < 4; y += 0.25) {
            const CRV_VexoWeedLine* const line =
                box.AddLine({0, y}, WeedLineKind::AroundShapes, true);
            if (!line) continue;
            // The odd start and step keep samples off the quarter-inch grid when the box itself
            // starts on it; right on a side, a piece would end there and the comparison would mean
            // nothing.
            for (double x = box.GetBox().min_x + 0.013; x < box.GetBox().max_x; x += 0.027) {
                bool in_shape = false, at_edge = false;
                for (const CRV_VexoObject* const shape : source) {
                    const auto* const outer = shape->sub_paths.front().get();
                    const CRV_Bounds b = SubPathGetBounds(*outer);
                    const double cx = (b.min_x + b.max_x) / 2 - x * 96;
                    const double cy = (b.min_y + b.max_y) / 2 - y * 96, half = b.Width() / 2;
                    at_edge |= std::abs(std::hypot(cx, cy) - half) < 0.1;
                    // A ring counts as filled, since AroundShapes leaves its hole out. A square
                    // owns its side at the smaller y but not the other: for one from 1 to 2, y = 1
                    // gives cy = 48 = half, inside, and y = 2 gives cy = -48, outside. So a line
                    // may run along the latter.
                    in_shape |= shape->sub_paths.size() == 2
                                    ? std::hypot(cx, cy) < half
                                    : std::abs(cx) < half && cy <= half && cy > -half;
                }
                const bool on_line = std::ranges::any_of(line->pieces, [&](const auto& piece) {
                    return piece.first <= x * 96 && x * 96 <= piece.second;
                });
                // Circles are curves that come close to one.
                if (at_edge) continue;
                // Exactly one of the two must hold: both would be a cut through a shape, neither a
                // gap in the line.
                ASSERT_NE(in_shape, on_line) << x << ' ' << y << " round " << round;
            }
        }
    }
}

TEST(WeedBox, KeepsClearOfAShadow) {
    EnterPathEngine();
    const auto square = Square(1, 1, 1);
    square->SetShadowLength(0.5);
    square->SetStyle(ObjectStyle::Shadow, true);
    SetPathEngine(nullptr);
    CRV_VexoObjectWeedBox box({square.get()});
    ASSERT_TRUE(box.SetBoxAroundSource(0.25));
    // The shadow widens the square from 1 to 2 into 0.5 to 2.5, and the margin of 0.25 comes on
    // top of that.
    EXPECT_NEAR(box.GetBox().min_x, 0.25, 0.01);
    EXPECT_NEAR(box.GetBox().max_y, 2.75, 0.01);
}

}  // namespace
