#include "cutter/cut_path_sorter.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <unordered_set>
#include <utility>

#include "cutter/command_builder.h"
#include "cutter/loose_pieces.h"
#include "cutter/sweep_walk.h"
#include "document/object/object.h"
#include "foundation/at.h"
#include "foundation/box_index.h"

namespace {

constexpr int kNone = -1;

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
        std::vector<CutPath> sorted;
        sorted.reserve(paths_.size());
        for (const int path : GetSequence()) sorted.push_back(std::move(paths_[At(path)]));
        AvoidLoosePieces(sorted);
        for (const CutPath& path : sorted) out.push_back(path.order);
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
        // What touches may miss each other by a rounding error.
        const auto rounded = [](double place) { return std::round(place * 64) / 64; };
        for (const int number : list) {
            const CRV_Bounds& box = boxes_[At(number)];
            boxes.push_back(
                {rounded(box.min_x), rounded(box.min_y), rounded(box.max_x), rounded(box.max_y)});
        }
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
