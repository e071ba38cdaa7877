#pragma once

#include <memory>
#include <span>

#include "document/object/side_picture.h"
#include "foundation/draw_surface.h"
#include "foundation/point.h"

// The pixels that the mat and other views paint of a picture: no more than they can show. They stay
// as long as anything may show the picture again, an undo step too.

// `dots` are those that the picture is shown with, across and down. None for a lost picture.
[[nodiscard]] std::shared_ptr<CRV_DrawSurface> GetShownPixels(const SidePicture& picture,
                                                              CRV_Point dots);
[[nodiscard]] bool HasShownPixels(const SidePicture& picture);

struct ShownPicture {
    const SidePicture* picture;
    CRV_Point dots;
};
// Reads what a view is going to paint, several pictures at once. Where there isn't room for all of
// them, the first ones are the sharpest.
void ReadShownPixels(std::span<const ShownPicture> pictures);

// How many bytes of pixels may be read at once, for this or for another purpose.
[[nodiscard]] double GetRoomForPixels();
