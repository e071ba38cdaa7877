#include "foundation/progress.h"

void CRV_VexoProgress::Reset() {
    cancelled = false;
    paused = false;
    pause_pending = false;
    done = false;
    SetPosition(0);
    SetStatusText("");
    cancel_allowed = false;
    pause_allowed = false;
    option_a = false;
    option_b = false;
}

void CRV_VexoProgress::HidePause() {
    pause_hidden = true;
    pause_allowed = false;
}
