#include "geometry/arc_outline.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "geometry/pieced_line.h"

namespace {

// An arc as the outline runs along it.
struct Step {
    const LineArc* arc;
    bool backwards;

    [[nodiscard]] int Start() const { return backwards ? arc->end : arc->start; }
    [[nodiscard]] int End() const { return backwards ? arc->start : arc->end; }
};

// Whether the two arcs follow each other on the same line.
bool GoesOn(Step from, Step to) {
    if (from.arc->line != to.arc->line || from.backwards != to.backwards) return false;
    constexpr double kSamePlace = 1e-6;
    const double apart = from.backwards ? from.arc->from - to.arc->to : from.arc->to - to.arc->from;
    return std::abs(std::remainder(apart, from.arc->line->Count())) < kSamePlace;
}

std::unique_ptr<CRV_VexoSubPath> MakeLine(std::vector<Step> steps, double near) {
    // It begins where one line takes over from another.
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (GoesOn(steps[i > 0 ? i - 1 : steps.size() - 1], steps[i])) continue;
        std::ranges::rotate(steps, steps.begin() + static_cast<std::ptrdiff_t>(i));
        break;
    }
    PiecedLine line(near);
    for (std::size_t i = 0; i < steps.size();) {
        const Step step = steps[i];
        double from = step.arc->from, length = 0;
        do {
            const LineArc& arc = *steps[i].arc;
            length += arc.to - arc.from;
            if (step.backwards) from = arc.from;
            ++i;
        } while (i < steps.size() && GoesOn(steps[i - 1], steps[i]));
        line.Add(*step.arc->line, from, from + length, step.backwards);
    }
    return line.Finish();
}

}  // namespace

std::optional<SubPathList> MakeOutline(std::span<const LineArc> arcs, double near) {
    std::vector<Step> ways;
    for (const LineArc& arc : arcs) {
        ways.push_back({&arc, false});
        ways.push_back({&arc, true});
    }
    std::ranges::stable_sort(ways, {},
                             [](Step way) { return std::pair(way.Start(), way.backwards); });
    std::vector<bool> used(arcs.size());
    const auto is_used = [&](Step way) { return used[std::size_t(way.arc - arcs.data())]; };
    SubPathList outline;
    // Whenever the walk comes back to a joint, a line is closed.
    std::vector<Step> walk;
    std::vector<std::size_t> left_at(ways.size());  // for the first way of each joint
    for (const Step first : ways) {
        for (int joint = first.Start();;) {
            const auto here = std::ranges::equal_range(ways, joint, {}, &Step::Start);
            std::size_t& left = left_at[std::size_t(here.begin() - ways.begin())];
            if (left < walk.size() && walk[left].Start() == joint) {
                const auto before = walk.begin() + std::ptrdiff_t(left);
                if (auto line = MakeLine({before, walk.end()}, near))
                    outline.push_back(std::move(line));
                walk.erase(before, walk.end());
            }
            const auto free = std::ranges::find_if_not(here, is_used);
            if (free == here.end()) break;
            used[std::size_t(free->arc - arcs.data())] = true;
            left = walk.size();
            walk.push_back(*free);
            joint = free->End();
        }
        if (!walk.empty()) return std::nullopt;
    }
    return outline;
}
