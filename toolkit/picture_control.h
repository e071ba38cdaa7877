#pragma once

#include "foundation/draw_surface.h"
#include "toolkit/self_drawn_control.h"

// A control whose picture has the size of its window; another size draws it anew.
class PictureControl : public SelfDrawnControl {
public:
    // Draws everything anew and shows it.
    void Refresh();
    void Present() override;

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    // Draws on the white picture.
    virtual void Draw(CRV_DrawSurface& picture) = 0;
    // The control has the focus by then.
    virtual void OnLeftButtonDown(int, int) {}

    CRV_DrawSurface picture_;
};
