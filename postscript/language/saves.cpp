/*
 * Keeps an undo log for save and restore: each closure given to Keep puts an old value back, Begin
 * notes how long the log is, and Restore runs what was added since.
 */
#include "postscript/language/saves.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t kKeptBytes = 160;
constexpr std::size_t kKeptSteps = 8;

}  // namespace

void PsSaves::Keep(std::function<void()> bring_back) {
    budget_.Take(kKeptBytes);
    budget_.Work(kKeptSteps);
    kept_.push_back(std::move(bring_back));
}

std::uint32_t PsSaves::Begin(std::size_t level) {
    budget_.Take(sizeof(OpenSave));
    open_.push_back({++latest_, level, kept_.size(), global_mode});
    return latest_;
}

std::optional<std::size_t> PsSaves::Restore(std::uint32_t number) {
    // Numbers only grow from one save to the next, so open_ is sorted.
    const auto save = std::ranges::lower_bound(open_, number, {}, &OpenSave::number);
    if (save == open_.end() || save->number != number) return std::nullopt;
    const OpenSave restored = *save;
    // Newest first, so the oldest value is written last and stays.
    while (kept_.size() > restored.kept) {
        const std::function<void()> bring_back = std::move(kept_.back());
        kept_.pop_back();
        bring_back();
        budget_.GiveBack(kKeptBytes);
    }
    budget_.GiveBack(static_cast<std::size_t>(open_.end() - save) * sizeof(OpenSave));
    open_.erase(save, open_.end());
    global_mode = restored.global_mode;
    return restored.level;
}
