/*
 * Checks that the transform calls of shape objects carry outline nodes to the places plain 3x3
 * matrix algebra gives, and that the stored bounds follow along. The tests build small outlines,
 * note where the nodes are, run the calls and compare by distance. Lengths passed to the objects'
 * own calls are 96 times coarser than node coordinates, while bounds and matrices use the nodes'
 * units directly. Edits are measured as growth of one global counter, so only differences in it
 * mean something.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "document/object/object_makers.h"
#include "foundation/matrix.h"
#include "tests/document/outlines.h"

namespace {

// Translate(1, 0) adds 96 to the x of each node, so lengths have to be multiplied by this before
// they go into a matrix.
constexpr double kUnit = 96.0;

// Points are row vectors here, with the translation in entries 6 and 7, so the left factor of a
// product acts first: centre to origin, turn, then back.
CRV_Matrix3 TurnAbout(CRV_Point centre, double degrees, double skew) {
    const double a = degrees * std::numbers::pi / 180, b = skew * std::numbers::pi / 180;
    const CRV_Matrix3 to_origin{{1, 0, 0, 0, 1, 0, -centre.x, -centre.y, 1}};
    // The first angle shapes the new x and the second the new y: x' = x cos a + y sin a, y' = y
    // cos b - x sin b. Equal angles give a plain rotation.
    const CRV_Matrix3 turn{{std::cos(a), -std::sin(b), 0, std::sin(a), std::cos(b), 0, 0, 0, 1}};
    const CRV_Matrix3 back{{1, 0, 0, 0, 1, 0, centre.x, centre.y, 1}};
    return MatrixMultiply3x3(MatrixMultiply3x3(to_origin, turn), back);
}

void ExpectBoxAround(const CRV_VexoObject& object) {
    // Leaves room for DrawnBox, which samples the curves and can miss their true extremes by a
    // little.
    constexpr double kNear = 0.01;
    const CRV_Bounds box = DrawnBox(object);
    EXPECT_NEAR(object.bounds.min_x, box.min_x, kNear);
    EXPECT_NEAR(object.bounds.min_y, box.min_y, kNear);
    EXPECT_NEAR(object.bounds.max_x, box.max_x, kNear);
    EXPECT_NEAR(object.bounds.max_y, box.max_y, kNear);
}

class CountedEdits {
public:
    [[nodiscard]] int Take() {
        const int edits = VexoModificationCounter - seen_;
        // Moves the mark forward, so the next call counts only the edits made after this one.
        seen_ = VexoModificationCounter;
        return edits;
    }

private:
    int seen_ = VexoModificationCounter;
};

}  // namespace

TEST(ObjectTransform, RandomStepsEqualThePlainMatrixProduct) {
    std::mt19937 random(11);
    std::uniform_real_distribution<double> number(-2, 2);
    for (int round = 0; round < 100; ++round) {
        const auto shape = MakeRandomShape(random);
        const std::vector<CRV_Point> drawn = Places(*shape);
        // A default matrix is the identity, which makes it the right start for a running product
        // and the right factor for steps that move nothing.
        CRV_Matrix3 expected;
        for (int step = 0; step < 12; ++step) {
            const double a = number(random), b = number(random);
            CRV_Matrix3 matrix;
            switch (random() % 5) {
                case 0:
                    shape->Translate(a, b);
                    matrix = {{1, 0, 0, 0, 1, 0, a * kUnit, b * kUnit, 1}};
                    break;
                case 1:
                    shape->SetRotationCenter(a, b);
                    // The centre is set in the object's own units, the angles in degrees, each
                    // between -80 and 80.
                    shape->RotateSkew(40 * a, 40 * b);
                    matrix = TurnAbout({a * kUnit, b * kUnit}, 40 * a, 40 * b);
                    break;
                case 2:
                    // The factors stay between 0.5 and 1.5, so the shape is never flattened or
                    // mirrored. Scaling is about the origin, hence no translation in the matrix.
                    shape->Scale(1 + a / 4, 1 + b / 4);
                    matrix = {{1 + a / 4, 0, 0, 0, 1 + b / 4, 0, 0, 0, 1}};
                    break;
                case 3:
                    // With a and b within 2 of zero the determinant 1 - ab / 9 is at least 5 / 9,
                    // so this matrix can be inverted. Its translation is already in internal
                    // units.
                    matrix = {{1, a / 3, 0, b / 3, 1, 0, 9 * a, 9 * b, 1}};
                    shape->ApplyMatrix(matrix, true);
                    break;
                default:
                    // Baking must not move anything, so the matrix stays the identity.
                    if (random() % 2) shape->BakeTransform();
                    break;
            }
            // The new step goes on the right because it acts after all earlier ones.
            expected = MatrixMultiply3x3(expected, matrix);
        }
        std::vector<CRV_Point> places;
        for (const CRV_Point point : drawn) places.push_back(Mapped(expected, point));
        // A shape that lost or gained nodes fails here too, since its distance is then reported as
        // 1e300.
        EXPECT_LT(FarthestFrom(*shape, places), 1e-6);
        ExpectBoxAround(*shape);
    }
}

TEST(ObjectBounds, FollowTheCurvesThroughEveryChange) {
    CRV_VexoObjectShape arch;
    ObjectMoveTo(arch, 0, 100);
    arch.PathCurveTo(0, -100, 100, -100, 100, 100);
    // The curve peaks at its middle: y = 100/8 - 3 * 100/8 - 3 * 100/8 + 100/8 = -50. The handles
    // at -100 must not widen the box.
    EXPECT_EQ(arch.bounds, (CRV_Bounds{0, -50, 100, 100})) << "while it is drawn";
    arch.Translate(1, 0);
    EXPECT_NEAR(arch.GetY(), -50 / kUnit, 1e-9);

    // Upside down the handles stand where others stood.
    arch.PathCurveTo(60, 300, 40, 300, 0, 100);
    arch.UpdateGeometry();
    arch.ShiftAndFlipNodes(0, 0, 0, 200, true);
    ExpectBoxAround(arch);
    arch.Translate(0, 1);
    ExpectBoxAround(arch);
    // The third entry makes the divisor 1 + 0.001 x, so a point at x = 100 is divided by 1.1 and
    // straight scaling of the old box would not do.
    arch.ApplyProjectiveToNodes({{1, 0, 0.001, 0, 1, 0, 0, 0, 1}}, true);
    ExpectBoxAround(arch);
    arch.Translate(1, 1);
    ExpectBoxAround(arch);
}

TEST(ObjectTransform, PositiveAnglesTurnUpwards) {
    const auto box = MakeBox(96, 96, 96, 10);
    box->SetRotationCenter(1, 1);
    box->RotateBy(90);
    // The corner at (192, 96) lies 96 to the right of the centre and ends 96 above it, because y
    // grows downwards.
    EXPECT_NEAR(box->sub_paths.front()->nodes[1].x, 96, 1e-9);
    EXPECT_NEAR(box->sub_paths.front()->nodes[1].y, 0, 1e-9);
}

TEST(ObjectTransform, SizesFollowTheSideThatWasChanged) {
    struct Case {
        double width, height;
        bool keep;
        double expected_width, expected_height;
    };
    // The box starts as 1 by 1. With the ratio kept, the side that differs from its old size
    // leads, and the width wins when both differ. A width of 0 is ignored.
    for (const Case& c : {Case{2, 1, true, 2, 2},
                          {1, 3, true, 3, 3},
                          {2, 5, true, 2, 2},
                          {2, 5, false, 2, 5},
                          {0, 3, false, 1, 3}}) {
        const auto box = MakeBox(0, 0, 96, 96);
        box->keep_aspect_ratio = c.keep;
        box->SetSize(c.width, c.height);
        EXPECT_NEAR(box->GetWidth(), c.expected_width, 1e-9);
        EXPECT_NEAR(box->GetHeight(), c.expected_height, 1e-9);
    }
    // No factor can stretch a height of 0 to 2, so the line has to stay flat.
    const auto line = MakeBox(10, 10, 96, 0);
    line->SetSize(2, 2);
    EXPECT_EQ(line->GetHeight(), 0);

    const auto shape = MakeBox(48, 96, 96, 192);
    // The box spans 48 to 144 and is mirrored about its own middle: its left side stays at 0.5,
    // while the first node goes from 48 to 144.
    shape->FlipHorizontal();
    EXPECT_NEAR(shape->GetX(), 0.5, 1e-9);
    EXPECT_NEAR(shape->sub_paths.front()->nodes.front().x, 144, 1e-9);
}

TEST(ObjectTransform, AlignsToTheSidesOfARectangle) {
    const auto box = MakeBox(0, 0, 192, 96);
    // The box is 2 by 1 units, so centred in 10 it starts at (10 - 2) / 2 = 4, at the right at 8,
    // and in the middle vertically at 4.5.
    box->AlignHorizontally(AlignMode::Centre, {0, 0, 10, 10});
    EXPECT_NEAR(box->GetX(), 4, 1e-9);
    box->AlignHorizontally(AlignMode::Right, {0, 0, 10, 10});
    box->AlignVertically(AlignMode::Middle, {0, 0, 10, 10});
    EXPECT_NEAR(box->GetX(), 8, 1e-9);
    EXPECT_NEAR(box->GetY(), 4.5, 1e-9);
}

TEST(ObjectTransform, ACancelledMoveLeavesTheObjectWhereItWas) {
    std::mt19937 random(5);
    const auto shape = MakeRandomShape(random);
    // Moves the shape before saving, so that restoring has to bring back this state and not the
    // untouched one.
    shape->Translate(1, 1);
    const std::vector<CRV_Point> before = Places(*shape);
    shape->SaveTransform();
    shape->RotateBy(33);
    shape->Scale(2, 3);
    shape->RestoreSavedTransform();
    EXPECT_LT(FarthestFrom(*shape, before), 1e-9);
}

TEST(ObjectTransform, ADistortionThatMeetsTheHorizonStaysFinite) {
    const auto box = MakeBox(0, 0, 100, 100);
    CountedEdits edits;
    // Even an identity counts as one edit here, unlike in ApplyMatrix.
    box->ApplyProjectiveToNodes({}, false);
    EXPECT_EQ(edits.Take(), 1);
    // The divisor 1 - 0.01 x reaches 0 at the right side, x = 100, where a plain division would
    // give infinite places.
    box->ApplyProjectiveToNodes({{1, 0, -0.01, 0, 1, 0, 0, 0, 1}}, true);
    for (const CRV_Point point : Places(*box)) {
        EXPECT_TRUE(std::isfinite(point.x) && std::isfinite(point.y));
    }
}

TEST(ObjectTransform, CountsOnlyWhatMoves) {
    const auto box = MakeBox(0, 0, 9, 9);
    CountedEdits edits;
    box->Translate(0, 0);
    box->Scale(1, 1);
    box->RotateBy(0);
    box->ApplyMatrix({}, true);
    EXPECT_EQ(edits.Take(), 0);
    // The box starts at y = 0, so both calls move it, and together they must count exactly two
    // edits.
    box->Translate(1, 0);
    box->SetY(5);
    EXPECT_EQ(edits.Take(), 2);
}

TEST(ObjectBounds, TestsOfPointsAndRectangles) {
    const auto box = MakeBox(96, 96, 96, 96);
    EXPECT_TRUE(box->IsInRect(0.5, 0.5, 2, 2, true));
    // The box covers 1 to 2 on both axes and the rectangle ends at 0.5 + 1.5 = 2, so sharing a
    // side isn't enough to be inside. For intersecting, touching at the corner (2, 2) is enough.
    EXPECT_FALSE(box->IsInRect(0.5, 0.5, 1.5, 1.5, true)) << "ends on the rectangle's side";
    EXPECT_TRUE(box->IntersectsRect(2, 2, 1, 1));
    EXPECT_TRUE(box->IntersectsRect(3, 3, -1, -1)) << "drawn from its lower right corner";
    EXPECT_FALSE(box->IntersectsRect(2.01, 0, 1, 9));

    const auto line = MakeBox(0, 96, 96, 0);
    // The line lies at y = 1. A point 0.009 below it, 0.864 internal units, still hits; one 0.02
    // below, 1.92 internal units, misses.
    EXPECT_TRUE(line->HitTestBounds(0.5, 1.009, 0, 0));
    EXPECT_FALSE(line->HitTestBounds(0.5, 1.02, 0, 0));
}

TEST(ObjectTransform, BakedLettersStayWhereTheyStand) {
    const auto letter = MakeBox(0, 0, 96, 96);
    MatrixScale(letter->base_matrix, 2, 1);
    MatrixTranslate(letter->secondary_matrix, 0, 50);
    letter->Translate(1, 1);
    const std::vector<CRV_Point> before = Places(*letter);
    letter->BakeTransform();
    EXPECT_LT(FarthestFrom(*letter, before), 1e-9);
    // The places must hold after a further call as well, so nothing of the baked matrices may be
    // applied twice.
    letter->Translate(0, 0);
    EXPECT_LT(FarthestFrom(*letter, before), 1e-9);
}

TEST(ObjectTransform, DistortingAShadowKeepsTheOutlineBehindIt) {
    const auto box = MakeBox(0, 0, 96, 96);
    box->decorations.shadow_outline = MakeBox(-5, -5, 106, 106);
    box->appearance.style = ObjectStyle::Shadow;
    box->ApplyProjectiveToNodes({{2, 0, 0, 0, 1, 0, 0, 0, 1}}, true);
    // The object's own outline has to be distorted along with the separate shadow outline: its
    // corner at x = 96 is doubled.
    EXPECT_DOUBLE_EQ(box->sub_paths[0]->nodes[2].source_x, 192) << "files keep this one";
}
