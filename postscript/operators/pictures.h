#pragma once

class CRV_PostscriptVM;

// Pictures aren't imported: these only take their operands and their data.
bool PsPassImage(CRV_PostscriptVM& vm);
bool PsPassMask(CRV_PostscriptVM& vm);
bool PsPassColorImage(CRV_PostscriptVM& vm);
