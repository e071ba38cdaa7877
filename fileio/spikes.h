#pragma once

class CRV_VexoObject;

// A line that runs somewhere and back the same way encloses nothing there, so no fill shows it, but
// it would be cut. Old programs write one from the edge of each round to its middle, others one
// from the edge of a ring to its hole.
void LeaveOutSpikes(CRV_VexoObject& shape);
