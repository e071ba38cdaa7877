#pragma once

#include "document/object/object_settings.h"

struct CRV_DrawSurface;

// The tiles that fill an outline. They are painted by a higher room; the object clips them to its
// outline.
class CRV_VexoPatternObject {
public:
    virtual ~CRV_VexoPatternObject() = default;
    CRV_VexoPatternObject(const CRV_VexoPatternObject&) = delete;
    CRV_VexoPatternObject& operator=(const CRV_VexoPatternObject&) = delete;

    [[nodiscard]] virtual const CRV_VexoPatternFill& GetFill() const = 0;
    virtual void PaintTiles(CRV_DrawSurface& surface) = 0;
    // The same from the picture in its full size.
    virtual void PaintForPrint(CRV_DrawSurface& surface) = 0;

protected:
    CRV_VexoPatternObject() = default;
};
