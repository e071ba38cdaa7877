#pragma once

#include <cstdint>
#include <string_view>

// Whether this is the check number of a name as it stands in a file. Some writers made it of the
// name's UTF-8 form, others of the one in code page 1252, whichever they stored.
[[nodiscard]] bool IsCheckNumberOf(std::uint32_t number, std::string_view stored_name);
