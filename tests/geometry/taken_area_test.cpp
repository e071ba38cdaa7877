#include "geometry/taken_area.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "tests/document/outlines.h"

namespace {

constexpr double kScale = 100;

std::vector<CRV_Point> PointsOf(const CRV_VexoSubPath& line, double step) {
    std::vector<CRV_Point> points = SubPathFlatten(line, step, kScale);
    for (CRV_Point& point : points) point = point * (1 / kScale);
    return points;
}

using Polylines = std::vector<std::vector<CRV_Point>>;

Polylines Flattened(const SubPathList& lines) {
    Polylines flat;
    for (const auto& line : lines) flat.push_back(PointsOf(*line, 1));
    return flat;
}

double DistanceTo(const Polylines& lines, CRV_Point point) {
    double least = 1e9;
    for (const std::vector<CRV_Point>& line : lines)
        for (std::size_t i = 1; i < line.size(); ++i)
            least = std::min(least, PointSegmentDistance(line[i - 1], line[i], point));
    return least;
}

// Each point of a line stays or goes by where it lies, and nothing else comes.
TEST(TakenArea, LinesEndAtItsEdges) {
    constexpr double kBesideEdge = 0.5, kOnLine = 0.1, kStep = 20;
    std::mt19937 random;
    int gone = 0, stayed = 0;
    for (int round = 0; round < 20; ++round) {
        const auto window = MakeRandomShape(random), lines = MakeRandomShape(random);
        const TakenArea area(*window);
        const Polylines edges = Flattened(window->sub_paths), whole = Flattened(lines->sub_paths);
        for (const auto& line : lines->sub_paths) {
            const auto pieces = area.CutOff(*line);
            if (!pieces) continue;
            const Polylines left = Flattened(*pieces);
            for (const CRV_Point point : PointsOf(*line, kStep)) {
                if (DistanceTo(edges, point) < kBesideEdge) continue;
                const double distance = DistanceTo(left, point);
                if (window->HitTestOutline(point.x / InternalUnitsPerInch,
                                           point.y / InternalUnitsPerInch, 0)) {
                    EXPECT_GT(distance, kOnLine) << round;
                    ++gone;
                } else {
                    EXPECT_LT(distance, kOnLine) << round;
                    ++stayed;
                }
            }
            for (const auto& piece : *pieces)
                for (const CRV_Point point : PointsOf(*piece, kStep))
                    EXPECT_LT(DistanceTo(whole, point), kOnLine) << round;
        }
    }
    EXPECT_GT(gone, 500);
    EXPECT_GT(stayed, 500);
}

// A fold over a window, along its edge, or only up to it.
TEST(TakenArea, OnlyWhatReachesInIsCutOff) {
    const auto window = MakeBox(100, 100, 100, 100);
    const TakenArea area(*window);
    struct Case {
        CRV_Point from, to;
        int pieces;  // none where it stays as it is
    };
    for (const Case& test : {Case{{0, 150}, {300, 150}, 2},
                             {{0, 150}, {200.1, 150}, 1},
                             {{110, 110}, {190, 190}, 0},
                             {{0, 0}, {300, 300}, 2},
                             {{0, 100}, {300, 100}, -1},
                             {{0, 100.1}, {300, 100.1}, -1},
                             {{100, 100}, {100, 200}, -1},
                             {{0, 150}, {100, 150}, -1},
                             {{0, 200}, {200, 0}, -1}}) {
        CRV_VexoObjectShape fold;
        fold.PathReset();
        ObjectMoveTo(fold, test.from.x, test.from.y);
        fold.PathLineTo(test.to.x, test.to.y);
        ObjectFinishPaths(fold);
        const auto left = area.CutOff(*fold.sub_paths.front());
        EXPECT_EQ(left ? static_cast<int>(left->size()) : -1, test.pieces)
            << test.from.x << " " << test.from.y;
    }
}

}  // namespace
