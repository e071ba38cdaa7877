#include "geometry/polyline.h"

std::vector<CRV_Point> ThinnedPolyline(std::span<const CRV_Point> line, double tolerance) {
    if (line.size() < 2) return {line.begin(), line.end()};
    std::vector<CRV_Point> thin{line.front()};
    LineThinner thinner(line.front(), tolerance);
    for (const CRV_Point& point : line.subspan(1)) {
        if (const auto stays = thinner.Add(point)) thin.push_back(*stays);
    }
    thin.push_back(line.back());
    return thin;
}
