#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "raster/image.h"

// A picture from a PNG file, with what its header said.
class CRV_ImagePng : public CRV_Image {
public:
    int color_type = 0;
    int interlace_method = 0;
    int compression_method = 0;
    int filter_method = 0;
    int channels = 0;  // 3, or 4 with alpha
    ImageDensity density;
    std::optional<std::array<std::uint8_t, 3>> background;
    // Set before loading: a background that the file names is not painted behind the picture.
    // Painting programs name the colour that they happen to have at hand.
    bool stay_transparent = false;

    void Clear() override;
    [[nodiscard]] bool Load(const std::string& path) override;
    // 0 outside the picture and where it has no alpha.
    [[nodiscard]] std::uint8_t GetAlphaAt(int x, int y) const;
};

// False, and the image as it was, for a damaged or cut-off file, or one with more pixels.
[[nodiscard]] bool DecodePngMemory(std::span<const std::uint8_t> bytes, CRV_ImagePng& image,
                                   std::int64_t most_pixels);
// The same for a file from outside.
[[nodiscard]] bool DecodePngMemory(std::span<const std::uint8_t> bytes, CRV_ImagePng& image);
// For a small view of a picture, which is quicker and needs little room: it comes with its longer
// side halved as often as that stays above `least_side`. `whole` gets the picture's own size.
[[nodiscard]] bool DecodePngReduced(std::span<const std::uint8_t> bytes, int least_side,
                                    CRV_Image& image, CRV_IntPoint& whole,
                                    std::int64_t most_pixels);

// Whether nothing is missing or damaged, by the checksums in the file: pixels aren't read.
// `size` gets those of the picture.
[[nodiscard]] bool PngIsWhole(std::span<const std::uint8_t> bytes, CRV_IntPoint& size,
                              std::int64_t most_pixels);

// Whether a see-through picture names a background to lie on.
[[nodiscard]] bool PngHasBackground(std::span<const std::uint8_t> bytes);
void PngDropBackground(std::vector<std::uint8_t>& bytes);
// What the camera notes, by which programs bring the picture upright.
void PngDropTurn(std::vector<std::uint8_t>& bytes);

enum class PngPacking { Small, Quick };
// Empty when the image has no pixels.
[[nodiscard]] std::vector<std::uint8_t> EncodePngMemory(const CRV_Image& image,
                                                        PngPacking packing = PngPacking::Small);
[[nodiscard]] bool WritePngFile(int width, int height, int bits_per_pixel,
                                std::span<const std::uint8_t> pixels, const std::string& path);
[[nodiscard]] bool WriteImagePngFile(const CRV_Image& image, const std::string& path);
