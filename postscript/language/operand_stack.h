#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "postscript/language/object.h"

// What operators take their operands from and leave their results on.
class PsStack {
public:
    explicit PsStack(PsBudget& budget) : budget_(budget) {}

    void Push(PsObject object) {
        if (objects_.size() < kPsMostElements) {
            objects_.push_back(std::move(object));
        } else {
            budget_.Work(SIZE_MAX);
        }
    }
    // Null when it is empty.
    PsObject Pop() {
        if (objects_.empty()) return {};
        PsObject top = std::move(objects_.back());
        objects_.pop_back();
        return top;
    }
    [[nodiscard]] std::size_t Size() const { return objects_.size(); }
    [[nodiscard]] bool HasRoom(std::size_t count) const {
        return count <= kPsMostElements - objects_.size();
    }
    // The n-th from the top, which is 0; null when there is none.
    [[nodiscard]] PsObject* Peek(std::int64_t n = 0) {
        if (n < 0 || n >= static_cast<std::int64_t>(objects_.size())) return nullptr;
        return &objects_[objects_.size() - 1 - static_cast<std::size_t>(n)];
    }
    void Drop(std::size_t count) { objects_.resize(objects_.size() - count); }
    void Clear() { objects_.clear(); }

    // How many objects stand above the topmost mark, of one kind or of any.
    [[nodiscard]] std::optional<std::size_t> CountToMark(std::optional<PsMark> kind = {}) const;
    // Everything when there is no mark.
    void ClearToMark();
    // Takes the topmost objects off; the lowest comes first.
    [[nodiscard]] std::vector<PsObject> PopMany(std::size_t count);
    // Copies the topmost objects onto themselves.
    void CopyTop(std::size_t count);
    // Turns the topmost objects: by 1, the top one goes below the others.
    void Roll(std::size_t count, std::int64_t steps);

private:
    PsBudget& budget_;
    std::vector<PsObject> objects_;
};
