#include "workspace/mat/cut_preview.h"

#include <cmath>
#include <string>

#include "cutter/cut_path_set.h"
#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/page/page_render.h"
#include "document/project/cutter_link.h"
#include "workspace/app_settings.h"
#include "workspace/mat/mat_drawing.h"
#include "workspace/mat/mat_scene.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr std::uint32_t kCutColor = 0x0000FF, kDrawColor = 0xFF0000;

// Where the printer can print.
void DrawPrintMargin(const CRV_DrawSurface& surface, CRV_VexoWorkspaceUI& workspace) {
    const std::optional<PrinterPaper>& paper = workspace.printer.GetPaper();
    if (!paper) return;
    const CRV_Bounds place = GetPlaceOnMat(
        workspace.document,
        {paper->left, paper->top, paper->width - paper->right, paper->height - paper->bottom});
    const auto units = [](double inches) {
        return static_cast<int>(inches * InternalUnitsPerInch);
    };
    const CRV_IntRect area{units(place.min_x), units(place.min_y), units(place.max_x),
                           units(place.max_y)};
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_set_line_width(cairo, 1);
    DrawSurfaceSetColor(surface, 0);
    SelectMatFont(surface, 16);
    ShowMatText(surface, workspace.printer.GetMode().dmDeviceName + " (Print Margin)",
                area.left + 2, area.top - 2);
    cairo_new_path(cairo);
    cairo_rectangle(cairo, area.left, area.top, area.Width(), area.Height());
    StrokeDashed(cairo);
    cairo_restore(cairo);
}

void DrawPaths(CRV_DrawSurface& surface, const CRV_VexoCutPathSet& set, bool nodes) {
    constexpr ObjectColor kLightGrey = 0xC8C8C8;
    for (const PreparedObject& prepared : set.objects) {
        bool weld = false;
        prepared.object->GetWeld(weld);
        if (weld || prepared.clipped)
            prepared.object->Draw(
                surface, DrawFlags::GreyWhenUnstroked | DrawFlags::StrokeWithColorB, 0, kLightGrey);
    }
    std::uint32_t flags = DrawFlags::CutDrawColors | DrawFlags::Thumbnail;
    if (!AppSettings.show_preview_pen_colors) flags |= DrawFlags::NoPenUnderlay;
    for (CRV_VexoObject* const object : CutPathSetCollectVisible(set, 0)) {
        ObjectColor fill = object->appearance.fill_color, stroke = object->appearance.stroke_color;
        object->GetFillColor(fill);
        object->GetStrokeColor(stroke);
        if (nodes)
            object->Draw(surface, DrawFlags::NodeOverlay | DrawFlags::SmallNodeMarkers, fill,
                         stroke);
        object->Draw(surface, flags, fill, stroke);
    }
}

void DrawCutPreviewLegend(const CRV_DrawSurface& surface) {
    constexpr std::uint32_t kGrey = 0x888888;
    const double left = surface.Width() - 90, top = surface.Height() - 60;
    cairo_t* const cairo = surface.Cairo();
    const auto fill = [&](double x, double y, double width, double height, std::uint32_t color,
                          double alpha) {
        DrawSurfaceSetColorAlpha(surface, color, alpha);
        cairo_new_path(cairo);
        cairo_rectangle(cairo, x, y, width, height);
        cairo_fill(cairo);
    };
    fill(left, top, 80, 50, kGrey, 0.5);
    SelectMatFont(surface, 10);
    fill(left + 4, top + 4, 16, 8, kCutColor, 0.8);
    ShowMatText(surface, "Cut", left + 28, top + 12);
    fill(left + 4, top + 16, 16, 8, kDrawColor, 0.8);
    ShowMatText(surface, "Draw", left + 28, top + 24);
}

}  // namespace

void DrawCutPreview(CRV_DrawSurface& surface, CRV_VexoWorkspaceUI& workspace,
                    const CRV_VexoCutPathSet& set, bool with_nodes) {
    cairo_save(surface.Cairo());
    ApplyViewTransform(surface, workspace.mat_view);
    if (AppSettings.show_preview_print_margins) DrawPrintMargin(surface, workspace);
    DrawPaths(surface, set, with_nodes);
    if (AppSettings.show_preview_reg_marks && workspace.GetPage() != nullptr)
        GetCutterLink().DrawRegistrationMarks(workspace.document, *workspace.GetPage(), surface);
    cairo_restore(surface.Cairo());
    DrawCutPreviewLegend(surface);
}
