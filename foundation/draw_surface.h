#pragma once

#include <cairo.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "foundation/point.h"

struct CairoRelease {
    void operator()(cairo_t* context) const { cairo_destroy(context); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
};

enum class DrawSurfaceKind {
    Image = 0,   // with transparency, for pictures
    Window = 1,  // opaque, four bytes a pixel, whose bytes device contexts share
    Printer = 2  // not made here
};

// What the program draws on: the mat, a preview, a thumbnail, a printed or exported page.
struct CRV_DrawSurface {
    std::unique_ptr<cairo_surface_t, CairoRelease> surface;
    std::unique_ptr<cairo_t, CairoRelease> context;  // draws on `surface`
    CRV_IntRect extent;                              // (0, 0, width, height)
    int bits_per_pixel = 0;
    double dpi_x = 96.0;
    double dpi_y = 96.0;
    double scale = 1.0;  // the view's own zoom, kept for the drawing code

    [[nodiscard]] cairo_t* Cairo() const { return context.get(); }
    [[nodiscard]] int Width() const { return extent.right; }
    [[nodiscard]] int Height() const { return extent.bottom; }
};

void DrawSurfaceInit(CRV_DrawSurface& surface);
void DrawSurfaceDestroy(CRV_DrawSurface& surface);

// Makes surface and context, or keeps those of the same kind and size. A picture for the screen has
// `device_scale` times as many real pixels as its width and height say.
[[nodiscard]] bool DrawSurfaceCreate(CRV_DrawSurface& surface, int width, int height,
                                     DrawSurfaceKind kind, double device_scale = 1.0);
// Draws on a cairo surface that exists already, and takes a reference to it.
[[nodiscard]] bool DrawSurfaceCreateOver(CRV_DrawSurface& surface, cairo_surface_t* target,
                                         int width, int height);

[[nodiscard]] bool DrawSurfaceWritePng(const CRV_DrawSurface& surface, const std::string& path);
[[nodiscard]] bool DrawSurfaceEncodePng(const CRV_DrawSurface& surface,
                                        std::vector<std::uint8_t>& png);

void DrawSurfacePaintOnto(const CRV_DrawSurface& source, const CRV_DrawSurface& destination,
                          double x, double y);
// Moves a block of width x height from the source place to the destination place.
void DrawSurfaceCopyRectOnto(const CRV_DrawSurface& source, const CRV_DrawSurface& destination,
                             double destination_x, double destination_y, double source_x,
                             double source_y, double width, double height);
// Fills the destination rectangle from the source rectangle's top left corner on; without a
// rectangle it is the whole surface.
void DrawSurfaceCopyRegionOnto(const CRV_IntRect* destination_rect, const CRV_IntRect* source_rect,
                               const CRV_DrawSurface& destination, const CRV_DrawSurface& source);

// Colours hold red in the lowest byte, then green, then blue.
void DrawSurfaceClear(const CRV_DrawSurface& surface, std::uint32_t color);
void DrawSurfaceSetColor(const CRV_DrawSurface& surface, std::uint32_t color);
void DrawSurfaceSetColorAlpha(const CRV_DrawSurface& surface, std::uint32_t color, double alpha);
void DrawSurfaceMoveTo(const CRV_DrawSurface& surface, double x, double y);
void DrawSurfaceLineTo(const CRV_DrawSurface& surface, double x, double y);
void DrawSurfaceSetMiterLimit(const CRV_DrawSurface& surface, double limit);
void DrawSurfaceSetLineWidth(const CRV_DrawSurface& surface, double width);

// `height` as a font description gives it (negative for the height of the letters), made for a
// device of `device_dpi` dots per inch.
void DrawSurfaceSelectFont(const CRV_DrawSurface& surface, const std::string& face, int height,
                           int device_dpi);

enum class DrawSurfaceTextAlign { Left = 0, Centre = 1, Right = 2 };

// The text stands on the rectangle's bottom edge.
void DrawSurfaceDrawTextInRect(const CRV_DrawSurface& surface, const CRV_IntRect& rect,
                               const std::string& text,
                               DrawSurfaceTextAlign alignment = DrawSurfaceTextAlign::Left);

void DrawSurfaceStrokeRect(const CRV_DrawSurface& surface, const CRV_IntRect& rect,
                           std::uint32_t color);
void DrawSurfaceFillRect(const CRV_DrawSurface& surface, const CRV_IntRect& rect,
                         std::uint32_t color);
void DrawSurfaceFillRoundRect(const CRV_DrawSurface& surface, const CRV_IntRect& rect,
                              double radius, std::uint32_t color);
// These two add to the current path and draw nothing yet.
void DrawSurfaceAddCircle(const CRV_DrawSurface& surface, double x, double y, double radius);
void DrawSurfaceAddRectangle(const CRV_DrawSurface& surface, double x, double y, double width,
                             double height);
