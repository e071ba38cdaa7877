#pragma once

#include "document/object/object_makers.h"

// The outline as it lies on the mat, made larger; none when nothing comes of it.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> GrownOutline(const CRV_VexoObject& source,
                                                           const OutlineGrowth& growth);

// The outline as it lies on the mat with fewer nodes, none farther off than the tolerance. Areas
// lose their crossings, open lines stay as they run. None when the outline can't be worked out.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> SimplifiedOutline(const CRV_VexoObject& source,
                                                                double tolerance);
