#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "foundation/draw_surface.h"

class CRV_VexoObject;

// As long as it lives, a page is being drawn. What its pictures have to know of each other.
class PageDrawing {
public:
    // The objects come from the back.
    explicit PageDrawing(std::vector<CRV_VexoObject*> objects = {});
    ~PageDrawing();
    PageDrawing(const PageDrawing&) = delete;
    PageDrawing& operator=(const PageDrawing&) = delete;

    // Another one for each page; 0 while none is drawn.
    [[nodiscard]] static unsigned Number();
    [[nodiscard]] static std::span<CRV_VexoObject* const> Objects();

    // The pixels that a picture was decoded into stay, because what is drawn next may show the
    // same. Of many, the latest. Does nothing while no page is drawn.
    static constexpr std::int64_t kMostPixels = std::int64_t{1} << 25;  // 128 MB
    static void KeepPixels(const std::shared_ptr<const CRV_DrawSurface>& pixels);

    // A picture can't be drawn: its file is gone, or there is no memory for it.
    static void NoteMissingPicture();
    [[nodiscard]] static bool LacksPicture();
};
