#include "document/object/text_object.h"

#include "document/object/object.h"
#include "platform/system/text_encoding.h"

std::string LetterForName(char32_t character) {
    constexpr char32_t kFirst = 0x21, kLast = 0x7D, kFirstBeyondAscii = 0xA1;
    std::string letter;
    if ((character < kFirst || character > kLast) && character < kFirstBeyondAscii) return "_";
    AppendUtf8(letter, character);
    return letter;
}

bool IsLetter(const CRV_VexoObject& object) {
    if (object.kind == ObjectKind::Glyph) return true;
    if (object.name.empty()) return false;
    std::size_t end = 0;
    static_cast<void>(NextUtf8Character(object.name, end));
    const std::string_view behind = std::string_view(object.name).substr(end);
    return behind.empty() || behind.starts_with("_(");  // a copy or a part, such as "a_(1)"
}
