#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "document/object/object_color.h"
#include "fileio/svg/svg_selector.h"
#include "fileio/svg/svg_values.h"

// How an SVG element is painted. It has what is said of the elements around it, as far as nothing
// is said of itself.
struct SvgStyle {
    std::optional<ObjectColor> fill = ObjectColor{0};
    std::optional<ObjectColor> stroke;
    double fill_seen = 1, stroke_seen = 1;  // 0 when they are wholly transparent
    double seen = 1;                        // the same of the whole element
    bool fill_is_plain = false;   // the drawing says one colour, no gradient or half of one
    bool stroke_is_none = false;  // the drawing says so
    SvgLength stroke_width{1};    // a stroke of width 0 doesn't show
    bool even_odd = false;        // otherwise strokes that run into each other are one area
    bool clip_even_odd = false;
    std::string_view dashes;                       // as written
    std::string_view transform, transform_origin;  // of the element alone, as written
    std::string_view clip, mask;                   // the same: their ids
    bool is_filtered = false;                      // the same: it may show in another place
    bool masks_by_alpha = false;                   // and not by how light its parts are
    bool transforms_own_box = false;               // its origin is told in that, not in the page
    bool visible = true;
    bool displayed = true;  // off for all that the element holds, too

    // None as well for what is wholly transparent.
    [[nodiscard]] std::optional<ObjectColor> Fill() const {
        return seen > 0 && fill_seen > 0 ? fill : std::nullopt;
    }
    [[nodiscard]] std::optional<ObjectColor> Stroke() const {
        return seen > 0 && stroke_seen > 0 ? stroke : std::nullopt;
    }
};

// What a drawing says of the styles of its elements: it has gradients, patterns, and style sheets
// with rules for some of the elements.
class SvgStyles {
public:
    explicit SvgStyles(SvgBudget& budget) : budget_(budget) {}

    void AddPaintServer(std::string_view id) { paint_servers_.insert(id); }
    void AddSheet(std::string_view text);

    // Takes one property over. A value that it can't have is ignored, and so are all properties
    // that SvgStyle hasn't.
    void SetProperty(SvgStyle& style, std::string_view name, std::string_view value) const;
    // First what the style sheets say, then the element's own "name: value; name: value", and then
    // what either calls important.
    void Apply(SvgStyle& style, const SvgStyledElement& element, std::string_view own) const;

private:
    struct Rule {
        SvgSelector selector;
        std::size_t declarations;
    };

    void SetDeclarations(SvgStyle& style, std::string_view declarations, bool only_important) const;
    void ApplySheets(SvgStyle& style, const SvgStyledElement& element, bool only_important) const;
    // True for one colour that nothing shines through.
    bool SetPaint(std::optional<ObjectColor>& paint, std::string_view value) const;
    void AddRule(std::string_view selectors, std::string_view declarations);

    SvgBudget& budget_;
    std::unordered_set<std::string_view> paint_servers_;
    std::unordered_map<std::string, std::vector<Rule>> rules_;  // by the selector's key
    std::vector<std::string> declarations_;                     // in their order
    bool has_important_ = false;
};
