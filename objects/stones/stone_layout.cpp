#include "objects/stones/stone_layout.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>

#include "document/outline/polygon_rows.h"

namespace {

constexpr double kMillimetresPerInch = 25.4;
constexpr double kLeastSize = 0.1;  // millimetres
constexpr std::size_t kMostStones = 100'000;
// How many places are tried at most, for outlines of any length.
constexpr int kMostTrials = 20'000'000;

double FromMillimetres(double length) {
    return length / kMillimetresPerInch * InternalUnitsPerInch;
}

std::vector<CRV_Point> Flatten(const CRV_VexoSubPath& sub_path) {
    constexpr int kPieces = 100;
    std::vector<CRV_Point> points;
    const auto add = [&](CRV_Point from, CRV_Point to) {
        if (points.empty()) points.push_back(from);
        points.push_back(to);
    };
    SubPathForEachSegment(sub_path, add, [&](const CRV_CubicBezier& curve) {
        for (int i = 1; i <= kPieces; ++i)
            add(curve.p0, BezierEvaluate(curve, static_cast<float>(i) / kPieces));
    });
    return points;
}

// The stones so far, in cells as large as a stone: only those beside a new one can be in its way.
class PlacedStones {
public:
    explicit PlacedStones(double radius) : size_(2 * radius) {}

    // Stones whose boxes touch are in each other's way.
    bool TryPlace(CRV_Point centre) {
        const std::int64_t column = CellAt(centre.x), row = CellAt(centre.y);
        for (std::int64_t y = row - 1; y <= row + 1; ++y)
            for (std::int64_t x = column - 1; x <= column + 1; ++x) {
                const auto [first, last] = cells_.equal_range(KeyOf(x, y));
                for (auto entry = first; entry != last; ++entry) {
                    const CRV_Point& other = centres[entry->second];
                    if (std::abs(other.x - centre.x) <= size_ &&
                        std::abs(other.y - centre.y) <= size_)
                        return false;
                }
            }
        cells_.emplace(KeyOf(column, row), centres.size());
        centres.push_back(centre);
        return true;
    }

    std::vector<CRV_Point> centres;

private:
    [[nodiscard]] std::int64_t CellAt(double place) const {
        constexpr double kFar = 1e15;
        return static_cast<std::int64_t>(std::clamp(std::floor(place / size_), -kFar, kFar));
    }
    static std::uint64_t KeyOf(std::int64_t x, std::int64_t y) {
        return static_cast<std::uint64_t>(x) * 0x9E3779B97F4A7C15U + static_cast<std::uint64_t>(y);
    }

    double size_;
    std::unordered_multimap<std::uint64_t, std::size_t> cells_;
};

// All closed lines as one polygon: the way from each to the next is gone back, so it encloses
// nothing.
std::vector<CRV_Point> JoinClosed(const SubPathList& outline) {
    std::vector<CRV_Point> joined;
    for (const auto& sub_path : outline) {
        if (!sub_path->closed) continue;
        const std::vector<CRV_Point> line = Flatten(*sub_path);
        if (line.size() < 3) continue;
        joined.insert(joined.end(), line.begin(), line.end());
        joined.push_back(line.front());
        joined.push_back(joined.front());
    }
    return joined;
}

}  // namespace

StoneSpacing StoneSpacingOf(const CRV_VexoRhinestoneSettings& settings) {
    constexpr double kHair = 1 + 1e-9;
    const double size = settings.size >= kLeastSize ? settings.size : kLeastSize;
    const double spacing = settings.spacing > 0 ? settings.spacing : 0;
    return {FromMillimetres(size / 2), FromMillimetres(size + spacing / 2) * kHair};
}

std::vector<CRV_Point> StonesAlong(const SubPathList& outline, const StoneSpacing& spacing) {
    PlacedStones stones(spacing.radius);
    const double step = spacing.radius / 2;
    int trials = 0;
    for (const auto& sub_path : outline) {
        const std::vector<CRV_Point> line = Flatten(*sub_path);
        if (line.size() < 2) continue;
        CRV_Point last = line.front();
        stones.TryPlace(last);
        for (std::size_t i = 1; i < line.size(); ++i) {
            const CRV_Point way = line[i] - line[i - 1];
            const double length = VectorLength(way);
            for (double along = 0; length > 0 && along <= length; along += step) {
                if (++trials > kMostTrials || stones.centres.size() >= kMostStones)
                    return std::move(stones.centres);
                const CRV_Point place = line[i - 1] + way * (along / length);
                if (VectorLength(place - last) >= spacing.pitch && stones.TryPlace(place))
                    last = place;
            }
        }
    }
    return std::move(stones.centres);
}

std::vector<CRV_Point> StonesInside(const SubPathList& outline, const StoneSpacing& spacing) {
    std::vector<CRV_Point> stones;
    const std::vector<CRV_Point> joined = JoinClosed(outline);
    CRV_Bounds box = EmptyBounds;
    for (const CRV_Point& point : joined) BoundsExtend(box, point.x, point.y);
    const PolygonRows area(joined);
    int trials = 0;
    for (double y = box.min_y; y <= box.max_y; y += spacing.pitch) {
        for (double x = box.min_x; x < box.max_x;) {
            if (++trials > kMostTrials || stones.size() >= kMostStones) return stones;
            const bool inside = area.Contains({x, y});
            if (inside) stones.push_back({x, y});
            x += inside ? spacing.pitch : 1;
        }
    }
    return stones;
}
