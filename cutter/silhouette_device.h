#pragma once

#include "cutter/gpgl_device.h"

// The Silhouette cutters. Their head runs on while the user holds a key, and they find the marks of
// a printed page when they are asked to.
class CRV_VexoDeviceSilhouette : public CRV_VexoDeviceGpgl {
public:
    using CRV_VexoDeviceGpgl::CRV_VexoDeviceGpgl;

    // For a machine that is connected. The head moves until it is stopped.
    void JogLeft() { Jog(8); }
    void JogRight() { Jog(4); }
    void JogUp() { Jog(2); }
    void JogDown() { Jog(1); }
    void JogStop() { SendJog(0); }

    // Looks for the marks of the mat: where the user has led the head, or else all over the page.
    [[nodiscard]] bool SearchRegMarks(CRV_VexoProgress* jobProgress);

protected:
    void AdjustOrigin(const CutPlan& plan) override;
    void SendTestMove() override;
    [[nodiscard]] virtual MarkAnswer Search(bool headIsPlaced);

    // Speed and pressure of the material.
    void AppendMaterial();
    // Starts the search, and waits for what the machine finds.
    [[nodiscard]] MarkAnswer SendSearch(std::string_view command);

private:
    void Jog(char direction);
    void SendJog(char direction);

    int jogCount_ = 0;
};

// The newer models, which can be told more of the marks.
class CRV_VexoDeviceSilhouetteCameo : public CRV_VexoDeviceSilhouette {
public:
    using CRV_VexoDeviceSilhouette::CRV_VexoDeviceSilhouette;

protected:
    void SendTestMove() override;
    MarkAnswer Search(bool headIsPlaced) override;
};
