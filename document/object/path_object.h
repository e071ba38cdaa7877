#pragma once

#include "document/object/shape_object.h"

// The line on which the text on a path stands: a polyline along the first sub-path of its source,
// rebuilt whenever the source moves.
class CRV_VexoObjectPath : public CRV_VexoObjectShape {
public:
    CRV_VexoObjectPath();

    double start_distance = 0;         // where the text begins, internal units
    CRV_VexoObject* text = nullptr;    // runs along this path
    CRV_VexoObject* source = nullptr;  // whose outline the path follows

    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
              ObjectColor color_b = 0) override;
    [[nodiscard]] unsigned Refusals() const override {
        return Refusal::Dashes | Refusal::Rhinestones | Refusal::Lattice | Refusal::PatternFill;
    }
};

[[nodiscard]] bool PathBuildFromObject(CRV_VexoObjectPath& path, CRV_VexoObject& object);

// The place at a distance along the only sub-path, and the node that follows it.
struct PointOnPath {
    CRV_Point point;
    CRV_Point next;
};
[[nodiscard]] bool ShapePointAtDistance(const CRV_VexoObject& path, double distance,
                                        PointOnPath& place);
// How far along the path the point (inches) touches it; false when it is 4 pixels off or more.
[[nodiscard]] bool PathFindNearest(const CRV_VexoObject& path, double x, double y,
                                   double& distance);
