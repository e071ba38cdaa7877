#pragma once

class CRV_PostscriptVM;

// What builds a path, under the names of the language and under those of drawing programs. All take
// whatever stands on the stack for numbers.
bool PsMoveTo(CRV_PostscriptVM& vm);
bool PsLineTo(CRV_PostscriptVM& vm);
bool PsCurveTo(CRV_PostscriptVM& vm);
bool PsRelativeMoveTo(CRV_PostscriptVM& vm);
bool PsRelativeLineTo(CRV_PostscriptVM& vm);
bool PsRelativeCurveTo(CRV_PostscriptVM& vm);
bool PsClosePath(CRV_PostscriptVM& vm);
