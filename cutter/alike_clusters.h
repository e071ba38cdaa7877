#pragma once

#include <vector>

#include "cutter/color_groups.h"
#include "geometry/overlap_clusters.h"

// Whether the two would show as one where they lie together, but for a stroke all inside the other.
[[nodiscard]] bool LookAlike(const CRV_VexoObject& one, const CRV_VexoObject& other);

// An object as it is drawn, from the back to the front, and whether it may become one with others.
struct DrawnObject {
    CRV_VexoObject* object;
    bool joins;
};

// For pictures, which keep their colors: files each object that joins into a cluster with those
// beside it that look alike, unless something else lies between them, or the stroke of one shows on
// the other. The picture is the same when a cluster is drawn in the place of its first object.
[[nodiscard]] std::vector<ObjectCluster> ClusterAlikeObjects(
    const std::vector<DrawnObject>& objects);

// Files every object into one cluster with those that it touches, the frontmost first. Other than
// their rectangles, they hang together.
[[nodiscard]] std::vector<ObjectCluster> ClusterTouchingObjects(const CutObjectList& objects);
