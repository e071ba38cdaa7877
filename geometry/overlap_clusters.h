#pragma once

#include <vector>

#include "document/object/object.h"

// Objects whose rectangles hang together by overlapping; touching counts.
struct ObjectCluster {
    std::vector<CRV_VexoObject*> objects;
    CRV_Bounds bounds = EmptyBounds;
};

// Files every object into one cluster, the frontmost first.
[[nodiscard]] std::vector<ObjectCluster> ClusterOverlappingObjects(
    const std::vector<CRV_VexoObject*>& objects);
