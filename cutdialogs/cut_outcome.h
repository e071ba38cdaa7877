#pragma once

#include "cutter/device.h"
#include "toolkit/windows/window_ref.h"

// How a job on the machine has ended.
struct CutOutcome {
    bool succeeded = false;
    bool cancelled = false;
    CutError error = CutError::None;
};

// The number of the text that tells it.
[[nodiscard]] int GetCutOutcomeText(const CutOutcome& outcome);
void ShowCutOutcome(WindowRef owner, const CutOutcome& outcome);
