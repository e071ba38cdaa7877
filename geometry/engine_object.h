#pragma once

#include "document/object/object.h"
#include "geometry/engine_path.h"
#include "geometry/engine_shape.h"

// Which outline of an object goes into the engine.
enum class EngineSource {
    Shown,  // as it lies on the mat
    Drawn,  // as it was drawn, before its transform
    Cut,    // as it lies on the mat, or the stones or the lattice that stand for it
};

// An outline that the path engine has made: grown, simplified or welded. From then on it behaves
// like any other object.
class CRV_VexoObjectEngine : public CRV_VexoObject {
public:
    CRV_VexoObjectEngine();
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;

    // Takes the source's outline without its crossings.
    [[nodiscard]] bool LoadFromObject(const CRV_VexoObject& source, EngineSource which);
    // Takes a smoothed version of the source's outline.
    [[nodiscard]] bool LoadSimplified(const CRV_VexoObject& source, EngineSource which,
                                      double tolerance);

    // The loaded outline moved outwards; without points when nothing comes of it.
    [[nodiscard]] Shape EngineOffset(JoinKind join, double distance) const;
    // The same with smoothed corners, retried ever more coarsely.
    [[nodiscard]] Shape EngineOffsetStepwise(JoinKind join, double distance) const;

private:
    Path engine_path_;
};

// The source's outline as an uncrossed polygon, and the path it was made from.
[[nodiscard]] EngineResult ObjectToEngineShape(const CRV_VexoObject& source, EngineSource which,
                                               Path& path, Shape& shape);

// These replace the target's outline.
void EngineShapeToObject(Shape& shape, CRV_VexoObject& target);
void EnginePathToObject(const Path& path, CRV_VexoObject& target);

// Gives the objects of a document what they need of the path engine: shadows, lattices and the
// simplifying of outlines.
void EnterPathEngine();
