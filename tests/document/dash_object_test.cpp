#include "document/object/dash_object.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

#include "tests/document/outlines.h"

namespace {

class Dashes : public testing::Test {
protected:
    void Lay(std::vector<double> lengths) {
        style_ = CRV_VexoLineStyle(lengths, true);
        source_.SetDashPattern(&style_);
        dashes_ = MakeDashes(source_);
    }

    [[nodiscard]] std::vector<double> Lengths() const {
        std::vector<double> lengths;
        if (!dashes_) return lengths;
        for (const auto& dash : dashes_->sub_paths) {
            double length = 0;
            SubPathForEachSegment(
                *dash, [&](CRV_Point from, CRV_Point to) { length += VectorLength(to - from); },
                [&](CRV_CubicBezier curve) { length += BezierLength(curve); });
            lengths.push_back(length);
        }
        return lengths;
    }

    CRV_VexoObjectShape source_;
    CRV_VexoLineStyle style_;
    std::unique_ptr<CRV_VexoObjectDash> dashes_;
};

}  // namespace

TEST_F(Dashes, AlternateAlongALine) {
    ObjectMoveTo(source_, 0, 0);
    source_.PathLineTo(100, 0);
    Lay({10, 5});
    ASSERT_TRUE(dashes_);
    const SubPathList& dashes = dashes_->sub_paths;
    ASSERT_EQ(dashes.size(), 7u);
    for (std::size_t i = 0; i < dashes.size(); ++i) {
        EXPECT_NEAR(dashes[i]->nodes.front().x, 15.0 * static_cast<double>(i), 1e-9);
        EXPECT_NEAR(dashes[i]->nodes.back().x, 15.0 * static_cast<double>(i) + 10, 1e-9);
    }
    EXPECT_NEAR(dashes_->GetWidth(), 100 / 96.0, 1e-9);
}

TEST_F(Dashes, NoneComesOfRoundingWhereALineEndsWithAGap) {
    for (const int pieces : {1, 10'000}) {
        for (const double rounded : {-0.001, 0.0, 0.001}) {
            source_.ClearPaths();
            ObjectMoveTo(source_, 0, 0);
            for (int i = 1; i <= pieces; ++i) source_.PathLineTo((96 + rounded) * i / pieces, 0);
            Lay({6, 6});
            EXPECT_EQ(Lengths().size(), 8U) << pieces << ' ' << rounded;
        }
    }
    source_.ClearPaths();
    ObjectAddCircle(source_, {0, 0, 100, 100});
    Lay({9.823, 9.823});
    EXPECT_EQ(Lengths().size(), 16U);
}

TEST_F(Dashes, RunOnAroundCornersAndCurveEnds) {
    ObjectMoveTo(source_, 0, 0);
    source_.PathLineTo(4, 0);
    source_.PathLineTo(4, 100);
    Lay({10, 5});
    EXPECT_NEAR(Lengths().front(), 10, 1e-9);
    EXPECT_EQ(dashes_->sub_paths.front()->nodes.back().Position(), (CRV_Point{4, 6}));

    // Four curves make the circle; no dash or gap may break where they meet.
    source_.ClearPaths();
    ObjectAddCircle(source_, {0, 0, 200, 200});
    Lay({30, 17});
    const double around = 200 * std::numbers::pi;
    const std::vector<double> lengths = Lengths();
    ASSERT_EQ(lengths.size(), static_cast<std::size_t>(std::ceil(around / 47)));
    for (std::size_t i = 0; i + 1 < lengths.size(); ++i) EXPECT_NEAR(lengths[i], 30, 0.2) << i;
    for (std::size_t i = 0; i + 1 < lengths.size(); ++i) {
        const CRV_Point end = dashes_->sub_paths[i]->nodes.back().Position();
        const CRV_Point next = dashes_->sub_paths[i + 1]->nodes.front().Position();
        EXPECT_NEAR(VectorLength(next - end), 200 * std::sin(17.0 / 200), 0.2) << i;
    }
}

TEST_F(Dashes, EachLineBeginsWithTheFirstDash) {
    for (const double y : {0.0, 50.0}) {
        ObjectMoveTo(source_, 0, y);
        source_.PathLineTo(17, y);
    }
    Lay({10, 5, 1, 5});
    EXPECT_THAT(Lengths(), testing::Pointwise(testing::DoubleNear(1e-9), {10.0, 1.0, 10.0, 1.0}));
}

TEST_F(Dashes, PatternsThatCannotBeLaidLeaveTheOutlineSolid) {
    ObjectMoveTo(source_, 0, 0);
    source_.PathLineTo(1e5, 0);
    for (const std::vector<double>& lengths :
         {std::vector<double>{0, 4}, {-3, 4}, {1e-12, 1e-12}, {std::nan(""), 1}}) {
        Lay(lengths);
        EXPECT_FALSE(dashes_);
    }
    Lay({10, -5});
    EXPECT_TRUE(dashes_);
    source_.SetDashPattern(nullptr);
    EXPECT_FALSE(MakeDashes(source_)) << "a dashed line that became solid";
}

TEST_F(Dashes, GoWhereTheOutlineWouldGo) {
    ObjectMoveTo(source_, 0, 0);
    source_.PathLineTo(100, 0);
    source_.SetCutDrawType(CutDrawType::Draw);
    source_.SetStrokeColor(0x112233);
    Lay({10, 5});
    ASSERT_TRUE(dashes_);
    EXPECT_EQ(dashes_->appearance.cutdraw_type, CutDrawType::Draw);
    EXPECT_EQ(dashes_->appearance.stroke_color, 0x112233u);
}
