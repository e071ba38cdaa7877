#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "fileio/svg/svg_budget.h"

// An element as style sheets see it, with those around it.
struct SvgStyledElement {
    std::string_view name, classes, id;
    const SvgStyledElement* outer = nullptr;
};

// What stands before the braces of a rule: names, classes and ids, also of elements around. Those
// with attributes, states or neighbours aren't known.
class SvgSelector {
public:
    [[nodiscard]] static std::optional<SvgSelector> Parse(std::string_view text);

    // One name, ".class" or "#id" that an element must have to be meant; "*" for any.
    [[nodiscard]] std::string Key() const;
    // Of two rules the one with the higher rank wins.
    [[nodiscard]] int Rank() const;
    [[nodiscard]] bool Matches(const SvgStyledElement& element, SvgBudget& budget) const;

private:
    // All that is said of one element.
    struct Part {
        std::string name, id;
        std::vector<std::string> classes;
        bool is_parent = false;  // of the next part's element, not just somewhere around it

        [[nodiscard]] bool Matches(const SvgStyledElement& element, SvgBudget& budget) const;
    };

    std::vector<Part> parts_;  // from the outermost
};
