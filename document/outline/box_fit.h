#pragma once

#include "foundation/draw_surface.h"
#include "foundation/point.h"

// Sets the surface up so that what lies at `position` in the given size (inches, but drawn in
// 1/96 inch) fills the box of pixels as far as its proportions allow, centred. Gives the scale.
double BoxFit(CRV_DrawSurface& surface, const CRV_IntRect& box, CRV_Point position, CRV_Point size);

// Keeps the surface's state, its scale included, and puts it back.
class DrawStateKeeper {
public:
    explicit DrawStateKeeper(CRV_DrawSurface& surface);
    ~DrawStateKeeper();
    DrawStateKeeper(const DrawStateKeeper&) = delete;
    DrawStateKeeper& operator=(const DrawStateKeeper&) = delete;

private:
    CRV_DrawSurface& surface_;
    double scale_;
};
