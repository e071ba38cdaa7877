#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
// needs the line above
#include <jpeglib.h>

#include <memory>
#include <span>
#include <vector>

// The colour profile that a JPEG file carries, put together from its markers; empty without a
// complete one. Ask the decoder to keep its APP2 markers before it reads the header.
[[nodiscard]] std::vector<std::uint8_t> ReadJpegIccProfile(const jpeg_decompress_struct& decoder);

// Red, green and blue for an ink colour when no profile tells more.
void CmykToRgbFallback(const std::uint8_t* cmyk, std::uint8_t* rgb);

// Turns ink colours into screen colours, by the picture's own profile where it has a usable one.
class CRV_CmykContext {
public:
    explicit CRV_CmykContext(std::span<const std::uint8_t> icc_profile);
    void ConvertRow(const std::uint8_t* cmyk, std::uint8_t* rgb, std::size_t pixels) const;

private:
    struct TransformRelease {
        void operator()(void* transform) const;
    };
    std::unique_ptr<void, TransformRelease> transform_;
};
