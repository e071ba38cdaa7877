#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "document/outline/sub_path.h"
#include "foundation/curve.h"

// A closed line with a tree of bounding boxes, by which intersections and winding numbers are found
// quickly. Places on it are numbers: 2.5 is the middle of its third piece.
class LineTree {
public:
    LineTree() = default;
    explicit LineTree(const CRV_VexoSubPath& line);

    [[nodiscard]] int Count() const { return static_cast<int>(starts_.size()) - 1; }
    // A straight piece has its handles at its thirds.
    [[nodiscard]] CRV_CubicBezier Piece(int number) const;
    [[nodiscard]] bool IsStraight(int number) const;
    [[nodiscard]] CRV_Point At(double place) const;
    [[nodiscard]] const CRV_VexoSubPath& Line() const { return *line_; }
    [[nodiscard]] const CRV_Bounds& Box() const { return boxes_.back(); }

    // An intersection with another line, or of the line with itself.
    struct Meeting {
        double place, other;
    };
    // Adds the intersections to the list, some of them more than once. Lines that come as near as
    // that to each other intersect. Gives up after that many steps, and tells how many it took.
    std::int64_t FindMeetings(const LineTree& with, double near, std::int64_t most_steps,
                              std::vector<Meeting>& meetings) const;

    // Winding numbers on both sides of a point: `beyond` at the right of it, or below it when
    // looking down, and `beyond + here` on the other side.
    struct Winding {
        int beyond = 0;
        int here = 0;            // as it passes the point itself, counted by direction
        double first_here = -1;  // where it does so first
    };
    void AddWinding(CRV_Point point, bool look_down, double near, Winding& winding) const;

private:
    // Successive pieces that together are monotone in x and in y: they don't intersect, and their
    // bounding box is the one around their ends. A piece that turns is a run by itself.
    struct Run {
        int first;
        unsigned ways;  // none for one that turns
    };
    struct Range {
        int first, end;
        bool turns;
    };
    // Has the bounding box of `1 << level` runs.
    struct Node {
        int level, index;
    };
    class MeetingSearch;
    class WindingCount;

    [[nodiscard]] const CRV_Bounds& BoxOf(Node node) const {
        return boxes_[static_cast<std::size_t>(levels_[static_cast<std::size_t>(node.level)] +
                                               node.index)];
    }
    [[nodiscard]] int RunCount() const { return static_cast<int>(runs_.size()) - 1; }
    [[nodiscard]] int WidthOf(int level) const { return ((RunCount() - 1) >> level) + 1; }
    [[nodiscard]] Range RangeOf(int run) const {
        const Run* const at = &runs_[static_cast<std::size_t>(run)];
        return {at->first, at[1].first, at->ways == 0};
    }
    [[nodiscard]] CRV_Bounds BoxOf(const Range& range) const;
    void FindRuns();
    [[nodiscard]] const CRV_VexoPathNode* NodeAt(int piece) const {
        return &line_->nodes[static_cast<std::size_t>(starts_[static_cast<std::size_t>(piece)])];
    }
    [[nodiscard]] CRV_Point StartOf(int piece) const { return NodeAt(piece)->Position(); }

    const CRV_VexoSubPath* line_ = nullptr;
    std::vector<int> starts_;  // of the pieces, among the nodes; the last one is where they end
    std::vector<int> flat_;    // curves that are taken as the straight lines between their ends
    std::vector<Run> runs_;    // and one behind the last
    std::vector<CRV_Bounds> boxes_;
    std::array<int, 32> levels_{};  // where their boxes begin
    int top_ = 0;
};
