#pragma once

#include <optional>

// Whether the screen's keyboard has the key down right now; nothing where it can't be asked.
[[nodiscard]] std::optional<bool> IsKeyHeld(int virtual_key);
