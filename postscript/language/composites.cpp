/*
 * Writes to arrays and dictionaries so that `restore` can take the writes back. `Put` asks the
 * heap's saves whether the old state is still needed, leaves them a function that brings it back,
 * and only then changes anything and notes the time. `Remove` and `Empty` keep nothing for
 * `restore`; they only settle the budget.
 */
#include "postscript/language/composites.h"

#include <algorithm>
#include <bit>
#include <optional>

namespace {

constexpr std::size_t kEntryBytes = 64;
constexpr std::size_t kFewEntries = 1000;

}  // namespace

void PsArray::Put(std::size_t i, PsObject value) {
    // The copy covers the whole buffer, also what lies outside this interval, because `changed` is
    // one time for all who share it.
    if (heap_.saves.Need(buffer_->changed)) {
        heap_.Budget().Work(buffer_->elements.size());
        const auto kept =
            std::make_shared<Buffer>(heap_.Budget(), buffer_->elements, buffer_->changed);
        heap_.saves.Keep([buffer = buffer_, kept] {
            // Both hold equally many elements, so each buffer still gives back the bytes it took.
            std::swap(buffer->elements, kept->elements);
            buffer->changed = kept->changed;
        });
        buffer_->changed = heap_.saves.Now();
    }
    (*this)[i] = std::move(value);
}

void PsDictionary::KeepForRestore(PsName key, const Entry* entry) {
    if (!heap_.saves.Need(made_) || (entry && !heap_.saves.Need(entry->changed))) return;
    // Holding the dictionary keeps it alive until the saves drop this function.
    heap_.saves.Keep(
        [self = PsHeld(*this), key, kept = entry ? std::optional(*entry) : std::nullopt] {
            if (kept)
                self->entries_[key] = *kept;
            else
                self->Remove(key);
        });
}

void PsDictionary::Put(PsName key, PsObject value) {
    const auto [entry, added] = entries_.try_emplace(key);
    if (added) {
        heap_.Budget().Take(kEntryBytes);
        heap_.Budget().Work(entries_.size() < kFewEntries ? 4 : kNewEntrySteps);
    }
    // Before the assignment, while the entry still has its old value. A key just added has none,
    // so null is passed and `restore` removes it.
    KeepForRestore(key, added ? nullptr : &entry->second);
    entry->second = {std::move(value), heap_.saves.Now()};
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
    // Names are addresses; only their texts give an order that doesn't depend on memory.
    std::ranges::sort(keys, {}, [](PsName key) -> const std::string& { return *key; });
    return keys;
}

void PsDictionary::Empty() {
    // Counted before clearing. The destructor calls this again, but then there are no entries left
    // to give back twice.
    heap_.Budget().GiveBack(entries_.size() * kEntryBytes);
    entries_.clear();
}
