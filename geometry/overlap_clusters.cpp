#include "geometry/overlap_clusters.h"

#include <algorithm>
#include <ranges>

#include "geometry/joints.h"

namespace {

bool Overlap(const CRV_Bounds& a, const CRV_Bounds& b) {
    constexpr double kNear = kWidestJoint;
    return a.max_x + kNear >= b.min_x && a.min_x - kNear <= b.max_x && a.max_y + kNear >= b.min_y &&
           a.min_y - kNear <= b.max_y;
}

// A lattice may reach far beyond the object that it was made of.
const CRV_Bounds& BoundsOfWhatIsCut(const CRV_VexoObject& object) {
    if (object.decorations.rhinestone_object) return object.decorations.rhinestone_object->bounds;
    return object.decorations.lattice_object ? object.decorations.lattice_object->bounds
                                             : object.bounds;
}

void ClusterMerge(ObjectCluster& into, const ObjectCluster& from) {
    into.objects.insert(into.objects.end(), from.objects.begin(), from.objects.end());
    BoundsExtend(into.bounds, from.bounds);
}

}  // namespace

std::vector<ObjectCluster> ClusterOverlappingObjects(const std::vector<CRV_VexoObject*>& objects) {
    std::vector<ObjectCluster> clusters;
    for (CRV_VexoObject* const object : objects | std::views::reverse) {
        ObjectCluster cluster{{object}, BoundsOfWhatIsCut(*object)};
        // A cluster that grows may reach others that it didn't touch before.
        for (;;) {
            const auto touched = std::ranges::find_if(clusters, [&](const ObjectCluster& other) {
                return Overlap(cluster.bounds, other.bounds);
            });
            if (touched == clusters.end()) break;
            ClusterMerge(*touched, cluster);
            cluster = std::move(*touched);
            clusters.erase(touched);
        }
        clusters.push_back(std::move(cluster));
    }
    return clusters;
}
