#include "fileio/svg/svg_style.h"

#include <algorithm>

#include "fileio/svg/svg_values.h"

namespace {

// The id of a gradient stands as "#name", with or without quotes.
bool IsAroundId(char character) {
    return character == '#' || character == '\'' || character == '"' || IsSvgSpace(character);
}

}  // namespace

void SvgStyles::SetPaint(std::optional<ObjectColor>& paint, std::string_view value) const {
    if (value == "none" || value == "transparent") {
        paint.reset();
    } else if (!value.starts_with("url(")) {
        if (const std::optional<ObjectColor> color = ParseSvgColor(value)) paint = color;
    } else {
        const std::size_t end = std::min(value.find(')'), value.size());
        std::string_view id = value.substr(4, end - 4);
        while (!id.empty() && IsAroundId(id.front())) id.remove_prefix(1);
        while (!id.empty() && IsAroundId(id.back())) id.remove_suffix(1);
        // Behind it may stand what takes the place of one that is missing.
        const std::string_view rest = TrimSvg(value.substr(std::min(end + 1, value.size())));
        if (paint_servers_.contains(id)) {
            paint = kSvgPaintServerColor;
        } else if (!rest.empty()) {
            SetPaint(paint, rest);
        }
    }
}

void SvgStyles::SetProperty(SvgStyle& style, std::string_view name, std::string_view value) const {
    value = TrimSvg(value);
    if (value == "inherit" || value.empty()) return;
    if (name == "fill" || name == "stroke") {
        SetPaint(name == "fill" ? style.fill : style.stroke, value);
    } else if (name == "stroke-dasharray") {
        style.dashes = value == "none" ? std::string_view() : value;
    } else if (name == "display") {
        style.displayed = value != "none";
    } else if (name == "visibility") {
        style.visible = value != "hidden" && value != "collapse";
    }
}

void SvgStyles::SetDeclarations(SvgStyle& style, std::string_view declarations) const {
    while (!declarations.empty()) {
        const std::string_view item = declarations.substr(0, declarations.find(';'));
        declarations.remove_prefix(std::min(item.size() + 1, declarations.size()));
        const std::size_t colon = item.find(':');
        if (colon == std::string_view::npos) continue;
        std::string_view value = item.substr(colon + 1);
        value = value.substr(0, value.find("!important"));
        SetProperty(style, TrimSvg(item.substr(0, colon)), value);
    }
}

// ---- style sheets

namespace {

// A comment without an end takes the rest with it.
std::string WithoutComments(std::string_view text) {
    std::string plain;
    for (;;) {
        const std::size_t start = text.find("/*");
        plain += text.substr(0, start);
        if (start == std::string_view::npos) return plain;
        const std::size_t end = text.find("*/", start + 2);
        if (end == std::string_view::npos) return plain;
        text.remove_prefix(end + 2);
    }
}

}  // namespace

void SvgStyles::AddSheet(std::string_view text) {
    const std::string plain = WithoutComments(text);
    std::string_view rest = plain;
    for (;;) {
        const std::size_t open = rest.find('{');
        const std::size_t close = rest.find('}', open);
        if (open == std::string_view::npos || close == std::string_view::npos) return;
        // What stands before may end with a semicolon, like "@import".
        std::string_view selectors = rest.substr(0, open);
        selectors.remove_prefix(std::min(selectors.rfind(';') + 1, selectors.size()));
        AddRule(selectors, rest.substr(open + 1, close - open - 1));
        rest.remove_prefix(close + 1);
    }
}

void SvgStyles::AddRule(std::string_view selectors, std::string_view declarations) {
    const std::size_t number = declarations_.size();
    declarations_.emplace_back(declarations);
    while (!selectors.empty()) {
        const std::string_view selector = selectors.substr(0, selectors.find(','));
        selectors.remove_prefix(std::min(selector.size() + 1, selectors.size()));
        rules_[std::string(TrimSvg(selector))].push_back(number);
    }
}

void SvgStyles::ApplySheets(SvgStyle& style, std::string_view element, std::string_view classes,
                            std::string_view id) const {
    if (rules_.empty()) return;
    std::vector<std::size_t> found;
    const auto find = [&](const std::string& selector) {
        const auto rules = rules_.find(selector);
        if (rules != rules_.end())
            found.insert(found.end(), rules->second.begin(), rules->second.end());
    };
    // Later rules win over earlier ones of the same rank.
    const auto apply = [&] {
        std::ranges::sort(found);
        for (const std::size_t rule : found) SetDeclarations(style, declarations_[rule]);
        found.clear();
    };
    find("*");
    apply();
    find(std::string(element));
    apply();
    while (!(classes = TrimSvg(classes)).empty()) {
        const auto end = std::ranges::find_if(classes, IsSvgSpace);
        const auto length = static_cast<std::size_t>(end - classes.begin());
        find('.' + std::string(classes.substr(0, length)));
        classes.remove_prefix(length);
    }
    apply();
    if (!id.empty()) find('#' + std::string(id));
    apply();
}
