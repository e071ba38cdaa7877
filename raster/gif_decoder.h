#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "raster/image.h"

enum class GifError {
    None = 0,  // also for pictures that contradict themselves
    NoData = 1,
    EndsEarly = 2,
    NotGif = 3,
    NoColorTable = 4
};

// Draws every frame of the file over the ones before it, into one opaque 24-bit picture. False, and
// the image as it was, for anything damaged.
[[nodiscard]] bool GifDecodeFile(const std::string& path, CRV_Image& image,
                                 GifError* error = nullptr);
[[nodiscard]] bool GifDecodeMemory(std::span<const std::uint8_t> bytes, CRV_Image& image,
                                   GifError* error = nullptr);

// True when the file starts as a GIF file does.
[[nodiscard]] bool GifProbeFile(const std::string& path);
