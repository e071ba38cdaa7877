#pragma once

#include <optional>
#include <span>

#include "document/object/object_color.h"
#include "fileio/painted_path.h"

// What a gradient or pattern paints is white.
inline constexpr ObjectColor kGradientColor = 0xFFFFFF;

// Many programs write a gradient as strips or rings of one colour each, and show only what lies
// inside of the shape.
struct PaintedStrip {
    PaintedPath path;
    ObjectColor color;
    bool even_odd;
    bool hides_strokes = true;  // of its colour
};

// Whether one of that colour can belong to a gradient with them: nobody can tell it from the last.
[[nodiscard]] bool GoOnWith(std::span<const PaintedStrip> strips, ObjectColor next);

// How many of the strips, each of which goes on with the colour of the last, can only show a
// gradient that fills the outline: there are many, they go on evenly, and leave nothing free. What
// comes behind them are shapes.
[[nodiscard]] std::size_t CountGradientStrips(std::span<const PaintedStrip> strips,
                                              const PaintedPath& outline);

// Looks out for shapes that perhaps only show a gradient: many in a row, in colours that change
// little by little.
class FadingColors {
public:
    // The next shape; none for one that isn't only filled.
    void Add(std::optional<ObjectColor> fill);
    [[nodiscard]] bool AreMany() const { return are_many_; }

private:
    std::optional<ObjectColor> last_;
    int steps_ = 0;
    bool are_many_ = false;
};
