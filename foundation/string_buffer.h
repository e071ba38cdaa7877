#pragma once

#include <cstdarg>
#include <string>
#include <string_view>

// A text of the program: names, keys, captions, paths. Always UTF-8.
using CRV_StringBuffer = std::string;

// False, and no change, for a null text.
bool StringBufferAssign(CRV_StringBuffer& buffer, const char* text);
bool StringBufferAssignWide(CRV_StringBuffer& buffer, const wchar_t* text);
void StringBufferAppendCString(CRV_StringBuffer& buffer, const char* text);

// Cuts the ending off a text that is longer than it; letter case counts.
bool StringBufferRemoveSuffix(CRV_StringBuffer& buffer, std::string_view suffix);

// Puts "_" for each blank and control character, so that the text can serve as a name in files.
void StringBufferReplaceUnsafeChars(CRV_StringBuffer& buffer);

// Replaces the text by a printf-style one of any length.
[[gnu::format(printf, 2, 3)]] bool StringBufferFormat(CRV_StringBuffer& buffer, const char* format,
                                                      ...);
// The same as a new text.
[[nodiscard, gnu::format(printf, 1, 2)]] std::string FormatText(const char* format, ...);
[[nodiscard]] std::string FormatTextArguments(const char* format, va_list arguments);

// Valid UTF-8 as it is, anything else read as code page 1252.
[[nodiscard]] std::string StringBufferToUtf8(const CRV_StringBuffer& buffer);

// The empty string for a null text.
[[nodiscard]] std::string StdStringFromCString(const char* text);
[[nodiscard]] std::wstring StdStringToWide(std::string_view text);
