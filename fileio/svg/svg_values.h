#pragma once

#include <optional>
#include <string_view>

#include "document/object/object_color.h"
#include "foundation/matrix.h"

// What stands in the attributes of an SVG element.

// Reads an attribute's text from the front.
class SvgScanner {
public:
    explicit SvgScanner(std::string_view text) : rest_(text) {}

    [[nodiscard]] std::string_view Rest() const { return rest_; }
    // The next character; 0 at the end.
    [[nodiscard]] char Next() const { return rest_.empty() ? '\0' : rest_.front(); }
    bool Take(char character);
    void SkipSpace();
    // White space and at most one comma.
    void SkipComma();
    // None, and nothing is taken, where no number stands, or one that no drawing can hold.
    std::optional<double> TakeNumber();
    // A number from 0 to 1, or the same in percent.
    std::optional<double> TakeShare();
    // A single 0 or 1: the next number may follow at once.
    std::optional<bool> TakeFlag();
    // Letters: the minus of the next number may follow at once.
    std::string_view TakeWord();

private:
    std::string_view rest_;
};

[[nodiscard]] bool IsSvgSpace(char character);
// Letter case doesn't count in the key words of styles. The key word is given in small letters.
[[nodiscard]] bool StartsWithSvgWord(std::string_view text, std::string_view word);
[[nodiscard]] inline bool IsSvgWord(std::string_view text, std::string_view word) {
    return text.size() == word.size() && StartsWithSvgWord(text, word);
}
[[nodiscard]] std::string_view TrimSvg(std::string_view text);

enum class SvgUnit { Px, Pt, Pc, In, Cm, Mm, Em, Ex, Percent };
struct SvgLength {
    double value = 0;
    SvgUnit unit = SvgUnit::Px;
};
[[nodiscard]] std::optional<SvgLength> ParseSvgLength(std::string_view text);
// None for those that depend on something else.
[[nodiscard]] std::optional<double> SvgLengthInInches(SvgLength length, double pixels_per_inch);

struct SvgBox {
    double x = 0, y = 0, width = 0, height = 0;
};
// None for a view box that nothing fits into.
[[nodiscard]] std::optional<SvgBox> ParseSvgViewBox(std::string_view text);
// Brings what the view box shows into a place of that size, as "preserveAspectRatio" says.
[[nodiscard]] CRV_Matrix3 FitSvgViewBox(const SvgBox& box, CRV_Point size, std::string_view aspect);

// As far as the list can be understood.
[[nodiscard]] CRV_Matrix3 ParseSvgTransform(std::string_view text);
// Whether that is all of it.
[[nodiscard]] bool IsSvgTransform(std::string_view text);

struct SvgColor {
    ObjectColor color = 0;
    double seen = 1;  // 0 when it is wholly transparent
};
// Names that nobody knows are black. None for a text that can't be a colour.
[[nodiscard]] std::optional<SvgColor> ParseSvgColor(std::string_view text);
