#include "platform/fonts/embolden.h"

#include <algorithm>
#include <limits>
#include <span>

namespace {

// The polygon through all points of a contour.
struct Polygon {
    double area = 0;  // holes have the other sign
    FT_Pos left = std::numeric_limits<FT_Pos>::max(), right = std::numeric_limits<FT_Pos>::min();
    FT_Pos bottom = left, top = right;

    [[nodiscard]] bool IsWithin(const Polygon& other) const {
        return left > other.left && right < other.right && bottom > other.bottom && top < other.top;
    }
    [[nodiscard]] bool ReachesAround(const FT_Vector& place) const {
        return left <= place.x && place.x <= right && bottom <= place.y && place.y <= top;
    }
};

std::span<FT_Vector> PointsOf(const FT_Outline& outline, std::size_t contour) {
    const int from = contour == 0 ? 0 : outline.contours[contour - 1] + 1;
    return {outline.points + from, outline.points + outline.contours[contour] + 1};
}

std::vector<Polygon> PolygonsOf(const FT_Outline& outline) {
    std::vector<Polygon> polygons(static_cast<std::size_t>(outline.n_contours));
    for (std::size_t i = 0; i < polygons.size(); ++i) {
        Polygon& polygon = polygons[i];
        const std::span<FT_Vector> points = PointsOf(outline, i);
        const FT_Vector* last = points.empty() ? nullptr : &points.back();
        for (const FT_Vector& point : points) {
            polygon.area += static_cast<double>(last->x) * static_cast<double>(point.y) -
                            static_cast<double>(last->y) * static_cast<double>(point.x);
            polygon.left = std::min(polygon.left, point.x);
            polygon.right = std::max(polygon.right, point.x);
            polygon.bottom = std::min(polygon.bottom, point.y);
            polygon.top = std::max(polygon.top, point.y);
            last = &point;
        }
    }
    return polygons;
}

bool IsInside(const FT_Vector& place, std::span<const FT_Vector> polygon) {
    bool inside = false;
    const FT_Vector* last = polygon.empty() ? nullptr : &polygon.back();
    for (const FT_Vector& point : polygon) {
        const FT_Vector &low = point.y < last->y ? point : *last,
                        &high = &low == last ? point : *last;
        if (low.y <= place.y && place.y < high.y &&
            (place.x - low.x) * (high.y - low.y) < (high.x - low.x) * (place.y - low.y))
            inside = !inside;
        last = &point;
    }
    return inside;
}

// Contours that run the other way than most, inside of strokes or apart from them.
std::vector<std::size_t> FindBackward(const FT_Outline& outline, bool inside) {
    const std::vector<Polygon> polygons = PolygonsOf(outline);
    double whole = 0;
    for (const Polygon& polygon : polygons) whole += polygon.area;
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < polygons.size(); ++i) {
        if (polygons[i].area * whole >= 0) continue;
        const std::span<const FT_Vector> points = PointsOf(outline, i);
        const auto is_inside = [&](const FT_Vector& point) {
            for (std::size_t other = 0; other < polygons.size(); ++other)
                if (other != i && polygons[other].ReachesAround(point) &&
                    IsInside(point, PointsOf(outline, other)))
                    return true;
            return false;
        };
        const auto count = static_cast<std::size_t>(std::ranges::count_if(points, is_inside));
        if ((2 * count > points.size()) == inside) found.push_back(i);
    }
    return found;
}

// Some fonts have strokes that run the other way; they would become thinner.
void TurnStrokesOneWay(FT_Outline& outline) {
    for (const std::size_t contour : FindBackward(outline, false)) {
        const std::span<FT_Vector> points = PointsOf(outline, contour);
        const auto tags = outline.tags + (points.data() - outline.points);
        std::reverse(points.begin() + 1, points.end());
        std::reverse(tags + 1, tags + points.size());
    }
}

// Puts points that all but coincide on one place.
void Gather(std::span<FT_Vector> points, FT_Pos nearness) {
    const std::vector<FT_Vector> old(points.begin(), points.end());
    const std::size_t count = old.size();
    const auto way = [&](std::size_t from, std::size_t to) {
        const FT_Vector &start = old[from % count], &end = old[to % count];
        return FT_Vector{end.x - start.x, end.y - start.y};
    };
    const auto dot = [](const FT_Vector& a, const FT_Vector& b) { return a.x * b.x + a.y * b.y; };
    const auto are_near = [&](std::size_t from, std::size_t to) {
        return dot(way(from, to), way(from, to)) < nearness * nearness;
    };
    for (std::size_t first = 0; first < count; ++first) {
        const std::size_t before = first + count - 1;
        if (are_near(before, first)) continue;
        std::size_t last = first;
        while (last + 1 < before && are_near(first, last + 1)) ++last;
        // Where a thin stroke ends, they are its sides.
        if (dot(way(before, first), way(last, last + 1)) <= 0) continue;
        for (std::size_t i = first + 1; i <= last; ++i) points[i % count] = old[first];
    }
}

// The way between points that all but coincide tells nothing of the stroke, but would hold them
// back and leave a nick. So they move as one.
void Grow(FT_Outline& outline, FT_Pos strength) {
    constexpr FT_Pos kNear = 8;  // of them make the strength
    const std::span<FT_Vector> points(outline.points, static_cast<std::size_t>(outline.n_points));
    const std::vector<FT_Vector> old(points.begin(), points.end());
    for (std::size_t i = 0; i < static_cast<std::size_t>(outline.n_contours); ++i)
        Gather(PointsOf(outline, i), strength / kNear);
    const std::vector<FT_Vector> gathered(points.begin(), points.end());
    FT_Outline_EmboldenXY(&outline, strength, strength);
    for (std::size_t i = 0; i < points.size(); ++i) {
        points[i].x += old[i].x - gathered[i].x;
        points[i].y += old[i].y - gathered[i].y;
    }
}

}  // namespace

std::vector<std::size_t> Embolden(FT_Outline& outline, FT_Pos strength) {
    TurnStrokesOneWay(outline);
    const std::vector<Polygon> before = PolygonsOf(outline);
    Grow(outline, strength);
    const std::vector<Polygon> after = PolygonsOf(outline);
    // The two sides of a gap that runs all around.
    const auto have_changed_places = [&](std::size_t inner, std::size_t outer) {
        return before[inner].IsWithin(before[outer]) && after[outer].IsWithin(after[inner]);
    };
    std::vector<std::size_t> gone;
    for (std::size_t i = 0; i < before.size(); ++i) {
        bool is_gone = before[i].area * after[i].area < 0;  // a hole turned inside out
        for (std::size_t other = 0; other < before.size() && !is_gone; ++other)
            is_gone = have_changed_places(i, other) || have_changed_places(other, i);
        if (is_gone) gone.push_back(i);
    }
    return gone;
}

void EmboldenAround(FT_Outline& outline, FT_Pos strength) {
    const std::vector<FT_Vector> before(outline.points, outline.points + outline.n_points);
    const std::vector<Polygon> polygons = PolygonsOf(outline);
    Grow(outline, strength);
    for (std::size_t i = 0; i < polygons.size(); ++i) {
        const auto is_around = [&](const Polygon& other) { return polygons[i].IsWithin(other); };
        if (std::ranges::none_of(polygons, is_around)) continue;
        for (FT_Vector& point : PointsOf(outline, i)) {
            const FT_Vector& old = before[static_cast<std::size_t>(&point - outline.points)];
            point = {old.x + strength / 2, old.y + strength / 2};
        }
    }
}

bool HasHole(const FT_Outline& outline) {
    return !FindBackward(outline, true).empty();
}
