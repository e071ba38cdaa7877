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
