#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// The check number of PNG and zlib (IEEE 802.3).
[[nodiscard]] std::uint32_t Crc32Buffer(std::span<const std::uint8_t> bytes);
[[nodiscard]] std::uint32_t Crc32String(std::string_view text);
