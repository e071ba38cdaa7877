#pragma once

#include <cstddef>
#include <string_view>

class CRV_Image;

// Reads the picture that an image element links to, upright: one inside the drawing, or a file
// named in full. Gives the size of its file; 0 for all others, and when it can't be read.
[[nodiscard]] std::size_t ReadSvgPicture(std::string_view link, CRV_Image& picture);
