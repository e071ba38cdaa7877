#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <thread>

#include "cutter/device.h"

class CRV_VexoProgress;

// The cut that is going on, or the last one. The device is replaced for every cut; whoever does so
// joins the thread first, which uses it.
struct CutJobBlock {
    CutJobBlock() = default;
    ~CutJobBlock();
    CutJobBlock(const CutJobBlock&) = delete;
    CutJobBlock& operator=(const CutJobBlock&) = delete;

    std::unique_ptr<CRV_VexoDevice> device;
    std::function<bool(CRV_VexoProgress&)> work;  // what the thread does with the device
    std::thread thread;
    std::atomic<bool> succeeded = false;  // written by the thread before it says that it is done
};

// Does the block's work on a thread of its own. Ends the progress when it is done.
void StartCutJobThread(CutJobBlock& job, CRV_VexoProgress& progress);
// At once when the progress was done already.
void JoinCutJobThread(CutJobBlock& job);
