#include "cutter/cut_plan.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "cutter/alike_clusters.h"
#include "cutter/cut_path_sorter.h"
#include "document/outline/same_lines.h"
#include "document/page/page.h"

namespace {

// What is made of a page must outlive it.
std::unique_ptr<CRV_VexoObject> TakeOutput(PreparedObject& prepared) {
    return prepared.made ? std::move(prepared.made) : ObjectCopyAsItLies(*prepared.object);
}

using OutlineOfObject = std::unordered_map<const CRV_VexoObject*, const CRV_VexoObject*>;

void AddParts(CutPlan& plan, const CRV_VexoCutPathSet& set, const OutlineOfObject& outlines,
              CRV_VexoCutPathSetOptions options) {
    std::unordered_set<const CRV_VexoObject*> colorful;
    for (const PreparedObject& prepared : set.objects)
        if (prepared.joined_to && !LookAlike(*prepared.object, *prepared.joined_to))
            colorful.insert(prepared.joined_to);
    CutObjectList members;
    std::vector<const CRV_VexoObject*> outline_of_member;
    for (const PreparedObject& prepared : set.objects) {
        const auto* const first = prepared.joined_to ? prepared.joined_to : prepared.object;
        const auto outline = outlines.find(first);
        if (outline == outlines.end() || !colorful.contains(first)) continue;
        members.push_back(prepared.object);
        outline_of_member.push_back(outline->second);
    }
    options.keepColors = true;
    CRV_VexoCutPathSet shown = CutPathSetPrepare(members, options);
    for (std::size_t i = 0; i < members.size(); ++i)
        if (shown.objects[i].GetOutput())
            plan.parts[outline_of_member[i]].push_back(TakeOutput(shown.objects[i]));
}

}  // namespace

CutPlan MakeCutPlan(const CRV_VexoPage* page, const CRV_VexoCutPathSetOptions& options) {
    const UncountedEdits copying;
    CRV_VexoCutPathSet set = CutPathSetPrepare(PageCollectCutObjects(page), options);
    CutPlan plan;
    plan.clipped = std::ranges::any_of(set.objects, &PreparedObject::clipped);
    std::vector<const CRV_VexoSubPath*> lines;
    OutlineOfObject outlines;
    for (PreparedObject& prepared : set.objects) {
        constexpr unsigned kSkip = CutPathSetSkip::Images | CutPathSetSkip::PrintCutPrint;
        if (GetVisibleOutput(prepared, kSkip) == nullptr) continue;
        plan.cut_off |= prepared.clipped;
        CRV_VexoObject& solid = *prepared.GetSolidOutput();
        plan.outlines.push_back(TakeOutput(prepared));
        CRV_VexoObject* const outline = plan.outlines.back().get();
        outlines[prepared.object] = outline;
        if (!plan.groups.AddObject(outline)) continue;
        for (const CRV_VexoSubPath* const line : GetCutLines(solid)) {
            if (SubPathIsDegenerate(*line)) continue;
            lines.push_back(line);
            plan.lines.push_back({outline, 0});
        }
    }
    AddParts(plan, set, outlines, options);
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
