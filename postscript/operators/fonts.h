#pragma once

#include "postscript/interpreter.h"

// Text isn't imported, but programs look into their fonts: each is a small dictionary.
[[nodiscard]] PsObject PsMakeFont(CRV_PostscriptVM& vm, PsObject name);
bool PsFindFont(CRV_PostscriptVM& vm);
// As many glyph names as there are characters, all of the empty one.
bool PsEncoding(CRV_PostscriptVM& vm);
