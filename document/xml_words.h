#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>

#include "document/object_color.h"
#include "foundation/xml_reader.h"

// Enumerations are stored as words; a table holds them by their codes. What stands for "mixed" has
// none and is never stored.

template <class Enum>
[[nodiscard]] std::string_view XmlWordOf(std::span<const std::string_view> words, Enum value) {
    const auto code = static_cast<std::size_t>(value);
    return code < words.size() ? words[code] : std::string_view();
}

// An absent attribute or a word outside the table changes nothing.
template <class Enum>
void XmlReadWord(const CRV_XmlNodeHandle& element, std::string_view name,
                 std::span<const std::string_view> words, Enum& value) {
    const std::string_view word = XmlNodeGetValue(XmlAttributesFind(element, name));
    const auto found = std::ranges::find(words, word);
    if (found != words.end()) value = static_cast<Enum>(found - words.begin());
}

// Some files have colours as signed numbers. False when the attribute is absent.
inline bool XmlReadColor(const CRV_XmlNodeHandle& element, std::string_view name,
                         ObjectColor& color) {
    double number = 0;
    if (!XmlReadAttribute(element, name, number)) return false;
    constexpr double kLowest = -2147483648.0, kHighest = 4294967295.0;
    color =
        static_cast<ObjectColor>(static_cast<std::int64_t>(std::clamp(number, kLowest, kHighest)));
    return true;
}
