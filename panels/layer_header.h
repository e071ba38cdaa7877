#pragma once

#include "platform/drawing/icon.h"
#include "toolkit/gdi_canvas.h"
#include "toolkit/self_drawn_control.h"

// The headings above the rows of the layers panel. It only shows.
class CRV_VexoControlLayerHeader : public SelfDrawnControl {
public:
    CRV_VexoControlLayerHeader();
    ~CRV_VexoControlLayerHeader() override;

    void Present() override;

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
