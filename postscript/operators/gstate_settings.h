#pragma once

#include "postscript/interpreter.h"

// How lines look, under the names of the language and under those of drawing programs.

// Takes one number.
template <auto Member>
bool PsSet(CRV_PostscriptVM& vm) {
    return vm.Take(vm.Graphics().*Member);
}

inline bool PsSetDash(CRV_PostscriptVM& vm) {
    double offset = 0;
    PsHeld<PsArray> lengths;
    if (!vm.Take(offset, lengths)) return false;
    PaintedDashes dashes;
    for (std::size_t i = 0; i < lengths->Size(); ++i)
        if (!dashes.Add((*lengths)[i].ToReal())) break;
    vm.Graphics().dashes = dashes;
    vm.Graphics().dash_offset = offset;
    return true;
}

inline bool PsEndClipping(CRV_PostscriptVM& vm) {
    vm.EndClipping();
    return true;
}
