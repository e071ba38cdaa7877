#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>

#include "document/object/object_color.h"
#include "foundation/stored_words.h"
#include "foundation/xml_reader.h"

// An absent attribute or a word outside the table changes nothing.
template <class Enum>
void XmlReadWord(const CRV_XmlNodeHandle& element, std::string_view name,
                 std::span<const std::string_view> words, Enum& value) {
    TakeWord(words, XmlNodeGetValue(XmlAttributesFind(element, name)), value);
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
