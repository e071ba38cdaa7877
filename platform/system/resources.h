#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/windows/window_types.h"

// What is built into the program, by type and number: texts, pictures, menus, dialogs, keys.

// The text of that number; empty when there is none.
[[nodiscard]] std::string LoadString(int id);

// The bytes of a resource ("GFXX", "SVGZ", "MENU", ...; the type's case doesn't matter); empty
// when it is missing. They stay as long as the program runs.
[[nodiscard]] std::span<const std::uint8_t> FindResource(std::string_view type, int id);

// The key table of that number, made with CreateAcceleratorTableA; null when there is none.
[[nodiscard]] HACCEL LoadAccelerators(int id);
