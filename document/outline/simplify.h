#pragma once

#include <vector>

class CRV_VexoObject;

// Gives each object, or each member of a group, the same outline with fewer nodes, none farther off
// than the tolerance (internal units). An outline that can't be made of fewer stays as it is.
void SimplifyRunOnObjects(const std::vector<CRV_VexoObject*>& objects, double tolerance);
