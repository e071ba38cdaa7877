/*
 * Stores outlines that several paths can share, and charges their points to the run's budget.
 * Changes go through Edit, which makes a private copy first if another path still holds the same
 * outline. Each outline gives back the memory it was charged for when its last holder lets go.
 */
#include "postscript/graphics/path.h"

#include <cmath>

#include "foundation/number_text.h"

namespace {

// With the room that lists keep to grow into.
constexpr std::size_t kPointBytes = 2 * sizeof(PsPathPoint);
// What a line costs besides, in points.
constexpr std::size_t kSubPathPoints = 3;

template <class... Points>
bool AreOnPage(const Points&... points) {
    // NaN fails both comparisons, so it is refused along with places too far out.
    return ((std::abs(points.x) <= kLargestStoredNumber &&
             std::abs(points.y) <= kLargestStoredNumber) &&
            ...);
}

}  // namespace

PsPath::Outline::Outline(const Outline& other)
    : budget(other.budget),
      sub_paths(other.sub_paths),
      points(other.points),
      has_pen(other.has_pen) {
    budget.Take(points * kPointBytes);
    budget.Work(points);
}

PsPath::Outline::~Outline() {
    budget.GiveBack(points * kPointBytes);
}

const std::vector<PsSubPath>& PsPath::SubPaths() const {
    static const std::vector<PsSubPath> kNone;
    return outline_ ? outline_->sub_paths : kNone;
}

// Counts the points really stored; the outline's own count also has the surcharge for each sub
// path and serves the budget.
std::size_t PsPath::CountPoints() const {
    std::size_t points = 0;
    for (const PsSubPath& sub_path : SubPaths()) points += sub_path.points.size();
    return points;
}

PsPath::Outline& PsPath::Edit(std::size_t added_points) {
    if (!outline_) {
        outline_ = std::make_shared<Outline>(*budget_);
    } else if (outline_.use_count() > 1) {
        outline_ = std::make_shared<Outline>(*outline_);
    }
    // This count must grow by exactly what is taken from the budget, since the destructor gives
    // back that much.
    outline_->points += added_points;
    budget_->Take(added_points * kPointBytes);
    budget_->Work(added_points);
    return *outline_;
}

void PsPath::MoveTo(CRV_Point to) {
    Outline& outline = Edit(kSubPathPoints);
    // After a refused place the sub paths so far remain, but lines and curves are dropped until
    // the next good move.
    outline.has_pen = AreOnPage(to);
    if (outline.has_pen) outline.sub_paths.push_back({{{to}}, false});
}

void PsPath::LineTo(CRV_Point to) {
    if (HasPen() && AreOnPage(to)) Edit(1).sub_paths.back().points.push_back({to});
}

void PsPath::CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to) {
    // All three points go in or none, so that two handles are always followed by the end of their
    // curve.
    if (!HasPen() || !AreOnPage(handle1, handle2, to)) return;
    std::vector<PsPathPoint>& points = Edit(3).sub_paths.back().points;
    points.push_back({handle1, true});
    points.push_back({handle2, true});
    points.push_back({to});
}

void PsPath::Close() {
    if (!HasPen()) return;
    PsSubPath& sub_path = Edit(1).sub_paths.back();
    // Repeating the first point puts the pen back at the start: a closed triangle holds four
    // points.
    sub_path.points.push_back(sub_path.points.front());
    sub_path.closed = true;
}

// Leaves has_pen alone, so an outline made by appending alone can't be drawn on until a move.
void PsPath::Append(const PsPath& other) {
    for (const PsSubPath& sub_path : other.SubPaths()) {
        Edit(sub_path.points.size() + kSubPathPoints).sub_paths.push_back(sub_path);
    }
}
