#include "cutter/cut_plan.h"

#include <algorithm>
#include <unordered_set>

#include "cutter/cut_path_sorter.h"
#include "document/outline/same_lines.h"
#include "document/page/page.h"

CutPlan MakeCutPlan(const CRV_VexoPage* page, const CRV_VexoCutPathSetOptions& options) {
    const UncountedEdits copying;
    CRV_VexoCutPathSet set = CutPathSetPrepare(PageCollectCutObjects(page), options);
    CutPlan plan;
    plan.clipped = std::ranges::any_of(set.objects, &PreparedObject::clipped);
    std::vector<const CRV_VexoSubPath*> lines;
    for (PreparedObject& prepared : set.objects) {
        constexpr unsigned kSkip = CutPathSetSkip::Images | CutPathSetSkip::PrintCutPrint;
        if (GetVisibleOutput(prepared, kSkip) == nullptr) continue;
        plan.cut_off |= prepared.clipped;
        CRV_VexoObject& solid = *prepared.GetSolidOutput();
        plan.outlines.push_back(prepared.made ? std::move(prepared.made)
                                              : ObjectCopyAsItLies(*prepared.object));
        CRV_VexoObject* const outline = plan.outlines.back().get();
        if (!plan.groups.AddObject(outline)) continue;
        for (const CRV_VexoSubPath* const line : GetCutLines(solid)) {
            if (SubPathIsDegenerate(*line)) continue;
            lines.push_back(line);
            plan.lines.push_back({outline, 0});
        }
    }
    const std::vector<int> places = NumberByPlace(lines);
    for (std::size_t i = 0; i < places.size(); ++i) plan.lines[i].place = places[i];
    return plan;
}

int CountRepeatedLines(const CutPlan& plan, const CutObjectList& outlines) {
    const std::unordered_set<const CRV_VexoObject*> chosen(outlines.begin(), outlines.end());
    std::unordered_set<int> places;
    return static_cast<int>(std::ranges::count_if(plan.lines, [&](const CutPlan::Line& line) {
        return chosen.contains(line.outline) && !places.insert(line.place).second;
    }));
}
