/*
 * Puts into each polygon those corners, from either list, that lie within two steps of its sides.
 * All corners are first copied into a grid of cells. Each side then looks only at the cells along
 * it, tests the corners there by distance and takes in those that pass, in their order along the
 * side.
 */
#include "geometry/shared_corners.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;

constexpr double kNear = 2;  // steps of the library

// All corners, found by where they lie.
class CornerGrid {
public:
    explicit CornerGrid(std::vector<IntPoint> corners) {
        // Without corners the grid has no cells and can't be asked; all polygons are empty then,
        // so no side does.
        if (corners.empty()) return;
        const auto [left, right] = std::ranges::minmax(corners, {}, &IntPoint::X);
        const auto [top, bottom] = std::ranges::minmax(corners, {}, &IntPoint::Y);
        left_ = static_cast<double>(left.X) - kNear;
        top_ = static_cast<double>(top.Y) - kNear;
        const double width = static_cast<double>(right.X) - left_ + kNear;
        const double height = static_cast<double>(bottom.Y) - top_ + kNear;
        // Corners lie along lines: most cells have none.
        const double cells = 4 * static_cast<double>(corners.size());
        // Aims at four cells for a corner, but no more than about 2000 each way and none narrower
        // than 4. 100 corners on 2000 by 2000 give sqrt(4000000 / 400) = 100, so 21 columns.
        cell_ = std::max(
            {std::sqrt(width * height / cells), std::max(width, height) / kMostCells, 2 * kNear});
        columns_ = static_cast<int>(width / cell_) + 1;
        rows_ = static_cast<int>(height / cell_) + 1;

        starts_.assign(static_cast<std::size_t>(columns_) * rows_ + 1, 0);
        for (const IntPoint& corner : corners) ++starts_[CellOf(corner) + 1];
        for (std::size_t i = 1; i < starts_.size(); ++i) starts_[i] += starts_[i - 1];
        // Filling moves the places on, so it uses a copy and starts_ keeps the bounds.
        std::vector<std::size_t> next = starts_;
        corners_.resize(corners.size());
        for (const IntPoint& corner : corners) corners_[next[CellOf(corner)]++] = corner;
    }

    // Row by row, the corners in the cells that the side passes.
    template <class Visit>
    void ForEachAlong(const IntPoint& from, const IntPoint& to, Visit&& visit) const {
        const auto x1 = static_cast<double>(from.X), y1 = static_cast<double>(from.Y);
        const auto x2 = static_cast<double>(to.X), y2 = static_cast<double>(to.Y);
        const int last = Row(std::max(y1, y2) + kNear);
        for (int row = Row(std::min(y1, y2) - kNear); row <= last; ++row) {
            double left = std::min(x1, x2), right = std::max(x1, x2);
            // A side taller than a cell is cut to its stretch within this row, widened by kNear.
            // With cells of 100, top_ 0 and row 1, a side from 0, 0 to 300, 300 is followed from y
            // 98 to 202, so x runs from 98 to 202 as well. A flatter side crosses few rows and
            // keeps its whole width.
            if (std::abs(y2 - y1) > cell_) {
                const double above = top_ + row * cell_ - kNear;
                const double slope = (x2 - x1) / (y2 - y1);
                const double a = x1 + (above - y1) * slope;
                const double b = a + (cell_ + 2 * kNear) * slope;
                left = std::max(left, std::min(a, b));
                right = std::min(right, std::max(a, b));
            }
            // The cells of a row follow one another in corners_, so one range covers them. It also
            // holds corners farther from the side, which the visitor must sort out.
            const std::size_t begin = starts_[Cell(Column(left - kNear), row)];
            const std::size_t end = starts_[Cell(Column(right + kNear), row) + 1];
            for (std::size_t i = begin; i < end; ++i) visit(corners_[i]);
        }
    }

private:
    static constexpr double kMostCells = 2000;  // each way

    [[nodiscard]] int Column(double x) const {
        return std::clamp(static_cast<int>((x - left_) / cell_), 0, columns_ - 1);
    }
    [[nodiscard]] int Row(double y) const {
        return std::clamp(static_cast<int>((y - top_) / cell_), 0, rows_ - 1);
    }
    [[nodiscard]] std::size_t Cell(int column, int row) const {
        return static_cast<std::size_t>(row) * columns_ + column;
    }
    [[nodiscard]] std::size_t CellOf(const IntPoint& corner) const {
        return Cell(Column(static_cast<double>(corner.X)), Row(static_cast<double>(corner.Y)));
    }

    double left_ = 0, top_ = 0, cell_ = 1;
    int columns_ = 0, rows_ = 0;
    std::vector<std::size_t> starts_;  // of each cell's corners, and the end
    std::vector<IntPoint> corners_;
};

struct SideCorner {
    double along;  // times the side's length
    IntPoint place;
};

void AddCorners(Path& polygon, const CornerGrid& grid) {
    Path whole;
    whole.reserve(polygon.size());
    std::vector<SideCorner> found;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const IntPoint from = polygon[i], to = polygon[(i + 1) % polygon.size()];
        whole.push_back(from);
        const auto dx = static_cast<double>(to.X - from.X), dy = static_cast<double>(to.Y - from.Y);
        const double length = std::sqrt(dx * dx + dy * dy);
        if (length <= 2 * kNear) continue;
        found.clear();
        grid.ForEachAlong(from, to, [&](const IntPoint& corner) {
            const auto x = static_cast<double>(corner.X - from.X);
            const auto y = static_cast<double>(corner.Y - from.Y);
            const double along = x * dx + y * dy;
            // Both sides of the test are a distance times the length. For a side from 0, 0 to 100,
            // 0 the corner 40, 1 gives 100, within 2 * 100, while 40, 3 gives 300 and is left out.
            if (std::abs(x * dy - y * dx) > kNear * length) return;
            if (along <= 0 || along >= length * length) return;
            if (corner != from && corner != to) found.push_back({along, corner});
        });
        std::ranges::sort(found, {}, &SideCorner::along);
        for (const SideCorner& corner : found) {
            // A corner that several polygons share is in the grid several times.
            if (corner.place != whole.back()) whole.push_back(corner.place);
        }
    }
    polygon = std::move(whole);
}

}  // namespace

void AddSharedCorners(Paths& polygons, Paths& others) {
    std::vector<IntPoint> corners;
    for (const Paths* const list : {&polygons, &others}) {
        for (const Path& polygon : *list)
            corners.insert(corners.end(), polygon.begin(), polygon.end());
    }
    // The grid holds copies made before any polygon changes, so the order of the polygons doesn't
    // matter.
    const CornerGrid grid(std::move(corners));
    for (Paths* const list : {&polygons, &others}) {
        for (Path& polygon : *list) AddCorners(polygon, grid);
    }
}
