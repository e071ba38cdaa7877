#pragma once

#include "document/style/line_style_library.h"
#include "toolkit/drawing/self_drawn_control.h"

// A piece of line in a style; a plain line without one.
class CRV_VexoControlLineStylePreview : public SelfDrawnControl {
public:
    CRV_VexoControlLineStylePreview();

    // The style must live as long as it is shown.
    void SetLineStyle(const CRV_VexoLineStyle* style);

protected:
    void Paint(CRV_DrawSurface& picture) override;

private:
    const CRV_VexoLineStyle* style_ = nullptr;
};
