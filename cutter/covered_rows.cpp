#include "cutter/covered_rows.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "document/object/object.h"
#include "foundation/at.h"
#include "foundation/box_index.h"
#include "foundation/curve.h"

namespace {

constexpr double kReach = 1.2;  // to each side of a line, in internal units

using Way = std::vector<CRV_Point>;

// Fine curves and the tiny lines of CAD programs get no more points than the pen needs, and lines
// of many metres larger steps.
Way GetWay(const CRV_VexoSubPath& line) {
    constexpr double kStep = 1, kMostSteps = 50'000;
    constexpr double kScale = 64;  // without it, points within 2 would be one
    std::vector<CRV_Point> nodes;
    for (const CRV_VexoPathNode& node : line.nodes) nodes.push_back(node.Position());
    const double step = std::max(kStep, PolylineLength(nodes) / kMostSteps);
    const std::vector<CRV_Point> points = SubPathFlatten(line, step, kScale);
    Way way;
    for (const CRV_Point& fine : points) {
        const CRV_Point point = fine * (1 / kScale);
        if (way.empty() || &fine == &points.back() || VectorLength(point - way.back()) >= step)
            way.push_back(point);
    }
    return way;
}

// A hand that draws line by line misses where the last one ended, by up to three millimetres on a
// small picture of the mat. Two ends with no other one near them are a corner.
void JoinMissedEnds(std::span<const CRV_VexoSubPath* const> lines, std::vector<Way>& ways) {
    constexpr double kHandsMiss = 12;
    constexpr std::size_t kCrowd = 8;  // rays may end in one place by the thousand
    std::vector<Way*> open;
    std::vector<CRV_Bounds> ends;  // the first and the last one of each
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (lines[i]->closed || ways[i].size() < 2) continue;
        open.push_back(&ways[i]);
        for (const auto& [x, y] : {ways[i].front(), ways[i].back()}) ends.push_back({x, y, x, y});
    }
    const BoxIndex index(ends);
    std::vector<int> near;
    std::vector<char> is_crowded(ends.size());
    for (int i = 0; i < static_cast<int>(ends.size()); ++i) {
        if (is_crowded[At(i)]) continue;
        near.clear();
        index.ForEachTouching(BoundsGrown(ends[At(i)], kHandsMiss), [&](int other) {
            if (other != i) near.push_back(other);
        });
        if (near.size() == 1) {
            Way& way = *open[At(i / 2)];
            const CRV_Bounds& end = ends[At(near[0])];
            way.insert(i % 2 == 0 ? way.begin() : way.end(), {end.min_x, end.min_y});
        } else if (near.size() > kCrowd) {
            for (const int other : near) is_crowded[At(other)] = true;
        }
    }
}

// Draws the ways with a round pen.
class RowPen {
public:
    explicit RowPen(const std::vector<Way>& ways) {
        constexpr double kLeastCell = 0.25, kMostSpans = 300'000;
        CRV_Bounds box = EmptyBounds;
        double height = 0;  // of all ways, as many rows as they cover
        for (const Way& way : ways) {
            height += 2 * kReach;
            for (std::size_t i = 0; i < way.size(); ++i) {
                BoundsExtend(box, way[i].x, way[i].y);
                if (i > 0) height += std::abs(way[i].y - way[i - 1].y);
            }
        }
        const double spans = height + box.Width() + box.Height();
        if (box == EmptyBounds || !std::isfinite(spans)) return;
        cell_ = std::max(kLeastCell, spans / kMostSpans);
        reach_ = std::max(kReach, 0.75 * cell_);
        start_ = {box.min_x - reach_, box.min_y - reach_};
        rows_.resize(At(RowAt(box.max_y + reach_)) + 1);
    }

    void Draw(int line, const Way& way) {
        if (rows_.empty()) return;
        for (std::size_t i = 1; i < way.size(); ++i) Draw(line, way[i - 1], way[i]);
    }

    [[nodiscard]] std::vector<std::vector<CoveredSpan>> TakeRows() { return std::move(rows_); }

private:
    // The first row whose middle lies below.
    [[nodiscard]] int RowAt(double y) const {
        return static_cast<int>((y - start_.y) / cell_ + 0.5);
    }

    void Draw(int line, CRV_Point upper, CRV_Point lower) {
        constexpr double kLevel = 1e-6;
        if (upper.y > lower.y) std::swap(upper, lower);
        lower.y = std::max(lower.y, upper.y + kLevel);
        const double slope = (lower.x - upper.x) / (lower.y - upper.y);
        const double lean = reach_ * slope / std::sqrt(1 + slope * slope);
        const int behind = RowAt(lower.y + reach_);
        for (int row = RowAt(upper.y - reach_); row < behind; ++row) {
            const double y = start_.y + (row + 0.5) * cell_;
            // Of all places of the pen on the line, the one from where it reaches farthest.
            const auto edge = [&](double side) {
                const double at = std::clamp(y + side * lean, std::max(upper.y, y - reach_),
                                             std::max(upper.y, std::min(lower.y, y + reach_)));
                const double up = at - y;
                const double x = upper.x + slope * (at - upper.y) +
                                 side * std::sqrt(std::max(0.0, reach_ * reach_ - up * up));
                return static_cast<int>(std::lround((x - start_.x) / cell_));
            };
            const CoveredSpan span{line, edge(-1), edge(1)};
            if (span.from < span.to) rows_[At(row)].push_back(span);
        }
    }

    double cell_ = 1, reach_ = kReach;
    CRV_Point start_;
    std::vector<std::vector<CoveredSpan>> rows_;
};

}  // namespace

std::vector<std::vector<CoveredSpan>> FindCoveredRows(
    std::span<const CRV_VexoSubPath* const> lines) {
    std::vector<Way> ways;
    for (const CRV_VexoSubPath* const line : lines) ways.push_back(GetWay(*line));
    JoinMissedEnds(lines, ways);
    RowPen pen(ways);
    for (int i = 0; i < static_cast<int>(ways.size()); ++i) pen.Draw(i, ways[At(i)]);
    return pen.TakeRows();
}
