#include "fileio/svg/svg_clips.h"

#include <utility>

#include "document/object/object.h"
#include "fileio/svg/svg_surroundings.h"

namespace {

// None when the thing leaves a part of the window free.
std::vector<PaintedThing> ShapesIn(const SvgWindow& window, PaintedThing thing,
                                   const PaintedPath& page, SvgBudget& budget) {
    constexpr std::size_t kPointBytes = 16;
    // What covers the page would look the same if it went on beyond that.
    if (thing.path.Covers(page, page.Bounds())) {
        CRV_Bounds all = thing.path.Bounds();
        BoundsExtend(all, window.Box());
        thing.path = {};
        thing.path.AddBox(all);
    }
    if (!thing.path.Surrounds(window.Box())) return {};
    budget.Spend(window.CountPoints() * kPointBytes);
    const PaintedPath& lines = window.Lines();
    if (!lines.IsEmpty() && !thing.path.Covers(lines, window.Box())) return {};
    if (thing.name.empty()) thing.name = window.name;
    std::vector<PaintedThing> shapes;
    const ObjectColor color = *thing.fill;
    if (thing.ShowsThrough(window.Area(), window.Box(), window.IsEvenOdd()))
        shapes.push_back(std::move(thing));
    else if (lines.IsEmpty() || !window.Area().IsEmpty())
        return {};
    constexpr ObjectColor kPaper = 0xFFFFFF;
    for (const auto& [strokes, stroke] :
         {std::pair{&lines, color}, std::pair{&window.Gaps(), kPaper}})
        if (!strokes->IsEmpty())
            shapes.push_back({.path = *strokes, .stroke = stroke, .knows_layers = true});
    return shapes;
}

}  // namespace

// Null where nothing has that name.
const SvgWindow* SvgClips::FindWindow(std::string_view id, const SvgSurroundings& clipped) {
    const auto found = ids_.find(id);
    if (found == ids_.end()) return nullptr;
    const Element element = found->second;
    const std::string_view name = elements_.NameOf(element);
    if (name != "clipPath" && name != "mask") return nullptr;
    const auto [entry, is_new] = windows_.try_emplace(
        {element, clipped.matrix.m, clipped.viewport.size.x, clipped.viewport.size.y});
    SvgWindow& window = entry->second;
    if (!is_new) return &window;
    read_window_(element, clipped, window);
    window.is_known = window.is_known && !budget_.IsSpent() &&
                      elements_.Get(element, "clipPathUnits") != "objectBoundingBox" &&
                      elements_.Get(element, "maskContentUnits") != "objectBoundingBox";
    window.Measure();
    return &window;
}

void SvgClips::NarrowFrame(SvgSurroundings& own) {
    if (own.style.clip.empty() || own.window || frame_budget_.IsHalfSpent()) return;
    // Drawings may move one clip to many places. It is read once, where it is written.
    SvgSurroundings unmoved = own;
    unmoved.matrix = {};
    std::swap(budget_, frame_budget_);
    const SvgWindow* const window = FindWindow(own.style.clip, unmoved);
    std::swap(budget_, frame_budget_);
    if (!window || !window->is_known || window->kind != SvgWindow::Kind::Clip) return;
    std::vector<CRV_Point> corners = window->Area().Corners(window->Box());
    for (CRV_Point& corner : corners) corner = MatrixTransformPoint(own.matrix, corner);
    own.frame.Narrow(std::move(corners));
}

// Null for what stays whole.
const SvgWindow* SvgClips::FindWindowFor(PaintedThing& thing, const SvgSurroundings& around) {
    if (!thing.fill || thing.stroke || !thing.path.HasFourCorners() || budget_.IsHalfSpent())
        return nullptr;
    const SvgWindow* shown = nullptr;
    for (const SvgSurroundings* place = around.clipped; place; place = place->outer->clipped) {
        for (const std::string_view id : {place->style.mask, place->style.clip}) {
            // Only a frame needs what lies farther out, which may be the same in another place.
            if (shown && !shown->Area().HasFourCorners()) return shown;
            const SvgWindow* const window = FindWindow(id, *place);
            if (!window) continue;
            // What a mask of pictures or greys leaves lies within what is farther out.
            if (!window->is_known) {
                thing.is_faded = true;
                continue;
            }
            if (shown && !shown->IsFrameFor(*window, budget_)) return shown;
            shown = window;
        }
    }
    return shown;
}

std::vector<PaintedThing> SvgClips::ShapesColoredBy(PaintedThing& thing,
                                                    const SvgSurroundings& around,
                                                    const PaintedPath& page) {
    const SvgWindow* const window = FindWindowFor(thing, around);
    return window ? ShapesIn(*window, thing, page, budget_) : std::vector<PaintedThing>();
}
