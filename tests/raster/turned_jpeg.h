#pragma once

#include <cstdint>
#include <vector>

#include "raster/jpeg_codec.h"

// The picture as a camera stores it that was held in one of eight ways.
inline std::vector<std::uint8_t> TurnedJpeg(const CRV_Image& picture, std::uint8_t orientation) {
    const std::uint8_t notes[] = {
        0xFF,        0xE1, 0,  34,   'E', 'x', 'i', 'f', 0, 0, 'M',
        'M',         0,    42, 0,    0,   0,   8,                  // where the list lies
        0,           1,    1,  0x12, 0,   3,   0,   0,   0, 1, 0,  // its only entry
        orientation, 0,    0,  0,    0,   0,   0};
    std::vector<std::uint8_t> bytes = EncodeJpegMemory(picture, 100);
    bytes.insert(bytes.begin() + 2, std::begin(notes), std::end(notes));
    return bytes;
}

// The picture as a camera stores it that notes its resolution: so many dots to the unit.
inline std::vector<std::uint8_t> JpegWithResolution(const CRV_Image& picture, std::uint8_t unit,
                                                    std::uint32_t dots) {
    std::vector<std::uint8_t> notes = {
        0xFF, 0xE1, 0, 66, 'E', 'x', 'i', 'f', 0,    0, 'I', 'I', 42, 0, 8, 0,
        0,    0,    3, 0,                                        // entries
        0x1A, 1,    5, 0,  1,   0,   0,   0,   50,   0, 0,   0,  // across
        0x1B, 1,    5, 0,  1,   0,   0,   0,   50,   0, 0,   0,  // down
        0x28, 1,    3, 0,  1,   0,   0,   0,   unit, 0, 0,   0,   0,  0, 0, 0};
    for (int i = 0; i < 4; ++i) notes.push_back(static_cast<std::uint8_t>(dots >> 8 * i));
    notes.insert(notes.end(), {1, 0, 0, 0});
    std::vector<std::uint8_t> bytes = EncodeJpegMemory(picture, 100);
    // In place of the header that has a resolution of its own.
    constexpr std::ptrdiff_t kStart = 2, kHeader = 18;
    bytes.erase(bytes.begin() + kStart, bytes.begin() + kStart + kHeader);
    bytes.insert(bytes.begin() + kStart, notes.begin(), notes.end());
    return bytes;
}
