#pragma once

#include <memory>

#include "document/object/object.h"
#include "raster/image.h"
#include "toolkit/drawing/self_drawn_control.h"

// Shows the outlines found in a picture where they lie in it.
class CRV_VexoControlAutotracePreview : public SelfDrawnControl {
public:
    CRV_VexoControlAutotracePreview();

    // The picture, which also tells the size that the window shows. Takes the outlines away.
    void SetSourceImage(const CRV_Image& image);
    struct View {
        bool filled = false;
        bool nodes = false;
        bool picture = false;
    };
    void SetView(const View& view);
    // In the picture's pixels, one unit each; none for no outlines.
    void SetResult(std::unique_ptr<CRV_VexoObject> outlines, const View& view);

protected:
    void Paint(CRV_DrawSurface& picture) override;

private:
    void PaintSource(CRV_DrawSurface& picture) const;

    CRV_DrawSurface source_;  // at most as large as a screen
    CRV_Point size_;          // of the picture in pixels
    std::unique_ptr<CRV_VexoObject> outlines_;
    View view_;
};
