#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "cutter/cut_path_set.h"
#include "cutter/cut_path_sorter.h"
#include "cutter/cut_plan.h"
#include "document/page/page_render.h"
#include "document/project/document.h"
#include "geometry/shown_outline.h"

// How a page comes out, as pictures of the mat: on paper, under the tools of a machine, and as the
// areas that it cuts out.

class MatPicture {
public:
    explicit MatPicture(double inches = 8.75, double pixels_per_inch = 80)
        : side_(static_cast<int>(inches * pixels_per_inch)), per_inch_(pixels_per_inch) {
        constexpr double kLineWidth = 1.5;
        const double scale = per_inch_ / InternalUnitsPerInch;
        static_cast<void>(DrawSurfaceCreate(surface, side_, side_, DrawSurfaceKind::Window));
        DrawSurfaceClear(surface, 0);
        cairo_scale(Cairo(), scale, scale);
        cairo_set_line_width(Cairo(), kLineWidth / scale);
        cairo_set_line_join(Cairo(), CAIRO_LINE_JOIN_ROUND);
        cairo_set_line_cap(Cairo(), CAIRO_LINE_CAP_ROUND);
    }

    [[nodiscard]] cairo_t* Cairo() const { return surface.Cairo(); }
    // Red, green and blue of each pixel, row by row.
    [[nodiscard]] std::span<std::uint32_t> Pixels() const {
        cairo_surface_t* const image = surface.surface.get();
        cairo_surface_flush(image);
        return {reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(image)),
                static_cast<std::size_t>(side_ * side_)};
    }

    // Where one of them shows what the other hasn't within a pixel; inches.
    [[nodiscard]] std::optional<CRV_Point> FindDifference(const MatPicture& other) const {
        const auto one = Pixels(), two = other.Pixels();
        if (std::ranges::equal(one, two)) return std::nullopt;
        for (int i = 0; i < side_ * side_; ++i) {
            const auto pixel = static_cast<std::size_t>(i);
            if (one[pixel] == two[pixel]) continue;
            if (!IsNear(one[pixel], two, i) || !IsNear(two[pixel], one, i)) return PlaceOf(i);
        }
        return std::nullopt;
    }

    // Of the shades in both pictures, from 0 to 255, comes that of this one.
    void Combine(const MatPicture& other, int (*combined)(int shade, int other)) const {
        const auto one = Pixels(), two = other.Pixels();
        for (std::size_t i = 0; i < one.size(); ++i) {
            const int shade = combined(one[i] & 255, two[i] & 255);
            one[i] = static_cast<unsigned>(shade) * 0x010101;
        }
    }

    // A spot of two pixels across that only one of them covers: where areas differ by more than the
    // colors of their edges.
    [[nodiscard]] std::optional<CRV_Point> FindSpot(const MatPicture& other) const {
        const auto one = Pixels(), two = other.Pixels();
        const auto differ = [&](int i) {
            const auto pixel = static_cast<std::size_t>(i);
            return std::abs(static_cast<int>(one[pixel] & 255) -
                            static_cast<int>(two[pixel] & 255)) > 128;
        };
        for (int i = 0; i + side_ + 1 < side_ * side_; ++i) {
            if (differ(i) && differ(i + 1) && differ(i + side_) && differ(i + side_ + 1))
                return PlaceOf(i);
        }
        return std::nullopt;
    }

    CRV_DrawSurface surface;

private:
    // Inches.
    [[nodiscard]] CRV_Point PlaceOf(int pixel) const {
        return {pixel % side_ / per_inch_, pixel / side_ / per_inch_};
    }

    // Whether the color lies between those around that place.
    [[nodiscard]] bool IsNear(std::uint32_t color, std::span<const std::uint32_t> pixels,
                              int place) const {
        constexpr int kShade = 128;  // less comes of an edge that falls on other pixels
        for (const int shift : {0, 8, 16}) {
            const auto shade = [=](std::uint32_t of) {
                return static_cast<int>(of >> shift & 255);
            };
            int least = 255, most = 0;
            for (const int row : {-side_, 0, side_}) {
                for (const int near : {place + row - 1, place + row, place + row + 1}) {
                    if (near < 0 || near >= side_ * side_) continue;
                    least = std::min(least, shade(pixels[static_cast<std::size_t>(near)]));
                    most = std::max(most, shade(pixels[static_cast<std::size_t>(near)]));
                }
            }
            if (shade(color) < least - kShade || shade(color) > most + kShade) return false;
        }
        return true;
    }

    int side_;
    double per_inch_;
};

inline MatPicture DrawOnPaper(const CRV_VexoDocument& document, MatPicture picture = MatPicture()) {
    DrawSurfaceClear(picture.surface, 0xFFFFFF);
    RenderPageOnSheet(picture.surface, document, *document.current_page, {});
    return picture;
}

// ---- the ways of the tools

// Of each tool in a colour of its own.
struct ToolWays {
    MatPicture picture;
    std::array<double, 3> lengths{};  // inches; what is cut twice shows only here

    void Follow(const CRV_VexoSubPath& line, CutAction action) {
        constexpr double kFine = 100;
        constexpr std::array<ObjectColor, 3> kColors{0x0000FF, 0x00FF00, 0xFF0000};
        const auto tool = static_cast<std::size_t>(action);
        const std::vector<CRV_Point> points = SubPathFlatten(line, 1, kFine);
        cairo_set_operator(picture.Cairo(), CAIRO_OPERATOR_ADD);
        DrawSurfaceSetColor(picture.surface, kColors[tool]);
        for (std::size_t i = 0; i < points.size(); ++i) {
            cairo_line_to(picture.Cairo(), points[i].x / kFine, points[i].y / kFine);
            if (i == 0) continue;
            lengths[tool] +=
                VectorLength(points[i] - points[i - 1]) / (kFine * InternalUnitsPerInch);
        }
        cairo_stroke(picture.Cairo());
    }
};

// As the machine gets it, or as it was drawn.
struct CutView {
    bool welded = true;
    bool dashed = true;
    bool with_stones = true;   // else the outlines under them
    bool with_lattice = true;  // the same
    bool with_tools = true;    // else as if all were cut
};

inline ToolWays FollowCut(const CRV_VexoPage& page, const CutView& view = {}) {
    CRV_VexoCutPathSetOptions options;
    options.clip = false;
    options.weld = view.welded;
    options.dashedOutlines = view.dashed;
    const CutPlan plan = MakeCutPlan(&page, options);
    CRV_VexoCutPathSorter order;
    for (CRV_VexoObject* const object : plan.groups.GetEnabledObjects()) {
        if (!view.with_stones) object->decorations.rhinestone_object = nullptr;
        if (!view.with_lattice) object->decorations.lattice_object = nullptr;
        order.AddObjects({object});
    }
    order.Sort(SweepDirection::AsDrawn, 0);
    ToolWays ways;
    for (const OrderedCutPath& path : order.GetPaths())
        ways.Follow(*path.path, view.with_tools ? path.action : CutAction::Cut);
    return ways;
}

// ---- areas

// What is cut out of the material for these objects, and for the members of groups among them. The
// border, inches, lies around the stones, which else give way to the outline under them.
inline MatPicture FillAreas(const CRV_VexoPage& page, const ObjectList& objects,
                            double border = 0) {
    MatPicture picture;
    DrawSurfaceSetColor(picture.surface, 0xFFFFFF);
    cairo_set_fill_rule(picture.Cairo(), CAIRO_FILL_RULE_EVEN_ODD);
    cairo_set_line_width(picture.Cairo(), 2 * border * InternalUnitsPerInch);
    const int shown = PathListFlags::Lattice | (border > 0 ? PathListFlags::Stones : 0);
    for (const CRV_VexoObject* const leaf : PageCollectCutObjects(&page)) {
        const CRV_VexoObject* whole = leaf;
        while (whole && !ObjectListContains(objects, whole)) whole = whole->parent;
        if (!whole || !leaf->visible) continue;
        for (const CRV_VexoSubPath* const line : GetShownOutline(*leaf, shown)) {
            if (EnclosesNothing(*line)) continue;
            cairo_new_sub_path(picture.Cairo());
            for (const CRV_Point point : SubPathFlatten(*line, 1, 100))
                cairo_line_to(picture.Cairo(), point.x / 100, point.y / 100);
            cairo_close_path(picture.Cairo());
        }
        cairo_fill_preserve(picture.Cairo());
        if (border > 0) cairo_stroke_preserve(picture.Cairo());
        cairo_new_path(picture.Cairo());
    }
    return picture;
}
