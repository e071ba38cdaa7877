#pragma once

#include "raster/image.h"
#include "toolkit/drawing/self_drawn_control.h"

// Shows a picture in the middle of its window, shrunk to fit where it is larger.
class CRV_ControlImage : public SelfDrawnControl {
public:
    CRV_ControlImage();

    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;

    void SetBackground(COLORREF color) { background_ = color; }
    // Takes the picture away.
    void Fill();
    bool SetImage(const CRV_Image& image);

    // Where the picture is shown: never enlarged, its proportions kept, in the middle.
    [[nodiscard]] RECT GetImageRect() const;

protected:
    void Paint(CRV_DrawSurface& surface) override;

private:
    CRV_DrawSurface shown_;
    COLORREF background_ = 0;
};
