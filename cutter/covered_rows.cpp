#include "cutter/covered_rows.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "document/object/object.h"
#include "foundation/at.h"
#include "foundation/curve.h"

namespace {

// Draws the ways with a round pen.
class RowPen {
public:
    RowPen(const std::vector<PenWay>& ways, double width) {
        constexpr double kCellsAcross = 10, kMostSpans = 300'000;
        CRV_Bounds box = EmptyBounds;
        double height = 0;  // of all ways, as many rows as they cover
        for (const PenWay& way : ways) {
            height += width;
            for (std::size_t i = 0; i < way.size(); ++i) {
                BoundsExtend(box, way[i].x, way[i].y);
                if (i > 0) height += std::abs(way[i].y - way[i - 1].y);
            }
        }
        const double spans = height + box.Width() + box.Height();
        if (box == EmptyBounds || !std::isfinite(spans)) return;
        cell_ = std::max(width / kCellsAcross, spans / kMostSpans);
        reach_ = std::max(width / 2, 0.75 * cell_);
        start_ = {box.min_x - reach_, box.min_y - reach_};
        rows_.resize(At(RowAt(box.max_y + reach_)) + 1);
    }

    void Draw(int line, const PenWay& way) {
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
                const double at = std::clamp(y + side * lean, upper.y, lower.y);
                const double up = at - y;
                const double x = upper.x + slope * (at - upper.y) +
                                 side * std::sqrt(std::max(0.0, reach_ * reach_ - up * up));
                return static_cast<int>(std::lround((x - start_.x) / cell_));
            };
            const CoveredSpan span{line, edge(-1), edge(1)};
            if (span.from < span.to) rows_[At(row)].push_back(span);
        }
    }

    double cell_ = 1, reach_ = 1;
    CRV_Point start_;
    std::vector<std::vector<CoveredSpan>> rows_;
};

}  // namespace

PenWay GetPenWay(const CRV_VexoSubPath& line) {
    constexpr double kStep = 1, kMostSteps = 50'000;
    constexpr double kScale = 64;  // without it, points within 2 would be one
    std::vector<CRV_Point> nodes;
    for (const CRV_VexoPathNode& node : line.nodes) nodes.push_back(node.Position());
    const double step = std::max(kStep, PolylineLength(nodes) / kMostSteps);
    const std::vector<CRV_Point> points = SubPathFlatten(line, step, kScale);
    PenWay way;
    for (const CRV_Point& fine : points) {
        const CRV_Point point = fine * (1 / kScale);
        if (way.empty() || &fine == &points.back() || VectorLength(point - way.back()) >= step)
            way.push_back(point);
    }
    return way;
}

std::vector<std::vector<CoveredSpan>> FindCoveredRows(const std::vector<PenWay>& ways, double pen) {
    RowPen rows(ways, pen);
    for (int i = 0; i < static_cast<int>(ways.size()); ++i) rows.Draw(i, ways[At(i)]);
    return rows.TakeRows();
}
