/*
 * Converts text between UTF-8, code page 1252, UTF-16, wide strings and the encodings that iconv
 * knows. Decode is the strict UTF-8 reader under IsValidUtf8 and NextUtf8Character; AppendUtf8 is
 * the writer that the code page, UTF-16 and wide conversions share. Damaged UTF-8 or UTF-16
 * becomes U+FFFD in those conversions, whereas IsValidUtf8 and TextFromEncoding report damage to
 * the caller.
 */
#include "platform/system/text_encoding.h"

#include <iconv.h>

#include <QString>
#include <algorithm>
#include <array>

namespace {

constexpr char32_t kReplacement = 0xFFFD;

// Bytes 0x80 to 0x9F; the rest of the code page is Latin-1.
constexpr std::array<char32_t, 32> kHighControls = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

bool IsAscii(std::string_view text) {
    return std::none_of(text.begin(), text.end(), [](char c) { return (c & 0x80) != 0; });
}

// The character of a whole and shortest sequence, with its length; length 0 for a damaged one.
struct Decoded {
    char32_t character;
    std::size_t length;
};

Decoded Decode(std::string_view text) {
    // The text must not be empty; both callers check that first.
    const auto first = static_cast<unsigned char>(text[0]);
    if (first < 0x80) return {first, 1};
    const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    // Bytes 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only begin overlong forms,
    // and those above 0xF4 would pass 0x10FFFF.
    if (first < 0xC2 || first > 0xF4 || text.size() < length) return {kReplacement, 0};
    // Keeps the lead byte's own bits: E2 82 AC has length 3 and mask 0x0F, so the value grows from
    // 2 to 0x82 to 0x20AC.
    char32_t character = first & (0x7FU >> length);
    for (std::size_t i = 1; i < length; ++i) {
        if (!ContinuesCharacter(text[i])) return {kReplacement, 0};
        character = character << 6 | (text[i] & 0x3FU);
    }
    // Indexed by length: three bytes must give at least 0x800, or a shorter form exists.
    constexpr std::array<char32_t, 5> kSmallest = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = character >= 0xD800 && character < 0xE000;
    if (character < kSmallest[length] || surrogate || character > 0x10FFFF) {
        return {kReplacement, 0};
    }
    return {character, length};
}

}  // namespace

char32_t CodePage1252Character(unsigned char byte) {
    return byte >= 0x80 && byte < 0xA0 ? kHighControls[byte - 0x80] : byte;
}

std::optional<unsigned char> CodePage1252Byte(char32_t character) {
    if (character < 0x80 || (character >= 0xA0 && character < 0x100)) {
        return static_cast<unsigned char>(character);
    }
    // 0x20AC is at place 0 and gives 0x80. 0x81 stands for itself in the table and survives both
    // ways, while U+0080 has no byte.
    const auto found = std::find(kHighControls.begin(), kHighControls.end(), character);
    if (found == kHighControls.end()) return std::nullopt;
    return static_cast<unsigned char>(0x80 + (found - kHighControls.begin()));
}

bool IsValidUtf8(std::string_view text) {
    while (!text.empty()) {
        const Decoded next = Decode(text);
        if (next.length == 0) return false;
        text.remove_prefix(next.length);
    }
    return true;
}

std::string TextToUtf8(std::string_view text) {
    // Code page text that happens to form valid UTF-8 is taken as UTF-8; a single bad sequence
    // makes the whole text count as code page 1252.
    if (IsAscii(text) || IsValidUtf8(text)) return std::string(text);
    std::string converted;
    converted.reserve(text.size() * 2);
    for (const char byte : text) {
        AppendUtf8(converted, CodePage1252Character(static_cast<unsigned char>(byte)));
    }
    return converted;
}

std::optional<std::string> TextFromEncoding(std::string_view text, const std::string& encoding) {
    const iconv_t converter = iconv_open("UTF-8", encoding.c_str());
    if (converter == reinterpret_cast<iconv_t>(-1)) return std::nullopt;
    std::string converted(text.size() * 4, '\0');  // no byte gives more
    char* from = const_cast<char*>(text.data());   // only read
    std::size_t left = text.size();
    char* to = converted.data();
    std::size_t room = converted.size();
    const bool whole =
        iconv(converter, &from, &left, &to, &room) != static_cast<std::size_t>(-1) && left == 0;
    iconv_close(converter);
    converted.resize(converted.size() - room);
    return whole ? std::optional(std::move(converted)) : std::nullopt;
}

void AppendUtf8(std::string& text, char32_t character) {
    if (character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) {
        character = kReplacement;
    }
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    // For 0x20AC more is 2: 0xFF00 >> 3 has 0xE0 as its low byte, and with the top bits, 2, the
    // lead byte is 0xE2.
    text += static_cast<char>((0xFF00U >> (more + 1) & 0xFFU) | character >> (6 * more));
    for (int i = more - 1; i >= 0; --i) {
        text += static_cast<char>(0x80 | (character >> (6 * i) & 0x3F));
    }
}

char32_t NextUtf8Character(std::string_view text, std::size_t& position) {
    if (position >= text.size()) return 0;
    const Decoded next = Decode(text.substr(position));
    // Steps over one byte of a damaged sequence, so that loops over the text end. The 0 returned
    // at the end can also be a real zero character; position tells them apart.
    position += std::max<std::size_t>(next.length, 1);
    return next.character;
}

std::string Utf8FromUtf16(std::u16string_view text) {
    std::string converted;
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        const bool pair = character >= 0xD800 && character < 0xDC00 && i + 1 < text.size() &&
                          text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000;
        // D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600. A half without its partner goes on
        // alone and becomes U+FFFD.
        if (pair) character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00U);
        AppendUtf8(converted, character);
    }
    return converted;
}

std::string Utf8FromWide(std::wstring_view text) {
    std::string converted;
    for (const wchar_t character : text) AppendUtf8(converted, static_cast<char32_t>(character));
    return converted;
}

std::wstring WideFromUtf8(std::string_view text) {
    std::wstring converted;
    for (std::size_t position = 0; position < text.size();) {
        converted += static_cast<wchar_t>(NextUtf8Character(text, position));
    }
    return converted;
}

int CompareIgnoringCase(std::string_view first, std::string_view second) {
    const auto wide = [](std::string_view text) {
        return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
    };
    // The result is below, equal to or above 0; going through QString matches letters beyond ASCII
    // too.
    return wide(first).compare(wide(second), Qt::CaseInsensitive);
}
