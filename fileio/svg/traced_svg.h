#pragma once

#include <string>

#include "raster/trace/trace_bitmap_color.h"

// Writes a picture's outlines as a drawing in which each pixel is one unit. False when there are
// none to write, or the file can't be written; the old one then stands.
[[nodiscard]] bool TraceToSvgFile(const CRV_Image& image, const std::string& path,
                                  const TraceSettings& settings);
