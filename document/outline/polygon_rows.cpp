#include "document/outline/polygon_rows.h"

#include <algorithm>

#include "foundation/curve.h"

namespace {

constexpr std::size_t kMostRows = 2048;
constexpr std::size_t kEdgesPerRow = 8;

}  // namespace

PolygonRows::PolygonRows(std::vector<CRV_Point> points) : points_(std::move(points)) {
    if (points_.empty()) return;
    const auto [low, high] = std::minmax_element(
        points_.begin(), points_.end(), [](CRV_Point a, CRV_Point b) { return a.y < b.y; });
    top_ = low->y;
    bottom_ = high->y;
    rows_.resize(std::clamp<std::size_t>(points_.size() / kEdgesPerRow, 1, kMostRows));
    for (std::size_t i = 0; i < points_.size(); ++i) {
        const double from = points_[i == 0 ? points_.size() - 1 : i - 1].y;
        const double to = points_[i].y;
        const std::size_t last = RowAt(std::max(from, to));
        for (std::size_t row = RowAt(std::min(from, to)); row <= last; ++row) {
            rows_[row].push_back(static_cast<int>(i));
        }
    }
}

std::size_t PolygonRows::RowAt(double y) const {
    if (bottom_ <= top_) return 0;
    const double place = (y - top_) / (bottom_ - top_) * static_cast<double>(rows_.size());
    return static_cast<std::size_t>(
        std::min(std::max(0.0, place), static_cast<double>(rows_.size() - 1)));
}

bool PolygonRows::Contains(CRV_Point point) const {
    if (rows_.empty() || !(point.y >= top_ && point.y <= bottom_)) return false;
    bool inside = false;
    for (const int number : rows_[RowAt(point.y)]) {
        const auto i = static_cast<std::size_t>(number);
        const CRV_Point a = points_[i];
        const CRV_Point b = points_[i == 0 ? points_.size() - 1 : i - 1];
        if ((a.y <= point.y) == (b.y <= point.y)) continue;
        if (point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

bool PolygonRows::IsOnEdge(CRV_Point point, double distance) const {
    if (rows_.empty() || point.y + distance < top_ || point.y - distance > bottom_) return false;
    const std::size_t last = RowAt(point.y + distance);
    for (std::size_t row = RowAt(point.y - distance); row <= last; ++row) {
        for (const int number : rows_[row]) {
            const auto i = static_cast<std::size_t>(number);
            const CRV_Point from = points_[i == 0 ? points_.size() - 1 : i - 1];
            const auto [left, right] = std::minmax(from.x, points_[i].x);
            if (point.x < left - distance || point.x > right + distance) continue;
            if (PointSegmentDistance(from, points_[i], point) <= distance) return true;
        }
    }
    return false;
}
