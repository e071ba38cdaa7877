#pragma once

#include <cstddef>
#include <optional>
#include <string_view>

#include "fileio/svg/svg_viewport.h"
#include "foundation/xml_tree.h"

class DrawnOutline;

// What the elements of an SVG drawing say of themselves: their names, links, places and lines.
class SvgElements {
public:
    using Element = CRV_XmlTree::Element;

    explicit SvgElements(const CRV_XmlTree& tree);

    // Without the prefix that some drawings have.
    [[nodiscard]] std::string_view NameOf(Element element) const;
    // An attribute; empty when it is missing.
    [[nodiscard]] std::string_view Get(Element element, std::string_view name) const;
    // What an element shows again or loads.
    [[nodiscard]] std::string_view GetLink(Element element) const;
    // Of all attributes.
    [[nodiscard]] std::size_t TextSize(Element element) const;
    // Whether its maker has named it, and not the drawing program.
    [[nodiscard]] bool HasOwnName(Element element) const;
    // Whether a "switch" may choose it for this program.
    [[nodiscard]] bool Suits(Element element) const;

    // Tells the size of the page, and gives the transform from its units to internal ones.
    [[nodiscard]] CRV_Matrix3 PlacePage(double pixels_per_inch, SvgViewport& viewport) const;
    // In units of the element, from two of its attributes.
    [[nodiscard]] CRV_Point MeasurePoint(Element element, std::string_view x, std::string_view y,
                                         const SvgViewport& viewport) const;
    // With what stands for a missing width or height.
    [[nodiscard]] CRV_Point SizeOf(Element element, const SvgViewport& viewport,
                                   CRV_Point missing) const;
    // The lines of a path or one of the basic shapes.
    void DrawOutline(Element element, const SvgViewport& viewport, DrawnOutline& outline) const;

private:
    using Side = SvgViewport::Side;

    [[nodiscard]] std::optional<double> Measure(Element element, std::string_view name, Side side,
                                                const SvgViewport& viewport) const;
    [[nodiscard]] CRV_Point RadiiOf(Element element, const SvgViewport& viewport) const;

    const CRV_XmlTree& tree_;
    std::string_view prefix_ = "svg:";  // of the names, in drawings that have one
};
