#include "postscript/graphics/path.h"

#include <cmath>

#include "foundation/number_text.h"

namespace {

constexpr std::size_t kSubPathBytes = sizeof(PsSubPath) + 64;

template <class... Points>
bool AreOnPage(const Points&... points) {
    return ((std::abs(points.x) <= kLargestStoredNumber &&
             std::abs(points.y) <= kLargestStoredNumber) &&
            ...);
}

}  // namespace

PsPath::Outline::Outline(const Outline& other)
    : budget(other.budget), sub_paths(other.sub_paths), bytes(other.bytes), has_pen(other.has_pen) {
    budget.Take(bytes);
    budget.Work(bytes / sizeof(PsPathPoint));
}

PsPath::Outline::~Outline() {
    budget.GiveBack(bytes);
}

const std::vector<PsSubPath>& PsPath::SubPaths() const {
    static const std::vector<PsSubPath> kNone;
    return outline_ ? outline_->sub_paths : kNone;
}

PsPath::Outline& PsPath::Edit(std::size_t added_points) {
    if (!outline_) {
        outline_ = std::make_shared<Outline>(*budget_);
    } else if (outline_.use_count() > 1) {
        outline_ = std::make_shared<Outline>(*outline_);
    }
    const std::size_t bytes = added_points * sizeof(PsPathPoint);
    outline_->bytes += bytes;
    budget_->Take(bytes);
    return *outline_;
}

void PsPath::MoveTo(CRV_Point to) {
    Outline& outline = Edit(kSubPathBytes / sizeof(PsPathPoint));
    outline.has_pen = AreOnPage(to);
    if (outline.has_pen) outline.sub_paths.push_back({{{to}}, false});
}

void PsPath::LineTo(CRV_Point to) {
    if (HasPen() && AreOnPage(to)) Edit(1).sub_paths.back().points.push_back({to});
}

void PsPath::CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to) {
    if (!HasPen() || !AreOnPage(handle1, handle2, to)) return;
    std::vector<PsPathPoint>& points = Edit(3).sub_paths.back().points;
    points.push_back({handle1, true});
    points.push_back({handle2, true});
    points.push_back({to});
}

void PsPath::Close() {
    if (!HasPen()) return;
    PsSubPath& sub_path = Edit(1).sub_paths.back();
    sub_path.points.push_back(sub_path.points.front());
    sub_path.closed = true;
}

void PsPath::Append(const PsPath& other) {
    for (const PsSubPath& sub_path : other.SubPaths()) {
        Edit(sub_path.points.size() + kSubPathBytes / sizeof(PsPathPoint))
            .sub_paths.push_back(sub_path);
    }
}
