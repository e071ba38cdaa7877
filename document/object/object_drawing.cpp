#include <algorithm>
#include <cmath>
#include <vector>

#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/object/pattern_object.h"
#include "document/outline/box_fit.h"
#include "document/outline/path_editing.h"
#include "document/outline/sub_path_output.h"
#include "document/page/printed_picture.h"
#include "foundation/draw_surface.h"

namespace {

constexpr ObjectColor kRed = 0x0000FF, kGreen = 0x00FF00, kBlue = 0xFF0000, kGrey = 0x888888;
constexpr ObjectColor kBlack = 0x000000, kWhite = 0xFFFFFF, kLightBlue = 0xFF5555;

struct AsDrawn {
    CRV_Point operator()(const CRV_VexoPathNode& node) const { return node.Position(); }
};
struct AsPrinted {
    const PrintedPicture& picture;
    CRV_Point operator()(const CRV_VexoPathNode& node) const {
        return picture.PositionOf(node.Position());
    }
};

// Adds the line to cairo's path; closed ones are closed there too.
template <class Place>
void AddSubPath(cairo_t* cairo, const CRV_VexoSubPath& sub_path, Place place) {
    SubPathWalk(
        sub_path,
        [&](const CRV_VexoPathNode& node) {
            const CRV_Point to = place(node);
            cairo_move_to(cairo, to.x, to.y);
        },
        [&](const CRV_VexoPathNode& node) {
            const CRV_Point to = place(node);
            cairo_line_to(cairo, to.x, to.y);
        },
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& node) {
            const CRV_Point a = place(c1), b = place(c2), to = place(node);
            cairo_curve_to(cairo, a.x, a.y, b.x, b.y, to.x, to.y);
        });
    if (sub_path.closed) cairo_close_path(cairo);
}

// Adds the whole outline. With `closed_only` the open lines are set aside: they are never filled.
template <class Place>
std::vector<const CRV_VexoSubPath*> AddOutline(cairo_t* cairo, const CRV_VexoObject& object,
                                               bool closed_only, Place place) {
    std::vector<const CRV_VexoSubPath*> open;
    for (const auto& sub_path : object.DisplayedOutline()) {
        if (IsFilledHole(object, *sub_path)) continue;
        if (closed_only && !sub_path->closed)
            open.push_back(sub_path.get());
        else
            AddSubPath(cairo, *sub_path, place);
    }
    return open;
}

template <class Place>
void StrokeEach(cairo_t* cairo, const std::vector<const CRV_VexoSubPath*>& lines, Place place) {
    for (const CRV_VexoSubPath* const line : lines) {
        AddSubPath(cairo, *line, place);
        cairo_stroke(cairo);
    }
}

// Lengths that cairo would refuse leave the line solid: a refused dash blanks the whole picture.
void StrokeDashed(cairo_t* cairo, const CRV_VexoLineStyle* style) {
    const int count = style ? std::min(style->count, CRV_VexoLineStyle::kCountedLengths) : 0;
    const bool usable =
        count > 0 && std::all_of(style->lengths.begin(), style->lengths.begin() + count,
                                 [](double length) { return length > 1e-3; });
    if (usable) cairo_set_dash(cairo, style->lengths.data(), count, 0);
    cairo_stroke(cairo);
    if (usable) cairo_set_dash(cairo, nullptr, 0, 0);
}

double HairWidth(const CRV_DrawSurface& surface) {
    return surface.scale > 0 ? 1 / surface.scale : 1;
}

ObjectColor StrokeColorOf(const CRV_VexoObject& object) {
    ObjectColor color = object.appearance.stroke_color;
    object.GetStrokeColor(color);
    return color;
}

// Paints the tiles inside the current path, which stays for the outline.
template <class Paint>
void PaintPattern(CRV_VexoObject& object, CRV_DrawSurface& surface, Paint&& paint) {
    cairo_save(surface.Cairo());
    cairo_clip_preserve(surface.Cairo());
    paint(*object.decorations.pattern_fill);
    cairo_restore(surface.Cairo());
}

bool HasPattern(const CRV_VexoObject& object) {
    return object.appearance.fill_type == FillType::Pattern && object.decorations.pattern_fill;
}

// A broad band in the pen's colour below the line that the pen will draw.
void StrokePenUnderlay(const CRV_VexoObject& object, CRV_DrawSurface& surface) {
    cairo_t* const cairo = surface.Cairo();
    cairo_set_miter_limit(cairo, 5);
    cairo_set_line_width(cairo, 10 * HairWidth(surface));
    DrawSurfaceSetColorAlpha(surface,
                             object.appearance.stroke_pen ? object.appearance.stroke_pen->color
                                                          : object.appearance.stroke_color,
                             0.6);
    cairo_stroke_preserve(cairo);
    cairo_set_miter_limit(cairo, 10);
}

void SetCutDrawColor(const CRV_VexoObject& object, CRV_DrawSurface& surface, std::uint32_t flags) {
    ObjectColor color = kGreen;
    switch (object.appearance.cutdraw_type) {
        case CutDrawType::Cut:
        case CutDrawType::PrintCutCut:
            color = kRed;
            break;
        case CutDrawType::Draw:
            if (!(flags & DrawFlags::NoPenUnderlay)) StrokePenUnderlay(object, surface);
            color = kBlue;
            break;
        default:
            break;
    }
    cairo_set_line_width(surface.Cairo(), HairWidth(surface));
    DrawSurfaceSetColorAlpha(surface, color, 1);
}

void SetStrokeSource(const CRV_VexoObject& object, CRV_DrawSurface& surface, std::uint32_t flags,
                     ObjectColor color_b) {
    const bool grey =
        object.appearance.stroke_type == StrokeType::None && (flags & DrawFlags::GreyWhenUnstroked);
    DrawSurfaceSetColorAlpha(surface,
                             flags & DrawFlags::StrokeWithColorB ? color_b
                             : grey                              ? kGrey
                                                                 : StrokeColorOf(object),
                             1);
}

// Colour and width of the outline on the mat.
void PrepareStroke(const CRV_VexoObject& object, CRV_DrawSurface& surface, std::uint32_t flags,
                   ObjectColor color_b) {
    cairo_set_miter_limit(surface.Cairo(), 1);
    if (flags & DrawFlags::CutDrawColors) {
        if (flags & DrawFlags::StrokeWithColorB)
            DrawSurfaceSetColorAlpha(surface, color_b, 1);
        else
            SetCutDrawColor(object, surface, flags);
    } else if (flags & DrawFlags::SelectionOutline) {
        if (!(flags & DrawFlags::OutlineUnderStones))
            cairo_set_line_width(surface.Cairo(), HairWidth(surface));
        DrawSurfaceSetColorAlpha(surface, color_b, 1);
    } else {
        SetStrokeSource(object, surface, flags, color_b);
    }
    if (flags & DrawFlags::HairlineStroke)
        cairo_set_line_width(surface.Cairo(), HairWidth(surface));
}

void SetFillSource(const CRV_VexoObject& object, CRV_DrawSurface& surface, std::uint32_t flags,
                   ObjectColor color_a) {
    DrawSurfaceSetColorAlpha(
        surface, flags & DrawFlags::FillWithColorA ? color_a : object.appearance.fill_color,
        flags & DrawFlags::TranslucentFill ? TranslucentFillAlpha : 1);
}

std::uint32_t StrokeOnly(std::uint32_t flags) {
    return (flags & ~std::uint32_t{DrawFlags::Fill}) | DrawFlags::Stroke;
}

// The line that a text runs along shows as a line only.
std::uint32_t FlagsFor(const CRV_VexoObject& object, std::uint32_t flags) {
    if (object.decorations.path_object) flags = StrokeOnly(flags);
    if (object.appearance.fill_type == FillType::None) flags &= ~std::uint32_t{DrawFlags::Fill};
    return flags;
}

// On a long mat, all of which shows, lines without a fill would be too thin to be seen. Those of a
// dense drawing still stay apart.
void KeepLineInSight(const CRV_DrawSurface& surface) {
    constexpr double kLeastPixels = 0.7;
    cairo_t* const cairo = surface.Cairo();
    cairo_set_line_width(cairo,
                         std::max(cairo_get_line_width(cairo), kLeastPixels * HairWidth(surface)));
}

// What a fill doesn't show would be cut unseen.
void StrokeLinesWithoutArea(const CRV_VexoObject& object, CRV_DrawSurface& surface,
                            std::uint32_t flags, ObjectColor color_b) {
    cairo_new_path(surface.Cairo());
    for (const auto& line : object.DisplayedOutline()) {
        if (EnclosesNothing(*line) && !IsFilledHole(object, *line))
            AddSubPath(surface.Cairo(), *line, AsDrawn{});
    }
    PrepareStroke(object, surface, flags | DrawFlags::GreyWhenUnstroked, color_b);
    KeepLineInSight(surface);
    cairo_stroke(surface.Cairo());
}

void FillAndStroke(CRV_VexoObject& object, CRV_DrawSurface& surface, std::uint32_t flags,
                   ObjectColor color_a, ObjectColor color_b) {
    constexpr std::uint32_t kAlwaysOutlined =
        DrawFlags::SelectionOutline | DrawFlags::CutDrawColors | DrawFlags::GreyWhenUnstroked;
    const bool fill = flags & DrawFlags::Fill;
    const bool outline =
        ((flags & DrawFlags::Stroke) && object.appearance.stroke_type != StrokeType::None) ||
        (flags & kAlwaysOutlined);
    if (!fill && !outline) return;

    cairo_t* const cairo = surface.Cairo();
    cairo_new_path(cairo);
    const auto open = AddOutline(cairo, object, fill, AsDrawn{});
    if (fill) {
        if (HasPattern(object)) {
            PaintPattern(object, surface, [&](CRV_VexoPatternObject& pattern) {
                if (flags & DrawFlags::PatternsForPrint)
                    pattern.PaintForPrint(surface);
                else
                    pattern.PaintTiles(surface);
            });
        } else {
            SetFillSource(object, surface, flags, color_a);
            cairo_fill_preserve(cairo);
        }
    }
    if (outline) {
        PrepareStroke(object, surface, flags, color_b);
        if (!fill) KeepLineInSight(surface);
        StrokeDashed(cairo, object.appearance.dash_pattern);
        KeepLineInSight(surface);
        StrokeEach(cairo, open, AsDrawn{});
    } else if ((flags & DrawFlags::Stroke) && !(flags & DrawFlags::PatternsForPrint)) {
        StrokeLinesWithoutArea(object, surface, flags, color_b);
    }
    cairo_new_path(cairo);
}

// ---- node editing

void DrawNodeSquare(CRV_DrawSurface& surface, const CRV_VexoPathNode& node, double half) {
    cairo_t* const cairo = surface.Cairo();
    DrawSurfaceSetColor(surface, node.selected ? kLightBlue : kWhite);
    cairo_rectangle(cairo, node.x - half, node.y - half, 2 * half, 2 * half);
    cairo_fill_preserve(cairo);
    DrawSurfaceSetColor(surface, kBlack);
    cairo_stroke(cairo);
}

void DrawHandlesOfSelected(CRV_VexoObject& object, CRV_DrawSurface& surface, CRV_VexoNodeRef node) {
    if (NodeAdjoinsCurve(node)) {
        object.DrawNodeHandles(surface, node);
    } else if (node->IsControl()) {
        const CRV_VexoNodeRef next = node.Next(), prev = node.Prev();
        if (next && NodeAdjoinsCurve(next))
            object.DrawNodeHandles(surface, next);
        else if (prev && NodeAdjoinsCurve(prev))
            object.DrawNodeHandles(surface, prev);
    }
}

void DrawNodeOverlay(CRV_VexoObject& object, CRV_DrawSurface& surface, std::uint32_t flags) {
    ObjectClearShownHandles(object);
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    const double hair = HairWidth(surface);
    cairo_set_line_width(cairo, hair);
    const double half = (flags & DrawFlags::SmallNodeMarkers ? 2 : 4) * hair;
    for (const auto& sub_path : object.DisplayedOutline()) {
        if (IsFilledHole(object, *sub_path) || sub_path->nodes.empty()) continue;
        int first = 0;
        if (sub_path->closed) {
            // The closing node lies on the first one and stands for it.
            first = 1;
            const CRV_VexoNodeRef start{sub_path.get(), 0};
            const bool picked = start->selected || sub_path->nodes.back().selected;
            if (picked && NodeAdjoinsCurve(start)) object.DrawNodeHandles(surface, start);
        }
        const int count = static_cast<int>(sub_path->nodes.size());
        for (int i = first; i < count; ++i) {
            const CRV_VexoNodeRef node{sub_path.get(), i};
            if (!node->IsControl()) DrawNodeSquare(surface, *node, half);
            if (node->selected) DrawHandlesOfSelected(object, surface, node);
        }
    }
    cairo_restore(cairo);
}

void DrawHandle(CRV_DrawSurface& surface, CRV_VexoNodeRef handle, CRV_VexoNodeRef anchor) {
    cairo_t* const cairo = surface.Cairo();
    ObjectShowNodeHandles(handle);
    cairo_new_path(cairo);
    DrawSurfaceAddCircle(surface, handle->x, handle->y, 4 * HairWidth(surface));
    cairo_stroke(cairo);
    cairo_move_to(cairo, handle->x, handle->y);
    cairo_line_to(cairo, anchor->x, anchor->y);
    cairo_stroke(cairo);
}

}  // namespace

void CRV_VexoObject::Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a,
                          ObjectColor color_b) {
    if (HasDashPattern()) {
        // Dashes leave no fill. What had nothing else to be seen by would be cut unseen.
        if (appearance.fill_type != FillType::None && !(flags & DrawFlags::PatternsForPrint))
            flags |= DrawFlags::GreyWhenUnstroked;
        flags = StrokeOnly(flags);
    }
    if (!(flags & DrawFlags::NoDecorations)) {
        if (decorations.rhinestone_object) {
            if (flags & DrawFlags::OutlineUnderStones) {
                flags = StrokeOnly(flags);
            } else if (!(flags & DrawFlags::KeepOwnOutlineForStones)) {
                decorations.rhinestone_object->Draw(surface, flags, appearance.fill_color,
                                                    appearance.fill_color);
                return;
            }
        }
        if (decorations.lattice_object && !(flags & DrawFlags::SelectionOutline)) {
            decorations.lattice_object->Draw(surface, flags, color_a, color_b);
            return;
        }
    }
    if ((flags & DrawFlags::CutDrawColors) && appearance.cutdraw_type == CutDrawType::PrintCutPrint)
        return;

    cairo_save(surface.Cairo());
    FillAndStroke(*this, surface, FlagsFor(*this, flags), color_a, color_b);
    if ((flags & DrawFlags::NodeOverlay) && HasOutline()) DrawNodeOverlay(*this, surface, flags);
    cairo_restore(surface.Cairo());
}

void CRV_VexoObject::DrawForPrint(CRV_DrawSurface& surface, std::uint32_t flags,
                                  ObjectColor color_a, ObjectColor color_b) {
    if (HasDashPattern()) flags = StrokeOnly(flags);
    if (!(flags & DrawFlags::NoDecorations)) {
        if (decorations.rhinestone_object) {
            decorations.rhinestone_object->Draw(surface, flags, appearance.fill_color,
                                                appearance.fill_color);
            return;
        }
        if (decorations.lattice_object) {
            decorations.lattice_object->Draw(surface, flags, color_a, color_b);
            return;
        }
    }
    flags = FlagsFor(*this, flags);
    const bool fill = flags & DrawFlags::Fill;
    const bool stroke = flags & DrawFlags::Stroke;
    if (!fill && !stroke) return;

    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_new_path(cairo);
    const auto open = AddOutline(cairo, *this, fill, AsDrawn{});
    SetFillSource(*this, surface, flags, color_a);
    if (fill && HasPattern(*this))
        PaintPattern(*this, surface,
                     [&](CRV_VexoPatternObject& pattern) { pattern.PaintForPrint(surface); });
    else if (fill)
        cairo_fill_preserve(cairo);
    // What is filled and has no stroke gets no outline either.
    if (fill && appearance.stroke_type == StrokeType::None) cairo_new_path(cairo);
    if (stroke) {
        cairo_set_miter_limit(cairo, 1);
        SetStrokeSource(*this, surface, flags, color_b);
        if (flags & DrawFlags::HairlineStroke) cairo_set_line_width(cairo, 1);
        StrokeDashed(cairo, appearance.dash_pattern);
    }
    cairo_new_path(cairo);
    StrokeEach(cairo, open, AsDrawn{});
    cairo_restore(cairo);
}

void CRV_VexoObject::DrawScaledInBox(CRV_DrawSurface& surface, const CRV_IntRect& box,
                                     std::uint32_t flags, ObjectColor color_a,
                                     ObjectColor color_b) {
    const DrawStateKeeper keeper(surface);
    surface.scale = BoxFit(surface, box, GetPosition(), GetSize());
    cairo_set_line_width(surface.Cairo(), HairWidth(surface));
    Draw(surface, flags, color_a, color_b);
}

void CRV_VexoObject::DrawNodeMarker(const CRV_VexoPathNode& node, CRV_DrawSurface& surface,
                                    ObjectColor color, std::uint32_t flags) {
    if (!HasOutline()) return;
    const double hair = HairWidth(surface);
    const bool small = flags & DrawFlags::SmallNodeMarkers;
    const double reach = std::trunc((small ? 2 : 6) * hair);
    const double side = std::trunc((small ? 4 : 10) * hair);
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_new_path(cairo);
    DrawSurfaceSetColor(surface, color);
    if (node.IsControl())
        DrawSurfaceAddCircle(surface, node.x, node.y, reach);
    else
        DrawSurfaceAddRectangle(surface, node.x - reach, node.y - reach, side, side);
    cairo_fill_preserve(cairo);
    DrawSurfaceSetColor(surface, kBlack);
    cairo_set_line_width(cairo, hair);
    cairo_stroke(cairo);
    cairo_restore(cairo);
}

void CRV_VexoObject::DrawNodeHandles(CRV_DrawSurface& surface, CRV_VexoNodeRef node) {
    if (!node) return;
    CRV_VexoSubPath& sub_path = *node.sub_path;
    const bool joint_before = sub_path.closed && !node.Prev();
    const bool joint_after = sub_path.closed && !node.Next();

    const CRV_VexoNodeRef in = (joint_before ? SubPathLastNode(sub_path) : node).Prev();
    if (NodeIsHandle(in)) {
        DrawHandle(surface, in, node);
        const CRV_VexoNodeRef far = in.Prev();
        const CRV_VexoNodeRef anchor = far.Prev();
        if (NodeIsHandle(far) && anchor && NodeAdjoinsCurve(anchor))
            DrawHandle(surface, far, anchor);
    }
    const CRV_VexoNodeRef out = (joint_after ? SubPathFirstNode(sub_path) : node).Next();
    if (NodeIsHandle(out)) {
        DrawHandle(surface, out, node);
        const CRV_VexoNodeRef far = out.Next();
        const CRV_VexoNodeRef anchor = far.Next();
        const bool ends_at_line =
            anchor && !anchor.Next() && SubPathFirstNode(sub_path)->kind == NodeKind::Line;
        if (NodeIsHandle(far) && anchor && NodeAdjoinsCurve(anchor) && !ends_at_line)
            DrawHandle(surface, far, anchor);
    }
}

void CRV_VexoObject::DrawPrintAndCut(CRV_DrawSurface& surface, std::uint32_t flags,
                                     const PrintedPicture& picture) {
    constexpr std::uint32_t kOutlineOnly = 1, kCutLines = 4;
    if (!IsCut()) return;
    if (CRV_VexoObject* const shown = decorations.lattice_object
                                          ? decorations.lattice_object.get()
                                          : decorations.rhinestone_object.get()) {
        shown->DrawPrintAndCut(surface, flags, picture);
        return;
    }
    if (appearance.fill_type == FillType::None && appearance.stroke_type == StrokeType::None)
        return;

    cairo_t* const cairo = surface.Cairo();
    const bool outline_only = flags & (kOutlineOnly | kCutLines);
    const ObjectColor line_color =
        flags & kCutLines ? picture.cut_line_color : appearance.stroke_color;
    cairo_save(cairo);
    cairo_new_path(cairo);
    const auto open = AddOutline(cairo, *this, true, AsPrinted{picture});
    if (!outline_only && HasPattern(*this)) {
        PaintPattern(*this, surface, [&](CRV_VexoPatternObject& pattern) {
            const CRV_Matrix3 m = picture.Placement();
            const cairo_matrix_t placement{m[0], m[1], m[3], m[4], m[6], m[7]};
            cairo_transform(cairo, &placement);
            pattern.PaintForPrint(surface);
        });
    } else if (!outline_only && appearance.fill_type != FillType::None) {
        DrawSurfaceSetColorAlpha(surface, appearance.fill_color, 1);
        cairo_fill_preserve(cairo);
    }
    cairo_set_line_width(cairo, picture.units_x / 72);
    DrawSurfaceSetColorAlpha(surface, line_color, 1);
    if (outline_only || appearance.stroke_type != StrokeType::None)
        StrokeDashed(cairo, appearance.dash_pattern);
    cairo_new_path(cairo);
    StrokeEach(cairo, open, AsPrinted{picture});
    cairo_restore(cairo);
}
