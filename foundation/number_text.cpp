#include "foundation/number_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace {

void SkipBlanks(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
}

bool TakeSign(std::string_view& text) {
    if (text.empty() || (text[0] != '-' && text[0] != '+')) return false;
    const bool negative = text[0] == '-';
    text.remove_prefix(1);
    return negative;
}

// Up to one above 32 bits, which stands for everything beyond.
std::uint64_t ReadDigits(std::string_view text, int base) {
    constexpr std::uint64_t kTooLarge = std::uint64_t{1} << 32;
    std::uint64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base);
    return error == std::errc::result_out_of_range ? kTooLarge : std::min(value, kTooLarge);
}

}  // namespace

double TextToDouble(std::string_view text) {
    SkipBlanks(text);
    const bool negative = TakeSign(text);
    if (text.starts_with('-')) return 0;
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || !std::isfinite(value)) return 0;
    return negative ? -value : value;
}

std::int32_t TextToInt(std::string_view text) {
    SkipBlanks(text);
    const bool negative = TakeSign(text);
    const auto value = static_cast<std::int64_t>(ReadDigits(text, 10));
    using Limits = std::numeric_limits<std::int32_t>;
    return static_cast<std::int32_t>(
        std::clamp<std::int64_t>(negative ? -value : value, Limits::min(), Limits::max()));
}

std::uint32_t TextToUInt(std::string_view text) {
    SkipBlanks(text);
    const bool negative = TakeSign(text);
    int base = 10;
    if (text.starts_with("0x") || text.starts_with("0X")) {
        base = 16;
        text.remove_prefix(2);
    } else if (text.starts_with('0')) {
        base = 8;
    }
    const std::uint64_t value = ReadDigits(text, base);
    if (value > std::numeric_limits<std::uint32_t>::max()) {
        return std::numeric_limits<std::uint32_t>::max();
    }
    return static_cast<std::uint32_t>(negative ? -value : value);
}

void AppendDouble(std::string& text, double value) {
    constexpr int kDigits = 6;
    char number[32];
    const auto result =
        std::to_chars(number, number + sizeof number, value, std::chars_format::general, kDigits);
    text.append(number, result.ptr);
}

std::string DoubleToText(double value) {
    std::string text;
    AppendDouble(text, value);
    return text;
}
