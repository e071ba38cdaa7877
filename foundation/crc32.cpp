#include "foundation/crc32.h"

#include <zlib.h>

#include "platform/system/ascii.h"

std::uint32_t Crc32Buffer(std::span<const std::uint8_t> bytes) {
    return static_cast<std::uint32_t>(crc32_z(0, bytes.data(), bytes.size()));
}

std::uint32_t Crc32String(std::string_view text) {
    return Crc32Buffer(AsBytes(text));
}
