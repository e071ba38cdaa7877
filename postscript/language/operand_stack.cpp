/*
 * Handles many operands at the top of the stack at once and charges the budget by their number.
 * `PopMany`, `CopyTop` and `Roll` don't check their count, so callers must keep it within
 * `Size()`.
 */
#include "postscript/language/operand_stack.h"

#include <algorithm>
#include <iterator>

std::optional<std::size_t> PsStack::CountToMark(std::optional<PsMark> kind) const {
    const auto mark = std::find_if(objects_.rbegin(), objects_.rend(), [&](const PsObject& object) {
        return kind ? object.IsMark(*kind) : object.Is(PsType::Mark);
    });
    const auto above = static_cast<std::size_t>(mark - objects_.rbegin());
    budget_.Work(above);
    if (mark == objects_.rend()) return std::nullopt;
    return above;
}

void PsStack::ClearToMark() {
    const auto above = CountToMark();
    // One more, to take the mark off as well.
    Drop(above ? *above + 1 : objects_.size());
}

std::vector<PsObject> PsStack::PopMany(std::size_t count) {
    const auto first = objects_.end() - static_cast<std::ptrdiff_t>(count);
    std::vector<PsObject> popped(std::make_move_iterator(first),
                                 std::make_move_iterator(objects_.end()));
    objects_.erase(first, objects_.end());
    budget_.Work(count);
    return popped;
}

void PsStack::CopyTop(std::size_t count) {
    const std::size_t first = objects_.size() - count;
    // By index, because adding may move the elements. The end is the old size, so copies aren't
    // copied again.
    for (std::size_t i = first; i < first + count; ++i) objects_.push_back(objects_[i]);
    budget_.Work(count);
}

void PsStack::Roll(std::size_t count, std::int64_t steps) {
    if (count == 0) return;
    const auto size = static_cast<std::int64_t>(count);
    // A remainder in C++ can be negative. For 3 objects and -1 step this gives 2, which turns a b
    // c into b c a.
    const std::int64_t turn = ((steps % size) + size) % size;
    std::rotate(objects_.end() - size, objects_.end() - turn, objects_.end());
    budget_.Work(count);
}
