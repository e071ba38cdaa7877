#pragma once

#include <memory>
#include <vector>

#include "cutter/cut_pass.h"
#include "cutter/cut_path_set.h"

// One use of "Cut with...": the objects of the page by colour, and the passes that the user makes
// of them.
struct CRV_VexoCutJob {
    std::vector<std::unique_ptr<CRV_VexoCutPass>> passes;
    CRV_VexoCutPathSet pathSet;
    CRV_VexoCutByColor::CUT_COLOR_GROUPS groups;
};

// Prepares the page's objects and files them by colour. For each job once.
void CutJobCollectObjects(CRV_VexoCutJob& job, const CRV_VexoPage* page,
                          const CRV_VexoCutPathSetOptions& options);
// One pass in place of all earlier ones, with the objects of all enabled groups.
CRV_VexoCutPass& CutJobMakePass(CRV_VexoCutJob& job);
void CutJobClearPasses(CRV_VexoCutJob& job);

// Before and after the machine cuts a pass, whatever became of it. In between the weld flags of
// some objects are off.
void CutPassPrepare(CRV_VexoCutPass& pass, const CRV_VexoCutPathSetOptions& options);
void CutPassRestoreWeldFlags(CRV_VexoCutPass& pass);
