#include "cutter/cut_path_set.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "cutter/alike_clusters.h"
#include "cutter/stroke_directions.h"
#include "document/object/dash_object.h"
#include "document/object/letters.h"
#include "document/page/page.h"
#include "foundation/box_index.h"
#include "geometry/join_strokes.h"
#include "geometry/knife.h"
#include "geometry/overlap_clusters.h"
#include "geometry/shown_outline.h"
#include "geometry/taken_area.h"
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

// The one in whose place and colors all are cut: a dashed flap is part of its card.
const CRV_VexoObject& FindCard(const ObjectCluster& cluster) {
    const auto solid = std::ranges::find_if_not(
        cluster.objects, [](const auto* object) { return IsDashed(*object); });
    return solid == cluster.objects.end() ? *cluster.objects.front() : **solid;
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
    const CRV_VexoObject& card = FindCard(cluster);
    ObjectCopyAppearance(card, *joined);
    if (!IsDashed(card)) joined->SetDashPattern(nullptr);
    return joined;
}

// Dashed shapes on a card, such as folds, doors and lines around or across a window. What reaches
// beyond the card is a flap, and part of it.
std::unordered_set<const CRV_VexoObject*> FindFolds(const CutObjectList& objects) {
    constexpr double kByEye = 11;  // 3 mm
    CutObjectList dashed, solid;
    for (CRV_VexoObject* const object : objects)
        (IsDashed(*object) ? dashed : solid).push_back(object);
    std::unordered_set<const CRV_VexoObject*> folds;
    if (dashed.empty()) return folds;
    for (const ObjectCluster& cluster : ClusterTouchingObjects(solid)) {
        const std::unique_ptr<CRV_VexoObject> joined = JoinCluster(cluster, {});
        const std::unique_ptr<CRV_VexoObject> without_windows =
            (joined ? *joined : *cluster.objects.front()).ToShape(true);
        const TakenArea card(*without_windows);
        const CRV_Bounds around = BoundsGrown(cluster.bounds, kByEye);
        for (const CRV_VexoObject* const object : dashed) {
            if (!BoundsInsideBounds(object->bounds, around)) continue;
            const TakenArea::Sides sides = card.SidesOf(*object, kByEye);
            if (sides.inside && !sides.outside) folds.insert(object);
        }
    }
    return folds;
}

std::vector<ObjectCluster> ClusterByTool(const std::vector<DrawnObject>& objects) {
    // What a pen draws on a card is no part of the card, and neither are its folds. Of these only
    // letters become one: panels side by side would lose the folds between them.
    CutObjectList all, cut, letters, drawn;
    for (const auto& [object, joins] : objects)
        if (joins) (IsDrawn(object) ? drawn : all).push_back(object);
    const auto folds = FindFolds(all);
    std::vector<ObjectCluster> clusters;
    for (CRV_VexoObject* const object : all) {
        if (!folds.contains(object))
            cut.push_back(object);
        else if (IsLetter(*object))
            letters.push_back(object);
        else
            clusters.push_back({{object}, object->bounds});
    }
    for (const CutObjectList& others : {cut, letters, drawn})
        std::ranges::move(ClusterTouchingObjects(others), std::back_inserter(clusters));
    return clusters;
}

// What lies on the card that a dashed flap has become a part of. None where nothing does.
std::unique_ptr<CRV_VexoObject> MakeFolds(const CRV_VexoObject& flap, const TakenArea& card) {
    std::unique_ptr<CRV_VexoObject> folds = flap.ToShape(false);
    if (!folds) return nullptr;
    SubPathList pieces;
    for (const auto& line : folds->sub_paths)
        std::ranges::move(card.Keep(*line), std::back_inserter(pieces));
    if (pieces.empty()) return nullptr;
    folds->sub_paths = std::move(pieces);
    folds->RecomputeBounds();
    return folds;
}

// One outline takes the place of each cluster's card. What can't be joined is cut as it is.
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
        PreparedObject& card = *places[&FindCard(cluster)];
        const TakenArea area(*joined);
        for (const CRV_VexoObject* const object : cluster.objects) {
            PreparedObject& place = *places[object];
            if (IsDashed(*object) && !IsDashed(*card.object)) place.made = MakeFolds(*object, area);
            if (place.made) continue;
            place.joined_to = card.object;
            const TakenArea::Sides sides = area.SidesOf(*object);
            place.swallowed = sides.inside && !sides.on_edge;
        }
        card.joined_to = nullptr;
        card.made = std::move(joined);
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
