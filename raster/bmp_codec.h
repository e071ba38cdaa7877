#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "raster/image.h"

// A picture from a BMP file. Its rows run from the bottom up.
class CRV_ImageBmp : public CRV_Image {
public:
    [[nodiscard]] bool Load(const std::string& path) override;
    [[nodiscard]] bool IsBottomUp() const override { return true; }
};

// Writes an uncompressed 24-bit file; a picture's alpha is dropped.
[[nodiscard]] bool WriteBmp24File(int width, int height, int bits_per_pixel,
                                  std::span<const std::uint8_t> pixels, const std::string& path,
                                  ImageDensity density = {});
[[nodiscard]] bool WriteBmpFile(int width, int height, int bits_per_pixel,
                                std::span<const std::uint8_t> pixels, const std::string& path,
                                ImageDensity density = {});

// Reads an uncompressed file of 8 or 24 bits into one byte per pixel and colour, in the file's
// order of rows; a negative height says that they run from the top. Gives 0 on success.
[[nodiscard]] int BmpRead(const std::string& path, int& width, int& height,
                          std::vector<std::uint8_t>& red, std::vector<std::uint8_t>& green,
                          std::vector<std::uint8_t>& blue);

// Reads an uncompressed file of any depth into a 24-bit picture, top row first.
[[nodiscard]] bool DecodeBmpMemory(std::span<const std::uint8_t> bytes, CRV_Image& image);
[[nodiscard]] ImageDensity GetBmpDensity(std::span<const std::uint8_t> bytes);
[[nodiscard]] bool ProbeBmpMemory(std::span<const std::uint8_t> bytes);
