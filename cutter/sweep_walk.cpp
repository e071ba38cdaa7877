#include "cutter/sweep_walk.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "foundation/at.h"
#include "foundation/box_index.h"

namespace {

constexpr double kRowBand = 96.0;       // an inch
constexpr double kFarthestOff = 296.0;  // about three

BoxDistance Measure(double dx, double dy) {
    return {std::sqrt(dx * dx + dy * dy), std::abs(dx), std::abs(dy)};
}

const BoxDistance Nearer(const BoxDistance& first, const BoxDistance& second) {
    return first.length < second.length ? first : second;
}

// Where the next column begins: the box that lies farthest to one side.
class ColumnStart {
public:
    ColumnStart(std::span<const CRV_Bounds> boxes, bool fromLeft)
        : numbers_(boxes.size()), removed_(boxes.size()) {
        std::iota(numbers_.begin(), numbers_.end(), 0);
        const auto side = [&](int i) {
            return fromLeft ? boxes[At(i)].min_x : -boxes[At(i)].max_x;
        };
        std::ranges::stable_sort(numbers_, [&](int a, int b) { return side(a) < side(b); });
    }

    [[nodiscard]] int Get() const { return numbers_[next_]; }
    void Remove(int number) {
        removed_[At(number)] = 1;
        while (next_ + 1 < numbers_.size() && removed_[At(numbers_[next_])]) ++next_;
    }

private:
    std::vector<int> numbers_;  // in the order of that side
    std::vector<char> removed_;
    std::size_t next_ = 0;
};

// Where the next row begins: the outermost box of the outermost row. Which boxes make a row depends
// on the order in which they are looked at, so the picks on the way to the result are kept; when
// one of them is taken, only what comes after it is looked at again.
class RowStart {
public:
    RowStart(std::span<const CRV_Bounds> boxes, bool fromTop) {
        for (const CRV_Bounds& box : boxes) {
            places_.push_back(fromTop ? Place{box.min_y, box.min_x}
                                      : Place{-box.max_y, -box.max_x});
        }
        LookFrom(0);
    }

    [[nodiscard]] int Get() const { return picks_.back(); }
    void Remove(int number) {
        places_[At(number)] = kNowhere;
        const auto pick = std::ranges::lower_bound(picks_, number);
        if (pick == picks_.end() || *pick != number) return;
        picks_.erase(pick, picks_.end());
        LookFrom(At(number) + 1);
    }

private:
    struct Place {
        double down, along;
    };
    static constexpr Place kNowhere{std::numeric_limits<double>::infinity(),
                                    std::numeric_limits<double>::infinity()};

    void LookFrom(std::size_t i) {
        const std::size_t count = places_.size();
        if (picks_.empty()) {
            while (i < count && places_[i].down == kNowhere.down) ++i;
            if (i == count) return;
            picks_.push_back(static_cast<int>(i++));
        }
        Place best = places_[At(picks_.back())];
        for (; i < count; ++i) {
            const Place& place = places_[i];
            const double above = best.down - place.down;
            if (above < kRowBand && !(place.along < best.along && above > -kRowBand)) continue;
            best = place;
            picks_.push_back(static_cast<int>(i));
        }
    }

    std::vector<Place> places_;
    std::vector<int> picks_;
};

template <class Start>
std::vector<int> Walk(std::span<const CRV_Bounds> boxes, Start start, bool inRows) {
    BoxIndex left(boxes);
    std::vector<int> order;
    order.reserve(boxes.size());
    const auto take = [&](int number) {
        order.push_back(number);
        left.Remove(number);
        start.Remove(number);
    };
    take(start.Get());
    while (order.size() < boxes.size()) {
        const CRV_Bounds& here = boxes[At(order.back())];
        const auto measure = [&](const CRV_Bounds& box) { return SorterBoxDistance(here, box); };
        const int first = start.Get();
        const int nearest =
            left.FindNearest(here, [&](const CRV_Bounds& box) { return measure(box).length; });
        if (nearest < 0 || nearest == first) {
            take(first);
            continue;
        }
        const BoxDistance way = measure(boxes[At(nearest)]);
        const bool isNear = (inRows ? way.dy : way.dx) < kFarthestOff;
        take(isNear && measure(boxes[At(first)]).length > way.length ? nearest : first);
    }
    return order;
}

}  // namespace

BoxDistance SorterBoxDistance(const CRV_Bounds& from, const CRV_Bounds& to) {
    const bool left = from.min_x >= to.max_x;
    if (left || from.max_x <= to.min_x) {
        const double dx = left ? to.max_x - from.min_x : to.min_x - from.max_x;
        if (from.min_y >= to.max_y) return Measure(dx, to.max_y - from.min_y);
        if (from.max_y <= to.min_y) return Measure(dx, to.min_y - from.max_y);
        return Nearer(Measure(dx, to.min_y - from.min_y), Measure(dx, to.max_y - from.max_y));
    }
    const double dy = from.min_y >= to.max_y ? to.max_y - from.min_y : to.min_y - from.max_y;
    return Nearer(Measure(to.min_x - from.min_x, dy), Measure(to.max_x - from.max_x, dy));
}

std::vector<int> SweepWalk(std::span<const CRV_Bounds> boxes, SweepDirection direction) {
    if (boxes.size() > 1) {
        switch (direction) {
            case SweepDirection::TopToBottom:
            case SweepDirection::BottomToTop:
                return Walk(boxes, RowStart(boxes, direction == SweepDirection::TopToBottom), true);
            case SweepDirection::LeftToRight:
            case SweepDirection::RightToLeft:
                return Walk(boxes, ColumnStart(boxes, direction == SweepDirection::LeftToRight),
                            false);
            case SweepDirection::AsDrawn:
                break;
        }
    }
    std::vector<int> order(boxes.size());
    std::iota(order.begin(), order.end(), 0);
    return order;
}
