#pragma once

#include <cstdint>
#include <optional>

// Whether the screen's keyboard has the key down right now; nothing where it can't be asked.
[[nodiscard]] std::optional<bool> IsKeyHeld(int virtual_key);
// The same for the key with that scan code.
[[nodiscard]] std::optional<bool> IsScanCodeHeld(std::uint32_t scan_code);
