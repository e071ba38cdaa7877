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

namespace {

constexpr int kDigits = 6;
// Each ten times the one before, from 0.0001 on.
constexpr double kPowers[] = {1e-4, 1e-3, 1e-2, 1e-1, 1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6};
constexpr int kUnits = 4;  // the place of 1 among them
// What brings a number of that size to six digits before the point.
constexpr double kToSixDigits[] = {1e9, 1e8, 1e7, 1e6, 1e5, 1e4, 1e3, 1e2, 1e1, 1};

// Numbers of an everyday size, by one multiplication. Its error is far below the margin that is
// kept around halves, so the digits are the same as those of the exact way; null where the margin
// is touched, and for all other numbers.
char* WriteEverydayDouble(char* to, double value) {
    const double size = std::fabs(value);
    if (!(size >= kPowers[0] && size < kPowers[10])) return nullptr;
    int power = kUnits;
    while (size < kPowers[power]) --power;
    while (size >= kPowers[power + 1]) ++power;

    const double scaled = size * kToSixDigits[power];
    auto digits = static_cast<std::uint32_t>(scaled);
    const double rest = scaled - digits;
    if (std::fabs(rest - 0.5) < 1e-6) return nullptr;
    digits += rest > 0.5;
    if (digits == 1'000'000) {
        digits = 100'000;
        ++power;
    }
    if (power > 9) return nullptr;

    char text[kDigits];
    for (int i = kDigits - 1; i >= 0; --i, digits /= 10)
        text[i] = static_cast<char>('0' + digits % 10);
    int count = kDigits;
    while (count > 1 && text[count - 1] == '0') --count;

    if (value < 0) *to++ = '-';
    const int before_point = power - kUnits + 1;
    if (before_point <= 0) {
        *to++ = '0';
        *to++ = '.';
        for (int i = before_point; i < 0; ++i) *to++ = '0';
        return std::copy_n(text, count, to);
    }
    for (int i = 0; i < before_point; ++i) *to++ = text[i];
    if (count <= before_point) return to;
    *to++ = '.';
    return std::copy(text + before_point, text + count, to);
}

}  // namespace

char* WriteDouble(char* to, double value) {
    if (char* const end = WriteEverydayDouble(to, value)) return end;
    return std::to_chars(to, to + kLongestDouble, value, std::chars_format::general, kDigits).ptr;
}

void AppendDouble(std::string& text, double value) {
    char number[kLongestDouble];
    text.append(number, WriteDouble(number, value));
}

double AsStored(double value) {
    char number[kLongestDouble];
    return TextToDouble({number, WriteDouble(number, value)});
}

std::string FixedToText(double value, int decimals) {
    std::string text(std::numeric_limits<double>::max_exponent10 + 4 +
                         static_cast<std::size_t>(std::max(decimals, 0)),
                     '\0');
    const auto [end, error] = std::to_chars(text.data(), text.data() + text.size(), value,
                                            std::chars_format::fixed, std::max(decimals, 0));
    text.resize(static_cast<std::size_t>(end - text.data()));
    const bool shows_nothing = text.find_first_not_of("-0.") == std::string::npos;
    return text.starts_with('-') && shows_nothing ? text.substr(1) : text;
}
