/*
 * Moves the head of a connected machine in one of two ways, which TakeHead chooses by the type of
 * the device. A stepping device gets one call for each jog, between a begin and an end of manual
 * control that are tied to the object's life. A running device is started once and is stopped
 * before it takes another direction. Both heads keep a reference to the device, so it must outlive
 * them.
 */
#include "cutdialogs/head_control.h"

#include "cutter/hpgl_device.h"
#include "cutter/silhouette_device.h"

namespace {

// Goes one step for each press.
class SteppingHead : public HeadControl {
public:
    explicit SteppingHead(CRV_VexoDeviceHpgl& device) : device_(device) {
        device_.BeginManualControl();
    }
    ~SteppingHead() override { device_.EndManualControl(); }
    // A copy would end manual control a second time.
    SteppingHead(const SteppingHead&) = delete;
    SteppingHead& operator=(const SteppingHead&) = delete;

    void Jog(JogDirection direction, int step) override {
        switch (direction) {
            case JogDirection::Up:
                return device_.JogUp(step);
            case JogDirection::Down:
                return device_.JogDown(step);
            case JogDirection::Right:
                return device_.JogRight(step);
            case JogDirection::Left:
                return device_.JogLeft(step);
            case JogDirection::None:
                break;
        }
    }

private:
    CRV_VexoDeviceHpgl& device_;
};

// Runs until it is stopped.
class RunningHead : public HeadControl {
public:
    explicit RunningHead(CRV_VexoDeviceSilhouette& device) : device_(device) {}
    ~RunningHead() override { Stop(); }
    RunningHead(const RunningHead&) = delete;
    RunningHead& operator=(const RunningHead&) = delete;

    void Jog(JogDirection direction, int) override {
        // A repeat of the direction that already runs must not restart it. None differs from a
        // running direction, so it goes on to Stop and starts nothing.
        if (direction == runs_) return;
        Stop();
        runs_ = direction;
        switch (direction) {
            case JogDirection::Up:
                return device_.JogUp();
            case JogDirection::Down:
                return device_.JogDown();
            case JogDirection::Right:
                return device_.JogRight();
            case JogDirection::Left:
                return device_.JogLeft();
            case JogDirection::None:
                break;
        }
    }
    void Stop() override {
        // With nothing running the device gets no stop, so Jog and the destructor can call this at
        // any time.
        if (runs_ != JogDirection::None) device_.JogStop();
        runs_ = JogDirection::None;
    }

private:
    CRV_VexoDeviceSilhouette& device_;
    JogDirection runs_ = JogDirection::None;
};

}  // namespace

std::unique_ptr<HeadControl> TakeHead(CRV_VexoDevice& device) {
    if (auto* const stepping = dynamic_cast<CRV_VexoDeviceHpgl*>(&device))
        return std::make_unique<SteppingHead>(*stepping);
    if (auto* const running = dynamic_cast<CRV_VexoDeviceSilhouette*>(&device))
        return std::make_unique<RunningHead>(*running);
    return nullptr;
}
