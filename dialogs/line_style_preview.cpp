/*
 * Paints one style, or a plain line without one, as level strokes on a grey ground.
 */
#include "dialogs/line_style_preview.h"

#include "toolkit/drawing/gdi_canvas.h"

CRV_VexoControlLineStylePreview::CRV_VexoControlLineStylePreview()
    : SelfDrawnControl("WNDCLASS_CONTROLLINESTYLE") {}

void CRV_VexoControlLineStylePreview::SetLineStyle(const CRV_VexoLineStyle* style) {
    style_ = style;
    // Drawn again even for the same pointer, as the style behind it may have changed.
    Redraw();
}

void CRV_VexoControlLineStylePreview::Paint(CRV_DrawSurface& picture) {
    constexpr int kMargin = 4;
    constexpr COLORREF kGrey = RGB(128, 128, 128);
    const int width = picture.Width();
    const int height = picture.Height();
    // The plain line, replaced when there is a style: at 200 by 40 it runs from 4 to 196 at height
    // 20.
    std::vector<LineStyleSampleDash> dashes{{kMargin, width - kMargin, height / 2}};
    if (style_) dashes = LineStyleSample(*style_, 0, 0, width, height);
    CRV_GdiCanvas canvas(picture);
    canvas.Fill(kGrey);
    for (const LineStyleSampleDash& dash : dashes) {
        canvas.MoveTo(dash.x1, dash.y);
        canvas.LineTo(dash.x2, dash.y);
    }
}
