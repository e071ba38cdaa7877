#include "cutter/crossing_letters.h"

#include <algorithm>
#include <iterator>

#include "cutter/alike_clusters.h"
#include "document/object/letters.h"
#include "geometry/taken_area.h"

bool AreLettersCutThrough(const CutObjectList& objects) {
    CutObjectList letters;
    std::ranges::copy_if(objects, std::back_inserter(letters), [](const CRV_VexoObject* object) {
        return IsLetter(*object) && !IsDrawn(object) && !object->decorations.InPlaceOfOutline();
    });
    for (const ObjectCluster& cluster : ClusterOverlappingObjects(letters)) {
        if (cluster.objects.size() == 1) continue;
        for (const CRV_VexoObject* const letter : cluster.objects) {
            const TakenArea area(*letter);
            const auto runs_in = [&](const CRV_VexoObject* other) {
                if (other == letter || !BoundsTouchBounds(other->bounds, letter->bounds) ||
                    !LookAlike(*other, *letter))
                    return false;
                const TakenArea::Sides sides = area.SidesOf(*other);
                return sides.inside && sides.outside;
            };
            if (std::ranges::any_of(cluster.objects, runs_in)) return true;
        }
    }
    return false;
}
