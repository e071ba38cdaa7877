#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "raster/image.h"

// Writes a colour picture at 300 dots per inch; a picture's alpha is dropped.
[[nodiscard]] bool WriteTiffFile(const std::string& path, int width, int height, int bits_per_pixel,
                                 std::span<const std::uint8_t> pixels);

// Decodes the file's first picture into 32 bits; false, and the image as it was, for a damaged
// file.
[[nodiscard]] bool DecodeTiffMemory(std::span<const std::uint8_t> bytes, CRV_Image& image,
                                    ImageDensity& density);
[[nodiscard]] bool ProbeTiffMemory(std::span<const std::uint8_t> bytes);
