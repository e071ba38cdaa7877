#pragma once

#include "document/line_style_library.h"
#include "toolkit/control.h"

// A piece of line in a style; a plain line without one.
class CRV_VexoControlLineStylePreview : public CRV_Control {
public:
    CRV_VexoControlLineStylePreview();

    // The style must live as long as it is shown.
    void SetLineStyle(const CRV_VexoLineStyle* style);
    // Paints at once.
    void Invalidate() override;

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Paint() const;

    const CRV_VexoLineStyle* style_ = nullptr;
};
