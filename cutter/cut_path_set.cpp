#include "cutter/cut_path_set.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <unordered_map>
#include <utility>

#include "document/object/dash_object.h"
#include "document/page/page.h"
#include "foundation/box_index.h"
#include "geometry/join_strokes.h"
#include "geometry/knife.h"
#include "geometry/line_tree.h"
#include "geometry/overlap_clusters.h"
#include "geometry/shown_outline.h"
#include "geometry/weld.h"

namespace {

bool HasWeld(const CRV_VexoObject& object) {
    bool weld = false;
    object.GetWeld(weld);
    return weld;
}

// The lines of an outline, from the largest to the smallest.
class DrawnLines {
public:
    explicit DrawnLines(SubPathList& lines) {
        // A curve that was drawn twice must be found to run along itself.
        constexpr double kStep = 0.5, kScale = 100;
        for (const auto& line : lines) {
            std::vector<CRV_Point> points = SubPathFlatten(*line, kStep, kScale);
            for (CRV_Point& point : points) point = point * (1 / kScale);
            points.push_back(points.front());
            double area = 0;
            for (std::size_t i = 1; i < points.size(); ++i)
                area += VectorCross(points[i - 1] - points[0], points[i] - points[0]);
            lines_.push_back({line.get(), std::move(points), area});
        }
        std::ranges::sort(lines_, std::greater(),
                          [](const Drawn& one) { return std::abs(one.area); });
        for (const Drawn& one : lines_) boxes_.push_back(SubPathGetBounds(*one.line));
    }

    // Strokes run one way then, and holes the other. Where that was so for all that are certain,
    // the others were drawn as they are meant, too.
    void TurnOneWay() {
        const BoxIndex index(boxes_);
        std::size_t certain = 0, reversed = 0;
        bool has_hole = false;
        std::vector<std::pair<CRV_VexoSubPath*, bool>> doubtful;
        for (const Drawn& one : lines_) {
            const Part part = PartOf(one, index);
            const bool reverse = (one.area < 0) != (part == Part::Hole);
            if (reverse) SubPathReverse(*one.line);
            turned_.emplace_back(*one.line);
            if (part == Part::Doubtful) {
                doubtful.emplace_back(one.line, reverse);
                continue;
            }
            ++certain;
            reversed += reverse;
            has_hole = has_hole || part == Part::Hole;
        }
        if (!has_hole || (reversed != 0 && reversed != certain)) return;
        for (const auto& [line, was_reversed] : doubtful)
            if (was_reversed != (reversed != 0)) SubPathReverse(*line);
    }

private:
    enum class Part { Stroke, Hole, Doubtful };
    struct Drawn {
        CRV_VexoSubPath* line;
        std::vector<CRV_Point> points;
        double area;
    };

    // A place on a line; from beside an upright piece one looks across it.
    struct Sample {
        CRV_Point at;
        bool look_down;
    };
    static constexpr int kSamples = 24;

    static std::vector<Sample> SamplesOf(const std::vector<CRV_Point>& points) {
        double length = 0, passed = 0;
        for (std::size_t i = 1; i < points.size(); ++i)
            length += VectorLength(points[i] - points[i - 1]);
        const double step = length / kSamples;
        std::vector<Sample> samples;
        for (std::size_t i = 1; i < points.size(); ++i) {
            const CRV_Point way = points[i] - points[i - 1];
            const double piece = VectorLength(way);
            while (samples.size() < std::size_t{kSamples}) {
                const double next = (static_cast<double>(samples.size()) + 0.5) * step - passed;
                if (next >= piece) break;
                samples.push_back(
                    {points[i - 1] + way * (next / piece), std::abs(way.x) > std::abs(way.y)});
            }
            passed += piece;
        }
        return samples;
    }

    // It lies on what others fill, and within one of them: a large one but for a slip of the hand,
    // while a small one that reaches beyond is rather a stroke.
    [[nodiscard]] Part PartOf(const Drawn& one, const BoxIndex& index) const {
        constexpr double kMost = 0.75, kFew = 0.25, kNear = 0.05;
        int on_areas = 0, along_others = 0;
        std::vector<int> within(turned_.size());
        for (const auto& [at, look_down] : SamplesOf(one.points)) {
            int around = 0;
            bool is_along = false;
            index.ForEachTouching({at.x, at.y, at.x, at.y}, [&](int number) {
                const auto other = static_cast<std::size_t>(number);
                if (other >= turned_.size()) return;
                LineTree::Winding winding;
                turned_[other].AddWinding(at, look_down, kNear, winding);
                around += winding.beyond;
                is_along = is_along || winding.here != 0;
                if (winding.beyond != 0 || winding.here != 0) ++within[other];
            });
            if (is_along)
                ++along_others;
            else if (around != 0)
                ++on_areas;
        }
        const int beside_others = kSamples - along_others;
        if (on_areas <= kMost * beside_others)
            return on_areas > kFew * beside_others ? Part::Doubtful : Part::Stroke;
        for (std::size_t other = 0; other < within.size(); ++other) {
            const bool is_large = 4 * std::abs(one.area) > std::abs(lines_[other].area);
            if (within[other] > (is_large ? kMost * kSamples : kSamples - 1)) return Part::Hole;
        }
        return Part::Doubtful;
    }

    std::vector<Drawn> lines_;
    std::vector<CRV_Bounds> boxes_;
    std::vector<LineTree> turned_;
};

// None when it has no lines that cross.
std::unique_ptr<CRV_VexoObject> WithJoinedStrokes(const CRV_VexoObject& object) {
    if (object.decorations.InPlaceOfOutline()) return nullptr;
    std::unique_ptr<CRV_VexoObject> joined = object.ToShape(false);
    if (!joined) return nullptr;
    std::erase_if(joined->sub_paths, [](const auto& line) { return EnclosesNothing(*line); });
    // The non-zero rule joins strokes that run the same way, but people draw them either way.
    if (joined->sub_paths.size() > 1) DrawnLines(joined->sub_paths).TurnOneWay();
    const JoinResult result = JoinStrokes(joined->sub_paths);
    if (result != JoinResult::Joined && result != JoinResult::DoesntClose) return nullptr;
    AppendLinesWithoutArea(object, *joined);
    joined->RecomputeBounds();
    return joined;
}

std::unique_ptr<CRV_VexoObject> JoinCluster(const ObjectCluster& cluster,
                                            const OutlineSmoothing& smoothing) {
    if (cluster.objects.size() == 1) return WithJoinedStrokes(*cluster.objects.front());
    std::vector<std::unique_ptr<CRV_VexoObject>> made;
    CutObjectList objects;
    for (CRV_VexoObject* const object : cluster.objects) {
        made.push_back(WithJoinedStrokes(*object));
        objects.push_back(made.back() ? made.back().get() : object);
    }
    std::unique_ptr<CRV_VexoObject> joined = UnionObjects(objects, smoothing);
    if (!joined) joined = WeldObjects(objects, smoothing);
    if (!joined) return nullptr;
    for (const CRV_VexoObject* const object : cluster.objects)
        AppendLinesWithoutArea(*object, *joined);
    if (joined->sub_paths.empty()) return nullptr;
    joined->RecomputeBounds();
    ObjectCopyAppearance(*cluster.objects.front(), *joined);
    return joined;
}

// Mere lines, such as folds, have no area that could be joined with others, and keep their dashes.
bool HasArea(const CRV_VexoObject& object) {
    return !std::ranges::all_of(GetCutOutline(object),
                                [](const auto* line) { return EnclosesNothing(*line); });
}

// One outline takes the place of each cluster's first object. What can't be joined is cut as it is.
void WeldMarkedObjects(std::vector<PreparedObject>& prepared, const OutlineSmoothing& smoothing) {
    // What a pen draws on a card is no part of the card.
    CutObjectList cut, drawn;
    std::unordered_map<const CRV_VexoObject*, PreparedObject*> places;
    for (PreparedObject& place : prepared) {
        if (!HasWeld(*place.object) || !HasArea(*place.object)) continue;
        (IsDrawn(place.object) ? drawn : cut).push_back(place.object);
        places[place.object] = &place;
    }
    std::vector<ObjectCluster> clusters = ClusterOverlappingObjects(cut);
    std::ranges::move(ClusterOverlappingObjects(drawn), std::back_inserter(clusters));
    for (const ObjectCluster& cluster : clusters) {
        std::unique_ptr<CRV_VexoObject> joined = JoinCluster(cluster, smoothing);
        if (!joined) continue;
        for (const CRV_VexoObject* const object : cluster.objects) places[object]->joined = true;
        PreparedObject& first = *places[cluster.objects.front()];
        first.joined = false;
        first.made = std::move(joined);
    }
}

bool ReachesBeyond(const CRV_VexoObject& object, const CRV_Bounds& material) {
    // What lies this close to an edge of the material isn't worth a cut through the outline.
    constexpr double kAllowance = 0.01;
    const SubPathList& outline =
        ObjectGetPathList(object, PathListFlags::Stones | PathListFlags::Lattice);
    std::size_t nodes = 0;
    for (const auto& sub_path : outline) nodes += sub_path->nodes.size();
    CRV_Bounds box = EmptyBounds;
    BoundsExtendByOutline(box, outline);
    return nodes >= 2 &&
           (box.min_y < material.min_y - kAllowance || box.max_y > material.max_y + kAllowance ||
            box.min_x < material.min_x - kAllowance || box.max_x > material.max_x + kAllowance);
}

}  // namespace

CRV_VexoCutPathSet CutPathSetPrepare(const CutObjectList& objects,
                                     const CRV_VexoCutPathSetOptions& options) {
    const UncountedEdits preparing;
    CRV_VexoCutPathSet set;
    set.objects.reserve(objects.size());
    for (CRV_VexoObject* const object : objects) set.objects.push_back({object});
    if (options.weld) WeldMarkedObjects(set.objects, {options.simplify, options.tolerance});

    const CRV_Bounds material{
        options.clipLeft * InternalUnitsPerInch, options.clipTop * InternalUnitsPerInch,
        options.clipRight * InternalUnitsPerInch, options.clipBottom * InternalUnitsPerInch};
    for (PreparedObject& prepared : set.objects) {
        if (prepared.joined) continue;
        if (options.clip && ReachesBeyond(*prepared.GetOutput(), material)) {
            prepared.made = ClipObjectToRectangle(*prepared.GetOutput(), material);
            prepared.clipped = true;
        }
        // Stones and strips are solid, as on the mat.
        const ObjectDecorations& decorations = prepared.object->decorations;
        if (!options.dashedOutlines || decorations.rhinestone_object || decorations.lattice_object)
            continue;
        if (auto dashes = MakeDashes(*prepared.GetOutput())) {
            prepared.undashed = std::exchange(prepared.made, std::move(dashes));
            prepared.dashed = true;
        }
    }
    return set;
}

CRV_VexoObject* GetVisibleOutput(const PreparedObject& prepared, unsigned skip) {
    CRV_VexoObject* const object = prepared.GetOutput();
    if (object == nullptr || !object->visible) return nullptr;
    // Nothing of it lies on the material, or it has no inside for its lattice.
    if ((prepared.clipped || object->decorations.lattice_object) &&
        ObjectGetPathList(*object, PathListFlags::Stones | PathListFlags::Lattice).empty())
        return nullptr;
    CutDrawType type = CutDrawType::Cut;
    object->GetCutDrawType(type);
    const bool skipped =
        ((skip & CutPathSetSkip::Images) && object->kind == ObjectKind::Image) ||
        ((skip & CutPathSetSkip::PrintCutPrint) && type == CutDrawType::PrintCutPrint) ||
        ((skip & CutPathSetSkip::PrintCutCut) && type == CutDrawType::PrintCutCut);
    return skipped ? nullptr : object;
}

CutObjectList CutPathSetCollectVisible(const CRV_VexoCutPathSet& set, unsigned skip) {
    CutObjectList visible;
    for (const PreparedObject& prepared : set.objects) {
        if (CRV_VexoObject* const object = GetVisibleOutput(prepared, skip)) {
            visible.push_back(object);
        }
    }
    return visible;
}
