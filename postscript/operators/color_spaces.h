#pragma once

#include "postscript/interpreter.h"

// Takes as many operands as a colour of that space has parts, and makes them the current colour.
[[nodiscard]] bool PsTakeColor(CRV_PostscriptVM& vm, const PsObject& space);
