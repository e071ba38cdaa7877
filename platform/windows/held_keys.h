#pragma once

#include <cstdint>
#include <optional>

// Whether the screen's keyboard has the key down right now; nothing where it can't be asked.
[[nodiscard]] std::optional<bool> IsKeyHeld(int virtual_key);
// The same for the key at that place of the keyboard.
[[nodiscard]] std::optional<bool> IsPlaceHeld(std::uint32_t place);
