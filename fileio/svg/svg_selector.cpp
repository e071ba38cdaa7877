#include "fileio/svg/svg_selector.h"

#include <algorithm>

#include "fileio/svg/svg_values.h"

namespace {

bool HasClass(std::string_view classes, std::string_view name) {
    while (!(classes = TrimSvg(classes)).empty()) {
        const auto end = std::ranges::find_if(classes, IsSvgSpace);
        const auto length = static_cast<std::size_t>(end - classes.begin());
        if (classes.substr(0, length) == name) return true;
        classes.remove_prefix(length);
    }
    return false;
}

}  // namespace

std::optional<SvgSelector> SvgSelector::Parse(std::string_view text) {
    constexpr std::size_t kMostParts = 16;
    SvgSelector selector;
    while (!(text = TrimSvg(text)).empty()) {
        if (text.front() == '>') {
            if (selector.parts_.empty()) return {};
            selector.parts_.back().is_parent = true;
            text.remove_prefix(1);
            continue;
        }
        Part part;
        while (!text.empty() && text.front() != '>' && !IsSvgSpace(text.front())) {
            const char kind = text.front();
            if (kind == '.' || kind == '#') text.remove_prefix(1);
            const std::size_t length = std::min(text.find_first_of(".#> \t\r\n\f"), text.size());
            const std::string word(text.substr(0, length));
            text.remove_prefix(length);
            if (word.empty() || word.find_first_of("[]:+~()") != std::string::npos) return {};
            if (kind == '.') {
                part.classes.push_back(word);
            } else if (kind == '#') {
                part.id = word;
            } else if (word != "*") {
                part.name = word;
            }
        }
        if (selector.parts_.size() == kMostParts) return {};
        selector.parts_.push_back(std::move(part));
    }
    if (selector.parts_.empty() || selector.parts_.back().is_parent) return {};
    return selector;
}

std::string SvgSelector::Key() const {
    const Part& last = parts_.back();
    if (!last.id.empty()) return '#' + last.id;
    if (!last.classes.empty()) return '.' + last.classes.front();
    return last.name.empty() ? "*" : last.name;
}

int SvgSelector::Rank() const {
    constexpr int kClass = 1 << 8, kId = 1 << 20;
    int rank = 0;
    for (const Part& part : parts_) {
        rank += (part.name.empty() ? 0 : 1) + (part.id.empty() ? 0 : kId) +
                kClass * static_cast<int>(std::min<std::size_t>(part.classes.size(), 200));
    }
    return rank;
}

bool SvgSelector::Part::Matches(const SvgStyledElement& element, SvgBudget& budget) const {
    constexpr std::size_t kSteps = 8;
    budget.Spend(kSteps + classes.size() * element.classes.size());
    return (name.empty() || name == element.name) && (id.empty() || id == element.id) &&
           std::ranges::all_of(classes, [&](const std::string& wanted) {
               return HasClass(element.classes, wanted);
           });
}

bool SvgSelector::Matches(const SvgStyledElement& element, SvgBudget& budget) const {
    auto part = parts_.rbegin();
    if (!part->Matches(element, budget)) return false;
    // The nearest one that fits is taken.
    const SvgStyledElement* around = element.outer;
    for (++part; part != parts_.rend(); ++part) {
        while (around && !part->is_parent && !part->Matches(*around, budget))
            around = around->outer;
        if (!around || !part->Matches(*around, budget)) return false;
        around = around->outer;
    }
    return true;
}
