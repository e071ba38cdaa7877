#pragma once

#include <memory>

#include "document/object/object.h"

// What a straight cut through an outline keeps.
enum class KnifeSide {
    Right = 1,  // x from the knife on
    Below = 2,  // y from the knife on
    Left = 4,   // x up to the knife
    Above = 5,  // y up to the knife
};

// The parts of the shown outline on one side of an upright or level line, in internal units. They
// stay open where they were cut.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> KnifeCut(const CRV_VexoObject& object, KnifeSide side,
                                                       double position);

// What of the object's outline lies inside the rectangle, with the object's appearance.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ClipObjectToRectangle(const CRV_VexoObject& object,
                                                                    const CRV_Bounds& rectangle);
