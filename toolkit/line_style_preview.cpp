#include "toolkit/line_style_preview.h"

#include "platform/drawing/device_context.h"

CRV_VexoControlLineStylePreview::CRV_VexoControlLineStylePreview() {
    RegisterControlClass("WNDCLASS_CONTROLLINESTYLE", Background(), CS_DBLCLKS);
}

bool CRV_VexoControlLineStylePreview::OnAttached() {
    StoreInWindow();
    return true;
}

void CRV_VexoControlLineStylePreview::SetLineStyle(const CRV_VexoLineStyle* style) {
    style_ = style;
    Invalidate();
}

void CRV_VexoControlLineStylePreview::Invalidate() {
    CRV_Control::Invalidate();
    Update();
}

void CRV_VexoControlLineStylePreview::Present() {
    constexpr int kMargin = 4;
    RECT client;
    GetClientRect(client);
    const HDC dc = GetDC(GetHandle());
    FillRect(dc, client, static_cast<HBRUSH>(GetStockObject(GRAY_BRUSH)));
    std::vector<LineStyleSampleDash> dashes{{kMargin, client.right - kMargin, client.bottom / 2}};
    if (style_) dashes = LineStyleSample(*style_, 0, 0, client.right, client.bottom);
    for (const LineStyleSampleDash& dash : dashes) {
        MoveToEx(dc, dash.x1, dash.y);
        LineTo(dc, dash.x2, dash.y);
    }
    ReleaseDC(GetHandle(), dc);
}
