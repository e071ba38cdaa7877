#pragma once

#include "postscript/interpreter.h"

// How lines look, under the names of the language and under those of drawing programs.

// Takes one number.
template <auto Member>
bool PsSet(CRV_PostscriptVM& vm) {
    return vm.Take(vm.Graphics().*Member);
}

// Lines are never dashed here.
inline bool PsSetDash(CRV_PostscriptVM& vm) {
    double offset = 0;
    PsHeld<PsArray> dashes;
    return vm.Take(offset, dashes);
}
