#include "objects/stones/stone_layout.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <ranges>
#include <unordered_map>

#include "document/outline/polygon_rows.h"

namespace {

constexpr double kMillimetresPerInch = 25.4;
constexpr double kLeastSize = 0.1;  // millimetres
constexpr std::size_t kMostStones = 100'000;
// How many places are tried at most, for outlines of any length.
constexpr int kMostTrials = 20'000'000;
// Files round lengths, for which no row shall be a stone short.
constexpr double kRounded = 1 - 1e-5;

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

// The stones so far, in cells as large as the least distance between two: only those beside a new
// one can be in its way.
class PlacedStones {
public:
    explicit PlacedStones(double least) : size_(least * kRounded) {}

    bool TryPlace(CRV_Point centre) {
        const std::int64_t column = CellAt(centre.x), row = CellAt(centre.y);
        for (std::int64_t y = row - 1; y <= row + 1; ++y)
            for (std::int64_t x = column - 1; x <= column + 1; ++x) {
                const auto [first, last] = cells_.equal_range(KeyOf(x, y));
                for (auto entry = first; entry != last; ++entry)
                    if (VectorLength(centres[entry->second] - centre) < size_) return false;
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

// A straight piece of a line, and what is left of the line from its start on.
struct Piece {
    CRV_Point from, to, direction;
    double length, left;
};

std::vector<Piece> PiecesOf(const std::vector<CRV_Point>& line) {
    std::vector<Piece> pieces;
    for (std::size_t i = 1; i < line.size(); ++i) {
        const CRV_Point way = line[i] - line[i - 1];
        const double length = VectorLength(way);
        pieces.push_back({line[i - 1], line[i], way * (1 / length), length, 0});
    }
    double left = 0;
    for (Piece& piece : pieces | std::views::reverse) piece.left = left += piece.length;
    return pieces;
}

// How far it is from a point until the distance to the centre is reached.
double WayOutOf(CRV_Point centre, double distance, CRV_Point from, CRV_Point direction) {
    const CRV_Point inwards = centre - from;
    const double beyond = VectorDot(inwards, inwards) - distance * distance;
    if (beyond >= 0) return 0;
    const double half = VectorDot(inwards, direction);
    return half + std::sqrt(half * half - beyond);
}

// Offers each place that is as far as the pitch from the last one that was taken, and tells how
// much of the line follows.
template <typename Take>
void WalkRow(const std::vector<Piece>& line, CRV_Point last, const StoneSpacing& spacing,
             int& trials, const Take& take) {
    const auto is_near = [&](CRV_Point place) {
        return VectorDot(place - last, place - last) < spacing.pitch * spacing.pitch;
    };
    for (auto piece = line.begin(); piece != line.end();) {
        if (!(piece->length > 0) || (is_near(piece->from) && is_near(piece->to))) {
            ++piece;
            continue;
        }
        double next_left = piece->left;  // where the next place is at the soonest
        for (double along = 0;; along += spacing.radius / 2) {
            along += WayOutOf(last, spacing.pitch, piece->from + piece->direction * along,
                              piece->direction);
            if (!(along <= piece->length)) break;
            if (++trials > kMostTrials) return;
            const CRV_Point place = piece->from + piece->direction * along;
            if (!take(place, piece->left - along)) continue;
            last = place;
            next_left = piece->left - along - spacing.pitch * kRounded;
        }
        piece = std::partition_point(piece + 1, line.end(), [next_left](const Piece& next) {
            return next.left - next.length > next_left;
        });
    }
}

// The pitch, hardly wider, with which a closed row ends where it began. At sharp corners a row
// jumps on, perhaps over that place: then a few stones less may leave no wider gap.
double ClosingPitch(const std::vector<Piece>& line, const StoneSpacing& spacing, int& trials) {
    constexpr int kMostFewer = 3, kHalvings = 12;
    if (line.front().left > spacing.pitch * kMostStones) return spacing.pitch;
    double rest = 0;
    const auto count = [&](double pitch) {
        int places = 0;
        WalkRow(line, line.front().from, {spacing.radius, pitch}, trials,
                [&](CRV_Point, double left) {
                    rest = left;
                    return ++places > 0;
                });
        return places;
    };
    const int most = count(spacing.pitch);
    double closing = spacing.pitch, last_gap = 2 * spacing.pitch;
    for (int gaps = most; gaps > 1 && gaps >= most - kMostFewer; --gaps) {
        double fits = spacing.pitch, too_wide = fits * (most + 2) / gaps;
        for (int i = 0; i < kHalvings; ++i) {
            const double middle = (fits + too_wide) / 2;
            (count(middle) < gaps ? too_wide : fits) = middle;
        }
        count(fits);
        if (fits + rest < last_gap) {
            closing = fits;
            last_gap = fits + rest;
        }
        if (rest < spacing.radius / 10) break;
    }
    return closing;
}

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
    // At sharp corners, and beside another line, half of the usual gap is enough.
    PlacedStones stones(spacing.radius + spacing.pitch / 2);
    int trials = 0;
    for (const auto& sub_path : outline) {
        if (trials > kMostTrials || stones.centres.size() >= kMostStones) break;
        const std::vector<Piece> line = PiecesOf(Flatten(*sub_path));
        if (line.empty()) continue;
        StoneSpacing row{spacing.radius, spacing.pitch * kRounded};
        // On a closed line the first stone follows the last one.
        const double near_end = sub_path->closed ? 2 * row.pitch : 0;
        const double least = 0.99 * row.pitch;
        if (sub_path->closed) row.pitch = ClosingPitch(line, row, trials);
        // Another stone may be in the way where the line begins.
        constexpr double kFar = std::numeric_limits<double>::infinity();
        CRV_Point first = line.front().from;
        if (!stones.TryPlace(first)) first = {kFar, kFar};
        WalkRow(line, first, row, trials, [&](CRV_Point place, double left) {
            if ((left < near_end && VectorLength(place - first) <= least) ||
                stones.centres.size() >= kMostStones || !stones.TryPlace(place))
                return false;
            if (first.x == kFar) first = place;
            return true;
        });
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
