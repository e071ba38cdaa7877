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

// The UTF-8 form for which old writers took every name to be in that code page.
std::string FromCodePage1252(std::string_view bytes) {
    std::string text;
    for (const char byte : bytes)
        AppendUtf8(text, CodePage1252Character(static_cast<unsigned char>(byte)));
    return text;
}

}  // namespace

bool IsCheckNumberOf(std::uint32_t number, std::string_view stored_name) {
    const std::string utf8 = TextToUtf8(stored_name);
    // It was counted with the length that the name had before.
    const std::string counted = FromCodePage1252(stored_name).substr(0, stored_name.size());
    return number == Crc32String(stored_name) || number == Crc32String(utf8) ||
           number == Crc32String(counted) || number == Crc32String(ToCodePage1252(utf8));
}
