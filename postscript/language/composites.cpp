#include "postscript/language/composites.h"

#include <algorithm>

namespace {

constexpr std::size_t kEntryBytes = 64;

}  // namespace

void PsDictionary::Put(PsName key, PsObject value) {
    const auto [entry, added] = entries_.try_emplace(key);
    if (added) heap_.Budget().Take(kEntryBytes);
    entry->second = std::move(value);
}

void PsDictionary::Remove(PsName key) {
    if (entries_.erase(key)) heap_.Budget().GiveBack(kEntryBytes);
}

std::vector<PsName> PsDictionary::Keys() const {
    std::vector<PsName> keys;
    keys.reserve(entries_.size());
    for (const auto& [key, value] : entries_) keys.push_back(key);
    std::ranges::sort(keys, {}, [](PsName key) -> const std::string& { return *key; });
    return keys;
}

void PsDictionary::Empty() {
    heap_.Budget().GiveBack(entries_.size() * kEntryBytes);
    entries_.clear();
}
