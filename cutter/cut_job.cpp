#include "cutter/cut_job.h"

#include "cutter/cut_preparation.h"

void CutJobCollectObjects(CRV_VexoCutJob& job, const CRV_VexoPage* page,
                          const CRV_VexoCutPathSetOptions& options) {
    job.pathSet = {};
    PageCollectCutObjects(page, job.pathSet.objects);
    CutPathSetPrepare(job.pathSet, options);
    CutObjectList objects;
    CutPathSetCollectVisible(job.pathSet, objects,
                             CutPathSetSkip::Images | CutPathSetSkip::PrintCutPrint);
    CutColorGroupsAddAll(objects, job.groups);
}

CRV_VexoCutPass& CutJobMakePass(CRV_VexoCutJob& job) {
    CutJobClearPasses(job);
    job.passes.push_back(std::make_unique<CRV_VexoCutPass>());
    job.groups.AppendEnabledObjects(*job.passes.back());
    return *job.passes.back();
}

void CutJobClearPasses(CRV_VexoCutJob& job) {
    for (const auto& pass : job.passes) CutPassRestoreWeldFlags(*pass);
    job.passes.clear();
}

void CutPassPrepare(CRV_VexoCutPass& pass, const CRV_VexoCutPathSetOptions& options) {
    PrepareObjects(pass.objects, options, pass);
}

void CutPassRestoreWeldFlags(CRV_VexoCutPass& pass) {
    RestoreWeldFlags(pass);
}
