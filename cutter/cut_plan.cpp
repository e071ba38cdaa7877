#include "cutter/cut_plan.h"

#include <algorithm>

#include "document/page/page.h"

CutPlan MakeCutPlan(const CRV_VexoPage* page, const CRV_VexoCutPathSetOptions& options) {
    const UncountedEdits copying;
    CRV_VexoCutPathSet set = CutPathSetPrepare(PageCollectCutObjects(page), options);
    CutPlan plan;
    plan.clipped = std::ranges::any_of(set.objects, &PreparedObject::clipped);
    for (PreparedObject& prepared : set.objects) {
        constexpr unsigned kSkip = CutPathSetSkip::Images | CutPathSetSkip::PrintCutPrint;
        if (GetVisibleOutput(prepared, kSkip) == nullptr) continue;
        plan.outlines.push_back(prepared.made ? std::move(prepared.made)
                                              : ObjectCopyAsItLies(*prepared.object));
        plan.groups.AddObject(plan.outlines.back().get());
    }
    return plan;
}
