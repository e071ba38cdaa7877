#pragma once

#include <memory>

#include "document/object/object.h"

// The strips of one direction, turned as the settings say, over a box given in inches.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> LatticeBuildStrips(
    const CRV_VexoLatticeSettings& settings, bool vertical, double x, double y, double width,
    double height);

// The lattice cut to the object's inside, or to its outside; none when the settings give no strips.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> LatticeApplyToObject(
    const CRV_VexoLatticeSettings& settings, const CRV_VexoObject& object);
