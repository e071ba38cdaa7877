/*
 * Turns a character into UTF-8 for a name; those up to 0x20 and from 0x7E to 0xA0 become an
 * underscore.
 */
#include "document/object/text_object.h"

#include "platform/system/text_encoding.h"

std::string LetterForName(char32_t character) {
    constexpr char32_t kFirst = 0x21, kLast = 0x7D, kFirstBeyondAscii = 0xA1;
    std::string letter;
    if ((character < kFirst || character > kLast) && character < kFirstBeyondAscii) return "_";
    AppendUtf8(letter, character);
    return letter;
}
