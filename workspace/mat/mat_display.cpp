/*
 * Keeps the mat's window as a stack of pictures and puts together only the pixels that need it.
 * Compose takes the scene, or a copy of it with nodes on top, copies the changed places into
 * `picture_`, and then draws the overlay and the rulers over them. Whatever is drawn on top is
 * noted in `drawn_`, so that the following Compose can wipe it by copying from below. Resize must
 * have succeeded before anything is composed, and RenderMatPicture fills the mat and the rulers
 * that the later steps copy from.
 */
#include "workspace/mat/mat_display.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/page/page.h"
#include "objects/text/text.h"
#include "workspace/mat/mat_drawing.h"
#include "workspace/mat/surface_copy.h"
#include "workspace/tools/transform_handles.h"

namespace {

// The object's own, which can be pulled, also where stones or a lattice show in its place.
constexpr std::uint32_t kNodes = DrawFlags::NodeOverlay | DrawFlags::NoDecorations;

// Red sits in the lowest byte and blue in the highest, so 0xFF0000 is blue here and not red.
constexpr std::uint32_t kGrey = 0x888888, kBlue = 0xFF0000, kRed = 0x0000FF, kWhite = 0xFFFFFF;

// The four sides of a rectangle; what lies within them isn't touched.
void AddSides(PixelRegion& region, const CRV_Bounds& box) {
    // The sides are passed as boxes without width or height, so the pixels they cover come from
    // this margin alone.
    constexpr double kMargin = 2;
    region.Add(PixelsAround({box.min_x, box.min_y, box.max_x, box.min_y}, kMargin));
    region.Add(PixelsAround({box.min_x, box.max_y, box.max_x, box.max_y}, kMargin));
    region.Add(PixelsAround({box.min_x, box.min_y, box.min_x, box.max_y}, kMargin));
    region.Add(PixelsAround({box.max_x, box.min_y, box.max_x, box.max_y}, kMargin));
}

void StrokeBox(const CRV_DrawSurface& surface, const CRV_Bounds& box, std::uint32_t color,
               PixelRegion& drawn) {
    // Whole pixels keep the dashes from creeping as the box moves by fractions: a side at 10.4 is
    // drawn at 10. The same rounded box is noted as drawn, so the two can't differ.
    const CRV_Bounds crisp{std::round(box.min_x), std::round(box.min_y), std::round(box.max_x),
                           std::round(box.max_y)};
    cairo_t* const cairo = surface.Cairo();
    cairo_new_path(cairo);
    cairo_rectangle(cairo, crisp.min_x, crisp.min_y, crisp.Width(), crisp.Height());
    DrawSurfaceSetColor(surface, color);
    StrokeDashed(cairo);
    AddSides(drawn, crisp);
}

}  // namespace

// Answers false as soon as one surface can't be made; those after it are then left as they were.
// The rulers get their content only in RenderMatPicture, which therefore has to run after this.
bool MatDisplay::Resize(int width, int height, double device_scale) {
    constexpr auto kKind = DrawSurfaceKind::Window;
    constexpr int kRuler = MatView::kRulerThickness;
    objects_changed_ = true;
    // The node picture is about to be replaced, so it can't serve as the background until
    // UpdateNodePicture has filled it again.
    with_nodes_ = false;
    return scene_.Resize(width, height, device_scale) &&
           DrawSurfaceCreate(nodes_, width, height, kKind, device_scale) &&
           DrawSurfaceCreate(picture_, width, height, kKind, device_scale) &&
           DrawSurfaceCreate(ruler_across_, width, kRuler, kKind, device_scale) &&
           DrawSurfaceCreate(ruler_down_, kRuler, height, kKind, device_scale);
}

void MatDisplay::RenderMatPicture(const MatView& view, const MatPictureOptions& options) {
    // The leading colons choose the free function that paints a mat; without them the name would
    // mean this method.
    scene_.RenderMat(view,
                     [&](const CRV_DrawSurface& mat) { ::RenderMatPicture(mat, view, options); });
    DrawRulers(ruler_across_, ruler_down_, view, options.units);
    // The objects have to be drawn again on the new mat, at the places and the size that the new
    // view gives them.
    objects_changed_ = true;
}

PixelRegion MatDisplay::Compose(const MatShown& shown) {
    // Without a picture the method leaves before it clears any flag, so the pending changes are
    // still known when there is one.
    if (picture_.Cairo() == nullptr) return {};
    // What the overlay covered comes back first, so that nothing is ever drawn twice.
    PixelRegion changes = std::exchange(drawn_, {});
    if (std::exchange(objects_changed_, false)) {
        const PixelRegion below = scene_.Update(shown.page, previews, shown.view,
                                                shown.outlines_only, shown.overlay.drawn_path);
        // The node picture is a copy of the scene with nodes on it, so a change in the scene makes
        // that copy stale too.
        if (!below.IsEmpty()) nodes_changed_ = true;
        changes.Add(below);
    }
    // Has to come after the scene's update, which it copies from, and before the copy below, as it
    // decides which of the two pictures is the background.
    UpdateNodePicture(shown, changes);
    CopySurface(with_nodes_ ? nodes_ : scene_.Picture(), picture_, changes);
    DrawOverlay(shown);
    if (shown.rulers) DrawRulerMarkers(shown);
    // The caller needs both kinds of places: those where the old overlay was wiped and those where
    // the new one stands.
    changes.Add(drawn_);
    changes.KeepWithin(picture_.extent);
    return changes;
}

// The shape tool shows the nodes of all selected objects; they are drawn anew only when they may
// have changed, not with every move of the mouse.
void MatDisplay::UpdateNodePicture(const MatShown& shown, PixelRegion& changes) {
    // While the selection is being moved, DrawMovingSelection shows its nodes at their new place,
    // so the background must not show them at the old one.
    const bool wanted =
        shown.tool == MatToolId::Shape && shown.page != nullptr && !shown.overlay.moving_selection;
    const bool others = shown.page && shown.page->selection.Objects() != node_objects_;
    // Leaves when the background stays of the same kind and, if it has nodes, neither the
    // selection nor its nodes have changed. Switching the nodes on always gets past this, even
    // when `nodes_changed_` is false.
    if (wanted == with_nodes_ && (!wanted || (!others && !nodes_changed_))) return;
    with_nodes_ = wanted;
    nodes_changed_ = false;
    // The background is exchanged as a whole, and nodes may have appeared or vanished anywhere, so
    // the full picture is copied again.
    changes.Add(picture_.extent);
    if (!wanted) return;
    node_objects_ = shown.page->selection.Objects();
    // Starts from a fresh copy of the scene; drawing over the old content would leave the former
    // nodes standing.
    CopySurface(scene_.Picture(), nodes_, picture_.extent);
    cairo_save(nodes_.Cairo());
    ApplyViewTransform(nodes_, shown.view);
    SelectionDraw(shown.page->selection, nodes_, kNodes | DrawFlags::GroupMembers);
    cairo_restore(nodes_.Cairo());
}

// ---- over the page

void MatDisplay::DrawOverlay(const MatShown& shown) {
    // Later steps lie over earlier ones, so the band and the caret stay visible above paths and
    // frames. Each step adds its own pixels to `drawn_`; one that left some out would leave traces
    // when the overlay changes.
    const MatOverlay& overlay = shown.overlay;
    cairo_t* const cairo = picture_.Cairo();
    cairo_save(cairo);
    if (overlay.highlighted) DrawPath(shown, *overlay.highlighted, kNodes, kWhite);
    if (overlay.drawn_path)
        DrawPath(shown, *overlay.drawn_path,
                 DrawFlags::Stroke | DrawFlags::GreyWhenUnstroked | kNodes, kBlue);
    // What `moving_` has kept holds only as long as nothing but the place changes. It is dropped
    // here before the selection is drawn in any other way.
    if (!overlay.only_place_changes) moving_.Forget();
    if (overlay.moving_selection)
        DrawMovingSelection(shown);
    else if (overlay.frame && !overlay.drawn_path)
        DrawSelectionFrame(shown);
    if (overlay.pins) DrawPins(shown);
    if (overlay.marked_object && overlay.marked_node) {
        cairo_save(cairo);
        ApplyViewTransform(picture_, shown.view);
        overlay.marked_object->DrawNodeMarker(*overlay.marked_node, picture_,
                                              overlay.marked_node->selected ? kBlue : kWhite, 0);
        cairo_restore(cairo);
        constexpr double kMarker = 10;
        // Nodes are placed in internal units, but the view reckons in inches. The point then
        // serves as a box without extent, and the marker's room comes from the margin.
        const CRV_Point at = overlay.marked_node->Position() * (1 / InternalUnitsPerInch);
        drawn_.Add(PixelsAround(shown.view, {at.x, at.y, at.x, at.y}, kMarker));
    }
    if (overlay.edited_text) DrawSelectedLetters(shown);
    if (overlay.caret && shown.caret) DrawCaret(shown);
    if (overlay.band) DrawBand(shown);
    cairo_restore(cairo);
}

void MatDisplay::DrawPath(const MatShown& shown, CRV_VexoObject& object, std::uint32_t flags,
                          std::uint32_t color) {
    cairo_save(picture_.Cairo());
    ApplyViewTransform(picture_, shown.view);
    object.Draw(picture_, flags, color, color);
    cairo_restore(picture_.Cairo());
    // The region takes in the nodes too, as they can stick out beyond the object's own outline.
    drawn_.Add(PixelsWithNodes(object, shown.view));
}

// Draws the selected objects as outlines while they are changed with the mouse. The shape tool
// adds their nodes, and the other tools use the selection's outline style.
void MatDisplay::DrawMovingSelection(const MatShown& shown) {
    constexpr std::uint32_t kOutlines =
        DrawFlags::Stroke | DrawFlags::GroupMembers | DrawFlags::KeepOwnOutlineForStones;
    if (shown.page == nullptr) return;
    const bool nodes = shown.tool == MatToolId::Shape;
    const CRV_VexoSelection& selection = shown.page->selection;
    const std::uint32_t flags =
        kOutlines | (nodes ? kNodes | DrawFlags::GreyWhenUnstroked : DrawFlags::SelectionOutline);
    // When only the place changes, `moving_` does the drawing and notes the pixels in `drawn_`
    // itself, so the steps below must not run as well.
    if (shown.overlay.only_place_changes)
        return moving_.DrawOnto(picture_, selection, shown.view, flags, drawn_);
    cairo_save(picture_.Cairo());
    ApplyViewTransform(picture_, shown.view);
    SelectionDraw(selection, picture_, flags);
    cairo_restore(picture_.Cairo());
    // One box for each object: between two objects that lie far apart, nothing has to be put
    // together again.
    std::vector<CRV_IntRect> boxes;
    for (const CRV_VexoObject* const object : selection.Objects())
        boxes.push_back(PixelsWithNodes(*object, shown.view));
    drawn_.Add(PixelRegion(boxes));
}

void MatDisplay::DrawSelectionFrame(const MatShown& shown) {
    if (shown.page == nullptr) return;
    const auto frame = GetSelectionFrame(shown.page->selection, shown.view);
    // There may be no frame to show, and then there are no handles either, since their corners are
    // reckoned from it.
    if (!frame) return;
    StrokeBox(picture_, *frame, kGrey, drawn_);
    if (shown.tool != MatToolId::Selection || !shown.overlay.handles) return;
    // One index serves both arrays, so the pictures must be in the order of TransformHandles and
    // there must be one for each entry.
    for (std::size_t i = 0; i < TransformHandles.size(); ++i) {
        if (!handle_pictures[i].surface) continue;
        const CRV_IntPoint corner = GetHandleCorner(TransformHandles[i], *frame);
        DrawSurfacePaintOnto(handle_pictures[i], picture_, corner.x, corner.y);
        drawn_.Add(
            {corner.x, corner.y, corner.x + TransformHandleSize, corner.y + TransformHandleSize});
    }
}

void MatDisplay::DrawBand(const MatShown& shown) {
    const CRV_Bounds& band = *shown.overlay.band;
    // StrokeBox works in pixels of the window and no view transform is set here, so both corners
    // of the band are converted first.
    const CRV_Point from = shown.view.ToWindow(band.min_x, band.min_y);
    const CRV_Point to = shown.view.ToWindow(band.max_x, band.max_y);
    StrokeBox(picture_, {from.x, from.y, to.x, to.y}, kBlue, drawn_);
}

void MatDisplay::DrawPins(const MatShown& shown) {
    constexpr double kPin = 8;
    cairo_t* const cairo = picture_.Cairo();
    cairo_new_path(cairo);
    CRV_Bounds around = EmptyBounds;
    // A copy, because the loop turns the pins in place from internal units to inches and then to
    // pixels of the window.
    DistortPins pins = *shown.overlay.pins;
    for (CRV_Point& pin : pins) {
        pin = pin * (1 / InternalUnitsPerInch);
        pin = shown.view.ToWindow(pin.x, pin.y);
        // The first call finds no current point and so begins the outline, as cairo_move_to would.
        cairo_line_to(cairo, pin.x, pin.y);
        BoundsExtend(around, pin.x, pin.y);
    }
    cairo_close_path(cairo);
    DrawSurfaceSetColor(picture_, kGrey);
    StrokeDashed(cairo);
    for (const CRV_Point& pin : pins) {
        // The squares are centred on the pins and set on whole pixels: a pin at 100.7 gives 96.7,
        // cut to 96, and a square from 96 to 104. The stroke above has emptied the path, so only
        // the squares are filled.
        cairo_rectangle(cairo, std::trunc(pin.x - kPin / 2), std::trunc(pin.y - kPin / 2), kPin,
                        kPin);
    }
    cairo_fill(cairo);
    drawn_.Add(PixelsAround(around, kPin));
}

void MatDisplay::DrawSelectedLetters(const MatShown& shown) {
    const CRV_VexoObjectGroupText& text = *shown.overlay.edited_text;
    // Leaving early also spares the full copy that the last line of this method asks for.
    if (text.GetSelectionRange().empty()) return;
    const std::uint32_t color = text.layer ? text.layer->color : kBlue;
    cairo_save(picture_.Cairo());
    ApplyViewTransform(picture_, shown.view);
    text.DrawSelectedGlyphs(picture_,
                            shown.outlines_only
                                ? DrawFlags::Stroke | DrawFlags::HairlineStroke
                                : DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::TranslucentFill,
                            color, color);
    cairo_restore(picture_.Cairo());
    // The letters' own extent isn't worked out; the whole picture counts as drawn and is copied
    // again by the next Compose.
    drawn_.Add(picture_.extent);
}

// In the opposite colours of what lies below, so that it is seen everywhere.
void MatDisplay::DrawCaret(const MatShown& shown) {
    constexpr double kWidth = 2, kInch = InternalUnitsPerInch;
    const CaretLine& caret = *shown.overlay.caret;
    const CRV_Point from = shown.view.ToWindow(caret.from.x / kInch, caret.from.y / kInch);
    const CRV_Point to = shown.view.ToWindow(caret.to.x / kInch, caret.to.y / kInch);
    cairo_t* const cairo = picture_.Cairo();
    cairo_save(cairo);
    cairo_new_path(cairo);
    cairo_set_line_width(cairo, kWidth);
    // White in this mode inverts what is below: black turns white and white turns black. A second
    // drawing on the same pixels would undo the first, so the background must be restored in
    // between, as Compose does.
    cairo_set_operator(cairo, CAIRO_OPERATOR_DIFFERENCE);
    DrawSurfaceSetColor(picture_, kWhite);
    AddLine(cairo, std::round(from.x), std::round(from.y), std::round(to.x), std::round(to.y));
    cairo_stroke(cairo);
    cairo_restore(cairo);
    // The caret's ends can come in either order, so they are sorted for the box. The margin covers
    // the line's width and the rounding of its ends.
    drawn_.Add(PixelsAround({std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
                             std::max(from.y, to.y)},
                            kWidth + 1));
}

// The rulers, and on each a dashed line that goes along with the mouse.
void MatDisplay::DrawRulerMarkers(const MatShown& shown) {
    constexpr int kRuler = MatView::kRulerThickness;
    CopySurface(ruler_across_, picture_, ruler_across_.extent);
    CopySurface(ruler_down_, picture_, ruler_down_.extent);
    // Over the ruler itself the mark stops at the ruler's edge instead of following the mouse.
    // Elsewhere it goes to the middle of a pixel, 200.7 becoming 200.5.
    const double x = Crisp(std::max<double>(shown.cursor.x, kRuler));
    const double y = Crisp(std::max<double>(shown.cursor.y, kRuler));
    cairo_t* const cairo = picture_.Cairo();
    cairo_save(cairo);
    cairo_new_path(cairo);
    cairo_set_line_width(cairo, 1);
    AddLine(cairo, x, 0, x, kRuler);
    AddLine(cairo, 0, y, kRuler, y);
    DrawSurfaceSetColor(picture_, kRed);
    StrokeDashed(cairo);
    cairo_restore(cairo);
    // Both rulers were copied in full, so both are noted in full. If they are switched off, the
    // next Compose brings back the page under them.
    drawn_.Add(ruler_across_.extent);
    drawn_.Add(ruler_down_.extent);
}

// Covers the entire picture with the mat alone, page and overlay included. ShowInstead then notes
// all of it as drawn, which is what makes the next Compose restore the page.
void MatDisplay::BeginInstead() {
    CopySurface(scene_.Mat(), picture_, picture_.extent);
}
