#pragma once

#include <array>
#include <vector>

#include "document/outline/sub_path.h"
#include "foundation/curve.h"

// A closed line with boxes around ever longer stretches of it: they tell at once where it meets
// others and what it runs around. Places on it are numbers: 2.5 is the middle of its third piece.
class LineTree {
public:
    explicit LineTree(const CRV_VexoSubPath& line);

    [[nodiscard]] int Count() const { return static_cast<int>(starts_.size()) - 1; }
    // A straight piece has its handles at its thirds.
    [[nodiscard]] CRV_CubicBezier Piece(int number) const;
    [[nodiscard]] bool IsStraight(int number) const;
    [[nodiscard]] CRV_Point At(double place) const;
    [[nodiscard]] const CRV_VexoSubPath& Line() const { return line_; }
    [[nodiscard]] const CRV_Bounds& Box() const { return boxes_.back(); }

    // Where the line comes as near to another one, or to itself.
    struct Meeting {
        double place, other;
    };
    // Adds them to the list; several of them may tell of one meeting. False when there are more
    // than that.
    [[nodiscard]] bool FindMeetings(const LineTree& with, double near, std::size_t most,
                                    std::vector<Meeting>& meetings) const;

    // How often the line runs around the places on both sides of a point: `beyond` on the far side,
    // across or down from it, and `beyond + here` on the other.
    struct Winding {
        int beyond = 0;
        int here = 0;            // as it passes the point itself, counted by direction
        double first_here = -1;  // where it does so first
    };
    void AddWinding(CRV_Point point, bool look_down, double near, Winding& winding) const;

private:
    // Boxes of `1 << level` pieces each.
    struct Node {
        int level, index;
    };
    class MeetingSearch;
    class WindingCount;

    [[nodiscard]] const CRV_Bounds& BoxOf(Node node) const {
        return boxes_[static_cast<std::size_t>(levels_[static_cast<std::size_t>(node.level)] +
                                               node.index)];
    }
    [[nodiscard]] int WidthOf(int level) const { return ((Count() - 1) >> level) + 1; }
    [[nodiscard]] CRV_Point StartOf(int piece) const {
        return line_.nodes[static_cast<std::size_t>(starts_[static_cast<std::size_t>(piece)])]
            .Position();
    }

    const CRV_VexoSubPath& line_;
    std::vector<int> starts_;  // of the pieces, among the nodes; the last one is where they end
    std::vector<CRV_Bounds> boxes_;
    std::array<int, 32> levels_{};  // where their boxes begin
    int top_ = 0;
};
