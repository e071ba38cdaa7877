#include "document/outline/same_lines.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "document/outline/polygon_rows.h"

namespace {

// As close to each other, in internal units, lines are one for a knife: a thousandth of an inch.
constexpr double kApart = 0.1;

// A line as a polyline, to tell whether another one lies on it.
class Track {
public:
    explicit Track(const CRV_VexoSubPath& line) : points_(SubPathFlatten(line, kStep, kScale)) {
        std::vector<CRV_Point> edges = points_;
        // An open line has no edge from its end to its start.
        if (!edges.empty() && edges.front() != edges.back())
            edges.insert(edges.end(), points_.rbegin(), points_.rend());
        edges_.emplace(std::move(edges));
        AddPointsBetweenCorners();
    }

    [[nodiscard]] bool Holds(const Track& other) const {
        return std::ranges::all_of(other.points_, [&](CRV_Point point) {
            return edges_->IsOnEdge(point, kApart * kScale);
        });
    }

private:
    static constexpr double kStep = 1, kScale = 64;

    // Different lines may have the same corners, and cross each other at even parts.
    void AddPointsBetweenCorners() {
        for (std::size_t i = 1, count = points_.size(); i < count; ++i) {
            const CRV_Point way = points_[i] - points_[i - 1];
            if (VectorLength(way) <= 4 * kApart * kScale) continue;
            for (const double part : {0.1273, 0.3391, 0.5527, 0.7419, 0.9187})
                points_.push_back(points_[i - 1] + way * part);
        }
    }

    std::vector<CRV_Point> points_;
    std::optional<PolygonRows> edges_;
};

// The first line of those in its place.
struct Place {
    double key;
    CRV_Bounds box;
    const CRV_VexoSubPath* line;
    int number;
    std::unique_ptr<Track> track = {};  // once it is asked for
};

// Sorts boxes: those that are alike have nearly the same key, others seldom.
double KeyOf(const CRV_Bounds& box) {
    const double key = box.min_x + 0.83 * box.min_y + 0.71 * box.max_x + 0.59 * box.max_y;
    return std::isfinite(key) ? key : 0;
}

bool AreAlike(const CRV_Bounds& a, const CRV_Bounds& b) {
    return std::abs(a.min_x - b.min_x) <= kApart && std::abs(a.min_y - b.min_y) <= kApart &&
           std::abs(a.max_x - b.max_x) <= kApart && std::abs(a.max_y - b.max_y) <= kApart;
}

bool IsPlainCopy(const CRV_VexoSubPath& a, const CRV_VexoSubPath& b) {
    return std::ranges::equal(a.nodes, b.nodes, [](const auto& first, const auto& second) {
        return first.IsControl() == second.IsControl() && std::abs(first.x - second.x) <= kApart &&
               std::abs(first.y - second.y) <= kApart;
    });
}

bool AreSame(Place& a, Place& b) {
    if (!AreAlike(a.box, b.box)) return false;
    if (IsPlainCopy(*a.line, *b.line)) return true;
    for (Place* const place : {&a, &b})
        if (!place->track) place->track = std::make_unique<Track>(*place->line);
    return a.track->Holds(*b.track) && b.track->Holds(*a.track);
}

}  // namespace

std::vector<int> NumberByPlace(std::span<const CRV_VexoSubPath* const> lines) {
    std::vector<Place> sorted;
    sorted.reserve(lines.size());
    for (const CRV_VexoSubPath* const line : lines) {
        const CRV_Bounds box = SubPathGetBounds(*line);
        sorted.push_back({KeyOf(box), box, line, static_cast<int>(sorted.size())});
    }
    std::ranges::sort(sorted, {}, &Place::key);

    std::vector<int> numbers(lines.size());
    std::vector<Place> places;
    for (Place& line : sorted) {
        constexpr double kMostBetweenKeys = 4 * kApart;
        int same = line.number;
        for (auto place = places.rbegin(); place != places.rend(); ++place) {
            if (line.key - place->key > kMostBetweenKeys) break;
            if (!AreSame(*place, line)) continue;
            same = place->number;
            break;
        }
        numbers[static_cast<std::size_t>(line.number)] = same;
        if (same == line.number) places.push_back(std::move(line));
    }
    return numbers;
}
