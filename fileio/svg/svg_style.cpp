#include "fileio/svg/svg_style.h"

#include <algorithm>

#include "fileio/painted_gradient.h"
#include "fileio/svg/svg_values.h"
#include "platform/system/ascii.h"

namespace {

// The id of a gradient stands as "#name", with or without quotes.
bool IsAroundId(char character) {
    return character == '#' || character == '\'' || character == '"' || IsSvgSpace(character);
}

// Empty for a value that names nothing.
std::string_view IdIn(std::string_view value) {
    constexpr std::string_view kStart = "url(";
    if (!StartsWithSvgWord(value, kStart)) return {};
    std::string_view id = value.substr(0, value.find(')')).substr(kStart.size());
    while (!id.empty() && IsAroundId(id.front())) id.remove_prefix(1);
    while (!id.empty() && IsAroundId(id.back())) id.remove_suffix(1);
    return id;
}

void SetSeen(double& seen, std::string_view opacity) {
    seen = SvgScanner(opacity).TakeShare().value_or(seen);
}

}  // namespace

bool SvgStyles::SetPaint(std::optional<ObjectColor>& paint, std::string_view value) const {
    if (IsSvgWord(value, "none")) {
        paint.reset();
    } else if (!StartsWithSvgWord(value, "url(")) {
        const std::optional<SvgColor> color = ParseSvgColor(value);
        if (color) paint = color->seen > 0 ? std::optional(color->color) : std::nullopt;
        return color && color->seen >= 1;
    } else if (paint_servers_.contains(IdIn(value))) {
        paint = kGradientColor;
    } else {
        // Behind it may stand what takes the place of one that is missing.
        const std::size_t end = std::min(value.find(')'), value.size() - 1);
        const std::string_view rest = TrimSvg(value.substr(end + 1));
        return !rest.empty() && SetPaint(paint, rest);
    }
    return false;
}

void SvgStyles::SetProperty(SvgStyle& style, std::string_view name, std::string_view value) const {
    value = TrimSvg(value);
    if (IsSvgWord(value, "inherit") || value.empty()) return;
    if (name == "fill") {
        style.fill_is_plain = SetPaint(style.fill, value);
    } else if (name == "stroke") {
        SetPaint(style.stroke, value);
        style.stroke_is_none = IsSvgWord(value, "none");
    } else if (name == "opacity") {
        SetSeen(style.seen, value);
    } else if (name == "fill-opacity") {
        SetSeen(style.fill_seen, value);
    } else if (name == "stroke-opacity") {
        SetSeen(style.stroke_seen, value);
    } else if (name == "stroke-width") {
        style.stroke_width = ParseSvgLength(value).value_or(style.stroke_width);
    } else if (name == "stroke-dasharray") {
        style.dashes = IsSvgWord(value, "none") ? std::string_view() : value;
    } else if (name == "transform") {
        // One that can't be read leaves what was said before.
        if (IsSvgWord(value, "none"))
            style.transform = {};
        else if (style.transform.empty() || IsSvgTransform(value))
            style.transform = value;
    } else if (name == "clip-path") {
        style.clip = IdIn(value);
    } else if (name == "mask") {
        style.mask = IdIn(value);
    } else if (name == "filter") {
        style.is_filtered = !IsSvgWord(value, "none");
    } else if (name == "mask-type") {
        style.masks_by_alpha = IsSvgWord(value, "alpha");
    } else if (name == "clip-rule") {
        style.clip_even_odd = IsSvgWord(value, "evenodd");
    } else if (name == "transform-origin") {
        style.transform_origin = value;
    } else if (name == "transform-box") {
        style.transforms_own_box = !IsSvgWord(value, "view-box");
    } else if (name == "fill-rule") {
        style.even_odd = IsSvgWord(value, "evenodd");
    } else if (name == "display") {
        style.displayed = !IsSvgWord(value, "none");
    } else if (name == "visibility") {
        style.visible = !IsSvgWord(value, "hidden") && !IsSvgWord(value, "collapse");
    }
}

void SvgStyles::SetDeclarations(SvgStyle& style, std::string_view declarations,
                                bool only_important) const {
    while (!declarations.empty()) {
        const std::string_view item = declarations.substr(0, declarations.find(';'));
        declarations.remove_prefix(std::min(item.size() + 1, declarations.size()));
        const std::size_t colon = item.find(':');
        if (colon == std::string_view::npos) continue;
        std::string_view value = item.substr(colon + 1);
        const std::size_t mark = value.find('!');
        if (only_important && mark == std::string_view::npos) continue;
        value = value.substr(0, mark);
        SetProperty(style, AsciiLower(TrimSvg(item.substr(0, colon))), value);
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

// Where a block ends that may have others inside.
std::size_t EndOfBlock(std::string_view text) {
    int depth = 1;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '{') ++depth;
        if (text[i] == '}' && --depth == 0) return i;
    }
    return std::string_view::npos;
}

}  // namespace

void SvgStyles::AddSheet(std::string_view text) {
    const std::string plain = WithoutComments(text);
    std::string_view rest = plain;
    for (;;) {
        const std::size_t open = rest.find('{');
        if (open == std::string_view::npos) return;
        // What stands before may end with a semicolon, like "@import".
        std::string_view selectors = rest.substr(0, open);
        selectors.remove_prefix(std::min(selectors.rfind(';') + 1, selectors.size()));
        rest.remove_prefix(open + 1);
        const bool is_condition = TrimSvg(selectors).starts_with('@');
        const std::size_t close = is_condition ? EndOfBlock(rest) : rest.find('}');
        if (close == std::string_view::npos) return;
        if (!is_condition) AddRule(selectors, rest.substr(0, close));
        rest.remove_prefix(close + 1);
    }
}

void SvgStyles::AddRule(std::string_view selectors, std::string_view declarations) {
    const std::size_t number = declarations_.size();
    declarations_.emplace_back(declarations);
    if (declarations.find('!') != std::string_view::npos) has_important_ = true;
    while (!selectors.empty()) {
        const std::string_view selector = selectors.substr(0, selectors.find(','));
        selectors.remove_prefix(std::min(selector.size() + 1, selectors.size()));
        if (std::optional<SvgSelector> parsed = SvgSelector::Parse(selector)) {
            // More for one name would only hold the program up.
            constexpr std::size_t kMostRules = 100;
            std::vector<Rule>& rules = rules_[parsed->Key()];
            if (rules.size() < kMostRules) rules.push_back({std::move(*parsed), number});
        }
    }
}

void SvgStyles::ApplySheets(SvgStyle& style, const SvgStyledElement& element,
                            bool only_important) const {
    if (rules_.empty()) return;
    // Later rules win over earlier ones of the same rank.
    std::vector<std::pair<int, std::size_t>> found;
    const auto find = [&](const std::string& key) {
        constexpr std::size_t kSteps = 32;
        budget_.Spend(kSteps);
        const auto rules = rules_.find(key);
        if (rules == rules_.end() || budget_.IsSpent()) return;
        for (const Rule& rule : rules->second) {
            if (!rule.selector.Matches(element, budget_)) continue;
            found.emplace_back(rule.selector.Rank(), rule.declarations);
            budget_.Spend(kSteps + declarations_[rule.declarations].size());
        }
    };
    find("*");
    find(std::string(element.name));
    for (std::string_view classes = element.classes; !(classes = TrimSvg(classes)).empty();) {
        const auto end = std::ranges::find_if(classes, IsSvgSpace);
        const auto length = static_cast<std::size_t>(end - classes.begin());
        find('.' + std::string(classes.substr(0, length)));
        classes.remove_prefix(length);
    }
    if (!element.id.empty()) find('#' + std::string(element.id));
    std::ranges::sort(found);
    for (const auto& [rank, rule] : found)
        SetDeclarations(style, declarations_[rule], only_important);
}

void SvgStyles::Apply(SvgStyle& style, const SvgStyledElement& element,
                      std::string_view own) const {
    ApplySheets(style, element, false);
    SetDeclarations(style, own, false);
    if (!has_important_) return;
    ApplySheets(style, element, true);
    SetDeclarations(style, own, true);
}
