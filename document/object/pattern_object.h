#pragma once

#include "document/object/object.h"

// The tiles that fill an outline. They are painted by a higher room; an object only moves them to
// its place and clips them to its outline.
class CRV_VexoPatternObject : public CRV_VexoObject {
public:
    virtual void PaintTiles(CRV_DrawSurface& surface) = 0;
    virtual void PaintForPrint(CRV_DrawSurface& surface) = 0;
};
