#include "fileio/painted_area.h"

#include <algorithm>
#include <limits>

namespace {

std::vector<CRV_Bounds> BoxesOf(const std::vector<PaintedPath::Edge>& edges) {
    std::vector<CRV_Bounds> boxes;
    for (const auto& [from, to] : edges)
        boxes.push_back({std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
                         std::max(from.y, to.y)});
    return boxes;
}

}  // namespace

PaintedArea::PaintedArea(const PaintedPath& path)
    : edges_(path.Edges()), boxes_(BoxesOf(edges_)), index_(boxes_) {}

bool PaintedArea::Holds(CRV_Point place, std::size_t& steps) const {
    constexpr double kFarRight = std::numeric_limits<double>::infinity();
    bool is_inside = false;
    ++steps;
    index_.ForEachTouching({place.x, place.y, kFarRight, place.y}, [&](int number) {
        ++steps;
        is_inside ^= edges_[static_cast<std::size_t>(number)].IsRightOf(place);
    });
    return is_inside;
}
