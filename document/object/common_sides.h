#pragma once

#include <cstddef>
#include <vector>

#include "document/object/object_color.h"
#include "foundation/curve.h"

// The straight sides of dashed outlines. Where they lie on each other, all get the dashes of the
// first: those of one side would fill the gaps of the other, and a fold would be cut through.
class CommonSides {
public:
    // A piece of a side, from one distance from its start to another.
    struct Stretch {
        double from, to;
    };

    // What a side is part of. One that a pen draws has nothing in common with one that is cut, and
    // lines that enclose nothing may take turns: then they have other colors.
    struct Outline {
        bool is_drawn, is_closed;
        ObjectColor color;

        [[nodiscard]] bool SharesWith(const Outline& other) const {
            return is_drawn == other.is_drawn &&
                   (is_closed || other.is_closed || color == other.color);
        }
    };

    // All sides come first, in the order in which they are dashed.
    void Add(CRV_Point from, CRV_Point to, const Outline& outline);
    void Find();
    [[nodiscard]] std::size_t Count() const { return sides_.size(); }

    // Makes of the dashes that a side would have alone those that it has. True when it follows
    // others. Sides are counted as they came.
    bool Share(std::size_t side, std::vector<Stretch>& dashes);
    // Whether it follows one that came before that number.
    [[nodiscard]] bool FollowsBefore(std::size_t side, std::size_t number) const {
        return !sides_[side].common.empty() && sides_[side].common.front().other < number;
    }

private:
    // Where a side lies on one that came before it.
    struct Common {
        std::size_t other;
        Stretch stretch;
        double start, way;  // of the other, along the side
    };
    struct Side {
        CRV_Point from, to;
        Outline outline;
        bool is_followed = false;
        std::vector<Common> common = {};
        std::vector<Stretch> dashes = {};  // while others follow
    };

    [[nodiscard]] bool FindCommon(Side& side, std::size_t other) const;
    void TakeOver(const Common& common, double length, std::vector<Stretch>& dashes) const;

    std::vector<Side> sides_;
};
