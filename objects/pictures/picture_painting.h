#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "document/page/page_drawing.h"
#include "foundation/draw_surface.h"
#include "foundation/matrix.h"
#include "foundation/point.h"

class CRV_Image;

// The pixels as something to paint with, reduced where nothing could paint with so many; none when
// there is no room for them.
[[nodiscard]] std::shared_ptr<CRV_DrawSurface> PictureMakeSurface(const CRV_Image& picture);
// The same pixels for a small view, with a longer side of that length.
[[nodiscard]] std::shared_ptr<CRV_DrawSurface> PictureReduceSurface(
    std::shared_ptr<CRV_DrawSurface> pixels, int longer_side);

// Pixels by what they show: made once for all that show it at the same time.
template <class Key>
class SharedPixels {
public:
    [[nodiscard]] std::shared_ptr<CRV_DrawSurface> Find(const Key& key) const {
        const auto known = pixels_.find(key);
        return known == pixels_.end() ? nullptr : known->second.lock();
    }
    template <class Make>
    [[nodiscard]] std::shared_ptr<CRV_DrawSurface> Get(const Key& key, Make&& make) {
        std::shared_ptr<CRV_DrawSurface> pixels = Find(key);
        if (!pixels) {
            std::erase_if(pixels_, [](const auto& entry) { return entry.second.expired(); });
            pixels = make();
            if (pixels) pixels_[key] = pixels;
        }
        PageDrawing::KeepPixels(pixels);
        return pixels;
    }

private:
    std::map<Key, std::weak_ptr<CRV_DrawSurface>> pixels_;
};

// How many dots the surface has along a placed unit across and a placed unit down.
[[nodiscard]] CRV_Point PictureDotsPerUnit(const CRV_DrawSurface& surface,
                                           const CRV_Matrix3& placement = {});

// Fills the frame from (0, 0) to `size` with the pixels, and the matrix places the frame. Nothing
// is painted without pixels or in a frame that is flattened to a line.
void PicturePaint(const CRV_DrawSurface& surface, cairo_surface_t* pixels,
                  const CRV_Matrix3& placement, CRV_Point size);

// How a painted frame lies on the dots of a surface, whole dots apart: where it is equal, the same
// picture covers its dots with the same colours.
struct PlacedDots {
    std::array<std::int64_t, 6> matrix;  // to the dots from the box's corner on, in fine steps
    int width, height;

    friend auto operator<=>(const PlacedDots&, const PlacedDots&) = default;
};
struct PlacedFrame {
    PlacedDots dots;
    CRV_Point corner;  // the box's, in dots of the surface
};
// None for what is larger than a few inches on paper.
[[nodiscard]] std::optional<PlacedFrame> PlaceOnDots(const CRV_DrawSurface& surface,
                                                     const CRV_Matrix3& placement, CRV_Point size);
// What `paint` would paint on the surface, by itself; null without room.
[[nodiscard]] std::shared_ptr<CRV_DrawSurface> PaintDots(
    const CRV_DrawSurface& surface, const PlacedFrame& frame,
    const std::function<void(const CRV_DrawSurface&)>& paint);
void CopyDots(const CRV_DrawSurface& dots, const CRV_DrawSurface& surface,
              const PlacedFrame& frame);
