#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/fonts/installed_fonts.h"

// What a font tells of itself, in its own units.
struct FontMeasures {
    std::string family;
    double units_per_em = 1;
    // Of the lines in which the letters stand; the descent counts downwards.
    double ascender = 0, descender = 0, line_height = 0;
    // Within these no letter of the font is cut off.
    double highest = 0, lowest = 0, external_leading = 0;
    bool symbols = false;  // signs stand at the numbers of letters
    double weight = 400;   // 700 for bold
    bool slanted = false;
};

struct FontPoint {
    double x = 0, y = 0;
};

// A letter's outline in the font's units, y upwards.
struct FontOutline {
    // To the last of its points: one for a line, two or three for a curve with its handles before.
    struct Step {
        int points = 1;
        std::array<FontPoint, 3> point;
    };
    struct Contour {
        FontPoint start;
        std::vector<Step> steps;
        bool closing_line = false;  // the last step only leads back to the start
    };

    double advance = 0;
    std::vector<Contour> contours;
};

// An opened face. All letters of a font share one.
class FontFace {
public:
    virtual ~FontFace() = default;

    [[nodiscard]] virtual const FontMeasures& Measures() const = 0;
    // Symbol fonts have their letters at the codes of Latin ones, too.
    [[nodiscard]] virtual bool HasCharacter(char32_t character) const = 0;
    // Of a character that the font lacks it is the sign that stands for all of these. False when
    // the font is damaged there.
    [[nodiscard]] virtual bool ReadOutline(char32_t character, FontOutline& outline) const = 0;
    // Its first few letters, of whatever script; of a font without any its first signs. UTF-8.
    [[nodiscard]] virtual std::string GetSample() const = 0;
};

// None for a file that is no font. The faces that were used last stay open.
[[nodiscard]] std::shared_ptr<const FontFace> OpenFontFace(const FontFile& file);
// The same for a font that lies in memory, known by a name of its own.
[[nodiscard]] std::shared_ptr<const FontFace> OpenFontFace(const std::string& name,
                                                           std::vector<std::uint8_t> bytes);
// Files may have changed.
void CloseFontFaces();
