#pragma once

#include "cutter/cut_pass.h"
#include "cutter/cut_path_set.h"

// Finds out what stands for the objects in the cut and writes it into the results and the objects'
// links, in place of what an earlier preparation has left there. Some weld flags are off
// afterwards.
void PrepareObjects(const CutObjectList& objects, const CRV_VexoCutPathSetOptions& options,
                    PreparedObjects& results);

// Switches the weld flags back on that the preparation has switched off.
void RestoreWeldFlags(PreparedObjects& results);
