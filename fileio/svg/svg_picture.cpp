#include "fileio/svg/svg_picture.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <string>
#include <system_error>
#include <utility>

#include "foundation/base64.h"
#include "objects/pictures/side_picture_store.h"
#include "platform/system/ascii.h"
#include "raster/jpeg_codec.h"
#include "raster/png_codec.h"

namespace {

// Cuts the beginning off, in any letter case; false when the text begins otherwise.
bool TakeStart(std::string_view& text, std::string_view start) {
    if (AsciiLower(text.substr(0, start.size())) != start) return false;
    text.remove_prefix(start.size());
    return true;
}

// "%20" stands for a blank, and so on.
std::string DecodePath(std::string_view link) {
    std::string path;
    for (std::size_t i = 0; i < link.size(); ++i) {
        int code = 0;
        const char* const digits = link.data() + i + 1;
        if (link[i] == '%' && i + 2 < link.size() &&
            std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            path += static_cast<char>(code);
            i += 2;
        } else {
            path += link[i];
        }
    }
    return path;
}

bool DecodeInside(std::string_view link, CRV_Image& picture) {
    if (!TakeStart(link, "image/jpeg;base64,") && !TakeStart(link, "image/jpg;base64,") &&
        !TakeStart(link, "image/png;base64,") && !TakeStart(link, ";base64,"))
        return false;
    // Some drawings call a JPEG a PNG, or don't say what it is.
    const std::vector<std::uint8_t> bytes = Base64DecodeToBuffer(link);
    if (DecodeJpegMemory(bytes, picture)) return true;
    CRV_ImagePng png;
    png.stay_transparent = true;
    if (!DecodePngMemory(bytes, png)) return false;
    picture = std::move(png);
    return true;
}

}  // namespace

std::size_t ReadSvgPicture(std::string_view link, CRV_Image& picture) {
    std::size_t size = link.size();
    if (TakeStart(link, "file://")) {
        link.remove_prefix(std::min(link.find_first_not_of('/'), link.size()));
        const std::string path = '/' + DecodePath(link);
        if (!PictureReadFile(path, picture)) return 0;
        std::error_code error;
        size = std::filesystem::file_size(path, error);
    } else if (!TakeStart(link, "data:") || !DecodeInside(link, picture)) {
        return 0;
    }
    picture.TurnUpright();
    return size;
}
