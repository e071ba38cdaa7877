#pragma once

#include <cmath>
#include <string>

#include "document/object/object.h"
#include "foundation/number_text.h"
#include "foundation/string_buffer.h"

// What an imported drawing holds, as a text that tests compare: each object's name and colours, and
// its outline in internal units with at most two decimals. Groups have their members in brackets.
inline std::string DrawingText(const CRV_VexoObject* object) {
    if (!object) return "nothing";
    std::string text = object->name;
    if (object->IsGroup()) {
        text += '(';
        for (const CRV_VexoObject* const member : object->children)
            text += (text.back() == '(' ? "" : ", ") + DrawingText(member);
        return text + ')';
    }
    const auto color = [](ObjectColor value) {
        return FormatText("#%02x%02x%02x", ColorRed(value), ColorGreen(value), ColorBlue(value));
    };
    const ObjectAppearance& look = object->appearance;
    if (look.fill_type != FillType::None) text += " fill " + color(look.fill_color);
    if (look.stroke_type != StrokeType::None) text += " stroke " + color(look.stroke_color);
    const auto add_number = [&](double value) {
        AppendDouble(text, std::round(value * 100) / 100 + 0.0);
    };
    for (const auto& line : object->sub_paths) {
        text += line->closed ? " closed" : " open";
        for (const CRV_VexoPathNode& node : line->nodes) {
            text += node.IsControl() ? " ~" : " ";
            add_number(node.x);
            text += ',';
            add_number(node.y);
        }
    }
    return text;
}
