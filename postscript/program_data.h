#pragma once

#include <cstdint>
#include <vector>

#include "postscript/interpreter.h"

// Pictures and fonts stand as data in the text of a program. Nothing of them is drawn, but whoever
// uses them must move the program on to what follows them.

// Behind the data that a filter would decode; does nothing the second time.
void PsSkipData(CRV_PostscriptVM& vm, PsFile& file);

// Runs a program that stands there as data, up to their end. False when one of its objects fails.
// One that is encoded is passed over.
[[nodiscard]] bool PsRunData(CRV_PostscriptVM& vm, PsFile& file);

// Up to the word that follows a font's encrypted part.
void PsSkipEncrypted(CRV_PostscriptVM& vm);

// Takes so many bytes from each source: from the program's text or whatever its procedure reads.
// False when such a procedure asks to leave.
[[nodiscard]] bool PsSkipPicture(CRV_PostscriptVM& vm, const std::vector<PsObject>& sources,
                                 std::uint64_t bytes);
