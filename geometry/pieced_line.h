#pragma once

#include <memory>
#include <vector>

#include "geometry/line_tree.h"

// No knife can follow what is narrower than that, where points as near as `near` count as one.
[[nodiscard]] double HairWidth(double near);

// Puts a closed line together out of stretches of others. Their nodes stay as they are; there are
// new ones only where one stretch takes over from the other.
class PiecedLine {
public:
    explicit PiecedLine(double near) : near_(near) {}

    // Places beyond the other line's end go on at its start.
    void Add(const LineTree& line, double from, double to, bool backwards);
    // None for a line around nothing but a hair.
    [[nodiscard]] std::unique_ptr<CRV_VexoSubPath> Finish();
    // The one stretch that was added, as an open line.
    [[nodiscard]] std::unique_ptr<CRV_VexoSubPath> FinishOpen() const;

private:
    struct Piece {
        CRV_CubicBezier curve;
        bool is_straight;
        bool starts_at_node, ends_at_node;
        bool takes_over;
    };

    [[nodiscard]] static std::unique_ptr<CRV_VexoSubPath> MakeLine(
        const std::vector<Piece>& pieces);
    void JoinEnds(Piece& before, Piece& behind) const;
    [[nodiscard]] bool IsHair() const;
    [[nodiscard]] bool GoesOn(const Piece& before, const Piece& behind) const;

    double near_;
    std::vector<Piece> pieces_;
};
