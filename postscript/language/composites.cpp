#include "postscript/language/composites.h"

#include <algorithm>
#include <bit>

namespace {

constexpr std::size_t kEntryBytes = 64;
constexpr std::size_t kFewEntries = 1000;

}  // namespace

void PsDictionary::Put(PsName key, PsObject value) {
    const auto [entry, added] = entries_.try_emplace(key);
    if (added) {
        heap_.Budget().Take(kEntryBytes);
        heap_.Budget().Work(entries_.size() < kFewEntries ? 4 : kNewEntrySteps);
    }
    entry->second = std::move(value);
}

void PsDictionary::Remove(PsName key) {
    if (entries_.erase(key)) heap_.Budget().GiveBack(kEntryBytes);
}

std::vector<PsName> PsDictionary::Keys() const {
    // Sorting compares each with some others.
    heap_.Budget().Work(entries_.size() * std::bit_width(entries_.size()));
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
