/*
 * Paints a small picture of a project: a plain mat with grid, ticks, numbers and markers, and a
 * page's visible objects on top. ProjectPreviewLayout works out the sizes from the zoom, makes the
 * surface and has PreviewMatPainter draw the mat. ProjectPreviewDrawPage then adds the objects on
 * the same surface, so it must come second. RenderProjectFile runs both for a file that it reads
 * into a document of its own.
 */
#include "workspace/project_preview.h"

#include <cmath>
#include <utility>

#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/page/layer.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "document/project/project_file.h"
#include "workspace/mat/mat_drawing.h"
#include "workspace/mat/mat_picture.h"

namespace {

// Draws the mat of one preview.
class PreviewMatPainter {
public:
    // Works from the outside in: the body lies within the gap, and rows_ and columns_ are the body
    // less the margin, each also less the border in one direction. Members are initialised in the
    // order of their declaration, so body_ must stay declared before rows_ and columns_, and those
    // before area_. The surface must exist already, since its cairo context is taken here.
    explicit PreviewMatPainter(const CRV_VexoProjectPreview& preview)
        : preview_(preview),
          surface_(preview.surface),
          cairo_(preview.surface.Cairo()),
          inch_(preview.zoom * InternalUnitsPerInch),
          body_(Shrunk(preview.extent, preview.gap, preview.gap)),
          rows_(Shrunk(body_, preview.margin, preview.margin + preview.border)),
          columns_(Shrunk(body_, preview.margin + preview.border, preview.margin)),
          area_{columns_.left, rows_.top, columns_.right, rows_.bottom} {}

    void Draw() const {
        const MatColors& colors = PlainMatColors();
        cairo_save(cairo_);
        DrawSurfaceClear(surface_, MatBackgroundColor);
        // One pixel larger on each side than the body painted over it, which leaves a thin
        // outline.
        DrawSurfaceFillRoundRect(surface_, Shrunk(body_, -1, -1), 10, 0);
        DrawSurfaceFillRoundRect(surface_, body_, 10, colors.body);
        // Both have the same colour and overlap in area_, so together they form a cross with the
        // borders as its arms.
        DrawSurfaceFillRoundRect(surface_, rows_, 8, colors.cutting_area);
        DrawSurfaceFillRoundRect(surface_, columns_, 8, colors.cutting_area);
        DrawGrid();
        DrawCuttingLimits();
        DrawTicks();
        DrawNumbers();
        DrawMarkers();
        cairo_restore(cairo_);
    }

private:
    void SetUp(std::uint32_t color, double width) const {
        DrawSurfaceSetColor(surface_, color);
        cairo_set_line_width(cairo_, width);
    }

    // Every inch, and once more in the darker colour at both edges and in the middle.
    void DrawGrid() const {
        const double right = area_.left + preview_.width * inch_;
        const double bottom = area_.top + preview_.height * inch_;
        // Collects lines in both directions and strokes them together. One count serves both, and
        // the tests stop the shorter side: on a mat 24 by 12, i runs to 24 but the horizontal
        // lines end at 12.
        const auto lines = [&](int count, int step_x, int step_y) {
            for (int i = 0; i <= count; ++i) {
                if (i * step_x <= preview_.width) {
                    const double x = Crisp(area_.left + i * step_x * inch_);
                    AddLine(cairo_, x, area_.top, x, bottom);
                }
                if (i * step_y <= preview_.height) {
                    const double y = Crisp(area_.top + i * step_y * inch_);
                    AddLine(cairo_, area_.left, y, right, y);
                }
            }
            cairo_stroke(cairo_);
        };
        SetUp(PlainMatColors().grid_minor, 1);
        lines(std::max(preview_.width, preview_.height), 1, 1);
        SetUp(PlainMatColors().grid_major, 1);
        // Steps of half the mat: 24 by 12 gives lines at 0, 12 and 24 across and at 0, 6 and 12
        // down.
        lines(2, preview_.width / 2, preview_.height / 2);
    }

    void DrawCuttingLimits() const {
        // The limit is taken off equally on both sides. With 36 pixels to the inch and a limit of
        // 0.3, x is 10 and the box is 20 narrower than the area. The added 0.5 puts a line one
        // pixel wide on pixel centres, where it stays sharp.
        const double x = std::trunc(inch_ * preview_.cut_limit.x);
        const double y = std::trunc(inch_ * preview_.cut_limit.y);
        SetUp(PlainMatColors().grid_major, 1);
        cairo_rectangle(cairo_, area_.left + x + 0.5, area_.top + y + 0.5, area_.Width() - 2 * x,
                        area_.Height() - 2 * y);
        StrokeDashed(cairo_);
    }

    // Four an inch; those of whole inches are thicker.
    void DrawTicks() const {
        constexpr int kPerInch = 4;
        constexpr double kLength = 6;
        // Two passes, since a stroke has one width and colour: the quarters first, then the whole
        // inches. Tick 9 belongs to the first pass, tick 8 to the second.
        for (const bool whole : {false, true}) {
            SetUp(whole ? PlainMatColors().grid_major : PlainMatColors().ticks, whole ? 2 : 1);
            const double top = columns_.top + 1, bottom = columns_.bottom - preview_.border + 2;
            for (int i = 1; i < kPerInch * preview_.width; ++i) {
                if ((i % kPerInch == 0) != whole) continue;
                const double x = area_.left + i * inch_ / kPerInch;
                AddLine(cairo_, x, top, x, top + kLength);
                AddLine(cairo_, x, bottom, x, bottom + kLength);
            }
            const double left = rows_.left + 1, right = rows_.right - preview_.border + 2;
            for (int i = 1; i < kPerInch * preview_.height; ++i) {
                if ((i % kPerInch == 0) != whole) continue;
                const double y = area_.top + i * inch_ / kPerInch;
                AddLine(cairo_, left, y, left + kLength, y);
                AddLine(cairo_, right, y, right + kLength, y);
            }
            cairo_stroke(cairo_);
        }
    }

    void DrawNumbers() const {
        const int size = preview_.number_size;
        SetUp(PlainMatColors().numbers, 2);
        SelectMatFont(surface_, size);
        const double top = std::trunc(columns_.top - 2 * preview_.zoom);
        const double bottom = columns_.bottom + preview_.margin - 3;
        for (int i = 1; i <= preview_.width; ++i) {
            ShowMatNumber(surface_, i, area_.left + i * inch_, top);
            ShowMatNumber(surface_, i, area_.left + i * inch_, bottom);
        }
        const double left = std::trunc(rows_.left - preview_.zoom) - size / 2;
        const double right = rows_.right + 1 + size / 2;
        for (int i = 1; i <= preview_.height; ++i) {
            // Puts the baseline about half the font size below the grid line, so the number stands
            // level with it: for size 10, 5 up and then 10 down.
            const double baseline = std::trunc(area_.top + i * inch_ - size / 2) + size;
            ShowMatNumber(surface_, i, left, baseline);
            ShowMatNumber(surface_, i, right, baseline);
        }
    }

    // Which side goes into the machine first, and the corner that it counts from.
    void DrawMarkers() const {
        SetUp(PlainMatColors().feed, 1);
        const double half = inch_ / 2;
        const double x = body_.left + body_.Width() / 2, y = body_.top + body_.Height() / 2;
        // Landscape has its arrow on the left and the corner mark at the bottom right; portrait
        // has the arrow at the top and the mark at the bottom left.
        if (preview_.landscape) {
            const double g = body_.left + preview_.margin / 2 + 8;
            FillPolygon(surface_, {{g - 16, y}, {g, y - half}, {g, y + half}});
            // The casts are needed because a braced list does not let an int variable become a
            // double.
            FillPolygon(surface_, {{double(area_.right), double(area_.bottom)},
                                   {area_.right - half, double(area_.bottom)},
                                   {double(area_.right), area_.bottom - half}});
        } else {
            const double g = body_.top + preview_.margin / 2 + 4;
            FillPolygon(surface_, {{x, g - 16}, {x - half, g}, {x + half, g}});
            FillPolygon(surface_, {{double(area_.left), double(area_.bottom)},
                                   {area_.left + half, double(area_.bottom)},
                                   {double(area_.left), area_.bottom - half}});
        }
    }

    const CRV_VexoProjectPreview& preview_;
    const CRV_DrawSurface& surface_;
    cairo_t* cairo_;
    double inch_;
    CRV_IntRect body_;
    CRV_IntRect rows_;     // the cutting area with the borders left and right of it
    CRV_IntRect columns_;  // the cutting area with the borders above and below
    // Where rows_ and columns_ cross; its top left corner is the preview's origin.
    CRV_IntRect area_;
};

void ProjectPreviewDrawLayer(const CRV_VexoLayer& layer, CRV_DrawSurface& surface) {
    if (!layer.visible) return;
    // Children are drawn first and end up behind the layer's own objects; a hidden layer hides its
    // children too.
    for (const auto& child : layer.children) ProjectPreviewDrawLayer(*child, surface);
    constexpr std::uint32_t kFlags =
        DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::TranslucentFill;
    for (const auto& object : layer.Objects()) {
        if (object->visible) object->Draw(surface, kFlags, 0, layer.color);
    }
}

}  // namespace

bool ProjectPreviewLayout(double mat_width, double mat_height, bool landscape,
                          CRV_VexoProjectPreview& preview) {
    const double zoom = preview.zoom;
    preview.landscape = landscape;
    // At zoom 0.5 the gap is 18, the margin 20 and the border 6, so the cutting area begins at 44,
    // and 88 is added to the mat's size in each direction.
    preview.gap = static_cast<int>(36 * zoom);
    preview.margin = static_cast<int>(40 * zoom);
    preview.border = static_cast<int>(12 * zoom);
    preview.number_size = static_cast<int>(10 * zoom);
    // Portrait swaps the sides, and parts of an inch are dropped: 12.5 counts as 12.
    preview.width = static_cast<int>(landscape ? mat_width : mat_height);
    preview.height = static_cast<int>(landscape ? mat_height : mat_width);
    preview.origin_x = preview.origin_y = preview.gap + preview.margin + preview.border;
    const double inch = zoom * InternalUnitsPerInch;
    const int around = 2 * preview.origin_x;
    preview.extent = {0, 0, static_cast<int>(inch * preview.width + around),
                      static_cast<int>(inch * preview.height + around)};
    if (!DrawSurfaceCreate(preview.surface, preview.extent.Width(), preview.extent.Height(),
                           DrawSurfaceKind::Image))
        return false;
    PreviewMatPainter(preview).Draw();
    return true;
}

bool ProjectPreviewDrawPage(const CRV_VexoPage* page, CRV_VexoProjectPreview& preview) {
    if (page == nullptr || preview.surface.Cairo() == nullptr) return false;
    cairo_t* const cairo = preview.surface.Cairo();
    cairo_save(cairo);
    // Moves the page's zero point to the corner of the cutting area; the zoom set after it does
    // not scale this shift.
    cairo_translate(cairo, preview.origin_x, preview.origin_y);
    cairo_scale(cairo, preview.zoom, preview.zoom);
    // The scale belongs to the surface and not to cairo's state, so cairo_restore would not bring
    // it back.
    const double scale = std::exchange(preview.surface.scale, preview.zoom);
    for (const auto& layer : page->layers) ProjectPreviewDrawLayer(*layer, preview.surface);
    preview.surface.scale = scale;
    cairo_restore(cairo);
    return true;
}

bool RenderProjectFile(const std::string& path, CRV_DrawSurface& picture) {
    const UncountedEdits looking;
    CRV_VexoDocument document;
    CRV_VexoVexd file;
    if (!ReadProjectFile(file, document, path, 0) || document.pages.empty()) return false;
    const SizeInches mat = DocumentGetMatSize(document);
    CRV_VexoProjectPreview preview;
    // Needed before the layout, which already draws the dashed limits.
    preview.cut_limit = {document.cut_area.left, document.cut_area.top};
    if (!ProjectPreviewLayout(mat.width, mat.height,
                              document.orientation == MatOrientation::Horizontal, preview) ||
        !ProjectPreviewDrawPage(document.pages.front().get(), preview))
        return false;
    // Handed over only at the end, so a failure leaves the caller's picture as it was.
    picture = std::move(preview.surface);
    return true;
}
