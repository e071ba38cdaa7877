#pragma once

class CRV_PostscriptVM;

// Runs the program in its text, and lets the comments that tell how a document is made up steer it:
// a failure in what prepares the pages costs the rest of that section, and what can't be drawn is
// passed over. Runs nothing of a file that isn't such a document. False for one that fails before
// its end.
[[nodiscard]] bool PsRunDocument(CRV_PostscriptVM& vm);
