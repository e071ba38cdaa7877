#pragma once

#include "document/object/object.h"
#include "geometry/engine_path.h"
#include "geometry/engine_shape.h"

// An outline that the path engine has made: grown, simplified or welded. From then on it behaves
// like any other object.
class CRV_VexoObjectEngine : public CRV_VexoObject {
public:
    CRV_VexoObjectEngine();
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
};

// Adds the lines as they lie on the mat. Of dense ones it leaves out points that lie no farther
// from the others' line than the tolerance.
void AddToEnginePath(const std::vector<const CRV_VexoSubPath*>& lines, double tolerance,
                     Path& path);

// The area inside the lines as a polygon without crossings.
[[nodiscard]] EngineResult LinesToEngineShape(const std::vector<const CRV_VexoSubPath*>& lines,
                                              Shape& shape);

// Replaces the target's outline.
void EnginePathToObject(const Path& path, CRV_VexoObject& target);

// Gives the objects of a document what they need of the path engine: shadows, lattices and the
// simplifying of outlines.
void EnterPathEngine();
