#include "fileio/painted_gradient.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <vector>

#include "foundation/curve.h"

namespace {

// Fewer may be layers of paper, planks or swatches.
constexpr std::size_t kLeastStrips = 50;

constexpr int (*kChannels[])(ObjectColor) = {ColorRed, ColorGreen, ColorBlue};

// The largest difference of red, green or blue.
int ColorStep(ObjectColor a, ObjectColor b) {
    int step = 0;
    for (const auto channel : kChannels) step = std::max(step, std::abs(channel(a) - channel(b)));
    return step;
}

// From one colour to another, and not back but for what comes of rounding. Two strips at a time
// can have the same one.
bool FadeOneWay(std::span<const PaintedStrip> strips) {
    const ObjectColor first = strips.front().color, last = strips.back().color;
    if (static_cast<std::size_t>(ColorStep(first, last)) * 3 < strips.size()) return false;
    return std::ranges::all_of(kChannels, [&](auto channel) {
        constexpr int kRounding = 3;
        const int way = channel(last) < channel(first) ? -1 : 1;
        int furthest = channel(first) * way;
        return std::ranges::all_of(strips, [&](const PaintedStrip& strip) {
            const int level = channel(strip.color) * way;
            furthest = std::max(furthest, level);
            return level >= furthest - kRounding;
        });
    });
}

// Places all along each line of the path: as many, however many corners it has.
std::vector<CRV_Point> PlacesAlong(const PaintedPath& path) {
    constexpr std::size_t kOfPiece = 4, kOfLine = 16;
    const std::vector<CRV_Point> points = path.Points();
    std::vector<CRV_Point> places, corners;
    for (std::size_t i = 0; i < points.size(); i += kOfPiece) {
        const CRV_Point from = points[i], to = points[i + kOfPiece - 1];
        if (corners.empty()) corners.push_back(from);
        if (to != corners.back()) corners.push_back(to);
        if (i + kOfPiece < points.size() && points[i + kOfPiece] == to) continue;
        if (corners.size() > 1 && to == corners.front()) corners.pop_back();
        for (std::size_t k = 0; k < kOfLine; ++k) {
            const std::size_t way = corners.size() * k, corner = way / kOfLine;
            const CRV_Point last = corners[corner], next = corners[(corner + 1) % corners.size()];
            places.push_back(last + (next - last) * (static_cast<double>(way % kOfLine) / kOfLine));
        }
        corners.clear();
    }
    return places;
}

// Gradients that grow to both sides take turns. On each side, two strips tell the step.
constexpr std::size_t kSides = 2, kSteps = kLeastStrips / kSides - 2;

// Goes on by the same step from strip to strip, with each of its places. The last ring has no hole.
bool IsEven(std::span<const std::vector<CRV_Point>> all, std::size_t i, double slack) {
    const std::size_t first = i % kSides;
    const std::vector<CRV_Point>&start = all[first], &later = all[first + kSteps * kSides];
    const bool is_last = i >= kLeastStrips && !all[i].empty() && all[i].size() < start.size();
    if ((all[i].size() != start.size() && !is_last) || later.size() != start.size()) return false;
    const double part = static_cast<double>(i / kSides) / kSteps;
    for (std::size_t k = 0; k < all[i].size(); ++k)
        if (!(VectorLength(all[i][k] - start[k] - (later[k] - start[k]) * part) <= slack))
            return false;
    return true;
}

// How many strips from the first one on are copies of one form that go on evenly.
std::size_t CountEven(std::span<const PaintedStrip> strips, const CRV_Bounds& frame) {
    const double slack = std::max(frame.Width(), frame.Height()) / 100;
    std::vector<std::vector<CRV_Point>> corners, places;
    for (const PaintedStrip& strip : strips) {
        corners.push_back(strip.path.Points());
        places.push_back(PlacesAlong(strip.path));
    }
    // Large rings can have more corners than small ones.
    const auto has_others = [&](std::size_t i) {
        const std::size_t first = i % kSides;
        return corners[i].size() != corners[first].size() ||
               corners[i].size() != corners[first + kSteps * kSides].size();
    };
    std::size_t count = 0;
    while (count < strips.size() &&
           (IsEven(corners, count, slack) || (has_others(count) && IsEven(places, count, slack))))
        ++count;
    return count;
}

// But for a little in the middle of the last ring. Looks at places that follow no pattern which the
// strips could have, too, and into the corners: a card can be round there, or have a margin.
bool CoverNearlyAll(std::span<const PaintedStrip> strips, const PaintedPath& outline) {
    constexpr int kPlaces = 100, kLeast = 90;
    constexpr double kStepX = 0.7548776662466927, kStepY = 0.5698402909980532;
    constexpr double kNear = .01, kFar = 1 - kNear;
    constexpr CRV_Point kCorners[] = {{kNear, kNear}, {kFar, kNear}, {kFar, kFar}, {kNear, kFar}};
    const CRV_Bounds frame = outline.Bounds();
    const auto find = [&](CRV_Point part) {
        return CRV_Point{frame.min_x + frame.Width() * part.x,
                         frame.min_y + frame.Height() * part.y};
    };
    const auto is_covered = [&](CRV_Point place) {
        return std::ranges::any_of(
            strips, [&](const PaintedStrip& strip) { return strip.path.Holds(place); });
    };
    const auto is_corner_covered = [&](CRV_Point part) {
        return !outline.Holds(find(part)) || is_covered(find(part));
    };
    const auto is_part_covered = [&](int i) {
        return is_covered(find({std::fmod(i * kStepX, 1), std::fmod(i * kStepY, 1)}));
    };
    return std::ranges::all_of(kCorners, is_corner_covered) &&
           std::ranges::count_if(std::views::iota(1, kPlaces + 1), is_part_covered) >= kLeast;
}

}  // namespace

bool GoOnWith(std::span<const PaintedStrip> strips, ObjectColor next) {
    constexpr int kLargestStep = 6;
    const ObjectColor last = strips.back().color;
    const bool is_long = strips.size() >= kLeastStrips;
    // The last of a gradient can take two steps at once.
    if (is_long && ColorStep(strips[strips.size() - 2].color, last) > kLargestStep) return false;
    return ColorStep(last, next) <= (is_long ? 2 * kLargestStep : kLargestStep);
}

std::size_t CountGradientStrips(std::span<const PaintedStrip> strips, const PaintedPath& outline) {
    if (strips.size() < kLeastStrips) return 0;
    const CRV_Bounds frame = outline.Bounds();
    // The first ones may be a ground for the others, or broader.
    constexpr std::size_t kMostOthers = 2;
    for (std::size_t others = 0; others <= kMostOthers; ++others) {
        if (strips.size() < others + kLeastStrips) return 0;
        const std::size_t corners = strips[others].path.Points().size();
        const auto belongs = [&](const PaintedStrip& strip) {
            return strip.path.Surrounds(frame) || strip.path.Points().size() == corners;
        };
        const std::size_t count = CountEven(strips.subspan(others), frame);
        const auto gradient = strips.first(others + count);
        if (count >= kLeastStrips && std::ranges::all_of(gradient.first(others), belongs) &&
            FadeOneWay(gradient) && CoverNearlyAll(gradient, outline))
            return gradient.size();
    }
    return 0;
}

void FadingColors::Add(std::optional<ObjectColor> fill) {
    constexpr int kLargestStep = 8, kMany = 20;
    if (!fill || !last_ || ColorStep(*last_, *fill) > kLargestStep) steps_ = 0;
    if (fill && last_ && *fill != *last_) ++steps_;
    last_ = fill;
    are_many_ |= steps_ >= kMany;
}
