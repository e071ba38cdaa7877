#pragma once

#include <memory>

#include "cutter/cutter_brand.h"
#include "foundation/draw_surface.h"

class CRV_VexoDocument;

// The machine around the mat in the preview of a cut. Its drawings lie in the mat's coordinates,
// 1/96 inch, in which the mat itself begins at the margins.
class CRV_VexoControlCutPreview_Cutter {
public:
    virtual ~CRV_VexoControlCutPreview_Cutter() = default;

    // What of it is hidden by the mat, and what hides the mat.
    virtual void DrawBack(CRV_DrawSurface& surface) const = 0;
    virtual void DrawFront(CRV_DrawSurface& surface) const = 0;

    // Room for the machine beside the mat; inches.
    double left_margin = 0;
    double top_margin = 0;
    bool turns_objects = false;  // it cuts them upside down
};

// Null for machines without drawings.
[[nodiscard]] std::unique_ptr<CRV_VexoControlCutPreview_Cutter> MakeMachinePicture(
    MachineView view, const CRV_VexoDocument& document);
