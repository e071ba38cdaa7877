#include "fileio/packages/stored_name.h"

#include <string>

#include "foundation/crc32.h"
#include "platform/system/text_encoding.h"

namespace {

std::string ToCodePage1252(std::string_view text) {
    std::string bytes;
    for (std::size_t at = 0; at < text.size();)
        bytes += static_cast<char>(CodePage1252Byte(NextUtf8Character(text, at)).value_or('?'));
    return bytes;
}

}  // namespace

bool IsCheckNumberOf(std::uint32_t number, std::string_view stored_name) {
    const std::string utf8 = TextToUtf8(stored_name);
    // A name that grows on its way to UTF-8 was counted with its old length.
    const std::string_view counted = std::string_view(utf8).substr(0, stored_name.size());
    return number == Crc32String(stored_name) || number == Crc32String(utf8) ||
           number == Crc32String(counted) || number == Crc32String(ToCodePage1252(utf8));
}
