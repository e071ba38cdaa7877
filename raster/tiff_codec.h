#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "raster/image.h"

// Writes a colour picture; its alpha is dropped.
[[nodiscard]] bool WriteTiffFile(const CRV_Image& image, const std::string& path);

// Decodes the file's first picture into 32 bits; false, and the image as it was, for a damaged
// file.
[[nodiscard]] bool DecodeTiffMemory(std::span<const std::uint8_t> bytes, CRV_Image& image,
                                    ImageDensity& density);
[[nodiscard]] bool ProbeTiffMemory(std::span<const std::uint8_t> bytes);
