#pragma once

#include <optional>
#include <string>
#include <string_view>

// Texts are UTF-8 in the whole program. Older files and foreign ones hold single bytes of code
// page 1252; they are converted where they are read.

// The character of a code page 1252 byte; the five unused bytes stand for themselves.
[[nodiscard]] char32_t CodePage1252Character(unsigned char byte);
// The byte of a character, none for a character that the code page lacks.
[[nodiscard]] std::optional<unsigned char> CodePage1252Byte(char32_t character);

[[nodiscard]] bool IsValidUtf8(std::string_view text);
// Valid UTF-8 comes back as it is, anything else is read as code page 1252.
[[nodiscard]] std::string TextToUtf8(std::string_view text);
// A text in the encoding that it names itself ("shift_jis"); none for an unknown encoding and for a
// text that isn't in it.
[[nodiscard]] std::optional<std::string> TextFromEncoding(std::string_view text,
                                                          const std::string& encoding);

// A byte that goes on with the character before it.
[[nodiscard]] constexpr bool ContinuesCharacter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}
void AppendUtf8(std::string& text, char32_t character);
// The character at the position, which moves on to the next one. A damaged sequence gives U+FFFD
// and moves on by one byte.
[[nodiscard]] char32_t NextUtf8Character(std::string_view text, std::size_t& position);

[[nodiscard]] std::string Utf8FromUtf16(std::u16string_view text);
[[nodiscard]] std::string Utf8FromWide(std::wstring_view text);
[[nodiscard]] std::wstring WideFromUtf8(std::string_view text);

// Below 0, 0 or above 0, without regard to letter case in any script.
[[nodiscard]] int CompareIgnoringCase(std::string_view first, std::string_view second);
