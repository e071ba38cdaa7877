#include "foundation/draw_surface.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

#include "foundation/crc32.h"
#include "platform/fonts/installed_fonts.h"
#include "platform/system/safe_file.h"
#include "platform/system/text_encoding.h"

namespace {

constexpr double kDpi = 96.0;

struct Channels {
    double red, green, blue;
};

Channels ChannelsOf(std::uint32_t color) {
    return {(color & 0xFF) / 255.0, (color >> 8 & 0xFF) / 255.0, (color >> 16 & 0xFF) / 255.0};
}

bool LacksLetters(cairo_t* cairo, const std::string& text) {
    cairo_glyph_t* glyphs = nullptr;
    int count = 0;
    if (cairo_scaled_font_text_to_glyphs(cairo_get_scaled_font(cairo), 0, 0, text.data(),
                                         static_cast<int>(text.size()), &glyphs, &count, nullptr,
                                         nullptr, nullptr) != CAIRO_STATUS_SUCCESS)
        return false;
    const std::unique_ptr<cairo_glyph_t, decltype(&cairo_glyph_free)> owner(glyphs,
                                                                            cairo_glyph_free);
    return std::any_of(glyphs, glyphs + count,
                       [](const cairo_glyph_t& glyph) { return glyph.index == 0; });
}

// cairo takes all letters from one font. Those that it lacks come from another one here.
void ShowText(cairo_t* cairo, const std::string& text) {
    if (!LacksLetters(cairo, text)) return cairo_show_text(cairo, text.c_str());
    const auto letter_at = [&](std::size_t start) {
        std::size_t end = start + 1;
        while (end < text.size() && (text[end] & 0xC0) == 0x80) ++end;
        return text.substr(start, end - start);
    };
    for (std::size_t start = 0; start < text.size();) {
        std::string run = letter_at(start);
        const bool lacks = LacksLetters(cairo, run);
        for (start += run.size(); start < text.size(); start += letter_at(start).size()) {
            const std::string next = letter_at(start);
            if (LacksLetters(cairo, next) != lacks) break;
            run += next;
        }
        cairo_save(cairo);
        if (lacks)
            cairo_select_font_face(cairo, FindFontWithLetters(run).c_str(), CAIRO_FONT_SLANT_NORMAL,
                                   CAIRO_FONT_WEIGHT_NORMAL);
        cairo_show_text(cairo, run.c_str());
        cairo_restore(cairo);
    }
}

cairo_status_t AppendPng(void* png, const unsigned char* bytes, unsigned int count) {
    auto& all = *static_cast<std::vector<std::uint8_t>*>(png);
    all.insert(all.end(), bytes, bytes + count);
    return CAIRO_STATUS_SUCCESS;
}

// How many pixels there are on a metre of paper, which cairo doesn't write.
void AddDensity(const CRV_DrawSurface& surface, std::vector<std::uint8_t>& png) {
    constexpr std::ptrdiff_t kAfterHeader = 33;
    constexpr double kInchesPerMetre = 1 / 0.0254;
    std::vector<std::uint8_t> part{'p', 'H', 'Y', 's'};
    const auto append = [&part](std::uint32_t number) {
        for (int shift = 24; shift >= 0; shift -= 8)
            part.push_back(static_cast<std::uint8_t>(number >> shift));
    };
    append(static_cast<std::uint32_t>(std::lround(surface.dpi_x * kInchesPerMetre)));
    append(static_cast<std::uint32_t>(std::lround(surface.dpi_y * kInchesPerMetre)));
    part.push_back(1);  // metre
    append(Crc32Buffer(part));
    part.insert(part.begin(), {0, 0, 0, 9});
    png.insert(png.begin() + kAfterHeader, part.begin(), part.end());
}

void AddRectangle(const CRV_DrawSurface& surface, const CRV_IntRect& rect) {
    cairo_rectangle(surface.Cairo(), rect.left, rect.top, rect.Width(), rect.Height());
}

// Takes over the target; without a working context on it the surface stays empty.
bool Attach(CRV_DrawSurface& surface, cairo_surface_t* target, int bits_per_pixel) {
    surface.surface.reset(target);
    surface.context.reset(cairo_create(target));
    surface.bits_per_pixel = bits_per_pixel;
    if (cairo_surface_status(target) != CAIRO_STATUS_SUCCESS ||
        cairo_status(surface.Cairo()) != CAIRO_STATUS_SUCCESS) {
        DrawSurfaceDestroy(surface);
        return false;
    }
    cairo_set_fill_rule(surface.Cairo(), CAIRO_FILL_RULE_EVEN_ODD);
    return true;
}

double DeviceScale(const CRV_DrawSurface& surface) {
    double x = 1;
    double y = 1;
    cairo_surface_get_device_scale(surface.surface.get(), &x, &y);
    return x;
}

bool IsSuchSurface(const CRV_DrawSurface& surface, int width, int height, cairo_format_t format,
                   double device_scale) {
    return surface.context && surface.extent == CRV_IntRect(0, 0, width, height) &&
           cairo_surface_get_type(surface.surface.get()) == CAIRO_SURFACE_TYPE_IMAGE &&
           cairo_image_surface_get_format(surface.surface.get()) == format &&
           DeviceScale(surface) == device_scale;
}

}  // namespace

void DrawSurfaceInit(CRV_DrawSurface& surface) {
    DrawSurfaceDestroy(surface);
    surface = CRV_DrawSurface{};
}

void DrawSurfaceDestroy(CRV_DrawSurface& surface) {
    surface.context.reset();
    surface.surface.reset();
}

bool DrawSurfaceCreate(CRV_DrawSurface& surface, int width, int height, DrawSurfaceKind kind,
                       double device_scale) {
    const bool transparent = kind == DrawSurfaceKind::Image;
    const cairo_format_t format = transparent ? CAIRO_FORMAT_ARGB32 : CAIRO_FORMAT_RGB24;
    const bool known = transparent || kind == DrawSurfaceKind::Window;
    if (known && IsSuchSurface(surface, width, height, format, device_scale)) return true;

    DrawSurfaceDestroy(surface);
    surface.extent = {0, 0, width, height};
    surface.bits_per_pixel = transparent ? 32 : 24;
    constexpr double kMostPixels = 32767;  // cairo's own limit for each side
    const double real_width = std::ceil(width * device_scale);
    const double real_height = std::ceil(height * device_scale);
    const bool fits = width >= 0 && height >= 0 && device_scale > 0 && real_width <= kMostPixels &&
                      real_height <= kMostPixels;
    if (!known || !fits) return false;

    cairo_surface_t* target = cairo_image_surface_create(format, static_cast<int>(real_width),
                                                         static_cast<int>(real_height));
    cairo_surface_set_device_scale(target, device_scale, device_scale);
    return Attach(surface, target, surface.bits_per_pixel);
}

bool DrawSurfaceCreateOver(CRV_DrawSurface& surface, cairo_surface_t* target, int width,
                           int height) {
    cairo_surface_t* held = cairo_surface_reference(target);
    DrawSurfaceDestroy(surface);
    surface.extent = {0, 0, width, height};
    if (held == nullptr) return false;
    const bool transparent = (cairo_surface_get_content(held) & CAIRO_CONTENT_ALPHA) != 0;
    return Attach(surface, held, transparent ? 32 : 24);
}

bool DrawSurfaceEncodePng(const CRV_DrawSurface& surface, std::vector<std::uint8_t>& png) {
    png.clear();
    return surface.surface && cairo_surface_write_to_png_stream(surface.surface.get(), AppendPng,
                                                                &png) == CAIRO_STATUS_SUCCESS;
}

bool DrawSurfaceWritePng(const CRV_DrawSurface& surface, const std::string& path) {
    std::vector<std::uint8_t> png;
    if (!DrawSurfaceEncodePng(surface, png)) return false;
    AddDensity(surface, png);
    SafeFile file(path);
    return file.Write(png) && file.Commit();
}

void DrawSurfacePaintOnto(const CRV_DrawSurface& source, const CRV_DrawSurface& destination,
                          double x, double y) {
    cairo_set_source_surface(destination.Cairo(), source.surface.get(), x, y);
    cairo_paint(destination.Cairo());
}

void DrawSurfaceCopyRectOnto(const CRV_DrawSurface& source, const CRV_DrawSurface& destination,
                             double destination_x, double destination_y, double source_x,
                             double source_y, double width, double height) {
    cairo_t* cr = destination.Cairo();
    cairo_set_source_surface(cr, source.surface.get(), destination_x - source_x,
                             destination_y - source_y);
    cairo_rectangle(cr, destination_x, destination_y, width, height);
    cairo_fill(cr);
}

void DrawSurfaceCopyRegionOnto(const CRV_IntRect* destination_rect, const CRV_IntRect* source_rect,
                               const CRV_DrawSurface& destination, const CRV_DrawSurface& source) {
    const CRV_IntRect to = destination_rect != nullptr ? *destination_rect : destination.extent;
    const CRV_IntRect from = source_rect != nullptr ? *source_rect : source.extent;
    DrawSurfaceCopyRectOnto(source, destination, to.left, to.top, from.left, from.top, to.Width(),
                            to.Height());
}

void DrawSurfaceClear(const CRV_DrawSurface& surface, std::uint32_t color) {
    DrawSurfaceSetColor(surface, color);
    cairo_paint(surface.Cairo());
}

void DrawSurfaceSetColor(const CRV_DrawSurface& surface, std::uint32_t color) {
    const auto [red, green, blue] = ChannelsOf(color);
    cairo_set_source_rgb(surface.Cairo(), red, green, blue);
}

void DrawSurfaceSetColorAlpha(const CRV_DrawSurface& surface, std::uint32_t color, double alpha) {
    const auto [red, green, blue] = ChannelsOf(color);
    cairo_set_source_rgba(surface.Cairo(), red, green, blue, alpha);
}

void DrawSurfaceMoveTo(const CRV_DrawSurface& surface, double x, double y) {
    cairo_move_to(surface.Cairo(), x, y);
}

void DrawSurfaceLineTo(const CRV_DrawSurface& surface, double x, double y) {
    cairo_line_to(surface.Cairo(), x, y);
}

void DrawSurfaceSetMiterLimit(const CRV_DrawSurface& surface, double limit) {
    cairo_set_miter_limit(surface.Cairo(), limit);
}

void DrawSurfaceSetLineWidth(const CRV_DrawSurface& surface, double width) {
    cairo_set_line_width(surface.Cairo(), width);
}

void DrawSurfaceSelectFont(const CRV_DrawSurface& surface, const std::string& face, int height,
                           int device_dpi) {
    cairo_select_font_face(surface.Cairo(), TextToUtf8(face).c_str(), CAIRO_FONT_SLANT_NORMAL,
                           CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(surface.Cairo(), std::trunc(0.5 - height * kDpi / device_dpi));
}

void DrawSurfaceDrawTextInRect(const CRV_DrawSurface& surface, const CRV_IntRect& rect,
                               const std::string& text, DrawSurfaceTextAlign alignment) {
    // A context that is given anything but UTF-8 draws nothing more, whatever comes.
    const std::string sound = TextToUtf8(text);
    cairo_text_extents_t size;
    cairo_text_extents(surface.Cairo(), sound.c_str(), &size);
    double x = rect.left;
    if (alignment == DrawSurfaceTextAlign::Centre) x += (rect.Width() - size.width) / 2;
    if (alignment == DrawSurfaceTextAlign::Right) x = rect.right - size.width;
    cairo_move_to(surface.Cairo(), x, rect.bottom);
    ShowText(surface.Cairo(), sound);
}

void DrawSurfaceStrokeRect(const CRV_DrawSurface& surface, const CRV_IntRect& rect,
                           std::uint32_t color) {
    DrawSurfaceSetColor(surface, color);
    AddRectangle(surface, rect);
    cairo_stroke(surface.Cairo());
}

void DrawSurfaceFillRect(const CRV_DrawSurface& surface, const CRV_IntRect& rect,
                         std::uint32_t color) {
    DrawSurfaceSetColor(surface, color);
    AddRectangle(surface, rect);
    cairo_fill(surface.Cairo());
}

// The first corner's stretch is run over twice, which the even-odd rule leaves out: so all four
// corners come out round.
void DrawSurfaceFillRoundRect(const CRV_DrawSurface& surface, const CRV_IntRect& rect,
                              double radius, std::uint32_t color) {
    const double left = rect.left;
    const double top = rect.top;
    const double right = rect.right;
    const double bottom = rect.bottom;
    cairo_t* cr = surface.Cairo();
    const auto round_corner = [cr](double x, double y, double end_x, double end_y) {
        cairo_curve_to(cr, x, y, x, y, end_x, end_y);
    };
    DrawSurfaceSetColor(surface, color);
    cairo_move_to(cr, left, top);
    cairo_line_to(cr, right - radius, top);
    round_corner(right, top, right, top + radius);
    cairo_line_to(cr, right, bottom - radius);
    round_corner(right, bottom, right - radius, bottom);
    cairo_line_to(cr, left + radius, bottom);
    round_corner(left, bottom, left, bottom - radius);
    cairo_line_to(cr, left, top + radius);
    round_corner(left, top, left + radius, top);
    cairo_fill(cr);
}

void DrawSurfaceAddCircle(const CRV_DrawSurface& surface, double x, double y, double radius) {
    cairo_arc(surface.Cairo(), x, y, radius, 0, 2 * std::numbers::pi);
}

void DrawSurfaceAddRectangle(const CRV_DrawSurface& surface, double x, double y, double width,
                             double height) {
    cairo_rectangle(surface.Cairo(), x, y, width, height);
}
