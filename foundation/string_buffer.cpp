#include "foundation/string_buffer.h"

#include <cstdarg>
#include <cstdio>

#include "platform/system/text_encoding.h"

std::string FormatTextArguments(const char* format, va_list arguments) {
    va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    if (length <= 0) return {};
    std::string text(static_cast<std::size_t>(length), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}

bool StringBufferAssign(CRV_StringBuffer& buffer, const char* text) {
    if (text == nullptr) return false;
    buffer = text;
    return true;
}

bool StringBufferAssignWide(CRV_StringBuffer& buffer, const wchar_t* text) {
    if (text == nullptr) return false;
    buffer = Utf8FromWide(text);
    return true;
}

void StringBufferAppendCString(CRV_StringBuffer& buffer, const char* text) {
    if (text != nullptr) buffer += text;
}

bool StringBufferRemoveSuffix(CRV_StringBuffer& buffer, std::string_view suffix) {
    if (buffer.size() <= suffix.size() || !buffer.ends_with(suffix)) return false;
    buffer.resize(buffer.size() - suffix.size());
    return true;
}

void StringBufferReplaceUnsafeChars(CRV_StringBuffer& buffer) {
    const std::string text = TextToUtf8(buffer);
    buffer.clear();
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = NextUtf8Character(text, position);
        constexpr char32_t kDelete = 0x7F, kNoBreakSpace = 0xA0;
        const bool safe = character > ' ' && (character < kDelete || character > kNoBreakSpace);
        AppendUtf8(buffer, safe ? character : U'_');
    }
}

bool StringBufferFormat(CRV_StringBuffer& buffer, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    buffer = FormatTextArguments(format, arguments);
    va_end(arguments);
    return true;
}

std::string FormatText(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatTextArguments(format, arguments);
    va_end(arguments);
    return text;
}

std::string StringBufferToUtf8(const CRV_StringBuffer& buffer) {
    return TextToUtf8(buffer);
}

std::string StdStringFromCString(const char* text) {
    return text == nullptr ? "" : text;
}

std::wstring StdStringToWide(std::string_view text) {
    return WideFromUtf8(text);
}
