#pragma once

#include <algorithm>
#include <cstddef>

// How often a drawing may show its parts again and have its style sheets compared with them, and
// how far its pictures may be larger than their files, so that no small file asks for much. A step
// is a byte to read or to keep. Once they are used up the drawing is refused.
class SvgBudget {
public:
    SvgBudget(std::size_t file_size, bool is_preview)
        : steps_(is_preview ? kPreviewSteps : kMostSteps + file_size * kStepsPerByte),
          half_(steps_ / 2) {}

    void Spend(std::size_t steps) { steps_ -= std::min(steps, steps_); }
    [[nodiscard]] bool IsSpent() const { return steps_ == 0; }
    // What a drawing can do without ends here.
    [[nodiscard]] bool IsHalfSpent() const { return steps_ < half_; }

private:
    static constexpr std::size_t kMostSteps = 500'000'000;
    static constexpr std::size_t kPreviewSteps = 50'000'000;
    // Large files may show a shape with each of their lines.
    static constexpr std::size_t kStepsPerByte = 100;

    std::size_t steps_, half_;
};
