#include "document/object/common_sides.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/box_index.h"

namespace {

// A tenth of a millimetre: a knife can't follow two lines that are as close to each other.
constexpr double kApart = 0.1 / 25.4 * 96;

// What ends as close to an end of the side ends there.
double Snapped(double place, double length) {
    return place < kApart ? 0 : place > length - kApart ? length : place;
}

}  // namespace

void CommonSides::Add(CRV_Point from, CRV_Point to, const Outline& outline) {
    sides_.push_back({from, to, outline});
}

void CommonSides::Find() {
    std::vector<CRV_Bounds> boxes;
    boxes.reserve(sides_.size());
    for (const Side& side : sides_) {
        boxes.push_back({std::min(side.from.x, side.to.x), std::min(side.from.y, side.to.y),
                         std::max(side.from.x, side.to.x), std::max(side.from.y, side.to.y)});
    }
    BoxIndex index(boxes);
    for (std::size_t i = 0; i < sides_.size(); ++i) {
        Side& side = sides_[i];
        bool is_covered = false;
        index.ForEachTouching(BoundsGrown(boxes[i], kApart), [&](int number) {
            const auto other = static_cast<std::size_t>(number);
            if (other >= i || !FindCommon(side, other)) return;
            sides_[other].is_followed = true;
            const Stretch& stretch = side.common.back().stretch;
            is_covered |= stretch.from == 0 && stretch.to == VectorLength(side.to - side.from);
        });
        std::ranges::sort(side.common, {}, &Common::other);
        // What lies on it lies on the other one, too: of a stack of copies all follow the first.
        if (is_covered) index.Remove(static_cast<int>(i));
    }
}

bool CommonSides::FindCommon(Side& side, std::size_t number) const {
    constexpr double kTurned = 0.05;  // some three degrees
    const Side& other = sides_[number];
    const double length = VectorLength(side.to - side.from);
    const double other_length = VectorLength(other.to - other.from);
    if (!side.outline.SharesWith(other.outline) || !(std::min(length, other_length) > kApart))
        return false;
    const CRV_Point along = (side.to - side.from) * (1 / length);
    const CRV_Point other_along = (other.to - other.from) * (1 / other_length);
    const double turned = VectorCross(along, other_along);
    if (!(std::abs(turned) <= kTurned)) return false;

    const double start = VectorDot(along, other.from - side.from);
    const double way = VectorDot(along, other_along);
    const double end = start + way * other_length;
    double first = std::max(0.0, std::min(start, end));
    double last = std::min(length, std::max(start, end));
    // The distance between them grows evenly.
    const double growth = turned / way;
    const double apart = VectorCross(along, other.from - side.from) - growth * start;
    if (std::abs(growth) > 1e-12) {
        const auto [near, far] =
            std::minmax({(-kApart - apart) / growth, (kApart - apart) / growth});
        first = std::max(first, near);
        last = std::min(last, far);
    } else if (!(std::abs(apart) <= kApart)) {
        return false;
    }
    first = Snapped(first, length);
    last = Snapped(last, length);
    if (!(last - first > 2 * kApart)) return false;
    side.common.push_back({number, {first, last}, start, way});
    return true;
}

bool CommonSides::Share(std::size_t number, std::vector<Stretch>& dashes) {
    constexpr double kNoGap = 0.1;
    Side& side = sides_[number];
    if (!side.common.empty()) {
        const double length = VectorLength(side.to - side.from);
        for (const Common& common : side.common) TakeOver(common, length, dashes);
        std::ranges::sort(dashes, {}, &Stretch::from);
        std::vector<Stretch> joined;
        for (const Stretch& dash : dashes) {
            if (joined.empty() || dash.from > joined.back().to + kNoGap)
                joined.push_back(dash);
            else
                joined.back().to = std::max(joined.back().to, dash.to);
        }
        dashes = std::move(joined);
    }
    if (side.is_followed) side.dashes = dashes;
    return !side.common.empty();
}

void CommonSides::TakeOver(const Common& common, double length,
                           std::vector<Stretch>& dashes) const {
    std::vector<Stretch> taken;
    const auto add = [&](double from, double to) {
        if (from < to) taken.push_back({from, to});
    };
    for (const Stretch& own : dashes) {
        add(own.from, std::min(own.to, common.stretch.from));
        add(std::max(own.from, common.stretch.to), own.to);
    }
    for (const Stretch& there : sides_[common.other].dashes) {
        const auto [from, to] = std::minmax(
            {common.start + common.way * there.from, common.start + common.way * there.to});
        add(std::max(Snapped(from, length), common.stretch.from),
            std::min(Snapped(to, length), common.stretch.to));
    }
    dashes = std::move(taken);
}
