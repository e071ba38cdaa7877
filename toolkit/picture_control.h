#pragma once

#include "foundation/draw_surface.h"
#include "toolkit/control.h"

// A control that draws itself. Its picture is kept in memory and copied to the window whenever it
// needs painting; another size draws it anew.
class PictureControl : public CRV_Control {
public:
    // Draws everything anew and shows it.
    void Refresh();
    // Copies the picture to the window.
    void Present() const;

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    // Draws on the white picture.
    virtual void Draw(CRV_DrawSurface& picture) = 0;
    // The control has the focus by then.
    virtual void OnLeftButtonDown(int, int) {}

    // What shows until the control has drawn itself.
    [[nodiscard]] static HBRUSH Background();

    CRV_DrawSurface picture_;
};
