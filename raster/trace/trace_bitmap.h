#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "foundation/point.h"
#include "raster/image.h"
#include "raster/trace/trace_settings.h"

// A closed outline in a picture's pixels, from its top left corner. It starts where its last piece
// ends.
struct TracedCurve {
    struct Piece {
        CRV_Point c0;  // of a curve only
        CRV_Point c1;  // the second control point, or the corner that the line goes round
        CRV_Point end;
        bool corner = false;
    };
    std::vector<Piece> pieces;
    bool hole = false;

    [[nodiscard]] CRV_Point Start() const { return pieces.back().end; }
};

// Which pixels belong to a shape that is to be traced.
class TraceMask {
public:
    // No pixel yet. The size is that of a picture that exists.
    TraceMask(int width, int height);

    [[nodiscard]] int Width() const { return width_; }
    [[nodiscard]] int Height() const { return height_; }

    // Adds the pixels of a row, from the top, for which `belongs(x)` is true.
    template <typename Belongs>
    void AddToRow(int y, Belongs belongs) {
        Word* const row = words_.data() + static_cast<std::size_t>(height_ - 1 - y) * row_words_;
        for (int x = 0; x < width_; ++x)
            if (belongs(x)) row[x / kBits] |= Word{1} << (kBits - 1 - x % kBits);
    }

    // The outlines around the pixels: each shape, then its holes, then what lies in these. None
    // when there is not enough memory.
    [[nodiscard]] std::optional<std::vector<TracedCurve>> Trace(
        const TraceSettings& settings) const;

private:
    using Word = unsigned long;
    static constexpr int kBits = sizeof(Word) * 8;

    int width_;
    int height_;
    std::size_t row_words_;
    std::vector<Word> words_;  // the rows from the bottom, the leftmost pixel in the highest bit
};

// A picture's dark parts as outlines.
class CRV_TraceBitmap {
public:
    std::vector<TracedCurve> curves;

    // False, and nothing changed, for an empty picture.
    [[nodiscard]] bool Trace(const CRV_Image& image, const TraceSettings& settings);
};
