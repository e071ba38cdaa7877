#include "cutter/cut_path_sorter.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <queue>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "cutter/command_builder.h"
#include "cutter/outline_of_lines.h"
#include "cutter/sweep_walk.h"
#include "document/object/object.h"
#include "document/outline/measured_sub_path.h"
#include "foundation/box_index.h"

namespace {

constexpr int kNone = -1;
// As close to an outline, in internal units, a knife is on it: a thousandth of an inch.
constexpr double kOnOutline = 0.1;

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

CRV_VexoSubPath SquareAround(CRV_Point middle, double reach) {
    CRV_VexoSubPath square;
    for (const auto& [x, y] : {std::pair(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
        square.nodes.push_back(
            MakePathNode({middle.x + x * reach, middle.y + y * reach}, NodeKind::Line));
    SubPathClose(square);
    return square;
}

// A path with what the order depends on.
struct CutPath {
    OrderedCutPath order;
    MeasuredSubPath measured;
};

// Paths or whole objects, each with what lies inside of it.
struct Nesting {
    std::vector<CRV_Bounds> boxes;
    std::vector<int> around;  // the one that each lies in
};

bool IsFinite(const CRV_Bounds& box) {
    return std::isfinite(box.Width()) && std::isfinite(box.Height());
}

// Finds what each lies in, as if they came one after another and each that comes takes over what
// lies in it. `contains` is asked only where the boxes allow it.
template <class Contains>
Nesting Nest(std::vector<CRV_Bounds> boxes, Contains&& contains) {
    const BoxIndex index(boxes);
    std::vector<int> around(boxes.size(), kNone);
    // Those of the boxes around the present one that lie in the same box, as a list in their order.
    std::vector<int> firstIn(boxes.size(), kNone);
    std::vector<int> nextIn(boxes.size(), kNone);
    int firstInNone = kNone;
    const auto firstOf = [&](int place) -> int& {
        return place == kNone ? firstInNone : firstIn[At(place)];
    };
    std::vector<int> found;
    for (int i = 0; i < static_cast<int>(boxes.size()); ++i) {
        const auto earlier = [&](int other) {
            if (other < i) found.push_back(other);
        };
        found.clear();
        index.ForEachAround(BoundsGrown(boxes[At(i)], -kOnOutline), earlier);
        std::ranges::sort(found, std::greater());
        for (const int other : found) {
            int& first = firstOf(around[At(other)]);
            nextIn[At(other)] = first;
            first = other;
        }
        int place = kNone;
        for (int other = firstInNone; other != kNone;) {
            if (contains(other, i)) {
                place = other;
                other = firstIn[At(other)];
            } else {
                other = nextIn[At(other)];
            }
        }
        for (const int other : found) firstOf(around[At(other)]) = kNone;
        around[At(i)] = place;

        found.clear();
        index.ForEachWithin(BoundsGrown(boxes[At(i)], kOnOutline), earlier);
        for (const int other : found) {
            if (around[At(other)] == place && contains(i, other)) around[At(other)] = i;
        }
    }
    return {std::move(boxes), std::move(around)};
}

// The line that is a side of the outline; none for what only hangs on it.
int SideOf(const OutlineOfLines::Stretch& stretch) {
    return stretch.hangs ? kNone : stretch.line;
}

class CutOrder {
public:
    CutOrder(SweepDirection direction, bool wholeObjects,
             const std::unordered_set<const CRV_VexoSubPath*>& leftOut)
        : direction_(direction), wholeObjects_(wholeObjects), leftOut_(leftOut) {}

    void AddObject(CRV_VexoObject& object, CutAction action) {
        const std::size_t first = paths_.size();
        for (const CRV_VexoSubPath* const path : GetCutLines(object)) {
            if (leftOut_.contains(path)) continue;
            MeasuredSubPath measured(*path, kOnOutline);
            if (!IsFinite(measured.GetBounds())) continue;
            paths_.push_back({{path, action}, std::move(measured)});
        }
        if (paths_.size() > first) ends_.push_back(paths_.size());
    }

    void AppendTo(std::vector<OrderedCutPath>& out) {
        Arrange();
        std::vector<int> sequence = GetSequence();
        MoveInnerFirst(sequence);
        for (const int path : sequence) out.push_back(paths_[At(path)].order);
    }

private:
    [[nodiscard]] int PathCount() const { return static_cast<int>(paths_.size()); }

    // Nests the paths from one place to another.
    [[nodiscard]] Nesting NestPaths(std::size_t begin, std::size_t end) {
        std::vector<CRV_Bounds> boxes;
        for (std::size_t i = begin; i < end; ++i) boxes.push_back(paths_[i].measured.GetBounds());
        return Nest(std::move(boxes), [&](int outer, int inner) {
            return paths_[begin + At(outer)].measured.IsAround(paths_[begin + At(inner)].measured);
        });
    }

    // Fills `boxes_` and `inside_`: the paths come first, behind them the objects.
    void Arrange() {
        const std::size_t objectCount = wholeObjects_ ? ends_.size() : 0;
        inside_.resize(paths_.size() + objectCount + 1);
        if (!wholeObjects_) {
            Nesting paths = NestPaths(0, paths_.size());
            for (int i = 0; i < PathCount(); ++i) Inside(paths.around[At(i)]).push_back(i);
            boxes_ = std::move(paths.boxes);
            return;
        }
        std::vector<CRV_Bounds> objectBoxes;
        std::size_t begin = 0;
        for (const std::size_t end : ends_) {
            const int object = PathCount() + static_cast<int>(objectBoxes.size());
            const Nesting paths = NestPaths(begin, end);
            CRV_Bounds box = paths.boxes[0];
            for (std::size_t i = 0; i < paths.boxes.size(); ++i) {
                const int around = paths.around[i];
                Inside(around == kNone ? object : static_cast<int>(begin) + around)
                    .push_back(static_cast<int>(begin + i));
                BoundsExtend(box, paths.boxes[i]);
            }
            boxes_.insert(boxes_.end(), paths.boxes.begin(), paths.boxes.end());
            objectBoxes.push_back(box);
            begin = end;
        }
        const Nesting objects = Nest(std::move(objectBoxes), [](int, int) { return true; });
        for (std::size_t i = 0; i < objectCount; ++i) {
            const int around = objects.around[i];
            Inside(around == kNone ? kNone : PathCount() + around)
                .push_back(PathCount() + static_cast<int>(i));
        }
        boxes_.insert(boxes_.end(), objects.boxes.begin(), objects.boxes.end());
    }

    // What lies in the path or object; in none, what lies in nothing.
    std::vector<int>& Inside(int number) { return inside_[At(number + 1)]; }

    void SortList(std::vector<int>& list) const {
        std::vector<CRV_Bounds> boxes;
        boxes.reserve(list.size());
        for (const int number : list) boxes.push_back(boxes_[At(number)]);
        std::vector<int> sorted;
        sorted.reserve(list.size());
        for (const int place : SweepWalk(boxes, direction_)) sorted.push_back(list[At(place)]);
        std::ranges::stable_partition(sorted, [&](int number) { return number >= PathCount(); });
        list = std::move(sorted);
    }

    // All paths, each behind what lies inside of it.
    [[nodiscard]] std::vector<int> GetSequence() {
        // A list that was sorted may find a better way from its new order on.
        const bool again = direction_ != SweepDirection::TopToBottom;
        for (std::size_t i = 0; i < inside_.size(); ++i) {
            if (inside_[i].size() < 2) continue;
            SortList(inside_[i]);
            if (i > 0 && again) SortList(inside_[i]);
        }
        std::vector<int> sequence;
        sequence.reserve(paths_.size());
        struct Step {
            int number;
            std::size_t next;
        };
        std::vector<Step> steps{{kNone, 0}};
        while (!steps.empty()) {
            Step& step = steps.back();
            const std::vector<int>& list = Inside(step.number);
            if (step.next < list.size()) {
                steps.push_back({list[step.next++], 0});
                continue;
            }
            if (step.number != kNone && step.number < PathCount()) sequence.push_back(step.number);
            steps.pop_back();
        }
        return sequence;
    }

    // The innermost outline of lines around each path, and the innermost area between lines.
    struct Enclosed {
        std::vector<int> outline, area;
    };

    [[nodiscard]] Enclosed FindEnclosed(const std::vector<OutlineOfLines>& outlines) {
        std::vector<MeasuredSubPath> measured;
        std::vector<CRV_Bounds> boxes;
        // A line lies where an area beside it does: its ends may stick out.
        std::vector<int> beside(paths_.size(), kNone);
        for (const OutlineOfLines& outline : outlines) {
            for (const auto& stretch : outline.stretches)
                if (outline.is_area && !stretch.hangs)
                    beside[At(stretch.line)] = static_cast<int>(boxes.size());
            measured.emplace_back(outline.path, kOnOutline);
            boxes.push_back(measured.back().GetBounds());
        }
        const BoxIndex index(boxes);
        const auto size = [&](int i) { return boxes[At(i)].Width() * boxes[At(i)].Height(); };
        Enclosed enclosed{std::vector(paths_.size(), kNone), std::vector(paths_.size(), kNone)};
        std::vector<int> around;
        for (int path = 0; path < PathCount(); ++path) {
            const int area = beside[At(path)];
            MeasuredSubPath& inner = area != kNone ? measured[At(area)] : paths_[At(path)].measured;
            around.clear();
            index.ForEachAround(BoundsGrown(inner.GetBounds(), -kOnOutline), [&](int outline) {
                if (!std::ranges::binary_search(outlines[At(outline)].stretches, path, {}, SideOf))
                    around.push_back(outline);
            });
            std::ranges::sort(around, {}, [&](int one) { return std::pair(size(one), one); });
            for (const int outline : around) {
                int& innermost =
                    (outlines[At(outline)].is_area ? enclosed.area : enclosed.outline)[At(path)];
                if (innermost == kNone && measured[At(outline)].IsAround(inner))
                    innermost = outline;
            }
        }
        return enclosed;
    }

    // What shall come before each path.
    using Earlier = std::vector<std::vector<int>>;

    [[nodiscard]] std::vector<int> GetPlaces(const std::vector<int>& sequence) const {
        std::vector<int> places(paths_.size());
        for (int i = 0; i < PathCount(); ++i) places[At(sequence[At(i)])] = i;
        return places;
    }

    // Where one would be cut within a piece that has come loose, lines that hang together change
    // places. They are taken from the last to the first, each when all of it lies beside what still
    // holds: what is around them, or an area beside a seam whose lines were all taken. Finds for
    // each area the line that sets it loose.
    std::vector<int> SortBetweenAreas(std::vector<int>& sequence,
                                      const std::vector<OutlineOfLines>& outlines) const {
        struct Seam {
            std::vector<int> beside;  // the outlines
            int cuts = 0;             // as many as are still to be taken
        };
        std::unordered_map<int, Seam> seams;
        std::vector<std::vector<int>> seamsOf(paths_.size());
        std::set<std::pair<int, int>> loose;  // stretches, and how many of each line
        std::vector<int> looseOf(paths_.size());
        for (int i = 0; i < static_cast<int>(outlines.size()); ++i) {
            for (const auto& [line, seam, number, hangs] : outlines[At(i)].stretches) {
                seams[seam].beside.push_back(i);
                ++seams[seam].cuts;
                seamsOf[At(line)].push_back(seam);
                if (loose.emplace(line, number).second) ++looseOf[At(line)];
            }
        }
        const std::vector<int> placeOf = GetPlaces(sequence);
        std::priority_queue<int> next;
        std::vector<char> holds(outlines.size());
        std::vector<int> freedBy(outlines.size(), kNone);
        const auto hold = [&](int outline, int by) {
            if (std::exchange(holds[At(outline)], 1)) return;
            freedBy[At(outline)] = by;
            for (const auto& [line, seam, number, hangs] : outlines[At(outline)].stretches)
                if (loose.erase({line, number}) != 0 && --looseOf[At(line)] == 0)
                    next.push(placeOf[At(line)]);
        };
        for (int i = 0; i < static_cast<int>(outlines.size()); ++i)
            if (!outlines[At(i)].is_area) hold(i, kNone);
        Earlier earlier(paths_.size());
        int lowest = PathCount(), taken = kNone;
        while (!next.empty()) {
            const int place = next.top(), line = sequence[At(place)];
            next.pop();
            if (place > lowest) earlier[At(taken)].push_back(line);
            lowest = std::min(lowest, place);
            taken = line;
            for (const int seam : seamsOf[At(line)])
                if (--seams[seam].cuts == 0)
                    for (const int outline : seams[seam].beside) hold(outline, line);
        }
        Move(sequence, std::move(earlier));
        return freedBy;
    }

    [[nodiscard]] Earlier FindInsideOfPaths(const std::vector<int>& sequence) {
        std::vector<CRV_Bounds> boxes;
        for (const int path : sequence) boxes.push_back(boxes_[At(path)]);
        const BoxIndex index(boxes);
        Earlier earlier(paths_.size());
        for (int i = 0; i < PathCount(); ++i) {
            const int inner = sequence[At(i)];
            const auto find = [&](MeasuredSubPath& part) {
                index.ForEachAround(BoundsGrown(part.GetBounds(), -kOnOutline), [&](int other) {
                    const int outer = sequence[At(other)];
                    if (other < i && paths_[At(outer)].measured.IsAround(part))
                        earlier[At(outer)].push_back(inner);
                });
            };
            find(paths_[At(inner)].measured);
            // A slit may begin inside and go on beyond the edge.
            const CRV_VexoSubPath& path = *paths_[At(inner)].order.path;
            if (path.closed) continue;
            for (const CRV_VexoPathNode* const end : {&path.nodes.front(), &path.nodes.back()}) {
                const CRV_VexoSubPath place = SquareAround(end->Position(), 3 * kOnOutline);
                MeasuredSubPath measured(place);
                find(measured);
            }
        }
        return earlier;
    }

    // What lines enclose comes before the first of them, and before the one that sets it loose.
    void MoveInsideOfLines(std::vector<int>& sequence) {
        std::vector<int> cut;  // what isn't sets nothing loose
        std::ranges::copy_if(sequence, std::back_inserter(cut), [&](int path) {
            return paths_[At(path)].order.action == CutAction::Cut;
        });
        std::vector<const CRV_VexoSubPath*> lines;
        for (const int path : cut) lines.push_back(paths_[At(path)].order.path);
        std::vector<OutlineOfLines> outlines = FindOutlinesOfLines(lines);
        if (outlines.empty()) return;
        for (OutlineOfLines& outline : outlines) {
            for (auto& stretch : outline.stretches) stretch.line = cut[At(stretch.line)];
            std::ranges::sort(outline.stretches, {}, SideOf);
        }
        const Enclosed enclosed = FindEnclosed(outlines);
        const auto move = [&](const std::vector<int>& around, const std::vector<int>& before) {
            Earlier earlier(paths_.size());
            for (const int path : sequence) {
                const int outline = around[At(path)];
                if (outline != kNone && before[At(outline)] != kNone)
                    earlier[At(before[At(outline)])].push_back(path);
            }
            Move(sequence, std::move(earlier));
        };
        const std::vector<int> placeOf = GetPlaces(sequence);
        std::vector<int> first;
        for (const OutlineOfLines& outline : outlines)
            first.push_back(std::ranges::min(outline.stretches, {}, [&](const auto& stretch) {
                                return std::pair(stretch.hangs, placeOf[At(stretch.line)]);
                            }).line);
        move(enclosed.outline, first);
        move(enclosed.area, SortBetweenAreas(sequence, outlines));
    }

    // Whatever still comes after a path around it moves, with all that lies in it, to just before
    // that one: otherwise it would be cut out of a piece that has come loose. Single lines may
    // cross in a way that no order does justice to; closed ones have the last word.
    void MoveInnerFirst(std::vector<int>& sequence) {
        MoveInsideOfLines(sequence);
        Move(sequence, FindInsideOfPaths(sequence));
    }

    static void Move(std::vector<int>& sequence, Earlier earlier) {
        std::vector<int> moved;
        moved.reserve(sequence.size());
        std::vector<char> done(sequence.size());
        std::vector<int> waiting;
        for (const int next : sequence) {
            waiting.push_back(next);
            while (!waiting.empty()) {
                const int path = waiting.back();
                if (done[At(path)]) {
                    waiting.pop_back();
                } else if (earlier[At(path)].empty()) {
                    done[At(path)] = 1;
                    moved.push_back(path);
                    waiting.pop_back();
                } else {
                    // The first of them has to be on top.
                    const std::vector<int> first = std::move(earlier[At(path)]);
                    earlier[At(path)].clear();
                    waiting.insert(waiting.end(), first.rbegin(), first.rend());
                }
            }
        }
        sequence = std::move(moved);
    }

    SweepDirection direction_;
    bool wholeObjects_;
    const std::unordered_set<const CRV_VexoSubPath*>& leftOut_;
    std::vector<CutPath> paths_;
    std::vector<std::size_t> ends_;  // of each object's paths
    std::vector<CRV_Bounds> boxes_;
    std::vector<std::vector<int>> inside_;
};

CutAction ActionFor(const CRV_VexoObject& object) {
    CutDrawType type = CutDrawType::Cut;
    object.GetCutDrawType(type);
    if (type == CutDrawType::Draw) return CutAction::Draw;
    return type == CutDrawType::Score ? CutAction::Score : CutAction::Cut;
}

}  // namespace

std::vector<const CRV_VexoSubPath*> GetCutLines(CRV_VexoObject& object) {
    std::vector<const CRV_VexoSubPath*> lines;
    const SubPathList* const list = ObjectClassifyCutPaths(object);
    if (list == nullptr) return lines;
    const bool decorated = object.decorations.InPlaceOfOutline() != nullptr;
    for (const auto& path : *list) {
        if (path && !path->nodes.empty() && (decorated || !IsFilledHole(object, *path)))
            lines.push_back(path.get());
    }
    return lines;
}

void CRV_VexoCutPathSorter::AddObjects(const std::vector<CRV_VexoObject*>& objects) {
    for (CRV_VexoObject* const object : objects) {
        if (object != nullptr) ObjectCollectLeaves(*object, objects_);
    }
}

void CRV_VexoCutPathSorter::LeaveOut(std::unordered_set<const CRV_VexoSubPath*> paths) {
    left_out_ = std::move(paths);
}

void CRV_VexoCutPathSorter::Sort(SweepDirection direction, unsigned flags) {
    CutOrder scores(direction, (flags & WholeObjects) != 0, left_out_);
    CutOrder others(direction, (flags & WholeObjects) != 0, left_out_);
    for (CRV_VexoObject* const object : objects_) {
        const CutAction action = ActionFor(*object);
        const bool first = action == CutAction::Score && (flags & ScoresFirst) != 0;
        (first ? scores : others).AddObject(*object, action);
    }
    paths_.clear();
    scores.AppendTo(paths_);
    others.AppendTo(paths_);
}

void CRV_VexoCutPathSorter::EmitCommands(const PathOutputDevice& cutter,
                                         CRV_VexoCommandBuilderBase& builder) const {
    for (const OrderedCutPath& path : paths_) {
        switch (path.action) {
            case CutAction::Cut:
                builder.ActionCut();
                break;
            case CutAction::Draw:
                builder.ActionDraw();
                break;
            case CutAction::Score:
                builder.ActionScore();
                break;
        }
        (void)SubPathEmitCommands(&cutter, *path.path, builder);
    }
}
