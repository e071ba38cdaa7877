/*
 * Draws the printable objects of a page onto a white image or a given sheet, and writes such an
 * image as BMP, JPEG or TIFF. RenderPageImage works out the size in pixels, creates the surface,
 * sets the scale and leaves the drawing to RenderPageOnSheet, which can also be called for a sheet
 * with a scale of its own. The export functions read the finished surface back through PixelsOf,
 * so the target has to be rendered first. Unless the mat is vertical, drawing for paper is turned
 * by a quarter, and GetPlaceOnMat converts areas back.
 */
#include "document/page/page_render.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <numbers>
#include <utility>
#include <vector>

#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/page/page.h"
#include "document/page/page_drawing.h"
#include "document/project/cutter_link.h"
#include "document/project/document.h"
#include "raster/bmp_codec.h"
#include "raster/jpeg_codec.h"
#include "raster/tiff_codec.h"

namespace {

constexpr std::uint32_t kWhite = 0xFFFFFF;
constexpr int kMostPixelsASide = 32767;

bool IsTurned(const CRV_VexoDocument& document, const PageRenderOptions& options) {
    return document.orientation != MatOrientation::Vertical && !options.as_on_mat;
}

void DrawObjects(CRV_DrawSurface& surface, const std::vector<CRV_VexoObject*>& objects,
                 const PageRenderOptions& options) {
    constexpr std::uint32_t kForPaper = DrawFlags::Thumbnail | DrawFlags::PatternsForPrint;
    std::uint32_t full = kForPaper | DrawFlags::Stroke | DrawFlags::Fill;
    if (options.coarse_pictures) full |= DrawFlags::CoarsePictures;
    constexpr std::uint32_t kOutlines =
        kForPaper | DrawFlags::Stroke | DrawFlags::GreyWhenUnstroked | DrawFlags::StrokeWithColorB |
        DrawFlags::HairlineStroke | DrawFlags::KeepOwnOutlineForStones;
    GetCutterLink().ForEachPrepared(objects, !options.outlines_only, [&](CRV_VexoObject& object) {
        if (object.appearance.cutdraw_type == CutDrawType::PrintCutCut) return;
        if (!options.outlines_only) return object.Draw(surface, full);
        // An object with a rhinestone_object is represented by the outlines of that one instead of
        // its own.
        const auto& stones = object.decorations.rhinestone_object;
        (stones ? *stones : object).Draw(surface, kOutlines, 0, 0);
    });
}

// Rows from the top, three bytes a pixel.
std::vector<std::uint8_t> PixelsOf(const CRV_DrawSurface& surface) {
    cairo_surface_t* const image = surface.surface.get();
    std::vector<std::uint8_t> pixels;
    if (!image || cairo_surface_get_type(image) != CAIRO_SURFACE_TYPE_IMAGE) return pixels;
    // Cairo may hold drawing back, so without the flush the bytes read below could be stale.
    cairo_surface_flush(image);
    const int width = cairo_image_surface_get_width(image);
    const int height = cairo_image_surface_get_height(image);
    const std::uint8_t* row = cairo_image_surface_get_data(image);
    pixels.reserve(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 3);
    // Cairo may pad rows, so the step is the stride and not 4 * width.
    for (int y = 0; y < height; ++y, row += cairo_image_surface_get_stride(image)) {
        for (int x = 0; x < width; ++x) {
            std::uint32_t pixel;
            // Taking the pixel as one 32-bit word makes the shifts independent of byte order:
            // 0x00FF8040 gives FF, 80, 40, red first. The step of 4 bytes presumes a format with
            // 32 bits a pixel.
            std::memcpy(&pixel, row + 4 * x, sizeof pixel);
            pixels.push_back(static_cast<std::uint8_t>(pixel >> 16));
            pixels.push_back(static_cast<std::uint8_t>(pixel >> 8));
            pixels.push_back(static_cast<std::uint8_t>(pixel));
        }
    }
    return pixels;
}

// The same with its size on paper.
CRV_Image PictureOf(const CRV_DrawSurface& surface) {
    CRV_Image picture;
    if (picture.SetPixels(24, surface.Width(), surface.Height(), PixelsOf(surface))) {
        picture.horizontal_resolution = static_cast<int>(std::lround(surface.dpi_x));
        picture.vertical_resolution = static_cast<int>(std::lround(surface.dpi_y));
    }
    return picture;
}

}  // namespace

bool RenderPageImage(PageRenderTarget& target, const CRV_VexoDocument& document,
                     const CRV_VexoPage* page, const PageRenderOptions& options) {
    // Set before the checks, so both are filled in even when the result is false.
    target.document = &document;
    target.page = page;
    if (!page) return false;

    SizeInches mat = DocumentGetMatSizeOriented(document);
    if (IsTurned(document, options)) std::swap(mat.width, mat.height);
    const CRV_Bounds rect = options.page_rect.value_or(CRV_Bounds{0, 0, mat.width, mat.height});
    // A side has at least one pixel, and the cast below drops fractions: 8.27 inches at 72 dpi are
    // 595.44, so 595 pixels. The limit is checked on the doubles, since casting a huge one to int
    // would be undefined.
    const double width = std::max(1.0, options.horizontal_resolution * rect.Width());
    const double height = std::max(1.0, options.vertical_resolution * rect.Height());
    const auto fits = [](double side) { return side <= kMostPixelsASide; };
    if (!fits(width) || !fits(height)) return false;
    CRV_DrawSurface& surface = target.surface;
    if (!DrawSurfaceCreate(surface, static_cast<int>(width), static_cast<int>(height),
                           DrawSurfaceKind::Window))
        return false;
    DrawSurfaceClear(surface, kWhite);
    surface.dpi_x = options.horizontal_resolution;
    surface.dpi_y = options.vertical_resolution;

    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    // Cairo applies the later call to points first: they are scaled to pixels and then shifted.
    // The shift is therefore in pixels, 600 to the left for a part that starts at 2 inches, at 300
    // dpi.
    cairo_translate(cairo, -rect.min_x * options.horizontal_resolution,
                    -rect.min_y * options.vertical_resolution);
    cairo_scale(cairo, options.horizontal_resolution / InternalUnitsPerInch,
                options.vertical_resolution / InternalUnitsPerInch);
    // A missing picture still lets this function return true; it shows in has_all_pictures alone.
    target.has_all_pictures = RenderPageOnSheet(surface, document, *page, options);
    cairo_restore(cairo);
    return true;
}

bool RenderPageOnSheet(CRV_DrawSurface& sheet, const CRV_VexoDocument& document,
                       const CRV_VexoPage& page, const PageRenderOptions& options) {
    const std::vector<CRV_VexoObject*> objects = PageCollectPrintObjects(page);
    const PageDrawing drawing(objects);
    cairo_t* const cairo = sheet.Cairo();
    cairo_save(cairo);
    if (options.printing) cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
    if (IsTurned(document, options)) {
        // The turn takes a point (x, y) to (height - y, x). On a mat 12 inches high, the bottom
        // left corner (0, 12) comes to (0, 0), and the bottom edge runs down the left side of the
        // picture.
        cairo_translate(cairo, InternalUnitsPerInch * DocumentGetMatExtent(document).height, 0);
        cairo_rotate(cairo, std::numbers::pi / 2);
    }
    DrawObjects(sheet, objects, options);
    if (options.show_registration_marks)
        GetCutterLink().DrawRegistrationMarks(document, page, sheet);
    cairo_restore(cairo);
    // Once cairo has run out of memory it draws nothing more.
    return !PageDrawing::LacksPicture() && cairo_status(cairo) != CAIRO_STATUS_NO_MEMORY;
}

CRV_Bounds GetPlaceOnMat(const CRV_VexoDocument& document, const CRV_Bounds& part) {
    if (document.orientation == MatOrientation::Vertical) return part;
    const double bottom = DocumentGetMatExtent(document).height;
    // Undoes the turn, with x = py and y = bottom - px. With a bottom of 12, the part {1, 2, 3, 5}
    // lies at {2, 9, 5, 11}; minimum and maximum change places in y because that axis is mirrored.
    return {part.min_y, bottom - part.max_x, part.max_y, bottom - part.min_x};
}

bool ExportPageBmp(const PageRenderTarget& target, const std::string& path) {
    const std::vector<std::uint8_t> pixels = PixelsOf(target.surface);
    // PixelsOf gives nothing for a target without an image surface, and then no file is written.
    return !pixels.empty() &&
           WriteBmpFile(target.surface.Width(), target.surface.Height(), 24, pixels, path,
                        {target.surface.dpi_x, target.surface.dpi_y});
}

bool ExportPageJpg(const PageRenderTarget& target, const std::string& path) {
    return WriteJpegFile(PictureOf(target.surface), path);
}

bool ExportPageTif(const PageRenderTarget& target, const std::string& path) {
    return WriteTiffFile(PictureOf(target.surface), path);
}
