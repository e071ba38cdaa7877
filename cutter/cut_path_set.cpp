#include "cutter/cut_path_set.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <utility>

#include "cutter/alike_clusters.h"
#include "cutter/stroke_directions.h"
#include "document/object/dash_object.h"
#include "document/object/letters.h"
#include "document/page/page.h"
#include "foundation/box_index.h"
#include "geometry/join_strokes.h"
#include "geometry/joints.h"
#include "geometry/knife.h"
#include "geometry/overlap_clusters.h"
#include "geometry/shown_outline.h"
#include "geometry/weld.h"

namespace {

bool HasWeld(const CRV_VexoObject& object) {
    bool weld = false;
    object.GetWeld(weld);
    return weld;
}

// None when it has no lines that cross.
std::unique_ptr<CRV_VexoObject> WithJoinedStrokes(const CRV_VexoObject& object) {
    if (object.decorations.InPlaceOfOutline()) return nullptr;
    std::unique_ptr<CRV_VexoObject> joined = object.ToShape(false);
    if (!joined) return nullptr;
    std::erase_if(joined->sub_paths, [](const auto& line) { return EnclosesNothing(*line); });
    TurnStrokesOneWay(joined->sub_paths);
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
    // A dashed flap takes part, but then the whole has to come free.
    if (std::ranges::any_of(cluster.objects, [](const auto* object) { return !IsDashed(*object); }))
        joined->SetDashPattern(nullptr);
    return joined;
}

// A dashed shape on a card is a fold, also around a window. One that reaches beyond is a flap.
bool IsFoldOn(const CRV_VexoObject& card, const CRV_VexoObject& dashed) {
    return BoundsInsideBounds(dashed.bounds, BoundsGrown(card.bounds, kWidestJoint)) &&
           !BoundsInsideBounds(card.bounds, BoundsGrown(dashed.bounds, kWidestJoint));
}

std::vector<ObjectCluster> ClusterByTool(const std::vector<DrawnObject>& objects) {
    // What a pen draws on a card is no part of the card, and neither are its folds.
    CutObjectList with_folds, cut, folds, drawn;
    for (const auto& [object, joins] : objects)
        if (joins) (IsDrawn(object) ? drawn : with_folds).push_back(object);
    for (CRV_VexoObject* const object : with_folds) {
        const bool is_fold = IsDashed(*object) && std::ranges::any_of(with_folds, [&](auto* card) {
                                 return !IsDashed(*card) && IsFoldOn(*card, *object);
                             });
        (is_fold ? folds : cut).push_back(object);
    }
    std::vector<ObjectCluster> clusters = ClusterTouchingObjects(cut);
    for (const CutObjectList& others : {folds, drawn})
        std::ranges::move(ClusterTouchingObjects(others), std::back_inserter(clusters));
    return clusters;
}

// One outline takes the place of each cluster's first object. What can't be joined is cut as it is.
void WeldMarkedObjects(std::vector<PreparedObject>& prepared,
                       const CRV_VexoCutPathSetOptions& options) {
    std::vector<DrawnObject> objects;
    std::unordered_map<const CRV_VexoObject*, PreparedObject*> places;
    for (PreparedObject& place : prepared) {
        // A picture shows the lines within a drawing, as the mat does. Only those between letters
        // that run into each other go. Mere lines have no area to join, and keep their dashes.
        const bool joins = !options.keepColors || IsLetter(*place.object);
        objects.push_back(
            {place.object, joins && HasWeld(*place.object) && HasArea(*place.object)});
        places[place.object] = &place;
    }
    const OutlineSmoothing smoothing{options.simplify, options.tolerance};
    for (const ObjectCluster& cluster :
         options.keepColors ? ClusterAlikeObjects(objects) : ClusterByTool(objects)) {
        std::unique_ptr<CRV_VexoObject> joined = JoinCluster(cluster, smoothing);
        if (!joined) continue;
        PreparedObject& first = *places[cluster.objects.front()];
        for (const CRV_VexoObject* const object : cluster.objects)
            places[object]->joined_to = first.object;
        first.joined_to = nullptr;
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

void DashOutlines(std::vector<PreparedObject>& prepared) {
    std::vector<PreparedObject*> places;
    std::vector<const CRV_VexoObject*> outlines;
    for (PreparedObject& place : prepared) {
        // Stones and strips are solid, as on the mat.
        if (place.joined_to || place.object->decorations.InPlaceOfOutline()) continue;
        places.push_back(&place);
        outlines.push_back(place.GetOutput());
    }
    std::vector<std::unique_ptr<CRV_VexoObjectDash>> dashes = MakeDashes(outlines);
    for (std::size_t i = 0; i < dashes.size(); ++i) {
        if (!dashes[i]) continue;
        places[i]->undashed = std::exchange(places[i]->made, std::move(dashes[i]));
        places[i]->dashed = true;
    }
}

}  // namespace

CRV_VexoCutPathSet CutPathSetPrepare(const CutObjectList& objects,
                                     const CRV_VexoCutPathSetOptions& options) {
    const UncountedEdits preparing;
    CRV_VexoCutPathSet set;
    set.objects.reserve(objects.size());
    for (CRV_VexoObject* const object : objects) set.objects.push_back({object});
    if (options.weld) WeldMarkedObjects(set.objects, options);

    const CRV_Bounds material = options.GetMaterial();
    for (PreparedObject& prepared : set.objects) {
        if (prepared.joined_to) continue;
        if (options.clip && ReachesBeyond(*prepared.GetOutput(), material)) {
            prepared.made = ClipObjectToRectangle(*prepared.GetOutput(), material);
            prepared.clipped = true;
        }
    }
    if (options.dashedOutlines) DashOutlines(set.objects);
    return set;
}

CRV_VexoObject* GetVisibleOutput(const PreparedObject& prepared, unsigned skip) {
    CRV_VexoObject* const object = prepared.GetOutput();
    if (object == nullptr || !object->visible) return nullptr;
    // Nothing of it lies on the material, or it has no inside for its lattice or stones.
    if ((prepared.clipped || object->decorations.InPlaceOfOutline()) &&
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
