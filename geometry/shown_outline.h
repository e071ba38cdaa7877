#pragma once

#include <vector>

#include "document/object/object.h"

// The lines of the outline that the flags choose as for ObjectGetPathList. The filled holes of a
// blackout are left out: nothing can be seen or cut there.
[[nodiscard]] std::vector<const CRV_VexoSubPath*> GetShownOutline(const CRV_VexoObject& object,
                                                                  int path_list_flags);

// That of the stones, the lattice or the object itself: what is cut.
[[nodiscard]] std::vector<const CRV_VexoSubPath*> GetCutOutline(const CRV_VexoObject& object);

// Mere lines, such as folds, have none.
[[nodiscard]] bool HasArea(const CRV_VexoObject& object);
// Adds copies of those among the lines that are cut: they have no part in a common outline.
void AppendLinesWithoutArea(const CRV_VexoObject& source, CRV_VexoObject& target);
