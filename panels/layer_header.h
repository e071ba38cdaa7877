#pragma once

#include "toolkit/drawing/gdi_font.h"
#include "toolkit/drawing/resource_icon.h"
#include "toolkit/drawing/self_drawn_control.h"

// The headings above the rows of the layers panel. It only shows.
class CRV_VexoControlLayerHeader : public SelfDrawnControl {
public:
    CRV_VexoControlLayerHeader();

protected:
    void Paint(CRV_DrawSurface& picture) override;

private:
    ResourceIcon visible_;
    ResourceIcon locked_;
    CRV_GdiFont font_;
};
