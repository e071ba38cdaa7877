#pragma once

#include <cstdint>
#include <span>

#include "raster/image.h"

// What a camera notes in its files about the picture.
struct ExifNotes {
    ImageTurn turn;
    ImageDensity density;
};

// What can't be read is left out.
[[nodiscard]] ExifNotes ReadExifNotes(std::span<const std::uint8_t> notes);
