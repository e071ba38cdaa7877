#include "cutter/cut_plan.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "cutter/alike_clusters.h"
#include "cutter/shared_sides.h"
#include "document/object/dash_object.h"
#include "document/object/letters.h"
#include "document/outline/same_lines.h"
#include "document/page/page.h"
#include "foundation/box_index.h"
#include "geometry/shown_outline.h"

namespace {

// The dashes and gaps of an outline that is cut in dashes; nothing for a solid one.
std::vector<double> GetPattern(const CRV_VexoObject& outline) {
    const auto* const dashes = dynamic_cast<const CRV_VexoObjectDash*>(&outline);
    if (dashes == nullptr) return {};
    return {dashes->lengths.begin(), dashes->lengths.begin() + dashes->count};
}

// Gathers what is cut, and then tells what lies exactly on each other.
class PlanLines {
public:
    void AddSolid(CRV_VexoObject& outline) {
        for (const CRV_VexoSubPath* const line : GetCutLines(outline))
            Add(outline, *line, {{line, 0}});
    }

    void AddDashed(const CRV_VexoObjectDash& dashes, const CRV_VexoObject& solid) {
        auto dash = dashes.sub_paths.begin();
        auto end = dashes.ends.begin();
        for (const auto& line : solid.DisplayedOutline()) {
            if (IsFilledHole(solid, *line)) continue;
            std::vector<CutPlan::Line::Stroke> strokes;
            const auto next = dashes.sub_paths.begin() + static_cast<std::ptrdiff_t>(*end++);
            for (; dash != next; ++dash) strokes.push_back({dash->get(), 0});
            Add(dashes, *line, std::move(strokes));
        }
    }

    [[nodiscard]] std::vector<CutPlan::Line> TakePlaced() {
        for (const CutPlan::Line& line : lines_)
            for (const CutPlan::Line::Stroke& stroke : line.strokes) paths_.push_back(stroke.path);
        const std::vector<int> places = NumberByPlace(paths_);
        auto place = places.begin();
        for (CutPlan::Line& line : lines_) line.place = *place++;
        for (CutPlan::Line& line : lines_)
            for (CutPlan::Line::Stroke& stroke : line.strokes) stroke.place = *place++;
        return std::move(lines_);
    }

private:
    void Add(const CRV_VexoObject& outline, const CRV_VexoSubPath& line,
             std::vector<CutPlan::Line::Stroke> strokes) {
        if (strokes.empty() || SubPathIsDegenerate(line)) return;
        paths_.push_back(&line);
        lines_.push_back({&outline, 0, std::move(strokes)});
    }

    std::vector<CutPlan::Line> lines_;
    std::vector<const CRV_VexoSubPath*> paths_;  // the same without gaps
};

// What is made of a page must outlive it.
std::unique_ptr<CRV_VexoObject> TakeOutput(PreparedObject& prepared) {
    return prepared.made ? std::move(prepared.made) : ObjectCopyAsItLies(*prepared.object);
}

// What a page has to cut. The style Shadow puts no border around mere lines, which would slit a
// sticker: they are objects of their own, also where they are parts of a shape.
struct PageOutlines {
    CutObjectList objects;
    std::unordered_set<const CRV_VexoObject*> without_border;
    std::vector<std::unique_ptr<CRV_VexoObject>> parts;
};

std::unique_ptr<CRV_VexoObject> CopyOfPart(const CRV_VexoObject& object,
                                           const std::vector<const CRV_VexoSubPath*>& outline) {
    std::unique_ptr<CRV_VexoObject> part = ObjectCopyAsItLies(object);
    part->sub_paths.clear();
    for (const CRV_VexoSubPath* const line : outline)
        part->sub_paths.push_back(std::make_unique<CRV_VexoSubPath>(*line));
    part->RecomputeBounds();
    return part;
}

PageOutlines CollectOutlines(const CRV_VexoPage* page) {
    PageOutlines page_outlines;
    auto& [objects, without_border, parts] = page_outlines;
    for (CRV_VexoObject* const object : PageCollectCutObjects(page)) {
        std::vector<const CRV_VexoSubPath*> borders, lines;
        // Folds, stones and what a pen draws do no harm.
        if (HasShadow(object->appearance.style) && !object->HasDashPattern() &&
            !object->decorations.InPlaceOfOutline() && !IsDrawn(object)) {
            for (const CRV_VexoSubPath* const line : GetShownOutline(*object, 0))
                if (!SubPathIsDegenerate(*line))
                    (EnclosesNothing(*line) ? lines : borders).push_back(line);
        }
        if (borders.empty() || lines.empty()) {
            objects.push_back(object);
        } else {
            for (const auto& outline : {borders, lines}) {
                parts.push_back(CopyOfPart(*object, outline));
                objects.push_back(parts.back().get());
            }
        }
        if (!lines.empty()) without_border.insert(objects.back());
    }
    return page_outlines;
}

// Shapes that are welded, and cut as one outline.
struct WeldedShapes {
    int count = 1;
    bool have_one_color = true;  // and no strokes
};

// By the one in whose place the outline is.
std::unordered_map<const CRV_VexoObject*, WeldedShapes> FindWeldedShapes(
    const CRV_VexoCutPathSet& set) {
    std::unordered_map<const CRV_VexoObject*, WeldedShapes> welded;
    for (const PreparedObject& prepared : set.objects) {
        if (!prepared.joined_to) continue;
        WeldedShapes& shapes = welded[prepared.joined_to];
        ++shapes.count;
        if (prepared.object->appearance.stroke_type != StrokeType::None ||
            !LookAlike(*prepared.object, *prepared.joined_to))
            shapes.have_one_color = false;
    }
    return welded;
}

using OutlineOfObject = std::unordered_map<const CRV_VexoObject*, CRV_VexoObject*>;

// Welded shapes show each in its own colors below their common outline, since others may lie
// between them.
void AddPicture(CutPlan& plan, const CRV_VexoCutPathSet& set, const OutlineOfObject& outlines,
                CRV_VexoCutPathSetOptions options) {
    auto welded = FindWeldedShapes(set);
    CutObjectList objects;
    for (const PreparedObject& prepared : set.objects) objects.push_back(prepared.object);
    CRV_VexoCutPathSet colored;
    options.keepColors = true;
    if (!welded.empty()) colored = CutPathSetPrepare(objects, options);

    for (std::size_t i = 0; i < objects.size(); ++i) {
        const CRV_VexoObject* const joined_to = set.objects[i].joined_to;
        const auto cut = outlines.find(joined_to ? joined_to : objects[i]);
        if (cut == outlines.end()) continue;
        const auto& [place, outline] = *cut;
        const auto found = welded.find(place);
        if (found == welded.end()) {
            plan.picture.push_back({outline, nullptr, true});
            continue;
        }
        WeldedShapes& shapes = found->second;
        // The paper would show where shapes of one color only touch.
        if (std::exchange(shapes.have_one_color, false))
            plan.picture.push_back({outline, nullptr, true});
        if (colored.objects[i].GetOutput())
            plan.picture.push_back({outline, TakeOutput(colored.objects[i]), true});
        if (--shapes.count == 0) plan.picture.push_back({outline, nullptr, false});
    }
}

}  // namespace

CutPlan MakeCutPlan(const CRV_VexoPage* page, const CRV_VexoCutPathSetOptions& options) {
    const UncountedEdits copying;
    const PageOutlines on_page = CollectOutlines(page);
    CRV_VexoCutPathSet set = CutPathSetPrepare(on_page.objects, options);
    CutPlan plan;
    plan.clipped = std::ranges::any_of(set.objects, &PreparedObject::clipped);
    plan.swallowed =
        static_cast<int>(std::ranges::count(set.objects, true, &PreparedObject::swallowed));
    PlanLines lines;
    OutlineOfObject outlines;
    for (PreparedObject& prepared : set.objects) {
        constexpr unsigned kSkip = CutPathSetSkip::Images | CutPathSetSkip::PrintCutPrint;
        if (GetVisibleOutput(prepared, kSkip) == nullptr) continue;
        plan.cut_off |= prepared.clipped;
        plan.outlines.push_back(TakeOutput(prepared));
        CRV_VexoObject& outline = *plan.outlines.back();
        // Of mere lines one sees only the stroke. The letters of a text stay together.
        const bool is_line = !HasArea(*prepared.object) && !IsLetter(*prepared.object);
        // What is drawn with a pen of a set goes with that pen, however it is filled.
        if (is_line || (IsDrawn(&outline) && outline.appearance.stroke_type == StrokeType::Pen))
            outline.appearance.fill_type = FillType::None;
        outlines[prepared.object] = &outline;
        if (!plan.groups.AddObject(&outline, on_page.without_border.contains(prepared.object)))
            continue;
        if (prepared.dashed) {
            lines.AddDashed(dynamic_cast<const CRV_VexoObjectDash&>(outline),
                            *prepared.GetSolidOutput());
        } else {
            lines.AddSolid(outline);
        }
    }
    // Who unticks these finds them together, however many colors there are.
    std::ranges::stable_partition(plan.groups.groups, &CRV_VexoCutColorGroup::lacks_border);
    AddPicture(plan, set, outlines, options);
    plan.lines = lines.TakePlaced();
    plan.hides_lines =
        std::ranges::any_of(PageCollectHiddenCutObjects(page), [&](const CRV_VexoObject* hidden) {
            constexpr double kOnEdge = 0.1;  // what only touches the material isn't cut
            return !options.clip ||
                   BoundsTouchBounds(hidden->bounds, BoundsGrown(options.GetMaterial(), -kOnEdge));
        });
    return plan;
}

CutObjectList GetPlacedOutlines(const CutPlan& plan) {
    CutObjectList all;
    for (const CRV_VexoCutColorGroup& group : plan.groups.groups)
        all.insert(all.end(), group.objects.begin(), group.objects.end());
    const auto drawn = std::ranges::count_if(all, IsDrawn);
    return drawn > 0 && drawn < std::ssize(all) ? all : plan.groups.GetEnabledObjects();
}

RepeatedLines FindRepeatedLines(const CutPlan& plan, const CutObjectList& outlines) {
    const std::unordered_set<const CRV_VexoObject*> chosen(outlines.begin(), outlines.end());
    RepeatedLines repeated;
    std::set<std::pair<int, std::vector<double>>> found;
    // A solid line stands for the dashes on it, not they for the line.
    for (const bool dashed : {false, true}) {
        for (const CutPlan::Line& line : plan.lines) {
            if (!chosen.contains(line.outline)) continue;
            const std::vector<double> pattern = GetPattern(*line.outline);
            if (pattern.empty() == dashed) continue;
            const bool is_repeated =
                found.contains({line.place, {}}) || !found.insert({line.place, pattern}).second;
            const std::size_t before = repeated.paths.size();
            for (const auto& [path, place] : line.strokes)
                if (is_repeated || (dashed && !found.insert({place, {}}).second))
                    repeated.paths.insert(path);
            if (repeated.paths.size() - before == line.strokes.size()) ++repeated.count;
        }
    }
    return repeated;
}

int CountSharedSides(const CutPlan& plan, const CutObjectList& outlines) {
    const std::unordered_set<const CRV_VexoObject*> chosen(outlines.begin(), outlines.end());
    const RepeatedLines repeated = FindRepeatedLines(plan, outlines);
    std::vector<const CRV_VexoSubPath*> lines;
    for (const CutPlan::Line& line : plan.lines) {
        const CRV_VexoSubPath* const path = line.strokes.front().path;
        // Of a fold between dashed shapes only one has the dashes.
        if (chosen.contains(line.outline) && GetPattern(*line.outline).empty() &&
            !repeated.paths.contains(path) && !EnclosesNothing(*path))
            lines.push_back(path);
    }
    return CountSharedSides(lines);
}

int CountLinesWithoutBorder(const CutPlan& plan) {
    std::unordered_set<const CRV_VexoObject*> without_border;
    for (const CRV_VexoCutColorGroup& group : plan.groups.groups)
        if (group.enabled && group.lacks_border)
            without_border.insert(group.objects.begin(), group.objects.end());
    return static_cast<int>(std::ranges::count_if(plan.lines, [&](const CutPlan::Line& line) {
        return without_border.contains(line.outline);
    }));
}

CRV_VexoCutPathSorter OrderLines(const CutPlan& plan, const CutObjectList& outlines,
                                 SweepDirection sweep, unsigned flags) {
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(outlines);
    sorter.LeaveOut(FindRepeatedLines(plan, outlines).paths);
    sorter.Sort(sweep, flags);
    return sorter;
}
