#include "fileio/svg/svg_values.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numbers>

#include "foundation/number_text.h"
#include "platform/system/ascii.h"

bool IsSvgSpace(char character) {
    return character == ' ' || (character >= '\t' && character <= '\r' && character != '\v');
}

bool StartsWithSvgWord(std::string_view text, std::string_view word) {
    return std::ranges::equal(text.substr(0, word.size()), word, {},
                              [](char letter) { return AsciiLower(letter); });
}

std::string_view TrimSvg(std::string_view text) {
    while (!text.empty() && IsSvgSpace(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsSvgSpace(text.back())) text.remove_suffix(1);
    return text;
}

// ---- SvgScanner

bool SvgScanner::Take(char character) {
    if (Next() != character || rest_.empty()) return false;
    rest_.remove_prefix(1);
    return true;
}

void SvgScanner::SkipSpace() {
    while (!rest_.empty() && IsSvgSpace(rest_.front())) rest_.remove_prefix(1);
}

void SvgScanner::SkipComma() {
    SkipSpace();
    if (Take(',')) SkipSpace();
}

std::optional<double> SvgScanner::TakeNumber() {
    SvgScanner ahead(rest_);
    ahead.SkipSpace();
    ahead.Take('+');
    const std::string_view text = ahead.rest_;
    // No words like "inf".
    const std::size_t digit = text.find_first_not_of("-.");
    if (digit == std::string_view::npos || text[digit] < '0' || text[digit] > '9') return {};
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    const auto length = static_cast<std::size_t>(end - text.data());
    const bool tiny = text.substr(0, length).find('-', 1) != std::string_view::npos;
    if (error != std::errc{} && !(error == std::errc::result_out_of_range && tiny)) return {};
    if (std::abs(value) > kLargestStoredNumber) return {};
    rest_ = text.substr(length);
    return value;
}

std::optional<double> SvgScanner::TakeShare() {
    std::optional<double> share = TakeNumber();
    if (share && Take('%')) *share /= 100;
    return share;
}

std::optional<bool> SvgScanner::TakeFlag() {
    SkipSpace();
    if (Take('0')) return false;
    if (Take('1')) return true;
    return {};
}

std::string_view SvgScanner::TakeWord() {
    const auto is_letter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    const auto end = std::ranges::find_if_not(rest_, is_letter);
    const std::string_view word = rest_.substr(0, static_cast<std::size_t>(end - rest_.begin()));
    rest_.remove_prefix(word.size());
    return word;
}

// ---- lengths

namespace {

struct UnitName {
    std::string_view name;
    SvgUnit unit;
    double per_inch;  // 0: no fixed size
};
constexpr UnitName kUnits[] = {
    {"px", SvgUnit::Px, 0}, {"pt", SvgUnit::Pt, 72},   {"pc", SvgUnit::Pc, 6},
    {"in", SvgUnit::In, 1}, {"cm", SvgUnit::Cm, 2.54}, {"mm", SvgUnit::Mm, 25.4},
    {"em", SvgUnit::Em, 0}, {"ex", SvgUnit::Ex, 0},    {"%", SvgUnit::Percent, 0},
};

}  // namespace

std::optional<SvgLength> ParseSvgLength(std::string_view text) {
    SvgScanner scanner(text);
    const std::optional<double> value = scanner.TakeNumber();
    if (!value) return {};
    SvgLength length{*value};
    const std::string_view name = TrimSvg(scanner.Rest());
    for (const UnitName& unit : kUnits)
        if (IsSvgWord(name, unit.name)) length.unit = unit.unit;
    return length;
}

std::optional<double> SvgLengthInInches(SvgLength length, double pixels_per_inch) {
    if (length.unit == SvgUnit::Px) return length.value / pixels_per_inch;
    const double per_inch = kUnits[static_cast<std::size_t>(length.unit)].per_inch;
    if (per_inch == 0) return {};
    return length.value / per_inch;
}

// ---- view boxes

std::optional<SvgBox> ParseSvgViewBox(std::string_view text) {
    SvgScanner scanner(text);
    std::array<double, 4> numbers{};
    for (double& number : numbers) {
        const std::optional<double> value = scanner.TakeNumber();
        if (!value) return {};
        number = *value;
        scanner.SkipComma();
    }
    const SvgBox box{numbers[0], numbers[1], numbers[2], numbers[3]};
    constexpr double kSmallest = 1e-9;
    if (box.width < kSmallest || box.height < kSmallest) return {};
    return box;
}

CRV_Matrix3 FitSvgViewBox(const SvgBox& box, CRV_Point size, std::string_view aspect) {
    double across = size.x / box.width, down = size.y / box.height;
    const auto has = [&](std::string_view word) {
        return aspect.find(word) != std::string_view::npos;
    };
    if (!has("none"))
        across = down = has("slice") ? std::max(across, down) : std::min(across, down);
    const auto share = [&](std::string_view start, std::string_view end) {
        return has(start) ? 0.0 : has(end) ? 1.0 : 0.5;
    };
    CRV_Matrix3 matrix;
    MatrixTranslate(matrix, -box.x, -box.y);
    MatrixScale(matrix, across, down);
    MatrixTranslate(matrix, (size.x - box.width * across) * share("xMin", "xMax"),
                    (size.y - box.height * down) * share("YMin", "YMax"));
    return matrix;
}

// ---- transforms

namespace {

CRV_Matrix3 Affine(double a, double b, double c, double d, double e, double f) {
    return {{a, b, 0, c, d, 0, e, f, 1}};
}

// None for a name or a count of numbers that there isn't.
std::optional<CRV_Matrix3> TransformOf(std::string_view name, const std::array<double, 6>& n,
                                       int count) {
    const double angle = n[0] * std::numbers::pi / 180;
    const auto optional_second = [&](double missing) { return count == 2 ? n[1] : missing; };
    if (name == "matrix" && count == 6) return Affine(n[0], n[1], n[2], n[3], n[4], n[5]);
    if (name == "translate" && (count == 1 || count == 2))
        return Affine(1, 0, 0, 1, n[0], optional_second(0));
    if (name == "scale" && (count == 1 || count == 2))
        return Affine(n[0], 0, 0, optional_second(n[0]), 0, 0);
    if (name == "translateX" && count == 1) return Affine(1, 0, 0, 1, n[0], 0);
    if (name == "translateY" && count == 1) return Affine(1, 0, 0, 1, 0, n[0]);
    if (name == "scaleX" && count == 1) return Affine(n[0], 0, 0, 1, 0, 0);
    if (name == "scaleY" && count == 1) return Affine(1, 0, 0, n[0], 0, 0);
    if (name == "skewX" && count == 1) return Affine(1, 0, std::tan(angle), 1, 0, 0);
    if (name == "skewY" && count == 1) return Affine(1, std::tan(angle), 0, 1, 0, 0);
    if (name != "rotate" || (count != 1 && count != 3)) return {};
    // About the point that the second and third number name.
    const double c = std::cos(angle), s = std::sin(angle);
    const double x = count == 3 ? n[1] : 0, y = count == 3 ? n[2] : 0;
    return Affine(c, s, -s, c, x - c * x + s * y, y - s * x - c * y);
}

// Styles tell the units of their numbers. None for one that depends on something else.
std::optional<double> TakeWithUnit(SvgScanner& scanner) {
    constexpr std::pair<std::string_view, double> kAngles[] = {
        {"deg", 1}, {"grad", .9}, {"rad", 180 / std::numbers::pi}, {"turn", 360}};
    const std::string_view text = scanner.Rest();
    const std::optional<double> number = scanner.TakeNumber();
    const std::string_view unit = number ? scanner.TakeWord() : std::string_view();
    if (unit.empty()) return number;
    for (const auto& [name, degrees] : kAngles)
        if (IsSvgWord(unit, name)) return *number * degrees;
    const std::optional<SvgLength> length =
        ParseSvgLength(text.substr(0, text.size() - scanner.Rest().size()));
    constexpr double kPixelsPerInch = 96;
    const auto inches = length ? SvgLengthInInches(*length, kPixelsPerInch) : std::nullopt;
    return inches ? std::optional(*inches * kPixelsPerInch) : std::nullopt;
}

// False when it ends at something that can't be understood.
bool ReadTransform(std::string_view text, CRV_Matrix3& matrix) {
    SvgScanner scanner(text);
    for (;;) {
        while (IsSvgSpace(scanner.Next()) || scanner.Next() == ',') scanner.SkipComma();
        const std::string_view name = scanner.TakeWord();
        scanner.SkipSpace();
        if (name.empty() || !scanner.Take('(')) return name.empty() && scanner.Rest().empty();
        std::array<double, 6> numbers{};
        int count = 0;
        scanner.SkipSpace();
        while (!scanner.Take(')')) {
            if (scanner.Rest().empty()) break;
            const std::optional<double> number = TakeWithUnit(scanner);
            if (!number || count == 6) return false;
            numbers[static_cast<std::size_t>(count++)] = *number;
            scanner.SkipComma();
        }
        const std::optional<CRV_Matrix3> next = TransformOf(name, numbers, count);
        if (!next) return false;
        MatrixMultiplyInto(matrix, *next, matrix);
    }
}

}  // namespace

CRV_Matrix3 ParseSvgTransform(std::string_view text) {
    CRV_Matrix3 matrix;
    (void)ReadTransform(text, matrix);
    return matrix;
}

bool IsSvgTransform(std::string_view text) {
    CRV_Matrix3 unused;
    return ReadTransform(text, unused);
}
