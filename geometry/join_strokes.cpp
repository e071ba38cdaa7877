#include "geometry/join_strokes.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numeric>
#include <optional>
#include <span>
#include <utility>

#include "foundation/box_index.h"
#include "foundation/disjoint_sets.h"
#include "foundation/side_by_side.h"
#include "geometry/arc_outline.h"
#include "geometry/line_tree.h"
#include "geometry/pieced_line.h"
#include "geometry/shown_outline.h"

namespace {

// True for a line that goes down once and up once, or across and back, as most letters and shapes
// do. No winding number exceeds 1 then, so the even-odd and the non-zero rule fill the same.
bool TurnsOnce(const CRV_VexoSubPath& line) {
    int turns_x = 0, turns_y = 0, way_x = 0, way_y = 0;
    const auto count = [](double from, double to, int& way, int& turns) {
        const int now = (to > from) - (to < from);
        if (now == 0 || now == way) return;
        if (way != 0) ++turns;
        way = now;
    };
    for (std::size_t i = 1; i < line.nodes.size(); ++i) {
        const CRV_VexoPathNode &from = line.nodes[i - 1], &to = line.nodes[i];
        count(from.x, to.x, way_x, turns_x);
        count(from.y, to.y, way_y, turns_y);
        if (turns_x > 2 && turns_y > 2) return false;
    }
    return true;
}

// Splits closed lines where they intersect, and makes the outline of the arcs that have filled area
// on one side only.
class StrokeJoiner {
public:
    // The tolerance is a share of the outline's size: points nearer to each other count as one.
    StrokeJoiner(SubPathList& lines, bool side_by_side, double share)
        : lines_(lines), side_by_side_(side_by_side) {
        MeasureLines(share);
    }

    JoinResult Run() {
        if (!FindMeetings()) return JoinResult::TooMuchWork;
        if (pairs_.empty()) return JoinResult::NothingToJoin;
        SplitLines();
        fates_.resize(trees_.size(), Fate::Stays);
        GroupLines();
        if (!FindCovered() && std::ranges::count(fates_, Fate::Goes) == 0)
            return JoinResult::NothingToJoin;
        outlines_.resize(trees_.size());
        const std::size_t open =
            std::erase_if(covered_, [this](int group) { return !JoinGroup(group); });
        DropHidden();
        Write();
        return open == 0 ? JoinResult::Joined : JoinResult::DoesntClose;
    }

private:
    // As LineArc.
    struct Arc {
        int line;
        double from, to;
        int start, end;
        int beyond = 0, beside = 0;  // winding numbers on its two sides
        bool is_first = true;        // of those that run along here together
        bool stays = false;
    };
    struct Mark {
        int line;
        double place;
        int joint;
    };
    struct Pair {
        int line, other;
        auto operator<=>(const Pair&) const = default;
    };

    template <class List>
    static auto& Get(List& list, int number) {
        return list[std::size_t(number)];
    }

    // Large outlines are worked out on all processors.
    template <class Work>
    void ForEachLine(Work&& work) const {
        constexpr std::size_t kLarge = 50'000;
        const int count = static_cast<int>(trees_.size());
        if (nodes_ > kLarge) return RunSideBySide(count, work);
        for (int line = 0; line < count; ++line) work(line);
    }

    void MeasureLines(double share) {
        std::vector<const CRV_VexoSubPath*> closed;
        for (const auto& line : lines_) {
            if (!line->closed || line->nodes.size() <= 2) continue;
            closed.push_back(line.get());
            has_area_.push_back(!EnclosesNothing(*line));
            nodes_ += line->nodes.size();
        }
        trees_.resize(closed.size());
        ForEachLine([&](int line) { Get(trees_, line) = LineTree(*Get(closed, line)); });
        CRV_Bounds all = EmptyBounds;
        for (const LineTree& tree : trees_) {
            boxes_.push_back(tree.Box());
            BoundsExtend(all, tree.Box());
        }
        near_ = std::max(all.Width(), all.Height()) * share;
    }

    [[nodiscard]] bool HasArea(int line) const { return has_area_[std::size_t(line)]; }

    // Pairs of lines with an area whose bounding boxes overlap. False when they are too many to
    // look at.
    bool FindNeighbours(std::vector<std::vector<int>>& neighbours) {
        constexpr std::size_t kMost = 5'000'000;
        std::size_t count = 0;
        if (trees_.size() > 1) index_.emplace(boxes_);
        for (int line = 0; line < static_cast<int>(trees_.size()); ++line) {
            std::vector<int>& others = Get(neighbours, line);
            bool is_alone = true;
            if (index_) {
                index_->ForEachTouching(BoundsGrown(Get(boxes_, line), near_), [&](int other) {
                    if (other > line && HasArea(line) && HasArea(other)) others.push_back(other);
                    is_alone = is_alone && other == line;
                });
            }
            // Inside of another line, or where one runs through it, an 8 is more than two areas.
            if (!is_alone || !TurnsOnce(Get(trees_, line).Line())) others.push_back(line);
            count += others.size();
            if (count > kMost) return false;
        }
        return true;
    }

    // False when that takes too long.
    bool FindMeetings() {
        struct Found {
            int other;
            std::vector<LineTree::Meeting> meetings;
        };
        std::vector<std::vector<int>> neighbours(trees_.size());
        std::vector<std::vector<Found>> found(trees_.size());
        if (!FindNeighbours(neighbours)) return false;
        // Drawings of nothing but crossing lines would take for ever.
        constexpr std::int64_t kSteps = 20'000'000, kStepsOfNode = 100;
        std::atomic<std::int64_t> left = kSteps + kStepsOfNode * static_cast<std::int64_t>(nodes_);
        ForEachLine([&](int line) {
            for (const int other : Get(neighbours, line)) {
                if (left < 0) return;
                std::vector<LineTree::Meeting> meetings;
                left -= Get(trees_, line).FindMeetings(Get(trees_, other), near_, left, meetings);
                if (!meetings.empty()) Get(found, line).push_back({other, std::move(meetings)});
            }
        });
        if (left < 0) return false;
        for (int line = 0; line < static_cast<int>(trees_.size()); ++line) {
            for (const auto& [other, meetings] : Get(found, line)) {
                for (const auto& meeting : meetings) {
                    const int joint = static_cast<int>(marks_.size() / 2);
                    marks_.push_back({line, meeting.place, joint});
                    marks_.push_back({other, meeting.other, joint});
                }
                pairs_.push_back({line, other});
            }
        }
        return true;
    }

    void SplitLines() {
        DisjointSets joints(marks_.size() / 2);
        std::ranges::sort(marks_, {},
                          [](const Mark& mark) { return std::pair(mark.line, mark.place); });
        for (auto mark = marks_.begin(); mark != marks_.end();) {
            const auto end = std::find_if(
                mark, marks_.end(), [&](const Mark& other) { return other.line != mark->line; });
            SplitLine({mark, end}, joints);
            mark = end;
        }
        for (Arc& arc : arcs_) {
            arc.start = joints.Of(arc.start);
            arc.end = joints.Of(arc.end);
        }
        by_start_.resize(arcs_.size());
        std::iota(by_start_.begin(), by_start_.end(), 0);
        std::ranges::sort(by_start_, {}, [this](int number) { return StartOf(number); });
    }

    [[nodiscard]] std::pair<int, int> StartOf(int number) const {
        const Arc& arc = Get(arcs_, number);
        return {arc.start, arc.line};
    }

    void SplitLine(std::span<const Mark> marks, DisjointSets& joints) {
        const LineTree& tree = Get(trees_, marks.front().line);
        std::vector<Mark> apart;
        const auto is_same = [&](double from, double to) {
            const CRV_Point start = tree.At(from);
            const auto is_near = [&](double place) {
                return VectorLength(tree.At(std::fmod(place, tree.Count())) - start) <= 3 * near_;
            };
            return is_near(to) && is_near((from + to) / 2);
        };
        for (const Mark& mark : marks) {
            if (!apart.empty() && is_same(apart.back().place, mark.place))
                joints.Join(mark.joint, apart.back().joint);
            else
                apart.push_back(mark);
        }
        if (apart.size() > 1 && is_same(apart.back().place, apart.front().place + tree.Count())) {
            joints.Join(apart.back().joint, apart.front().joint);
            apart.pop_back();
        }
        for (std::size_t i = 0; i < apart.size(); ++i) {
            const bool is_last = i + 1 == apart.size();
            const Mark& next = apart[is_last ? 0 : i + 1];
            arcs_.push_back({marks.front().line, apart[i].place,
                             next.place + (is_last ? tree.Count() : 0), apart[i].joint,
                             next.joint});
        }
    }

    [[nodiscard]] std::span<Arc> ArcsOf(int line) {
        const auto found = std::ranges::equal_range(arcs_, line, {}, &Arc::line);
        return {found.begin(), found.end()};
    }
    [[nodiscard]] const Arc& ArcBefore(const Arc& arc) {
        const std::span<Arc> arcs = ArcsOf(arc.line);
        return &arc == arcs.data() ? arcs.back() : *(&arc - 1);
    }

    // A point on an arc, from which the winding numbers on its two sides can be told apart.
    struct View {
        CRV_Point point;
        bool look_down;
    };
    [[nodiscard]] View ViewFrom(const Arc& arc) const {
        const LineTree& tree = Get(trees_, arc.line);
        const auto at = [&](double place) { return tree.At(std::fmod(place, tree.Count())); };
        // The longest of the pieces there, away from corners.
        double longest = -1;
        View view{};
        const double middle = std::floor((arc.from + arc.to) / 2);
        // Farther off where points are repeated.
        for (double reach = 1; longest < near_ && reach <= arc.to - arc.from + 1; reach *= 4) {
            for (double piece = middle - reach; piece <= middle + reach; ++piece) {
                const double from = std::max(arc.from, piece), to = std::min(arc.to, piece + 1);
                if (from >= to) continue;
                const CRV_Point way = at(from + (to - from) * 0.6) - at(from + (to - from) * 0.4);
                const double length = VectorLength(way);
                if (length <= longest) continue;
                longest = length;
                view = {at((from + to) / 2), std::abs(way.x) > std::abs(way.y)};
            }
        }
        return view;
    }
    [[nodiscard]] LineTree::Winding WindingOf(int line, const View& view) const {
        return WindingOf(line, view, near_ / 2);
    }
    [[nodiscard]] LineTree::Winding WindingOf(int line, const View& view, double near) const {
        LineTree::Winding winding;
        Get(trees_, line).AddWinding(view.point, view.look_down, near, winding);
        return winding;
    }

    // Puts lines together that cross. Those that only touch stay apart. A line without area goes
    // where it runs along others.
    void GroupLines() {
        std::ranges::sort(pairs_);
        DisjointSets groups(trees_.size());
        for (const auto& [line, other] : pairs_)
            if (line != other && Cross(line, other)) groups.Join(line, other);
        if (index_) {
            for (int line = 0; line < static_cast<int>(trees_.size()); ++line) {
                const std::vector<int> others = DrawnOver(line);
                if (HasArea(line))
                    for (const int other : others) groups.Join(line, other);
                else if (!others.empty())
                    Get(fates_, line) = Fate::Goes;
            }
        }
        groups_.resize(trees_.size());
        members_.resize(trees_.size());
        group_boxes_.resize(trees_.size(), EmptyBounds);
        for (int line = 0; line < static_cast<int>(trees_.size()); ++line) {
            const int group = Get(groups_, line) = groups.Of(line);
            Get(members_, group).push_back(line);
            BoundsExtend(Get(group_boxes_, group), Get(boxes_, line));
        }
    }

    // Somewhere along one of them the other's winding number changes. Or they have their areas on
    // the two sides of a common edge, where that counts.
    [[nodiscard]] bool Cross(int line, int other) {
        if (ArcsOf(line).size() > ArcsOf(other).size()) std::swap(line, other);
        std::optional<int> along_line, along_other;
        const auto changes = [&](const Arc& arc, int around, std::optional<int>& before) {
            const View view = ViewFrom(arc);
            const LineTree::Winding winding = WindingOf(around, view);
            if (winding.first_here >= 0) {
                if (!side_by_side_) return false;
                const LineTree::Winding own = WindingOf(arc.line, view);
                return own.here + winding.here == 0 && own.beyond + winding.beyond != 0;
            }
            return std::exchange(before, winding.beyond).value_or(winding.beyond) != winding.beyond;
        };
        for (const Arc& arc : ArcsOf(line)) {
            bool crosses = changes(arc, other, along_line);
            // The other may have thousands of arcs: only those beside the line count.
            const auto beside =
                std::ranges::equal_range(by_start_, std::pair(arc.start, other), {},
                                         [this](int number) { return StartOf(number); });
            for (const int number : beside) {
                const Arc& behind = Get(arcs_, number);
                crosses = crosses || changes(behind, line, along_other) ||
                          changes(ArcBefore(behind), line, along_other);
            }
            if (crosses) return true;
        }
        return false;
    }

    // Others that run along a line, in either direction, with their area on the same side. None
    // when they leave out a part of it: there it has an area beside it, and they are holes.
    [[nodiscard]] std::vector<int> DrawnOver(int line) {
        const double hair = HairWidth(near_);
        std::vector<int> others;
        for (const Arc& arc : ArcsOf(line)) {
            const View view = ViewFrom(arc);
            const LineTree::Winding own = WindingOf(line, view);
            if (own.here == 0) continue;
            const std::size_t known = others.size();
            const auto& [x, y] = view.point;
            index_->ForEachTouching(BoundsGrown({x, y, x, y}, hair), [&](int other) {
                const LineTree::Winding winding = WindingOf(other, view, hair);
                if (other != line && HasArea(other) &&
                    std::abs(winding.here) == std::abs(own.here) &&
                    winding.beyond * own.here == own.beyond * winding.here)
                    others.push_back(other);
            });
            if (others.size() == known) return {};
        }
        return others;
    }

    // Finds the winding numbers on both sides of the arcs, and the groups that have arcs inside of
    // what they fill. False when there are none.
    bool FindCovered() {
        windings_.resize(trees_.size());
        for (Arc& arc : arcs_) {
            const int group = Get(groups_, arc.line);
            const View view = ViewFrom(arc);
            const auto count = [&](int line) {
                if (Get(groups_, line) != group) return;
                const LineTree::Winding winding = WindingOf(line, view);
                arc.beyond += winding.beyond;
                arc.beside += winding.beyond + winding.here;
                if (winding.first_here < 0) return;
                const double place = winding.first_here;
                const double again = place + Get(trees_, line).Count();
                if (line < arc.line ||
                    (line == arc.line && (place < arc.from || place > arc.to) && again > arc.to))
                    arc.is_first = false;
            };
            const auto& [x, y] = view.point;
            if (index_)
                index_->ForEachTouching(BoundsGrown({x, y, x, y}, near_), count);
            else
                count(arc.line);
            auto& [least, most] = Get(windings_, group);
            least = std::min({least, arc.beyond, arc.beside});
            most = std::max({most, arc.beyond, arc.beside});
        }
        for (int group = 0; group < static_cast<int>(trees_.size()); ++group)
            if (HasCovered(group)) covered_.push_back(group);
        return !covered_.empty();
    }

    [[nodiscard]] bool HasCovered(int group) {
        std::optional<int> around;
        bool has_covered = false;
        for (const int line : Get(members_, group)) {
            for (Arc& arc : ArcsOf(line)) {
                if (arc.beyond == arc.beside) {
                    if (side_by_side_ && arc.beyond != 0) has_covered = true;
                    continue;
                }
                if (!around) around = AreaAround(group);
                arc.stays = arc.is_first && (AreaInside(*around, arc.beyond, group) == 0) !=
                                                (AreaInside(*around, arc.beside, group) == 0);
                if (!arc.stays) has_covered = true;
            }
        }
        return has_covered;
    }

    void ChooseArcs(int group) {
        for (const int line : Get(members_, group)) {
            Get(fates_, line) =
                std::ranges::all_of(ArcsOf(line), &Arc::stays) ? Fate::Stays : Fate::Joins;
        }
    }

    // The winding number at a place in a group, inside others that the group doesn't cross; 0 where
    // nothing is filled. A group that runs the same way as the only line around it is a hole, as
    // the even-odd rule has it on the mat.
    [[nodiscard]] int AreaInside(int around, int winding, int group) const {
        const auto& [least, most] = Get(windings_, group);
        const bool is_hole =
            winding != 0 && std::abs(around) == 1 && (around > 0 ? least >= 0 : most <= 0);
        return is_hole ? 0 : around + winding;
    }

    struct Around {
        int winding = 0;
        bool is_clear = true;  // of other lines
    };
    // The winding number around a group, without its own lines.
    [[nodiscard]] int AreaAround(int group) {
        Around around;
        for (const int line : Get(members_, group)) {
            for (const Arc& arc : ArcsOf(line)) {
                around = AreaAt(ViewFrom(arc), arc.beyond == 0, group);
                if (around.is_clear) return around.winding;
            }
        }
        if (!around.is_clear) return around.winding;
        constexpr double kSomewhere = 0.5;
        const CRV_Point point = Get(trees_, Get(members_, group).front()).At(kSomewhere);
        return AreaAt({point, false}, false, group).winding;
    }

    // That at a point of it.
    [[nodiscard]] Around AreaAt(const View& view, bool beside, int within) const {
        if (!index_) return {};
        struct Ring {
            double size;
            int group;
            int winding = 0;
            bool is_clear = true;
            auto operator<=>(const Ring&) const = default;
        };
        const auto ring_of = [&](int group) {
            const CRV_Bounds& box = Get(group_boxes_, group);
            return Ring{box.Width() + box.Height(), group};
        };
        std::vector<Ring> rings;
        const auto& [x, y] = view.point;
        index_->ForEachTouching(BoundsGrown({x, y, x, y}, near_), [&](int line) {
            const int group = Get(groups_, line);
            if (group == within || !HasArea(line)) return;
            const LineTree::Winding winding = WindingOf(line, view);
            auto ring = std::ranges::find(rings, group, &Ring::group);
            if (ring == rings.end()) ring = rings.insert(ring, ring_of(group));
            ring->winding += winding.beyond + (beside ? winding.here : 0);
            ring->is_clear = ring->is_clear && winding.first_here < 0;
        });
        std::ranges::sort(rings, std::greater());
        Around around;
        for (const Ring& ring : rings) {
            around.is_clear = around.is_clear && ring.is_clear;
            // What touches it from within isn't around it.
            if (ring.is_clear || ring > ring_of(within))
                around.winding = AreaInside(around.winding, ring.winding, ring.group);
        }
        return around;
    }

    // Lines in an area that several strokes cover can't be seen.
    void DropHidden() {
        if (!index_) return;
        std::vector<int> inside;
        for (const int group : covered_) {
            index_->ForEachWithin(Get(group_boxes_, group), [&](int line) {
                if (!std::ranges::binary_search(covered_, Get(groups_, line)))
                    inside.push_back(line);
            });
        }
        // Boxes of groups may lie in each other.
        std::ranges::sort(inside);
        inside.erase(std::unique(inside.begin(), inside.end()), inside.end());
        for (const int line : inside)
            if (std::abs(AreaAround(Get(groups_, line))) > 1) Get(fates_, line) = Fate::Goes;
    }

    // False when the arcs don't close. Then its lines stay as they are.
    bool JoinGroup(int group) {
        ChooseArcs(group);
        const std::vector<int>& members = Get(members_, group);
        std::vector<LineArc> arcs;
        for (const int line : members) {
            if (Get(fates_, line) == Fate::Stays) continue;
            for (const Arc& arc : ArcsOf(line))
                if (arc.stays)
                    arcs.push_back({&Get(trees_, line), arc.from, arc.to, arc.start, arc.end});
        }
        std::optional<SubPathList> outline = MakeOutline(arcs, near_);
        if (outline)
            Get(outlines_, members.front()) = std::move(*outline);
        else
            for (const int line : members) Get(fates_, line) = Fate::Stays;
        return outline.has_value();
    }

    void Write() {
        SubPathList all;
        int line = 0;
        for (auto& old : lines_) {
            const bool has_tree =
                std::size_t(line) < trees_.size() && &Get(trees_, line).Line() == old.get();
            if (!has_tree || Get(fates_, line) == Fate::Stays) all.push_back(std::move(old));
            if (has_tree) std::ranges::move(Get(outlines_, line++), std::back_inserter(all));
        }
        lines_ = std::move(all);
    }

    enum class Fate { Stays, Joins, Goes };

    SubPathList& lines_;
    bool side_by_side_;
    std::vector<LineTree> trees_;  // of the closed lines
    std::vector<bool> has_area_;   // those that don't only run there and back
    std::vector<CRV_Bounds> boxes_;
    std::optional<BoxIndex> index_;  // of those; none for a single one
    std::size_t nodes_ = 0;
    // Points nearer to each other count as one. Others rely on its ratios: MeetingSearch follows
    // curves to half of it, and SplitLine and PiecedLine join what lies within two or three.
    double near_ = 0;
    std::vector<Mark> marks_;
    std::vector<Pair> pairs_;
    std::vector<Arc> arcs_;
    std::vector<int> by_start_;  // their numbers, by joints and lines
    std::vector<int> groups_;
    std::vector<std::vector<int>> members_;
    std::vector<CRV_Bounds> group_boxes_;
    std::vector<std::pair<int, int>> windings_;  // the least and the most of each group
    std::vector<int> covered_;                   // groups
    std::vector<Fate> fates_;
    std::vector<SubPathList> outlines_;  // each in the place of its group's first line
};

}  // namespace

JoinResult JoinStrokes(SubPathList& lines, bool side_by_side) {
    if (lines.size() == 1 && TurnsOnce(*lines.front())) return JoinResult::NothingToJoin;
    JoinResult result = StrokeJoiner(lines, side_by_side, 1e-5).Run();
    // What doesn't close by one tolerance may do so by another.
    for (const double share : {1e-6, 1e-4}) {
        if (result != JoinResult::DoesntClose) break;
        result = StrokeJoiner(lines, side_by_side, share).Run();
        if (result == JoinResult::NothingToJoin) result = JoinResult::Joined;
    }
    return result;
}
