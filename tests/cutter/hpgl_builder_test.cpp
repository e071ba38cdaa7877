#include "cutter/hpgl_builder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "tests/cutter/cut_lines.h"

namespace {

constexpr double kPi = std::numbers::pi;

void AddLine(CRV_VexoHpglCommandBuilder& builder, const CutLine& line, bool closed) {
    builder.MoveTo(line[0]);
    for (std::size_t i = 1; i < line.size(); ++i) builder.LineTo(line[i - 1], line[i]);
    builder.Finish(closed);
}

// A circle of four curves, from its right on.
void AddCircle(CRV_VexoHpglCommandBuilder& builder, CRV_Point centre, double radius) {
    constexpr double kArm = 0.5522847498;
    builder.MoveTo(centre + CRV_Point{radius, 0});
    CRV_Point out{radius, 0};
    for (int i = 0; i < 4; ++i) {
        const CRV_Point next{-out.y, out.x};
        builder.CurveTo(centre + out, centre + out + next * kArm, centre + next + out * kArm,
                        centre + next);
        out = next;
    }
    builder.Finish(true);
}

CutLine Circle(CRV_Point centre, double radius, int pieces = 720) {
    CutLine line;
    for (int i = 0; i <= pieces; ++i) {
        const double angle = i % pieces * 2 * kPi / pieces;
        line.push_back(centre + CRV_Point{std::cos(angle), std::sin(angle)} * radius);
    }
    return line;
}

CutLines CutPaths(const CRV_VexoHpglCommandBuilder& builder) {
    CutLines paths;
    for (const HpglCommand& command : builder.GetCommands()) {
        const auto* const path = std::get_if<HpglCutPath>(&command);
        if (path != nullptr) paths.push_back(path->points);
    }
    return paths;
}

CRV_VexoHpglCommandBuilder Builder(BladeCompensation compensation) {
    CRV_VexoHpglCommandBuilder builder;
    builder.SetCompensation(compensation);
    EXPECT_TRUE(builder.Begin());
    return builder;
}

constexpr BladeCompensation kBlade{12, 40, true};
constexpr BladeCompensation kPen{12, 40, false};

const CutLine kSquare{{100, 100}, {1100, 100}, {1100, 1100}, {100, 1100}, {100, 100}};
const CutLine kStar{{500, 0},   {620, 340}, {980, 345}, {690, 560}, {795, 905}, {500, 700},
                    {205, 905}, {310, 560}, {20, 345},  {380, 340}, {500, 0}};

}  // namespace

TEST(HpglBuilder, APenFollowsTheDrawingItself) {
    CRV_VexoHpglCommandBuilder builder = Builder(kPen);
    AddLine(builder, kSquare, true);
    AddCircle(builder, {600, 600}, 300);
    builder.MoveTo({5, 5});
    builder.Finish(false);

    const auto paths = CutPaths(builder);
    ASSERT_EQ(paths.size(), 2U);
    EXPECT_EQ(paths[0], kSquare);
    EXPECT_LT(DeviationFrom(WalkAlong(paths[1], 1), Circle({600, 600}, 300)).most, 1);
}

TEST(HpglBuilder, ALineGoesOnByTheBladesOffset) {
    CRV_VexoHpglCommandBuilder builder = Builder(kBlade);
    AddLine(builder, {{0, 0}, {0, 500}}, false);
    EXPECT_EQ(CutPaths(builder).at(0), (CutLine{{0, 12}, {0, 512}}));
    // The pen goes to its start twice: the first path has no direction to turn from.
    EXPECT_EQ(builder.GetCommandCount(), 3);
}

// Or the piece would hang on where its outline begins.
TEST(HpglBuilder, AClosedPathIsCutOnBeyondItsStart) {
    for (const double overcut : {0, 40, 1500}) {
        CRV_VexoHpglCommandBuilder builder = Builder({0, overcut, true});
        AddLine(builder, kSquare, true);
        const CutLine path = CutPaths(builder).at(0);
        double length = 0;
        for (std::size_t i = 1; i < path.size(); ++i) length += VectorLength(path[i] - path[i - 1]);
        EXPECT_NEAR(length, 4000 + overcut, 1e-6);
    }
}

// Before a line that leaves in another direction; else it would nick what lies beside its start.
TEST(HpglBuilder, TheBladeIsTurnedInTheMaterial) {
    struct Case {
        double before, after;  // degrees
        bool turns;
    };
    for (const auto [before, after, turns] :
         {Case{90, 90, false}, Case{90, 270, true}, Case{45, 57, true}, Case{45, 53, false},
          Case{1, 359, false}, Case{6, 354, true}}) {
        CRV_VexoHpglCommandBuilder builder = Builder(kBlade);
        for (const double degrees : {before, after}) {
            const double angle = degrees * kPi / 180;
            AddLine(builder, {{0, 0}, CRV_Point{std::cos(angle), std::sin(angle)} * 500}, false);
        }
        const bool turned = std::ranges::any_of(builder.GetCommands(), [](const auto& command) {
            return std::holds_alternative<BladeSwivel>(command);
        });
        EXPECT_EQ(turned, turns) << before << " to " << after;
    }
}

TEST(HpglBuilder, DetailsOfTinyPiecesStay) {
    struct Case {
        double radius;
        int pieces;
    };
    for (const auto [radius, pieces] : {Case{8, 100}, Case{3, 400}, Case{500, 10'000}}) {
        CRV_VexoHpglCommandBuilder builder = Builder(kPen);
        CutLine line;
        for (int i = 0; i <= pieces; ++i) {
            const double angle = i % pieces * 2 * kPi / pieces;
            line.push_back(CRV_Point{std::cos(angle), std::sin(angle)} * radius);
        }
        AddLine(builder, line, true);
        const auto paths = CutPaths(builder);
        ASSERT_EQ(paths.size(), 1U) << radius;
        EXPECT_LT(DeviationFrom(line, paths[0]).most, 2.9) << radius;
        EXPECT_EQ(paths[0].front(), paths[0].back()) << radius;
    }
    CRV_VexoHpglCommandBuilder builder = Builder(kPen);
    AddLine(builder, {{0, 0}, {100, 0}, {101.5, 1}}, false);
    EXPECT_EQ(CutPaths(builder).at(0).back(), (CRV_Point{101.5, 1}));
}

TEST(HpglBuilder, AClosedPathBeginsWhereItRunsAsTheBladePoints) {
    struct Case {
        BladeCompensation tool;
        bool first;
        double start;  // degrees
    };
    for (const auto& [tool, first, start] :
         {Case{kBlade, false, 350}, Case{kBlade, true, 350}, Case{kPen, false, 80}}) {
        CRV_VexoHpglCommandBuilder builder = Builder(tool);
        if (!first) AddLine(builder, {{0, 0}, {500, 10}}, false);
        const CRV_Point along = CRV_Point{std::cos(kPi / 18), -std::sin(kPi / 18)} * 1000;
        const CRV_Point across{-along.y, along.x};
        AddLine(builder, {{0, 0}, along, along + across, across, {0, 0}}, true);
        const CutLine path = CutPaths(builder).back();
        EXPECT_NEAR(FullDirection(path[0], path[1]), start, 0.1) << first;
    }
}

// The knife itself has to follow the outline, not its holder, from the start of each line on.
TEST(HpglBuilder, TheTrailingBladeFollowsTheOutline) {
    CRV_VexoHpglCommandBuilder builder = Builder(kBlade);
    constexpr CRV_Point kMiddle{600, 600};
    const CutLine eye = Circle(kMiddle, 20, 30);  // of a letter of 3 mm
    // The overcut ends at its second corner, but for the rounding of these numbers.
    constexpr double kNear = 100.7, kFar = kNear + 40;
    const CutLine hole{{kNear, kNear}, {kFar, kNear}, {kFar, kFar}, {kNear, kFar}, {kNear, kNear}};
    const CutLines outlines{kSquare, kStar, Circle(kMiddle, 300), Circle(kMiddle, 20), eye,
                            hole,    kStar};
    AddLine(builder, kSquare, true);
    AddLine(builder, kStar, true);
    AddCircle(builder, kMiddle, 300);
    AddCircle(builder, kMiddle, 20);
    AddLine(builder, eye, true);
    AddLine(builder, hole, true);
    AddLine(builder, kStar, true);

    TrailingBlade blade(kBlade.offset);
    std::size_t number = 0;
    for (const HpglCommand& command : builder.GetCommands()) {
        if (const auto* const swivel = std::get_if<BladeSwivel>(&command)) {
            blade.Cut(swivel->points);
        }
        const auto* const path = std::get_if<HpglCutPath>(&command);
        if (path == nullptr) continue;
        const CutLine& outline = outlines.at(number);
        const CutLine cut = blade.Cut(path->points);
        const Deviation off = DeviationFrom(cut, outline);
        EXPECT_LT(off.mean, 1.5) << number;
        EXPECT_LT(off.most, 3) << number;
        EXPECT_LT(DeviationFrom(WalkAlong(outline, 5), cut).most, 2) << number << " is left out";
        ++number;
    }
    EXPECT_EQ(number, outlines.size());
}

// A round end meets the side without a corner. Led askew from there on, the blade would make the
// stripe wider at one end.
TEST(HpglBuilder, ANarrowStripeWithRoundEndsHasStraightSides) {
    constexpr double kLength = 9600, kRadius = 30;
    CutLine stripe;
    for (int i = 0; i < 14; ++i) {
        const double angle = (i < 7 ? i - 3 : i - 4) * kPi / 6;
        stripe.push_back(CRV_Point{i < 7 ? kLength : 0, 0} +
                         CRV_Point{std::cos(angle), std::sin(angle)} * kRadius);
    }
    stripe.push_back(stripe[0]);
    for (const double offset : {8, 18, 36}) {
        CRV_VexoHpglCommandBuilder builder = Builder({offset, 40, true});
        AddLine(builder, stripe, true);
        CutLine sides = TrailingBlade(offset).Cut(CutPaths(builder).at(0));
        std::erase_if(sides, [](CRV_Point at) { return at.x < 100 || at.x > kLength - 100; });
        EXPECT_LT(DeviationFrom(sides, stripe).most, 0.5) << offset;
    }
}
