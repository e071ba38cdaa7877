#pragma once

#include <string_view>

class CRV_Image;

// Reads the picture that an image element links to: one inside the drawing, or a file named in
// full. False for all others, and when it can't be read.
[[nodiscard]] bool ReadSvgPicture(std::string_view link, CRV_Image& picture);
