#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Bytes as text of the standard alphabet, filled up with "=", without line breaks.
[[nodiscard]] std::string Base64Encode(std::span<const std::uint8_t> bytes);

// Bytes of an encoded text; white space between the characters is skipped, the first "=" ends it.
[[nodiscard]] std::vector<std::uint8_t> Base64Decode(std::string_view text);

// For the pictures embedded in drawings: every character outside the alphabet is skipped, the
// fill characters too, so that pieces encoded one by one are read through. Empty when nothing
// was decoded.
[[nodiscard]] std::vector<std::uint8_t> Base64DecodeToBuffer(std::string_view text);
