#include "cutter/command_builder.h"

#include <algorithm>

std::int32_t ToWholeSteps(double steps) {
    // Far beyond every machine, and still room for an offset.
    constexpr double kFarthest = 1e9;
    return steps == steps ? static_cast<std::int32_t>(std::clamp(steps, -kFarthest, kFarthest)) : 0;
}
