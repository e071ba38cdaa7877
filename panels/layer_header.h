#pragma once

#include "platform/icon.h"
#include "toolkit/control.h"
#include "toolkit/gdi_canvas.h"

// The headings above the rows of the layers panel. It only shows.
class CRV_VexoControlLayerHeader : public CRV_Control {
public:
    CRV_VexoControlLayerHeader();
    ~CRV_VexoControlLayerHeader() override;

    void Present();

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Render(int width, int height);

    HICON visible_ = nullptr;
    HICON locked_ = nullptr;
    CRV_GdiCanvas canvas_;
    CRV_GdiFont font_;
};
