#pragma once

#include <atomic>
#include <memory>
#include <thread>

#include "cutter/device.h"

class CRV_VexoCutterSettings;
class CRV_VexoDocument;
class CRV_VexoProgress;

// The cut that is going on, or the last one: what the window, the dialogs and the cutting thread
// share. Everything is set before the thread starts; the thread writes `succeeded` alone.
struct CutJobBlock {
    std::unique_ptr<CRV_VexoDevice> device;  // a new one for each cut
    CRV_VexoProgress* progress = nullptr;
    CRV_VexoDocument* document = nullptr;
    CRV_VexoCutterSettings* settings = nullptr;
    std::thread thread;
    std::atomic<bool> succeeded = false;
};
