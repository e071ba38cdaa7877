#include "document/outline/sub_path_output.h"

#include <cmath>

#include "foundation/draw_surface.h"

namespace {

// One pass along the line, from its first node on; gives the number of pieces.
int EmitPass(const PathOutputDevice& device, const CRV_VexoSubPath& sub_path,
             PathCommandBuilder& builder, bool lift_first) {
    const auto map = [&](std::size_t i) { return device.MapPoint(sub_path.nodes[i].Position()); };
    const std::size_t count = sub_path.nodes.size();
    CRV_Point from = map(0);
    if (lift_first) builder.MoveTo(from);
    int pieces = 0;
    for (std::size_t i = 1; i < count; ++pieces) {
        if (!sub_path.nodes[i].IsControl()) {
            const CRV_Point to = map(i++);
            builder.LineTo(from, to);
            from = to;
        } else {
            if (count - i < 3) break;
            const CRV_Point to = map(i + 2);
            builder.CurveTo(from, map(i), map(i + 1), to);
            from = to;
            i += 3;
        }
    }
    return pieces;
}

void MarkPoint(CRV_DrawSurface& surface, CRV_Point point) {
    const double side = std::trunc(10.0 / surface.scale);
    const double back = std::trunc(6.0 / surface.scale);
    DrawSurfaceAddRectangle(surface, std::trunc(point.x - back), std::trunc(point.y - back), side,
                            side);
    cairo_fill(surface.Cairo());
}

}  // namespace

bool SubPathEmitCommands(const PathOutputDevice* device, const CRV_VexoSubPath& sub_path,
                         PathCommandBuilder& builder) {
    if (!device) return false;
    if (sub_path.nodes.empty()) return true;
    int pieces = 0;
    for (int pass = 0; pass < device->GetPasses(); ++pass) {
        pieces += EmitPass(*device, sub_path, builder, !sub_path.closed || pass == 0);
        if (!sub_path.closed && pieces > 0) builder.Finish(false);
    }
    if (sub_path.closed && pieces > 0) builder.Finish(true);
    return true;
}

void SubPathStroke(CRV_DrawSurface& surface, const CRV_VexoSubPath& sub_path) {
    cairo_t* const cairo = surface.Cairo();
    SubPathWalk(
        sub_path, [&](const auto& node) { cairo_move_to(cairo, node.x, node.y); },
        [&](const auto& node) { cairo_line_to(cairo, node.x, node.y); },
        [&](const auto& c1, const auto& c2, const auto& node) {
            cairo_curve_to(cairo, c1.x, c1.y, c2.x, c2.y, node.x, node.y);
        });
    cairo_stroke(cairo);
}

void SubPathBuildCommandList(const CRV_VexoSubPath& sub_path,
                             std::vector<CRV_VexoPathCommand>& list) {
    CRV_Point from;
    SubPathWalk(
        sub_path,
        [&](const CRV_VexoPathNode& node) {
            from = node.Position();
            list.emplace_back(CRV_VexoPathCommandMove{from});
        },
        [&](const CRV_VexoPathNode& node) {
            list.emplace_back(CRV_VexoPathCommandLine{from, node.Position()});
            from = node.Position();
        },
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& node) {
            list.emplace_back(
                CRV_VexoPathCommandCubic{from, c1.Position(), c2.Position(), node.Position()});
            from = node.Position();
        });
}

void PathCommandDraw(const CRV_VexoPathCommand& command, CRV_DrawSurface& surface) {
    cairo_t* const cairo = surface.Cairo();
    if (const auto* const move = std::get_if<CRV_VexoPathCommandMove>(&command)) {
        MarkPoint(surface, move->to);
    } else if (const auto* const line = std::get_if<CRV_VexoPathCommandLine>(&command)) {
        cairo_move_to(cairo, line->from.x, line->from.y);
        cairo_line_to(cairo, line->to.x, line->to.y);
        cairo_stroke(cairo);
        MarkPoint(surface, line->from);
        MarkPoint(surface, line->to);
    } else if (const auto* const cubic = std::get_if<CRV_VexoPathCommandCubic>(&command)) {
        cairo_move_to(cairo, cubic->from.x, cubic->from.y);
        cairo_curve_to(cairo, cubic->control1.x, cubic->control1.y, cubic->control2.x,
                       cubic->control2.y, cubic->to.x, cubic->to.y);
        cairo_stroke(cairo);
        MarkPoint(surface, cubic->from);
        MarkPoint(surface, cubic->to);
    }
}
