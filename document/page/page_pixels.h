#pragma once

#include <memory>

#include "foundation/draw_surface.h"

// As long as it lives, a page is being drawn: the pixels that its pictures were decoded into stay,
// because what is drawn next may show the same. Of many, the latest.
class PagePixels {
public:
    PagePixels();
    ~PagePixels();
    PagePixels(const PagePixels&) = delete;
    PagePixels& operator=(const PagePixels&) = delete;

    // Another one for each page; 0 while none is drawn.
    [[nodiscard]] static unsigned PageNumber();
    // Does nothing while no page is drawn.
    static void Keep(const std::shared_ptr<const CRV_DrawSurface>& pixels);

    // The file of a picture that was to be drawn is gone.
    static void MissPicture();
    [[nodiscard]] static bool LacksPicture();
};
