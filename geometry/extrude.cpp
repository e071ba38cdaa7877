/*
 * Builds the black silhouette of a selection extruded into depth. For each part, Transform
 * collects the outline and the faces that its lines sweep towards the back, and TraceSilhouette
 * paints them at one pixel per internal unit and traces the picture back into an object. Transform
 * has to run first, since it fills the faces and the bounds that size the picture.
 * SelectionBuildExtrusion then unites the parts' silhouettes. Settings come in inches, while the
 * geometry in between is in internal units.
 */
#include "geometry/extrude.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <variant>
#include <vector>

#include "document/outline/sub_path_output.h"
#include "document/outline/traced_outline.h"
#include "foundation/curve.h"
#include "foundation/draw_surface.h"
#include "geometry/boolean_operation.h"
#include "raster/surface_image.h"

namespace {

// Each line of an outline sweeps a face on its way to the back; all of them, and the outline
// itself, are painted into a picture, whose dark part is the solid's silhouette.
class CRV_VexoTranslateCurve_Extrude {
public:
    explicit CRV_VexoTranslateCurve_Extrude(const ExtrudeSettings& settings);

    void Transform(const SubPathList& outline);
    // Null for what is too small to be seen; false when there is too much of it.
    [[nodiscard]] bool TraceSilhouette(std::unique_ptr<CRV_VexoObject>& shape) const;

private:
    using Face = std::array<CRV_Point, 4>;

    [[nodiscard]] CRV_Point ProjectToBackFace(CRV_Point point) const;
    void AddSide(CRV_Point from, CRV_Point to);
    void AddSides(const CRV_CubicBezier& curve, int splits);
    void Paint(CRV_DrawSurface& surface) const;

    double depth_;
    // With perspective this is a place on the mat; without it, it is the shift for each inch of
    // depth.
    CRV_Point vanishing_point_;
    bool perspective_;
    // Covers the corners of all side faces. Since these include the control points of every curve
    // piece, the front outline lies within it as well.
    CRV_Bounds bounds_ = EmptyBounds;
    std::vector<Face> side_faces_;
    std::vector<std::vector<CRV_VexoPathCommand>> front_faces_;
};

CRV_VexoTranslateCurve_Extrude::CRV_VexoTranslateCurve_Extrude(const ExtrudeSettings& settings)
    : depth_(settings.depth * InternalUnitsPerInch), perspective_(settings.perspective) {
    const CRV_Point offset{settings.xOffset, settings.yOffset};
    const CRV_Bounds& box = settings.bounds;
    const CRV_Point middle{(box.min_x + box.max_x) / 2, (box.min_y + box.max_y) / 2};
    // For a box from 0 to 4 inches and an offset of 1, perspective aims at 3 inches, the middle
    // plus the offset; without it the value is just 1 inch.
    vanishing_point_ = (perspective_ ? middle + offset : offset) * InternalUnitsPerInch;
}

// The depth in inches sets how far a point travels. With perspective and a depth of 1 inch the
// result is (point + vanishing point) / 2, halfway there; without it, a depth of 2 and an offset
// of 0.5 shift the point by 1 inch. A depth of 0 leaves it in place.
CRV_Point CRV_VexoTranslateCurve_Extrude::ProjectToBackFace(CRV_Point point) const {
    const double share = depth_ / InternalUnitsPerInch;
    const CRV_Point moved = point + vanishing_point_ * share;
    return perspective_ ? moved * (1 / (1 + share)) : moved;
}

void CRV_VexoTranslateCurve_Extrude::AddSide(CRV_Point from, CRV_Point to) {
    // The corners go round the face. With the two back corners swapped its sides would cross, and
    // part of the area would stay unpainted.
    const Face face{from, to, ProjectToBackFace(to), ProjectToBackFace(from)};
    for (const CRV_Point corner : face) BoundsExtend(bounds_, corner.x, corner.y);
    side_faces_.push_back(face);
}

// Short pieces are as good as their handles' lines.
void CRV_VexoTranslateCurve_Extrude::AddSides(const CRV_CubicBezier& curve, int splits) {
    constexpr double kShort = 2;
    const auto is_near = [&curve](CRV_Point point) {
        const CRV_Point way = point - curve.p0;
        return std::abs(way.x) + std::abs(way.y) < kShort;
    };
    // All three points have to be near the start; testing the end alone would take a loop that
    // returns to its start for a short piece. The split limit bounds the work: 14 splits give at
    // most 16384 pieces with three faces each.
    if (splits == 0 || (is_near(curve.p1) && is_near(curve.p2) && is_near(curve.p3))) {
        AddSide(curve.p0, curve.p1);
        AddSide(curve.p1, curve.p2);
        AddSide(curve.p2, curve.p3);
        return;
    }
    CRV_CubicBezier first, second;
    BezierSplit(curve, 0.5, first, second);
    AddSides(first, splits - 1);
    AddSides(second, splits - 1);
}

void CRV_VexoTranslateCurve_Extrude::Transform(const SubPathList& outline) {
    constexpr int kMostSplits = 14;
    for (const auto& sub_path : outline) {
        // The reference stays good through the inner loop, because front_faces_ grows only at the
        // next sub-path.
        std::vector<CRV_VexoPathCommand>& face = front_faces_.emplace_back();
        SubPathBuildCommandList(*sub_path, face);
        // Moves sweep no face, but they stay in the list because Paint needs them.
        for (const CRV_VexoPathCommand& command : face) {
            if (const auto* const line = std::get_if<CRV_VexoPathCommandLine>(&command)) {
                AddSide(line->from, line->to);
            } else if (const auto* const curve = std::get_if<CRV_VexoPathCommandCubic>(&command)) {
                AddSides({curve->from, curve->control1, curve->control2, curve->to}, kMostSplits);
            }
        }
    }
}

void CRV_VexoTranslateCurve_Extrude::Paint(CRV_DrawSurface& surface) const {
    cairo_t* const cairo = surface.Cairo();
    DrawSurfaceSetColor(surface, 0);
    for (const Face& face : side_faces_) {
        // Filling empties cairo's path, so the first cairo_line_to of the next face acts as a
        // move. Filling each face by itself also keeps overlapping faces of opposite direction
        // from cancelling out.
        for (const CRV_Point corner : face) cairo_line_to(cairo, corner.x, corner.y);
        cairo_close_path(cairo);
        cairo_fill(cairo);
    }
    // Each line is filled by itself, so that holes are too.
    for (const std::vector<CRV_VexoPathCommand>& face : front_faces_) {
        for (const CRV_VexoPathCommand& command : face) {
            if (const auto* const move = std::get_if<CRV_VexoPathCommandMove>(&command)) {
                cairo_move_to(cairo, move->to.x, move->to.y);
            } else if (const auto* const line = std::get_if<CRV_VexoPathCommandLine>(&command)) {
                cairo_line_to(cairo, line->to.x, line->to.y);
            } else if (const auto* const curve = std::get_if<CRV_VexoPathCommandCubic>(&command)) {
                cairo_curve_to(cairo, curve->control1.x, curve->control1.y, curve->control2.x,
                               curve->control2.y, curve->to.x, curve->to.y);
            }
        }
        // cairo closes open lines for the filling and then drops the path, so each sub-path starts
        // clean.
        cairo_fill(cairo);
    }
}

bool CRV_VexoTranslateCurve_Extrude::TraceSilhouette(std::unique_ptr<CRV_VexoObject>& shape) const {
    // Nothing to paint counts as success, with `shape` left as the caller passed it.
    if (side_faces_.empty()) return true;
    constexpr double kMargin = 50;  // pixels, one for each unit
    constexpr double kLargest = 20000;
    constexpr double kMostPixels = 1 << 26;
    const double width = bounds_.Width() + 2 * kMargin, height = bounds_.Height() + 2 * kMargin;
    // The negated test also refuses NaN bounds. The area has its own limit: 10000 by 10000 passes
    // both side checks but exceeds the 67108864 pixels allowed.
    if (!(width <= kLargest && height <= kLargest && width * height <= kMostPixels)) return false;

    CRV_DrawSurface surface;
    if (!DrawSurfaceCreate(surface, static_cast<int>(std::ceil(width)),
                           static_cast<int>(std::ceil(height)), DrawSurfaceKind::Window))
        return false;
    DrawSurfaceClear(surface, 0xFFFFFF);
    // A whole number keeps the pixels in step with the units. With min_x at 120.7, left is 70 and
    // the outline begins at pixel 50.7. Truncation moves a negative value right by less than a
    // unit, which the margin absorbs.
    const double left = std::trunc(bounds_.min_x - kMargin);
    const double top = std::trunc(bounds_.min_y - kMargin);
    cairo_translate(surface.Cairo(), -left, -top);
    Paint(surface);

    CRV_Image picture;
    TraceSettings settings;
    settings.alphaMax = 0.7998;
    CRV_TraceBitmap silhouette;
    if (!DrawSurfaceToImage(picture, surface) || !silhouette.Trace(picture, settings)) return false;
    shape = ShapeFromTrace(silhouette.curves);
    // The trace counts from the picture's corner, so the shift taken off for painting is added
    // back, now in inches.
    if (shape) shape->Translate(left / InternalUnitsPerInch, top / InternalUnitsPerInch);
    return true;
}

void MakeBlack(CRV_VexoObject& object) {
    object.SetFillType(FillType::Color);
    object.SetFillColor(0);
    object.SetStrokeType(StrokeType::None);
}

}  // namespace

std::unique_ptr<CRV_VexoObject> SelectionBuildExtrusion(const CRV_VexoSelection& selection,
                                                        const ExtrudeSettings& settings) {
    const UncountedEdits making;
    std::vector<CRV_VexoObject*> parts;
    for (CRV_VexoObject* const object : selection.Objects()) ObjectCollectParts(*object, parts);
    std::vector<std::unique_ptr<CRV_VexoObject>> pieces;
    std::vector<CRV_VexoObject*> all;
    for (const CRV_VexoObject* const part : parts) {
        // Faces and bounds pile up in an extruder, so each part needs a new one and the size limit
        // applies to each part alone. The shared settings still give all parts the same vanishing
        // point.
        CRV_VexoTranslateCurve_Extrude extruder(settings);
        extruder.Transform(part->DisplayedOutline());
        std::unique_ptr<CRV_VexoObject> piece;
        // One part that can't be traced gives up the whole extrusion, while a part too small to be
        // seen is only left out.
        if (!extruder.TraceSilhouette(piece)) return nullptr;
        if (!piece) continue;
        // The pointer is taken before the move and stays valid, since moving the unique_ptr into
        // `pieces` doesn't move the object.
        all.push_back(piece.get());
        pieces.push_back(std::move(piece));
    }
    if (pieces.empty()) return nullptr;
    constexpr OutlineSmoothing kSmooth{.simplify = true, .tolerance = 0.2};
    // A single silhouette is used as traced; the smoothing applies only where several are united.
    std::unique_ptr<CRV_VexoObject> solid =
        pieces.size() == 1 ? std::move(pieces.front()) : UnionObjects(all, kSmooth);
    if (solid) MakeBlack(*solid);
    return solid;
}
