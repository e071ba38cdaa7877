#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "postscript/language/budget.h"

// What `restore` takes back: dictionaries and arrays then hold again what they held at its `save`.
// Each change notes its time, which is the number of the latest save.
class PsSaves {
public:
    explicit PsSaves(PsBudget& budget) : budget_(budget) {}

    // Of what is made in global mode: no restore takes back its changes.
    static constexpr std::uint32_t kLasting = UINT32_MAX;

    [[nodiscard]] std::uint32_t Now() const { return latest_; }
    [[nodiscard]] std::uint32_t TimeOfMaking() const { return global_mode ? kLasting : latest_; }
    // Whether a restore will want back what has stood there since then.
    [[nodiscard]] bool Need(std::uint32_t since) const {
        return !open_.empty() && since < open_.back().number;
    }
    void Keep(std::function<void()> bring_back);

    // The level of the graphics states comes back from the restore. None when it is over already.
    [[nodiscard]] std::uint32_t Begin(std::size_t level);
    [[nodiscard]] std::optional<std::size_t> Restore(std::uint32_t number);
    void ForgetAll() { kept_.clear(); }

    bool global_mode = false;

private:
    struct OpenSave {
        std::uint32_t number;
        std::size_t level;
        std::size_t kept;  // by those around it
        bool global_mode;
    };

    PsBudget& budget_;
    std::uint32_t latest_ = 0;
    std::vector<OpenSave> open_;
    std::vector<std::function<void()>> kept_;
};
