#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>

// What the handles of one kind stand for. A handle isn't used again, so that a stale one finds
// nothing; records stay where they are in memory until they are removed.
template <typename Handle, typename Record>
class HandleTable {
public:
    Handle Add(Record record) {
        const Handle handle = reinterpret_cast<Handle>(++last_);
        records_.emplace(handle, std::move(record));
        return handle;
    }
    // Null for null and unknown handles.
    [[nodiscard]] Record* Find(Handle handle) {
        const auto found = records_.find(handle);
        return found != records_.end() ? &found->second : nullptr;
    }
    bool Remove(Handle handle) { return records_.erase(handle) > 0; }

private:
    std::unordered_map<Handle, Record> records_;
    std::uintptr_t last_ = 0;
};
