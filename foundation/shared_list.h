#pragma once

#include <algorithm>
#include <functional>
#include <vector>

// A list that several running programs change: what is stored by now, without what this one has
// removed since it last read or wrote the list, and with what it has added. `same` tells which
// entries stand for one thing; the one that was added then takes the place of the stored one.
template <class Entry, class Same = std::equal_to<>>
std::vector<Entry> MergeSharedList(const std::vector<Entry>& last, const std::vector<Entry>& mine,
                                   std::vector<Entry> stored, Same same = {}) {
    if (stored == last) return mine;
    const auto has = [](const std::vector<Entry>& list, const Entry& entry) {
        return std::ranges::find(list, entry) != list.end();
    };
    std::erase_if(stored,
                  [&](const Entry& entry) { return has(last, entry) && !has(mine, entry); });
    for (const Entry& entry : mine) {
        if (has(last, entry)) continue;
        std::erase_if(stored, [&](const Entry& other) { return same(other, entry); });
        stored.push_back(entry);
    }
    return stored;
}
