#pragma once

#include <cstddef>

// The place in a list that has this number, where numbers may also be -1 for none.
[[nodiscard]] constexpr std::size_t At(int number) {
    return static_cast<std::size_t>(number);
}
