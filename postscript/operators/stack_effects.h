#pragma once

#include <utility>

#include "postscript/interpreter.h"

// Operators that only keep the operand stack right: nothing is printed, no font is drawn.

inline bool PsNoEffect(CRV_PostscriptVM&) {
    return true;
}

// Takes so many operands.
template <int Count>
bool PsTakeOnly(CRV_PostscriptVM& vm) {
    PsObject dropped;
    for (int i = 0; i < Count; ++i) {
        if (!vm.Take(dropped)) return false;
    }
    return true;
}

// Takes so many operands and gives one answer.
template <int Count, std::int32_t Answer>
bool PsAnswerInteger(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<Count>(vm)) return false;
    vm.Push(PsObject::Integer(Answer));
    return true;
}

template <int Count, bool Answer>
bool PsAnswerBoolean(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<Count>(vm)) return false;
    vm.Push(PsObject::Boolean(Answer));
    return true;
}

// Whether a point, or a user path, lies inside of what so many operands above it describe: never.
template <int Above>
bool PsAnswerOutside(CRV_PostscriptVM& vm) {
    PsObject place;
    if (!PsTakeOnly<Above>(vm) || !vm.Take(place)) return false;
    if (place.IsNumber() && !vm.Take(place)) return false;
    vm.Push(PsObject::Boolean(false));
    return true;
}

template <int Count>
bool PsAnswerNull(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<Count>(vm)) return false;
    vm.Push(PsObject());
    return true;
}

template <int Count>
bool PsAnswerDictionary(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<Count>(vm)) return false;
    vm.PushDictionary();
    return true;
}

template <int Count>
bool PsAnswerProcedure(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<Count>(vm)) return false;
    vm.PushArray({});
    vm.operands.Peek()->SetExecutable(true);
    return true;
}
