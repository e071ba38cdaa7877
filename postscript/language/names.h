/*
 * Gives each text a single address for the whole run, so names and dictionary keys can be compared
 * as pointers. `Get` finds or adds a text and charges the budget for it; `Key` turns any object
 * into such a name.
 */
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_set>

#include "postscript/language/object.h"

// All names of one run.
class PsNames {
public:
    explicit PsNames(PsBudget& budget) : budget_(budget) {}

    [[nodiscard]] PsName Get(std::string_view text) {
        budget_.Work(text.size() / kTextPerStep + names_.size() / kEntriesPerStep + 1);
        const auto known = names_.find(text);
        if (known != names_.end()) return &*known;
        budget_.Take(text.size() + kNameBytes);
        budget_.Work(kNewEntrySteps);
        // Elements of this set stay in place when it grows, and none is erased, so the address is
        // good as long as this object lives.
        return &*names_.emplace(text).first;
    }
    // The name under which dictionaries keep what belongs to the object.
    [[nodiscard]] PsName Key(const PsObject& object) {
        if (const PsName name = object.AsName()) return name;
        // 1 and 1.0 are the same key.
        if (object.Is(PsType::Real) && object.ToReal() == object.ToInteger()) {
            return Get(std::to_string(object.ToInteger()));
        }
        // The string "abc" and the name abc thus share a key.
        return Get(object.ToText());
    }

private:
    static constexpr std::size_t kNameBytes = 80;

    // With `is_transparent`, `find` takes a view without building a string first.
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    PsBudget& budget_;
    std::unordered_set<std::string, Hash, std::equal_to<>> names_;
};
