#pragma once

#include <array>
#include <functional>
#include <map>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "fileio/painted_thing.h"
#include "fileio/svg/svg_budget.h"
#include "fileio/svg/svg_elements.h"
#include "fileio/svg/svg_window.h"

struct SvgSurroundings;

// The clips and masks of a drawing, and what shows through them.
class SvgClips {
public:
    using Element = CRV_XmlTree::Element;
    // Adds the shapes in a clip or a mask to the window, as they lie where it is used.
    using WindowReader =
        std::function<void(Element element, const SvgSurroundings& clipped, SvgWindow& window)>;

    SvgClips(const SvgElements& elements, const std::unordered_map<std::string_view, Element>& ids,
             SvgBudget& budget, WindowReader read_window)
        : elements_(elements),
          ids_(ids),
          budget_(budget),
          frame_budget_(budget),
          read_window_(std::move(read_window)) {}

    // Of an element with a clip, to what that leaves.
    void NarrowFrame(SvgSurroundings& own);
    // Some programs colour a shape by a rectangle that shows only inside of its outline. None for
    // all else, which stays whole.
    [[nodiscard]] std::vector<PaintedThing> ShapesColoredBy(PaintedThing& thing,
                                                            const SvgSurroundings& around,
                                                            const PaintedPath& page);

private:
    const SvgWindow* FindWindow(std::string_view id, const SvgSurroundings& clipped);
    const SvgWindow* FindWindowFor(PaintedThing& thing, const SvgSurroundings& around);

    const SvgElements& elements_;
    const std::unordered_map<std::string_view, Element>& ids_;
    SvgBudget& budget_;
    SvgBudget frame_budget_;  // copies need all of the first
    WindowReader read_window_;
    // By the matrix of what shows through them, too, and by the size that percents are told of.
    std::map<std::tuple<Element, std::array<double, 9>, double, double>, SvgWindow> windows_;
};
