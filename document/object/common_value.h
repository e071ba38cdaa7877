#pragma once

#include "document/object/object.h"

// The value that all the objects share, by one of their getters. Empty groups have no say. When the
// objects differ, `value` is that of the first.
template <class Objects, class Value, class Same>
ValueAnswer CommonValue(const Objects& objects, Value& value,
                        ValueAnswer (CRV_VexoObject::*get)(Value&) const, Same&& same) {
    bool found = false;
    for (const CRV_VexoObject* object : objects) {
        Value other{};
        const ValueAnswer answer = (object->*get)(other);
        if (answer == ValueAnswer::Nothing) continue;
        if (!found) value = other;
        if (answer == ValueAnswer::Differs || !same(value, other)) return ValueAnswer::Differs;
        found = true;
    }
    return found ? ValueAnswer::Common : ValueAnswer::Nothing;
}

template <class Objects, class Value>
ValueAnswer CommonValue(const Objects& objects, Value& value,
                        ValueAnswer (CRV_VexoObject::*get)(Value&) const) {
    return CommonValue(objects, value, get, [](const Value& a, const Value& b) { return a == b; });
}

// Pens are the same by their id.
inline bool IsSamePen(const CRV_VexoStrokePen* a, const CRV_VexoStrokePen* b) {
    return a && b ? a->id == b->id : a == b;
}
