#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Numbers as texts, with a point whatever the user's locale. Readers skip leading white space,
// take a sign, and stop at the first character that doesn't belong to the number.

// No length or factor of a drawing is larger. Products of some such numbers stay numbers.
inline constexpr double kLargestStoredNumber = 1e12;

// 0 for a text that doesn't start with a finite number.
[[nodiscard]] double TextToDouble(std::string_view text);
// Numbers out of range give the nearest one in it.
[[nodiscard]] std::int32_t TextToInt(std::string_view text);
// "0x" starts a hexadecimal number, another leading 0 an octal one.
[[nodiscard]] std::uint32_t TextToUInt(std::string_view text);

// At most six significant digits, as every file of the program has them.
void AppendDouble(std::string& text, double value);
// The same into a buffer with room for kLongestDouble characters; gives the end.
inline constexpr int kLongestDouble = 24;
char* WriteDouble(char* to, double value);
// What a file that holds the value gives back.
[[nodiscard]] double AsStored(double value);
// With exactly so many digits behind the point, and no sign where all digits are 0.
[[nodiscard]] std::string FixedToText(double value, int decimals);
