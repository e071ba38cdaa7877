#include "cutter/reg_marks.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "cutter/cutter.h"
#include "document/object/object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "foundation/box_index.h"
#include "foundation/draw_surface.h"

namespace {

constexpr double kMillimetresPerInch = 25.4;

RegMarkSettings& Settings() {
    static RegMarkSettings settings;
    return settings;
}

enum class Shape {
    None,
    Arms,    // two lines that leave the corner free, and a dot in it
    Corner,  // two lines that meet
    Square,  // where the machine begins to search
};

struct MarkKind {
    Shape shape = Shape::None;
    const char* label = "";
};

// In the order in which they are drawn.
struct MarkLayout {
    MarkKind topLeft, topRight, bottomRight, bottomLeft;
};

using enum Shape;
constexpr MarkLayout kUser[] = {{{Arms, "2"}, {Arms, "3"}, {}, {Arms, "1"}},
                                {{Arms, "1"}, {Arms, "2"}, {Arms, "3"}, {}}};
constexpr MarkLayout kMachine[] = {{{Corner, "2"}, {Corner, "1"}, {Corner, "4"}, {Corner, "3"}},
                                   {{Corner, "3"}, {Corner, "2"}, {Corner, "1"}, {Corner, "4"}}};
constexpr MarkLayout kFirstSilhouette[] = {{{Corner}, {}, {Corner}, {Corner}},
                                           {{Corner}, {Corner}, {}, {Corner}}};
constexpr MarkLayout kSilhouette[] = {{{Corner}, {}, {Corner}, {Square}},
                                      {{Square}, {Corner}, {}, {Corner}}};

const MarkLayout& GetLayout(const CRV_VexoCutter& cutter, bool upright) {
    switch (cutter.GetMarkFinder()) {
        case MarkFinder::User:
            return kUser[upright];
        case MarkFinder::Search:
            return (cutter.modelIndex == 0 ? kFirstSilhouette : kSilhouette)[upright];
        default:
            return kMachine[upright];
    }
}

CRV_VexoRegMarks::Mark MakeMark(MarkKind kind, CRV_Point corner, CRV_Point inwards, double size) {
    constexpr double kGap = 6 / InternalUnitsPerInch, kDot = 0.5 / InternalUnitsPerInch;
    constexpr double kSquare = 5 / kMillimetresPerInch;
    const auto at = [&](double x, double y) {
        return CRV_Point{corner.x + x * inwards.x, corner.y + y * inwards.y};
    };
    CRV_VexoRegMarks::Mark mark{corner, kind.label, {}, {}};
    switch (kind.shape) {
        case None:
            break;
        case Arms: {
            const double end = kGap + size / 2;
            mark.lines = {{at(kGap, 0), at(end, 0)}, {at(0, kGap), at(0, end)}};
            mark.filled = {at(-kDot, -kDot), at(kDot, -kDot), at(kDot, kDot), at(-kDot, kDot)};
            break;
        }
        case Corner:
            mark.lines = {{at(size, 0), corner, at(0, size)}};
            break;
        case Square:
            mark.filled = {corner, at(kSquare, 0), at(kSquare, kSquare), at(0, kSquare)};
            break;
    }
    return mark;
}

CRV_Bounds GetExtent(const CRV_VexoRegMarks::Mark& mark) {
    CRV_Bounds extent{mark.place.x, mark.place.y, mark.place.x, mark.place.y};
    const auto add = [&](const std::vector<CRV_Point>& points) {
        for (const CRV_Point& point : points) {
            extent = {std::min(extent.min_x, point.x), std::min(extent.min_y, point.y),
                      std::max(extent.max_x, point.x), std::max(extent.max_y, point.y)};
        }
    };
    for (const std::vector<CRV_Point>& line : mark.lines) add(line);
    add(mark.filled);
    return extent;
}

void AddLine(cairo_t* cairo, const std::vector<CRV_Point>& points) {
    cairo_new_sub_path(cairo);
    for (const CRV_Point& point : points)
        cairo_line_to(cairo, point.x * InternalUnitsPerInch, point.y * InternalUnitsPerInch);
}

void Fill(cairo_t* cairo, const std::vector<CRV_Point>& points) {
    AddLine(cairo, points);
    cairo_fill(cairo);
}

double Distance(CRV_Point a, CRV_Point b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

}  // namespace

const RegMarkSettings& GetRegMarkSettings() {
    return Settings();
}

void SetRegMarkSettings(const RegMarkSettings& settings) {
    const auto take = [&](double value, double least, double most, double& target) {
        if (value >= least && value <= most) target = value;
    };
    RegMarkSettings& kept = Settings();
    take(settings.margin, 0, 4, kept.margin);
    take(settings.size, 2, 100, kept.size);
    take(settings.thickness, 0.2, 4, kept.thickness);
    for (double CRV_Bounds::*const edge :
         {&CRV_Bounds::min_x, &CRV_Bounds::min_y, &CRV_Bounds::max_x, &CRV_Bounds::max_y})
        take(settings.edges.*edge, 0.3, 4, kept.edges.*edge);
}

void ShowRegMarks(bool show) {
    Settings().show = show;
}

CRV_VexoRegMarks::CRV_VexoRegMarks(const CRV_VexoCutter& cutter, const CRV_VexoDocument& document,
                                   const CRV_VexoPage& page) {
    const MarkFinder finder = cutter.GetMarkFinder();
    std::vector<CRV_VexoObject*> objects;
    PageCollectObjects(page, objects);
    CRV_Bounds corners;
    if (finder == MarkFinder::None || !ObjectListGetPathBounds(objects, corners)) return;

    const RegMarkSettings& settings = Settings();
    double margin = printed_.size / kMillimetresPerInch;
    if (finder == MarkFinder::User) {
        margin = settings.margin;
        printed_.size = settings.size;
        printed_.thickness = settings.thickness;
    }
    const bool upright = document.orientation == MatOrientation::Vertical;
    if (finder == MarkFinder::Search) {
        printed_.thickness = 0.5;
        const CRV_Bounds material = DocumentGetMaterialPlace(document);
        corners = {material.min_x + settings.edges.min_x, material.min_y + settings.edges.min_y,
                   material.max_x - settings.edges.max_x, material.max_y - settings.edges.max_y};
    } else {
        corners = BoundsGrown(corners, margin);
    }
    printed_.corners = corners;

    const MarkLayout& layout = GetLayout(cutter, upright);
    const double size = printed_.size / kMillimetresPerInch;
    const auto add = [&](MarkKind kind, double x, double y) {
        if (kind.shape == None) return;
        const CRV_Point inwards{x == corners.min_x ? 1.0 : -1.0, y == corners.min_y ? 1.0 : -1.0};
        marks_.push_back(MakeMark(kind, {x, y}, inwards, size));
    };
    add(layout.topLeft, corners.min_x, corners.min_y);
    add(layout.topRight, corners.max_x, corners.min_y);
    add(layout.bottomRight, corners.max_x, corners.max_y);
    add(layout.bottomLeft, corners.min_x, corners.max_y);

    if (finder != MarkFinder::Scan) return;
    const auto beside = [&](double along, double across) {
        return upright ? CRV_Point{corners.max_x - across / InternalUnitsPerInch,
                                   corners.max_y + along / InternalUnitsPerInch}
                       : CRV_Point{corners.max_x + along / InternalUnitsPerInch,
                                   corners.min_y + across / InternalUnitsPerInch};
    };
    arrow_ = {beside(30, 30), beside(50, 20), beside(50, 40)};
}

bool CRV_VexoRegMarks::AreInside(const CRV_Bounds& area) const {
    return std::ranges::all_of(marks_, [&](const Mark& mark) {
        const CRV_Bounds extent = GetExtent(mark);
        return extent.min_x >= area.min_x && extent.min_y >= area.min_y &&
               extent.max_x <= area.max_x && extent.max_y <= area.max_y;
    });
}

void CRV_VexoRegMarks::Draw(const CRV_DrawSurface& surface) const {
    constexpr int kTextSize = 12, kDotsPerInch = 96;
    constexpr std::uint32_t kGrey = 0xAAAAAA;
    constexpr double kLabelLeft = 0.15, kLabelRight = 0.1, kLabelDown = 0.1;
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_new_path(cairo);
    cairo_set_line_width(cairo, printed_.thickness / kMillimetresPerInch * InternalUnitsPerInch);
    cairo_set_miter_limit(cairo, 10);
    DrawSurfaceSetColor(surface, 0);
    DrawSurfaceSelectFont(surface, "Arial", -kTextSize, kDotsPerInch);
    for (const Mark& mark : marks_) {
        for (const std::vector<CRV_Point>& line : mark.lines) {
            AddLine(cairo, line);
            cairo_stroke(cairo);
        }
        Fill(cairo, mark.filled);
        if (mark.label.empty()) continue;
        const CRV_Bounds extent = GetExtent(mark);
        const bool left = mark.place.x == printed_.corners.min_x;
        const bool top = mark.place.y == printed_.corners.min_y;
        const double x = left ? extent.min_x - kLabelLeft : extent.max_x + kLabelRight;
        const double y = top ? extent.min_y + kLabelDown : extent.max_y;
        cairo_move_to(cairo, std::trunc(x * InternalUnitsPerInch),
                      std::trunc(y * InternalUnitsPerInch));
        cairo_show_text(cairo, mark.label.c_str());
        cairo_new_path(cairo);
    }
    DrawSurfaceSetColor(surface, kGrey);
    Fill(cairo, arrow_);
    cairo_restore(cairo);
}

std::optional<RegMarkCorrection> CRV_VexoRegMarks::ComputeAlignment(const CRV_VexoCutter& cutter,
                                                                    const FoundMarks& found) const {
    // A sheet has right angles, but each mark may be missed by a millimetre.
    constexpr double kMostSkew = 0.2, kMostMissed = 0.12;
    const auto inches = [&](CRV_Point steps) {
        return CRV_Point{steps.x / cutter.GetSettings().resolutionX,
                         steps.y / cutter.GetSettings().resolutionY};
    };
    const CRV_Point topLeft = inches(found.topLeft), topRight = inches(found.topRight),
                    bottomRight = inches(found.bottomRight);
    const double width = Distance(topLeft, topRight), height = Distance(topRight, bottomRight);
    const CRV_Point along = topRight - topLeft, down = bottomRight - topRight;
    const double skew = (along.x * down.x + along.y * down.y) / (width * height);
    const double most = std::min(kMostSkew, kMostMissed / std::min(width, height));
    if (!(std::abs(skew) <= most)) return {};
    if (along.x * down.y - along.y * down.x <= 0) return {};  // seen from behind

    // The marks that stand furthest apart tell best how it is turned, and count most.
    const CRV_Point top = along * width + CRV_Point{down.y, -down.x} * height;
    const CRV_Bounds& corners = printed_.corners;
    const CRV_Point centre{(corners.min_x + corners.max_x) / 2,
                           (corners.min_y + corners.max_y) / 2};
    return RegMarkCorrection{
        .factorX = width / corners.Width(),
        .factorY = height / corners.Height(),
        .offsetX = (topLeft.x + bottomRight.x) / 2 - centre.x,
        .offsetY = (topLeft.y + bottomRight.y) / 2 - centre.y,
        .rotation = -std::atan2(top.y, top.x) * 180 / std::numbers::pi,
        .centerX = centre.x,
        .centerY = centre.y,
    };
}

FoundMarks CRV_VexoRegMarks::FromLabelled(const std::vector<CRV_Point>& places, bool upright) {
    const CRV_Point first = places.at(0), second = places.at(1), third = places.at(2);
    // The fourth corner of the sheet carries no mark.
    const CRV_Point fourth = first + third - second;
    if (upright) return {first, second, fourth, third};
    return {second, third, first, fourth};
}
