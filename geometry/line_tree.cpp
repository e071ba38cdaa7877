/*
 * Finds where closed lines meet and how often they wind around a point, with a tree of bounding
 * boxes over each line. The constructor notes where the pieces start, joins successive monotone
 * pieces into runs, boxes each run, then pairs the boxes level by level up to a single one. The
 * searches go down through the boxes, drop what is out of reach, and halve curves only near what
 * is left. Node positions are read through a pointer to the line, so the line must outlive the
 * tree and keep its nodes unchanged.
 */
#include "geometry/line_tree.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

CRV_Point Between(CRV_Point a, CRV_Point b, double t) {
    return a + (b - a) * t;
}

// Around the handles, too.
CRV_Bounds BoxAround(const CRV_CubicBezier& curve) {
    const auto& [a, b, c, d, length] = curve;
    // A cubic curve stays inside the hull of its four points, so the box may be too large but not
    // too small.
    return {std::min(std::min(a.x, b.x), std::min(c.x, d.x)),
            std::min(std::min(a.y, b.y), std::min(c.y, d.y)),
            std::max(std::max(a.x, b.x), std::max(c.x, d.x)),
            std::max(std::max(a.y, b.y), std::max(c.y, d.y))};
}

bool AreNear(const CRV_Bounds& a, const CRV_Bounds& b, double near) {
    return a.min_x - near <= b.max_x && b.min_x - near <= a.max_x && a.min_y - near <= b.max_y &&
           b.min_y - near <= a.max_y;
}

// A part of a line between two places on it.
struct Stretch {
    CRV_CubicBezier curve;
    // In the line's own numbering: the second half of piece 2 goes from 2.5 to 3.
    double from, to;

    [[nodiscard]] double At(double share) const { return from + (to - from) * share; }
    // The point at a share of it, and the derivative there.
    [[nodiscard]] std::pair<CRV_Point, CRV_Point> Along(double share) const {
        // De Casteljau's scheme: the last two points averaged also give the derivative, three
        // times their difference, by share and not by place.
        const CRV_Point middle = Between(curve.p1, curve.p2, share);
        const CRV_Point before = Between(Between(curve.p0, curve.p1, share), middle, share);
        const CRV_Point behind = Between(middle, Between(curve.p2, curve.p3, share), share);
        return {Between(before, behind, share), (behind - before) * 3};
    }
    [[nodiscard]] std::pair<Stretch, Stretch> Halves() const {
        // Both halves get the same number for their joint, so a.to == b.from can be tested exactly
        // later.
        std::pair<Stretch, Stretch> halves{{{}, from, At(0.5)}, {{}, At(0.5), to}};
        BezierSplit(curve, 0.5, halves.first.curve, halves.second.curve);
        return halves;
    }
    [[nodiscard]] bool IsEven(double near) const {
        // Ends the halving however small near is: 20 halvings of a whole piece give about 9.5e-7.
        constexpr double kLeast = 1e-6;
        return Bend() <= near || to - from < kLeast;
    }
    // How far the curve may deviate from the straight line between its ends.
    [[nodiscard]] double Bend() const {
        // A straight piece has its handles at the thirds of the chord; this is how far they are
        // off. Ends (0, 0) and (3, 0) with handles (1, 1) and (2, 1) give 1, while the curve
        // itself rises to 0.75 only.
        const CRV_Point first = Between(curve.p0, curve.p3, 1.0 / 3) - curve.p1;
        const CRV_Point second = Between(curve.p0, curve.p3, 2.0 / 3) - curve.p2;
        return std::max(std::max(std::abs(first.x), std::abs(first.y)),
                        std::max(std::abs(second.x), std::abs(second.y)));
    }
};

double Length(CRV_Point vector) {
    return std::sqrt(VectorDot(vector, vector));
}

// Whether all of the other lies on one side of the curve, seen along it.
bool LieBeside(const CRV_CubicBezier& curve, const CRV_CubicBezier& other, double near) {
    const CRV_Point way = curve.p3 - curve.p0;
    // The cross product is the distance from the chord times its length. Without a chord all are
    // 0, the answer is false, and nothing is ruled out.
    const auto off = [&](CRV_Point point) { return VectorCross(way, point - curve.p0); };
    const double first = off(curve.p1), second = off(curve.p2);
    const double a = off(other.p0), b = off(other.p1), c = off(other.p2), d = off(other.p3);
    // |x| + |y| is at least the chord's length, so this asks for near or more without a root: 7 *
    // near for a chord of (3, 4), whose length is 5.
    const double room = near * (std::abs(way.x) + std::abs(way.y));
    return std::min(std::min(a, b), std::min(c, d)) >
               std::max(0.0, std::max(first, second)) + room ||
           std::max(std::max(a, b), std::max(c, d)) < std::min(0.0, std::min(first, second)) - room;
}

// True when two pieces, one behind the other, can't meet again: all of the first lies on one side
// of a straight line through their joint, all of the second on the other.
bool PartAtJoint(const CRV_CubicBezier& first, const CRV_CubicBezier& second) {
    const CRV_Point joint = first.p3;
    const CRV_Point in = joint - first.p0, out = second.p3 - joint;
    // Weighted by each other's lengths, the two ways add up to their bisector. If the line turns
    // straight back, the sum is zero and the strict comparisons below give false.
    const CRV_Point onwards = in * Length(out) + out * Length(in);
    const auto along = [&](CRV_Point point) { return VectorDot(point - joint, onwards); };
    return along(first.p0) < 0 && along(first.p1) <= 0 && along(first.p2) <= 0 &&
           along(second.p1) >= 0 && along(second.p2) >= 0 && along(second.p3) > 0;
}

// Whichever way they run.
bool AreSame(const CRV_CubicBezier& a, const CRV_CubicBezier& b) {
    return (a.p0 == b.p0 && a.p1 == b.p1 && a.p2 == b.p2 && a.p3 == b.p3) ||
           (a.p0 == b.p3 && a.p1 == b.p2 && a.p2 == b.p1 && a.p3 == b.p0);
}

// Only such a curve can cross itself, or go back along itself.
bool TurnsBack(const CRV_CubicBezier& curve) {
    const CRV_Point way = curve.p3 - curve.p0;
    return curve.p0 == curve.p3 || VectorDot(curve.p1 - curve.p0, way) < 0 ||
           VectorDot(curve.p2 - curve.p1, way) < 0 || VectorDot(curve.p3 - curve.p2, way) < 0;
}

// Whether all of it lies on one straight line.
bool IsFlat(const CRV_CubicBezier& curve) {
    constexpr double kNearly = 1e-5;
    const CRV_Point a = curve.p1 - curve.p0, b = curve.p2 - curve.p0, c = curve.p3 - curve.p0;
    const auto along = [](CRV_Point one, CRV_Point other) {
        const double turn = VectorCross(one, other);
        return turn * turn <= kNearly * kNearly * VectorDot(one, one) * VectorDot(other, other);
    };
    // A vector without length passes, so all three pairs are needed: with p2 on p0, only the last
    // one tells whether p1 lies aside.
    return along(a, b) && along(b, c) && along(a, c);
}

}  // namespace

LineTree::LineTree(const CRV_VexoSubPath& line) : line_(&line) {
    const std::vector<CRV_VexoPathNode>& nodes = line.nodes;
    // One more than the nodes, for a closing piece back to the first start. A single node gets one
    // too, so that there is a piece to work with.
    starts_.reserve(nodes.size() + 1);
    // Indices come from addresses, so the nodes passed in must be those of the line, not copies. A
    // curve's end is three nodes after its start, by which IsStraight knows it.
    SubPathWalk(
        line,
        [&](const CRV_VexoPathNode& node) {
            starts_.push_back(static_cast<int>(&node - nodes.data()));
        },
        [&](const CRV_VexoPathNode& node) {
            starts_.push_back(static_cast<int>(&node - nodes.data()));
        },
        [&](const CRV_VexoPathNode&, const CRV_VexoPathNode&, const CRV_VexoPathNode& node) {
            starts_.push_back(static_cast<int>(&node - nodes.data()));
        });
    // The ends of a closed line may lie a little apart.
    if (StartOf(Count()) != StartOf(0) || Count() == 0) starts_.push_back(starts_.front());

    FindRuns();
    boxes_.reserve(2 * runs_.size());
    for (int run = 0; run < RunCount(); ++run) boxes_.push_back(BoxOf(RangeOf(run)));
    // For 5 runs the widths are 5, 3, 2 and 1: the levels begin at 0, 5, 8 and 10 in boxes_, and
    // top_ becomes 3.
    for (int width = RunCount(); width > 1; width = WidthOf(++top_)) {
        const int below = levels_[static_cast<std::size_t>(top_)];
        levels_[static_cast<std::size_t>(top_) + 1] = below + width;
        for (int i = 0; i < width; i += 2) {
            const CRV_Bounds& first = boxes_[static_cast<std::size_t>(below + i)];
            // The last box of an odd width has no partner and is joined with itself.
            const CRV_Bounds& second =
                boxes_[static_cast<std::size_t>(below + std::min(i + 1, width - 1))];
            boxes_.push_back(
                {std::min(first.min_x, second.min_x), std::min(first.min_y, second.min_y),
                 std::max(first.max_x, second.max_x), std::max(first.max_y, second.max_y)});
        }
    }
}

void LineTree::FindRuns() {
    enum : unsigned { Left = 1, Right = 2, Up = 4, Down = 8 };
    unsigned ways = 0;
    for (int piece = 0; piece < Count(); ++piece) {
        // A piece starts with all ways and loses those that a step goes against; a level step
        // keeps both Up and Down.
        unsigned own = Left | Right | Up | Down;
        const auto step = [&](CRV_Point from, CRV_Point to) {
            own &= (to.x <= from.x ? Left : 0U) | (to.x >= from.x ? Right : 0U) |
                   (to.y <= from.y ? Up : 0U) | (to.y >= from.y ? Down : 0U);
        };
        const CRV_Point from = StartOf(piece), to = StartOf(piece + 1);
        // Must come before the next IsStraight, which looks the piece up here. Rising order keeps
        // flat_ sorted for its binary search.
        if (!IsStraight(piece) && IsFlat(Piece(piece))) flat_.push_back(piece);
        if (IsStraight(piece)) {
            step(from, to);
        } else {
            const CRV_VexoPathNode* const start = NodeAt(piece);
            step(from, start[1].Position());
            step(start[1].Position(), start[2].Position());
            step(start[2].Position(), to);
        }
        const auto goes = [](unsigned all) {
            return (all & (Left | Right)) != 0 && (all & (Up | Down)) != 0;
        };
        // Without a way in x or in y the piece turns. The 0 also makes the next piece begin a new
        // run.
        if (!goes(own)) own = 0;
        // Right and up is 6, level to the right 14: 6 & 14 is 6, and the run goes on. Right and
        // down is 10: 6 & 10 leaves only Right, and a new run begins.
        if (goes(ways & own)) {
            runs_.back().ways = ways &= own;
        } else {
            runs_.push_back({piece, ways = own});
        }
    }
    runs_.push_back({Count(), 0});
}

CRV_Bounds LineTree::BoxOf(const Range& range) const {
    if (range.turns) return BoxAround(Piece(range.first));
    // Monotone, so any part of a run can be boxed from its two ends alone.
    const CRV_Point from = StartOf(range.first), to = StartOf(range.end);
    return {std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
            std::max(from.y, to.y)};
}

bool LineTree::IsStraight(int number) const {
    const auto piece = static_cast<std::size_t>(number);
    // The closing piece leads back to the first node, so its difference isn't positive and it
    // counts as straight.
    return starts_[piece + 1] - starts_[piece] < 3 || std::ranges::binary_search(flat_, number);
}

CRV_CubicBezier LineTree::Piece(int number) const {
    const CRV_Point from = StartOf(number), to = StartOf(number + 1);
    if (IsStraight(number))
        return {from, Between(from, to, 1.0 / 3), Between(from, to, 2.0 / 3), to};
    const CRV_VexoPathNode* const start = NodeAt(number);
    return {from, start[1].Position(), start[2].Position(), to};
}

CRV_Point LineTree::At(double place) const {
    const int number = std::clamp(static_cast<int>(place), 0, Count() - 1);
    const double t = place - number;
    const CRV_CubicBezier piece = Piece(number);
    if (t == 0) return piece.p0;
    if (t == 1) return piece.p3;
    const CRV_Point middle = Between(piece.p1, piece.p2, t);
    return Between(Between(Between(piece.p0, piece.p1, t), middle, t),
                   Between(middle, Between(piece.p2, piece.p3, t), t), t);
}

// ---- where lines meet

class LineTree::MeetingSearch {
public:
    MeetingSearch(const LineTree& line, const LineTree& other, double near, std::int64_t most_steps,
                  std::vector<Meeting>& meetings)
        : line_(line), other_(other), near_(near), most_steps_(most_steps), meetings_(meetings) {}

    std::int64_t Run() {
        // Told apart by address: a second tree over the same line would count as another line.
        if (&line_ == &other_)
            CompareWithItself();
        else
            Compare({line_.top_, 0}, {other_.top_, 0});
        // When this is above most_steps_, the list may be incomplete.
        return steps_;
    }

private:
    void CompareWithItself() {
        for (int run = 0; run < line_.RunCount() && !IsSpent(); ++run) {
            const Range range = line_.RangeOf(run);
            if (!range.turns) continue;
            const CRV_CubicBezier piece = line_.Piece(range.first);
            if (TurnsBack(piece)) CompareHalves({piece, double(range.first), double(range.end)});
        }
        // Any two runs part into siblings on exactly one level, so each pair is taken once. Of 4
        // runs, level 0 compares 0 with 1 and 2 with 3, level 1 the first two with the last two.
        for (int level = 0; level < line_.top_; ++level)
            for (int i = 0; i + 1 < line_.WidthOf(level) && !IsSpent(); i += 2)
                Compare({level, i}, {level, i + 1});
    }

    [[nodiscard]] bool IsSpent() const { return steps_ > most_steps_; }

    void Compare(Node a, Node b) {
        ++steps_;
        if (!AreNear(line_.BoxOf(a), other_.BoxOf(b), near_) || IsSpent()) return;
        if (a.level == 0 && b.level == 0) return CompareRuns(a.index, b.index);
        const bool first = a.level >= b.level;
        const Node whole = first ? a : b;
        const int end =
            std::min(2 * whole.index + 2, (first ? line_ : other_).WidthOf(whole.level - 1));
        for (int i = 2 * whole.index; i < end; ++i) {
            const Node half{whole.level - 1, i};
            Compare(first ? half : a, first ? b : half);
        }
    }

    void CompareRuns(int a, int b) {
        if (&line_ == &other_ && (b == a + 1 || (a == 0 && b + 1 == line_.RunCount()))) {
            // Where both go on the same way, the one ends where the other begins.
            const auto ways = [&](int run) { return line_.runs_[std::size_t(run)].ways; };
            // With a shared way the two can touch only at the joint, or beside it at right angles
            // to that way, such as up and then down again.
            if ((ways(a) & ways(b)) != 0 && !RunsBackFrom(b == a + 1 ? b : a)) return;
        }
        CompareRanges(line_.RangeOf(a), other_.RangeOf(b));
    }

    // Whether the line turns around where the run begins, and goes back along itself.
    [[nodiscard]] bool RunsBackFrom(int run) const {
        const int behind = line_.RangeOf(run).first;
        const int before = (behind > 0 ? behind : line_.Count()) - 1;
        const CRV_Point in = line_.StartOf(before + 1) - line_.StartOf(before);
        const CRV_Point out = line_.StartOf(behind + 1) - line_.StartOf(behind);
        // A piece without length gives 0 twice and counts as turning back, so the runs do get
        // compared.
        return VectorCross(in, out) == 0 && VectorDot(in, out) <= 0;
    }

    void CompareRanges(const Range& a, const Range& b) {
        ++steps_;
        if (!AreNear(line_.BoxOf(a), other_.BoxOf(b), near_) || IsSpent()) return;
        const int a_count = a.end - a.first, b_count = b.end - b.first;
        if (a_count == 1 && b_count == 1) return ComparePieces(a.first, b.first);
        // Ranges of several pieces never turn, so their halves don't either.
        if (a_count >= b_count) {
            const int middle = a.first + a_count / 2;
            CompareRanges({a.first, middle, false}, b);
            CompareRanges({middle, a.end, false}, b);
        } else {
            const int middle = b.first + b_count / 2;
            CompareRanges(a, {b.first, middle, false});
            CompareRanges(a, {middle, b.end, false});
        }
    }

    void ComparePieces(int a, int b) {
        const CRV_CubicBezier first = line_.Piece(a), second = other_.Piece(b);
        // A line that is drawn twice would meet itself all along. Where the pieces begin and end,
        // each meets the other's neighbours.
        if (AreSame(first, second)) return;
        CompareStretches({first, double(a), double(a + 1)}, {second, double(b), double(b + 1)});
    }

    // Finds where one curve crosses itself: a half that still turns back is searched on its own,
    // then the two halves are compared.
    void CompareHalves(const Stretch& whole) {
        if (whole.IsEven(near_ / 2)) return;
        const auto [first, second] = whole.Halves();
        if (TurnsBack(first.curve)) CompareHalves(first);
        if (TurnsBack(second.curve)) CompareHalves(second);
        CompareStretches(first, second);
    }

    void CompareStretches(const Stretch& a, const Stretch& b) {
        const CRV_Bounds a_box = BoxAround(a.curve), b_box = BoxAround(b.curve);
        ++steps_;
        if (!AreNear(a_box, b_box, near_) || IsSpent()) return;
        if (LieBeside(a.curve, b.curve, near_) || LieBeside(b.curve, a.curve, near_)) return;
        // Successive stretches touch at their joint and would stay near however often they are
        // halved; PartAtJoint ends that.
        if (&line_ == &other_) {
            if (a.to == b.from && PartAtJoint(a.curve, b.curve)) return;
            if (a.from == 0 && b.to == line_.Count() && PartAtJoint(b.curve, a.curve)) return;
        }
        // Half of near for each, as the errors of both add up.
        const bool a_is_even = a.IsEven(near_ / 2), b_is_even = b.IsEven(near_ / 2);
        if (a_is_even && b_is_even) return CompareStraight(a, b);
        if (CompareNearlyStraight(a, b)) return;
        const auto size = [](const CRV_Bounds& box) { return box.Width() + box.Height(); };
        if (b_is_even || (!a_is_even && size(a_box) > size(b_box))) {
            const auto [first, second] = a.Halves();
            CompareStretches(first, b);
            CompareStretches(second, b);
        } else {
            const auto [first, second] = b.Halves();
            CompareStretches(a, first);
            CompareStretches(a, second);
        }
    }

    // Nearly straight stretches across each other intersect once at most, which Newton's method
    // finds. False for all others.
    bool CompareNearlyStraight(const Stretch& a, const Stretch& b) {
        // Anywhere on a stretch, the derivative differs from its way by 3 * sqrt(2) bends at most:
        // by 8.5 for both. The rest is for the product of the two.
        constexpr double kLeastTurn = 0.05, kTurnOfBend = 13, kBeside = 0.2;
        constexpr int kRounds = 4;
        const CRV_Point a_way = a.curve.p3 - a.curve.p0, b_way = b.curve.p3 - b.curve.p0;
        const double a_length = Length(a_way), b_length = Length(b_way);
        const double turn_of_bends =
            kTurnOfBend * std::max(a.Bend(), b.Bend()) * std::max(a_length, b_length);
        // Two lengths of 10 at a right angle have a cross product of 100 against 5 + 130 * bend,
        // so bends up to 0.73 pass.
        if (std::abs(VectorCross(a_way, b_way)) <= kLeastTurn * a_length * b_length + turn_of_bends)
            return false;
        double on_a = 0.5, on_b = 0.5;
        for (int round = 0; round < kRounds; ++round) {
            const auto [a_at, a_speed] = a.Along(on_a);
            const auto [b_at, b_speed] = b.Along(on_b);
            const double turn = VectorCross(a_speed, b_speed);
            // Intersects the tangents at both points, which were taken before either share
            // changed.
            on_a += VectorCross(b_at - a_at, b_speed) / turn;
            on_b += VectorCross(b_at - a_at, a_speed) / turn;
            // Leaves when a share gets outside -0.2 to 1.2, or is NaN, hence the negation. True
            // without an added meeting means that there is none here.
            if (!(std::abs(on_a - 0.5) < 0.5 + kBeside && std::abs(on_b - 0.5) < 0.5 + kBeside))
                return true;
        }
        // An intersection just past an end moves to that end, and counts if the gap there is
        // within near.
        on_a = std::clamp(on_a, 0.0, 1.0);
        on_b = std::clamp(on_b, 0.0, 1.0);
        if (Length(a.Along(on_a).first - b.Along(on_b).first) <= near_) Add(a.At(on_a), b.At(on_b));
        return true;
    }

    void CompareStraight(const Stretch& a, const Stretch& b) {
        const CRV_Point a_way = a.curve.p3 - a.curve.p0, b_way = b.curve.p3 - b.curve.p0;
        const double a_length = Length(a_way), b_length = Length(b_way);
        if (a_length == 0 || b_length == 0) return;
        const double turn = VectorCross(a_way, b_way);
        const CRV_Point apart = b.curve.p0 - a.curve.p0;
        if (turn != 0) {
            // With a from (0, 0) to (10, 0) and b from (4, -3) to (4, 3), turn is 60, on_a is 24 /
            // 60 = 0.4 and on_b is 30 / 60 = 0.5.
            const double on_a = std::clamp(VectorCross(apart, b_way) / turn, 0.0, 1.0);
            const double on_b = std::clamp(VectorCross(apart, a_way) / turn, 0.0, 1.0);
            if (Length(apart + b_way * on_b - a_way * on_a) <= near_) Add(a.At(on_a), b.At(on_b));
        }
        // Nearly parallel ones meet where one of them begins or ends.
        constexpr double kAlike = 0.1;
        // This is the sine of the angle: beyond about 6 degrees the intersection above is enough.
        if (std::abs(turn) > kAlike * a_length * b_length) return;
        const auto add_end = [&](const Stretch& ending, double end, const Stretch& beside,
                                 CRV_Point way, double length, bool swap) {
            const CRV_Point from = (end == 0 ? ending.curve.p0 : ending.curve.p3) - beside.curve.p0;
            const double share = VectorDot(from, way) / (length * length);
            if (share < 0 || share > 1 || std::abs(VectorCross(from, way)) > near_ * length) return;
            if (swap)
                Add(beside.At(share), ending.At(end));
            else
                Add(ending.At(end), beside.At(share));
        };
        // With a from (0, 0) to (10, 0) and b from (4, 0) to (14, 0), b begins at 0.4 of a and a
        // ends at 0.6 of b: the two meetings bound the common part.
        for (const double end : {0.0, 1.0}) {
            add_end(a, end, b, b_way, b_length, false);
            add_end(b, end, a, a_way, a_length, true);
        }
    }

    void Add(double place, double other) {
        if (&line_ == &other_ && IsOneWay(place, other)) return;
        // Of whoever works with it: winding numbers of short lines are found quickly.
        constexpr int kLaterSteps = 400, kLaterStepsOfRun = 10;
        steps_ += std::min(kLaterSteps, kLaterStepsOfRun * (line_.RunCount() + other_.RunCount()));
        meetings_.push_back({place, other});
    }

    // Whether these are neighbouring places on the line, and no intersection.
    [[nodiscard]] bool IsOneWay(double place, double other) const {
        const double count = line_.Count();
        double from = std::min(place, other), to = std::max(place, other);
        // The shorter way may lead over the line's start: with 8 pieces, 0.1 and 7.9 become 7.9
        // and 8.1, and their middle is place 0.
        if (to - from > count / 2) from = std::exchange(to, from + count);
        if (to - from > 1) return false;
        const CRV_Point middle = line_.At(std::fmod((from + to) / 2, count));
        // A middle farther off means that the line left and came back, which is a real crossing.
        return Length(middle - line_.At(place)) <= 2 * near_;
    }

    const LineTree& line_;
    const LineTree& other_;
    double near_;
    std::int64_t most_steps_;
    std::int64_t steps_ = 0;
    std::vector<Meeting>& meetings_;
};

std::int64_t LineTree::FindMeetings(const LineTree& with, double near, std::int64_t most_steps,
                                    std::vector<Meeting>& meetings) const {
    return MeetingSearch(*this, with, near, most_steps, meetings).Run();
}

// ---- what they run around

// Follows a ray from the point, and counts how often the line crosses it: in one direction as 1, in
// the other as -1.
class LineTree::WindingCount {
public:
    WindingCount(const LineTree& line, CRV_Point point, bool look_down, double near,
                 Winding& winding)
        : line_(line), look_down_(look_down), near_(near), winding_(winding), point_(Seen(point)) {}

    void Count(Node node) {
        const CRV_Bounds& box = line_.BoxOf(node);
        const CRV_Point low = Seen({box.min_x, box.min_y}), high = Seen({box.max_x, box.max_y});
        // A height equal to the point's counts as not above it, here as in Step; the two must
        // agree, or a node exactly on the ray could be counted wrongly.
        if (low.y > point_.y || high.y <= point_.y || high.x < point_.x - near_) return;
        if (low.x > point_.x + near_) {
            // All of it lies beyond the point, so only its two ends matter, however it winds
            // between them. The last node of a level may cover fewer runs, hence the limit.
            const int end = std::min((node.index + 1) << node.level, line_.RunCount());
            winding_.beyond += Step(line_.StartOf(line_.RangeOf(node.index << node.level).first),
                                    line_.StartOf(line_.runs_[std::size_t(end)].first));
        } else if (node.level == 0) {
            Count(line_.RangeOf(node.index));
        } else {
            const int half = 2 * node.index;
            Count(Node{node.level - 1, half});
            if (half + 1 < line_.WidthOf(node.level - 1)) Count(Node{node.level - 1, half + 1});
        }
    }

private:
    [[nodiscard]] CRV_Point Seen(CRV_Point point) const {
        // Swapping x and y lets the rest follow a ray to the right in both cases. The swap mirrors
        // the plane, so Step changes the sign.
        return look_down_ ? CRV_Point{point.y, point.x} : point;
    }
    [[nodiscard]] int Step(CRV_Point from, CRV_Point to) const {
        // With the ray at y = 5, a piece from 3 to 5 gives 0 and the next from 5 to 8 gives 1:
        // their shared node counts once.
        const int step = (Seen(to).y > point_.y) - (Seen(from).y > point_.y);
        return look_down_ ? -step : step;
    }

    void Count(const Range& range) {
        if (range.end - range.first == 1) {
            Count({line_.Piece(range.first), double(range.first), double(range.end)});
            return;
        }
        // Only one half crosses the ray.
        const int middle = range.first + (range.end - range.first) / 2;
        // If neither half crosses it, the search still ends at one piece, whose step is 0.
        if (Step(line_.StartOf(range.first), line_.StartOf(middle)) != 0)
            Count(Range{range.first, middle, false});
        else
            Count(Range{middle, range.end, false});
    }

    [[nodiscard]] bool GoesOneWay(const CRV_CubicBezier& curve) const {
        const double a = Seen(curve.p0).y, b = Seen(curve.p1).y, c = Seen(curve.p2).y,
                     d = Seen(curve.p3).y;
        return (a <= b && b <= c && c <= d) || (a >= b && b >= c && c >= d);
    }

    // Where it crosses the ray: by Newton's method, and by bisection where that leads astray.
    [[nodiscard]] double ShareAtLevel(const Stretch& stretch) const {
        constexpr int kMostSteps = 40;
        constexpr double kExactly = 0.01;
        const double start = Seen(stretch.curve.p0).y, end = Seen(stretch.curve.p3).y;
        // The ends must lie on different sides of the ray, or this could divide by zero; the
        // caller returns first when step is 0. From 0 to 10 with the ray at 3, the first guess is
        // 0.3.
        double before = 0, behind = 1, share = (point_.y - start) / (end - start);
        for (int step = 0; step < kMostSteps; ++step) {
            const auto [at, speed] = stretch.Along(share);
            const double off = Seen(at).y - point_.y;
            if (std::abs(off) <= kExactly * near_) break;
            ((off > 0) == (end > start) ? behind : before) = share;
            share -= off / Seen(speed).y;
            // The crossing stays between before and behind. A step that leaves them, or is NaN
            // because the speed is 0, is replaced by their middle.
            if (!(share > before && share < behind)) share = (before + behind) / 2;
        }
        return share;
    }

    void Count(const Stretch& stretch) {
        const CRV_Bounds box = BoxAround(stretch.curve);
        const CRV_Point low = Seen({box.min_x, box.min_y}), high = Seen({box.max_x, box.max_y});
        if (low.y > point_.y || high.y <= point_.y || high.x < point_.x - near_) return;
        const int step = Step(stretch.curve.p0, stretch.curve.p3);
        if (low.x > point_.x + near_) {
            winding_.beyond += step;
            return;
        }
        // Halved until it crosses the ray once at most.
        if (!GoesOneWay(stretch.curve) && !stretch.IsEven(near_ / 4)) {
            const auto [first, second] = stretch.Halves();
            Count(first);
            Count(second);
            return;
        }
        // Only tested after the halving, because a curve can cross the ray twice and still have
        // both ends on one side.
        if (step == 0) return;
        const double share = ShareAtLevel(stretch);
        const double across = Seen(stretch.Along(share).first).x - point_.x;
        if (across > near_) winding_.beyond += step;
        if (std::abs(across) > near_) return;
        const double place = stretch.At(share);
        if (winding_.first_here < 0 || place < winding_.first_here) winding_.first_here = place;
        winding_.here += step;
    }

    const LineTree& line_;
    bool look_down_;
    double near_;
    Winding& winding_;
    // Declared after look_down_, because its initializer calls Seen, which reads that.
    CRV_Point point_;
};

void LineTree::AddWinding(CRV_Point point, bool look_down, double near, Winding& winding) const {
    WindingCount(*this, point, look_down, near, winding).Count(Node{top_, 0});
}
