#include "raster/image_turn.h"

#include <array>
#include <cmath>
#include <cstddef>
#include <utility>

ImageTurn ImageTurnFromNumber(int orientation) {
    static constexpr std::array<ImageTurn, 8> kTurns{{{false, false, false},
                                                      {false, true, false},
                                                      {false, true, true},
                                                      {false, false, true},
                                                      {true, false, false},
                                                      {true, true, false},
                                                      {true, true, true},
                                                      {true, false, true}}};
    const bool known = orientation >= 1 && orientation <= std::ssize(kTurns);
    return known ? kTurns[static_cast<std::size_t>(orientation - 1)] : ImageTurn{};
}

// The notes are built like a TIFF file: the byte order, where the first list lies, and the list
// with its count and entries of twelve bytes.
ImageTurn ImageTurnFromExif(std::span<const std::uint8_t> notes) {
    constexpr std::size_t kHeader = 8, kEntry = 12;
    constexpr std::uint32_t kOrientation = 0x112;
    if (notes.size() < kHeader) return {};
    const bool high_first = notes[0] == 'M';
    // 0 beyond the end.
    const auto read = [&](std::size_t at, std::size_t count) {
        std::uint32_t value = 0;
        if (at > notes.size() || notes.size() - at < count) return value;
        for (std::size_t i = 0; i < count; ++i)
            value = value << 8 | notes[at + (high_first ? i : count - 1 - i)];
        return value;
    };
    const std::size_t list = read(4, 4);
    const std::size_t count = read(list, 2);
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t entry = list + 2 + i * kEntry;
        if (read(entry, 2) == kOrientation)
            return ImageTurnFromNumber(static_cast<int>(read(entry + kEntry - 4, 2)));
    }
    return {};
}

ImageTurn ImageTurnNearest(const CRV_Matrix3& placement) {
    const CRV_Matrix3& m = placement;
    const bool swaps = std::abs(m[1]) + std::abs(m[3]) > std::abs(m[0]) + std::abs(m[4]);
    return {swaps, m[swaps ? 3 : 0] < 0, m[swaps ? 1 : 4] < 0};
}

CRV_Matrix3 ImageTurnMatrix(const ImageTurn& turn, double width, double height) {
    CRV_Matrix3 matrix;
    if (turn.swaps_sides) {
        matrix = {{0, 1, 0, 1, 0, 0, 0, 0, 1}};
        std::swap(width, height);
    }
    if (turn.mirrors_x) MatrixConcat(matrix, {{-1, 0, 0, 0, 1, 0, width, 0, 1}});
    if (turn.mirrors_y) MatrixConcat(matrix, {{1, 0, 0, 0, -1, 0, 0, height, 1}});
    return matrix;
}
