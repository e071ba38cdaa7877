#pragma once

#include <memory>

#include "document/object/pattern_object.h"
#include "foundation/draw_surface.h"

class CRV_VexoObject;

// The picture that fills an object, repeated in tiles from the top left corner of the box around
// its nodes and handles on.
class CRV_VexoObjectPattern : public CRV_VexoPatternObject {
public:
    CRV_VexoObjectPattern(const CRV_VexoPatternFill& fill, CRV_VexoObject& owner)
        : fill_(fill), owner_(owner) {}

    [[nodiscard]] const CRV_VexoPatternFill& GetFill() const override { return fill_; }
    void PaintTiles(CRV_DrawSurface& surface) override;
    void PaintForPrint(CRV_DrawSurface& surface) override;

private:
    void Paint(CRV_DrawSurface& surface, const CRV_DrawSurface& cell) const;

    CRV_VexoPatternFill fill_;
    CRV_VexoObject& owner_;
    std::shared_ptr<CRV_DrawSurface> cell_;  // the last one that was painted with
};
