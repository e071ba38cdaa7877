#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "geometry/engine_path.h"
#include "geometry/engine_shape.h"

namespace {

using Loop = std::vector<CRV_Point>;

constexpr double kGrid = 1.0 / 32;

Shape ShapeOf(const std::vector<Loop>& loops) {
    Path path;
    for (const Loop& loop : loops) {
        path.MoveTo(loop[0]);
        for (size_t i = 1; i < loop.size(); i++) path.LineTo(loop[i]);
        path.Close();
    }
    path.Flatten(1);
    Shape shape;
    path.ToShape(&shape);
    return shape;
}

// Signed by the direction of the edges, with the filled side on the left.
double AreaOf(const Shape& shape) {
    double area = 0;
    for (const ShapeEdge& edge : shape.edges()) {
        const ShapePoint& a = shape.points()[edge.start];
        const ShapePoint& b = shape.points()[edge.end];
        area += (a.y * b.x - a.x * b.y) / 2;
    }
    return area;
}

double LengthOf(const std::vector<Loop>& loops) {
    double length = 0;
    for (const Loop& loop : loops) {
        for (size_t i = 0; i < loop.size(); i++) {
            const CRV_Point& a = loop[i];
            const CRV_Point& b = loop[(i + 1) % loop.size()];
            length += std::hypot(a.x - b.x, a.y - b.y);
        }
    }
    return length;
}

// The area inside an odd number of the loops of either drawing, measured along many level lines.
double SampledArea(const std::vector<Loop>& a, const std::vector<Loop>& b, double size) {
    static constexpr int kLines = 2000;
    struct Crossing {
        double x;
        bool of_b;
    };
    std::vector<std::vector<Crossing>> lines(kLines);
    const auto first_from = [size](double y) {
        return std::clamp(static_cast<int>(std::ceil(y / size * kLines - 0.5)), 0, kLines);
    };
    for (const auto* loops : {&a, &b}) {
        for (const Loop& loop : *loops) {
            for (size_t i = 0; i < loop.size(); i++) {
                const CRV_Point p = loop[i];
                const CRV_Point q = loop[(i + 1) % loop.size()];
                const int end = first_from(std::max(p.y, q.y));
                for (int line = first_from(std::min(p.y, q.y)); line < end; line++) {
                    const double y = (line + 0.5) / kLines * size;
                    lines[line].push_back(
                        {p.x + (y - p.y) * (q.x - p.x) / (q.y - p.y), loops == &b});
                }
            }
        }
    }
    double covered = 0;
    for (std::vector<Crossing>& crossings : lines) {
        std::sort(crossings.begin(), crossings.end(),
                  [](const Crossing& p, const Crossing& q) { return p.x < q.x; });
        bool in_a = false;
        bool in_b = false;
        for (size_t i = 0; i < crossings.size(); i++) {
            if (in_a || in_b) covered += crossings[i].x - crossings[i - 1].x;
            bool& in = crossings[i].of_b ? in_b : in_a;
            in = !in;
        }
    }
    return covered * size / kLines;
}

// How the coordinates of a random drawing are chosen: the coarser the raster, the more edges
// coincide, touch, or run exactly upright and level.
struct Drawing {
    const char* name;
    double size;
    double raster;
    int loops;
    int corners;
};

class Uncross : public testing::TestWithParam<Drawing> {
protected:
    std::vector<Loop> RandomLoops(std::mt19937& random) const {
        const Drawing& d = GetParam();
        std::uniform_real_distribution<double> place(0, d.size);
        std::vector<Loop> loops(d.loops);
        for (Loop& loop : loops) {
            for (int i = 0; i < d.corners; i++) {
                auto at = [&] {
                    const double v = place(random);
                    return d.raster > 0 ? std::round(v / d.raster) * d.raster : v;
                };
                const double x = at();
                loop.push_back({x, at()});
            }
        }
        return loops;
    }
};

TEST_P(Uncross, FilledAreaIsKept) {
    for (unsigned seed = 0; seed < 400; seed++) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const std::vector<Loop> loops = RandomLoops(random);
        const double tolerance = LengthOf(loops) * kGrid + 0.01;

        Shape once;
        ASSERT_EQ(once.ConvertToShape(ShapeOf(loops), FillRule::OddEven), EngineResult::Done);
        ASSERT_TRUE(once.HasBalancedDegrees());
        ASSERT_NEAR(AreaOf(once), SampledArea(loops, {}, GetParam().size), tolerance);

        Shape again;
        ASSERT_EQ(again.ConvertToShape(once, FillRule::OddEven), EngineResult::Done);
        ASSERT_NEAR(AreaOf(again), AreaOf(once), tolerance);

        const std::vector<Loop> others = RandomLoops(random);
        Shape other, both;
        ASSERT_EQ(other.ConvertToShape(ShapeOf(others), FillRule::OddEven), EngineResult::Done);
        ASSERT_EQ(both.Union(once, other), EngineResult::Done);
        ASSERT_NEAR(AreaOf(both), SampledArea(loops, others, GetParam().size),
                    tolerance + LengthOf(others) * kGrid);
    }
}

INSTANTIATE_TEST_SUITE_P(
    Drawings, Uncross,
    testing::Values(Drawing{"free", 200, 0, 1, 12}, Drawing{"crowded", 20, 0, 3, 12},
                    Drawing{"tiny", 2, 0, 2, 8}, Drawing{"raster", 40, 5, 2, 12},
                    Drawing{"coarse", 40, 10, 4, 20}, Drawing{"many", 500, 0, 1, 60}),
    [](const auto& info) { return info.param.name; });

}  // namespace
