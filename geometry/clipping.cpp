#include "geometry/clipping.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using ClipperLib::Paths;

// The library goes from level to level, and takes its time where thousands of sides cross one, as
// between the teeth of two combs. It may be quicker from left to right.
bool AreQuickerTurned(const Paths& subject, const Paths& clip) {
    constexpr double kMany = 1000, kFewer = 0.25;
    double left = 0, right = 0, top = 0, bottom = 0, across = 0, down = 0;
    bool any = false;
    for (const Paths* const list : {&subject, &clip}) {
        for (const ClipperLib::Path& polygon : *list) {
            for (std::size_t i = 0; i < polygon.size(); ++i) {
                const auto x = static_cast<double>(polygon[i].X);
                const auto y = static_cast<double>(polygon[i].Y);
                const ClipperLib::IntPoint& next = polygon[(i + 1) % polygon.size()];
                across += std::abs(static_cast<double>(next.X) - x);
                down += std::abs(static_cast<double>(next.Y) - y);
                left = any ? std::min(left, x) : x;
                right = any ? std::max(right, x) : x;
                top = any ? std::min(top, y) : y;
                bottom = any ? std::max(bottom, y) : y;
                any = true;
            }
        }
    }
    const double width = right - left, height = bottom - top;
    return down > kMany * height && across * height < kFewer * down * width;
}

Paths Turned(Paths polygons) {
    for (ClipperLib::Path& polygon : polygons) {
        for (ClipperLib::IntPoint& point : polygon) std::swap(point.X, point.Y);
        std::ranges::reverse(polygon);
    }
    return polygons;
}

Paths Execute(ClipperLib::ClipType type, const Paths& subject, const Paths& clip,
              ClipperLib::PolyFillType fill) {
    ClipperLib::Clipper clipper;
    clipper.AddPaths(subject, ClipperLib::ptSubject, true);
    clipper.AddPaths(clip, ClipperLib::ptClip, true);
    Paths result;
    clipper.Execute(type, result, fill, fill);
    return result;
}

}  // namespace

double LengthAround(const ClipperLib::Path& polygon) {
    double length = 0;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const ClipperLib::IntPoint &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        length +=
            std::hypot(static_cast<double>(to.X - from.X), static_cast<double>(to.Y - from.Y));
    }
    return length;
}

Paths ClipPolygons(ClipperLib::ClipType type, const Paths& subject, const Paths& clip,
                   ClipperLib::PolyFillType fill) {
    if (!AreQuickerTurned(subject, clip)) return Execute(type, subject, clip, fill);
    return Turned(Execute(type, Turned(subject), Turned(clip), fill));
}
