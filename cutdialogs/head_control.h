#pragma once

#include <memory>

#include "cutdialogs/blade_mover.h"

class CRV_VexoDevice;

// The head of a machine that is connected, while the user moves it. At the end it is home again,
// and the machine ready for a job.
class HeadControl {
public:
    virtual ~HeadControl() = default;
    virtual void Jog(JogDirection direction, int step) = 0;
    virtual void Stop() {}
};

// Null for a machine that can't be led.
[[nodiscard]] std::unique_ptr<HeadControl> TakeHead(CRV_VexoDevice& device);
