#pragma once

#include "raster/image.h"
#include "toolkit/control.h"
#include "toolkit/gdi_canvas.h"

// Shows a picture in the middle of its window, shrunk to fit where it is larger.
class CRV_ControlImage : public CRV_Control {
public:
    CRV_ControlImage();

    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;
    bool DestroyWindow() override;

    void SetBackground(COLORREF color) { background_ = color; }
    // Takes the picture away; the colour stays for later.
    void Fill(bool repaint = true);
    void Fill(COLORREF color);
    bool SetImage(const CRV_Image& image);

    // Where the picture is shown.
    [[nodiscard]] const RECT& GetImageRect() const { return destination_; }

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Reset();
    void Repaint();
    void Paint();

    CRV_GdiCanvas back_buffer_;
    CRV_GdiCanvas picture_;
    RECT source_;
    RECT destination_;
    COLORREF background_ = 0;
};
