#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "raster/image.h"

inline constexpr int kJpegQuality = 80;

// A picture from a JPEG file.
class CRV_ImageJpg : public CRV_Image {
public:
    [[nodiscard]] bool Load(const std::string& path) override;
};

// Decodes grey, colour and ink (CMYK) pictures into 24 bits; false, and the image as it was, for a
// damaged or cut-off file.
[[nodiscard]] bool DecodeJpegMemory(std::span<const std::uint8_t> bytes, CRV_Image& image,
                                    ImageDensity* density = nullptr);
// The same for a small view of a picture, which is much quicker: it comes with its longer side
// halved as often as that stays above `least_side`. `whole` gets the picture's own size.
[[nodiscard]] bool DecodeJpegReduced(std::span<const std::uint8_t> bytes, int least_side,
                                     CRV_Image& image, CRV_IntPoint& whole);
// Whether the file has a beginning and an end: pixels aren't read. `size` gets the picture's own.
[[nodiscard]] bool JpegIsWhole(std::span<const std::uint8_t> bytes, CRV_IntPoint& size);
// What the camera notes, by which programs bring the picture upright.
void JpegDropTurn(std::vector<std::uint8_t>& bytes);
[[nodiscard]] bool ProbeJpegMemory(std::span<const std::uint8_t> bytes);

// Empty when the image has no pixels or can't be encoded.
[[nodiscard]] std::vector<std::uint8_t> EncodeJpegMemory(const CRV_Image& image,
                                                         int quality = kJpegQuality);
[[nodiscard]] bool WriteJpegFile(const CRV_Image& image, const std::string& path);
