/*
 * Keeps a picture of the mat with the page's objects on it and redraws the places that differ from
 * last time. The mat is drawn first, on a surface of its own; if only the scroll has changed, the
 * old picture is shifted and the uncovered strips are noted. Update then lists the objects anew,
 * compares them with the previous list and puts the changed places together on the scratch
 * surface. That surface also holds the old mat between BeginMat and EndMat, so Update has to wait
 * until both are done.
 */
#include "workspace/mat/mat_scene.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <functional>
#include <ranges>
#include <unordered_map>
#include <utility>

#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/page/layer.h"
#include "document/page/page.h"
#include "objects/pictures/image_object.h"
#include "objects/pictures/shown_pixels.h"
#include "workspace/mat/mat_view.h"
#include "workspace/mat/surface_copy.h"

namespace {

std::uint32_t DrawingFlags(bool preview, bool outlines_only) {
    std::uint32_t flags = DrawFlags::Stroke;
    if (outlines_only)
        flags |= DrawFlags::HairlineStroke;
    else
        flags |= DrawFlags::Fill | DrawFlags::TranslucentFill;
    if (outlines_only && !preview) flags |= DrawFlags::GreyWhenUnstroked;
    if (preview)
        flags |= DrawFlags::GroupMembers | DrawFlags::FillWithColorA | DrawFlags::StrokeWithColorB;
    return flags;
}

}  // namespace

void ApplyViewTransform(CRV_DrawSurface& surface, const MatView& view) {
    cairo_t* const cairo = surface.Cairo();
    surface.scale = view.GetZoom();
    // Starts from the identity, so repeated calls do not add up. The shift counts in window pixels
    // and therefore comes before the zoom: with origin 30, scroll 100 and zoom 2, unit 96 lands at
    // 96 * 2 + 30 - 100 = 122.
    cairo_identity_matrix(cairo);
    cairo_translate(cairo, view.GetOrigin() - view.GetScrollX(),
                    view.GetOrigin() - view.GetScrollY());
    cairo_scale(cairo, view.GetZoom(), view.GetZoom());
}

bool MatScene::Resize(int width, int height, double device_scale) {
    all_changed_ = true;
    return DrawSurfaceCreate(background_, width, height, DrawSurfaceKind::Window, device_scale) &&
           DrawSurfaceCreate(picture_, width, height, DrawSurfaceKind::Window, device_scale) &&
           DrawSurfaceCreate(scratch_, width, height, DrawSurfaceKind::Window, device_scale);
}

bool MatScene::BeginMat(const MatView& view) {
    const MatView before = std::exchange(view_, view);
    const int dx = before.GetScrollX() - view.GetScrollX();
    const int dy = before.GetScrollY() - view.GetScrollY();
    MatView back = view;
    // With the old scroll put back, the comparison tells whether anything besides the scroll
    // differs. If so, shifted pixels are of no use.
    back.SetScroll(before.GetScrollX(), before.GetScrollY());
    if (all_changed_ || !(back == before)) return false;
    CopySurface(background_, scratch_, background_.extent);
    if (!ShiftSurface(scratch_, dx, dy) || !ShiftSurface(picture_, dx, dy)) return false;

    const CRV_IntRect& window = picture_.extent;
    // What the shift leaves inside the window. Scrolling right by 30 in a window 800 wide gives dx
    // = -30 and keeps 0 to 770; the strip from 770 to 800 must be drawn.
    const CRV_IntRect kept = IntersectionOf(MovedBy(window, dx, dy), window);
    uncovered_.Add({window.left, window.top, window.right, kept.top});
    uncovered_.Add({window.left, kept.bottom, window.right, window.bottom});
    uncovered_.Add({window.left, window.top, kept.left, window.bottom});
    uncovered_.Add({kept.right, window.top, window.right, window.bottom});
    // The boxes move along with the pixels, or FindChanges would take scrolled objects for changed
    // ones.
    for (Item& item : items_) item.box = IntersectionOf(MovedBy(item.box, dx, dy), window);
    return true;
}

void MatScene::EndMat(bool moved) {
    moved_ = moved;
    all_changed_ = !moved;
    // The scratch surface still holds the old mat, shifted. Where the new one differs, the picture
    // must be put together again even if no object changed there.
    if (moved) uncovered_.Add(FindDifferences(scratch_, background_));
}

void MatScene::Add(CRV_VexoObject& object, bool preview, const MatView& view) {
    Item item{&object, object.id, preview, GetDrawnLook(object), {}, false, nullptr};
    const CRV_IntRect whole = PixelsOfLook(item.look, view);
    item.box = IntersectionOf(whole, picture_.extent);
    item.cut = item.box != whole;
    items_.push_back(item);
}

void MatScene::Collect(const CRV_VexoLayer& layer, const CRV_VexoObject* left_out,
                       const MatView& view) {
    if (!layer.visible) return;
    // Child layers go first, so the layer's own objects come out in front of theirs. A hidden
    // layer hides its children too.
    for (const auto& child : layer.children) Collect(*child, left_out, view);
    for (const auto& object : layer.Objects()) {
        const bool drawn = object->visible && object->kind != ObjectKind::Group;
        if (drawn && object.get() != left_out) Add(*object, false, view);
    }
}

void MatScene::ShareDashes(const CRV_VexoPage& page) {
    std::vector<CRV_VexoObject*> dashed = PageCollectCutObjects(&page);
    std::erase_if(dashed, [](const CRV_VexoObject* object) { return !object->HasDashPattern(); });
    // Rotating before each part makes the order count, and the address tells apart objects that
    // look alike. The dashes are worked out again only when this value changes.
    std::uint64_t digest = 0;
    for (const CRV_VexoObject* const object : dashed) {
        for (const std::uint64_t part :
             {GetDrawnLook(*object).digest, std::uint64_t{std::hash<const void*>{}(object)},
              static_cast<std::uint64_t>(object->appearance.cutdraw_type)})
            digest = std::rotl(digest, 7) ^ part;
    }
    if (std::exchange(dashed_digest_, digest) != digest) shared_dashes_ = FindSharedDashes(dashed);
    if (shared_dashes_.empty()) return;
    for (Item& item : items_) {
        const auto found = shared_dashes_.find(item.object);
        if (item.preview || found == shared_dashes_.end()) continue;
        item.dashes = found->second.get();
        // Makes the shared dashes part of the look, so FindChanges notices when they change though
        // the object itself did not.
        item.look.digest ^= GetDrawnLook(*item.dashes).digest;
    }
}

// An old item's object may no longer exist, so its pointer serves as a key and is not followed.
// The id tells a new object at the same address from the old one.
PixelRegion MatScene::FindChanges(const std::vector<Item>& before) {
    std::vector<CRV_IntRect> changes;
    std::unordered_map<const CRV_VexoObject*, std::size_t> places;
    places.reserve(before.size());
    for (std::size_t i = 0; i < before.size(); ++i) places.emplace(before[i].object, i);
    std::vector<char> kept(before.size());
    std::size_t front = 0;  // the foremost place met so far
    for (Item& item : items_) {
        const auto found = places.find(item.object);
        const Item* const old = found == places.end() ? nullptr : &before[found->second];
        if (old != nullptr && old->id == item.id && old->preview == item.preview) {
            kept[found->second] = 1;
            // True when something that lay in front now comes earlier. If A, B, C becomes B, A, C,
            // then B raises the front to 1 and A, from place 0, is passed: redrawing A's box takes
            // in its overlap with B.
            const bool passed = found->second < front;
            front = std::max(front, found->second);
            const bool same = item.look.comparable && old->look.comparable &&
                              item.look.digest == old->look.digest && item.box == old->box;
            // What the window cuts off elsewhere now comes out a shade different.
            const bool cut_elsewhere = moved_ && (item.cut || old->cut);
            if (same && !cut_elsewhere) {
                item.scaled = old->scaled;
                if (!passed) continue;
            }
            changes.push_back(old->box);
        }
        changes.push_back(item.box);
    }
    for (std::size_t i = 0; i < before.size(); ++i) {
        if (!kept[i]) changes.push_back(before[i].box);
    }
    return PixelRegion(changes);
}

void MatScene::DrawItem(CRV_DrawSurface& surface, const Item& item) const {
    constexpr ObjectColor kPreviewColor = 0x00FF00;
    const ObjectColor fill = item.preview ? kPreviewColor : 0;
    const ObjectColor layer = item.object->layer ? item.object->layer->color : 0;
    std::uint32_t flags = DrawingFlags(item.preview, outlines_only_);
    // As for dashes that have no stroke.
    if (item.dashes && item.object->appearance.fill_type != FillType::None)
        flags |= DrawFlags::GreyWhenUnstroked;
    (item.dashes ? item.dashes : item.object)
        ->Draw(surface, flags, fill, item.preview ? kPreviewColor : layer);
}

void MatScene::DrawScaled(CRV_DrawSurface& surface, Item& item, const MatView& view) const {
    double scale = 1, down = 1;
    cairo_surface_get_device_scale(surface.surface.get(), &scale, &down);
    const bool is_new = !item.scaled;
    if (is_new) {
        item.scaled = std::make_shared<CRV_DrawSurface>();
        if (!DrawSurfaceCreate(*item.scaled, item.box.Width(), item.box.Height(),
                               DrawSurfaceKind::Image, scale)) {
            // The picture is then drawn straight onto the target, and the empty pointer makes the
            // next call try again.
            item.scaled.reset();
            return DrawItem(surface, item);
        }
    }
    // The offset counts in device pixels and lets drawing go on in window coordinates: a box that
    // begins at 40 gets -60 at scale 1.5. It is set on each call, because scrolling moves the box
    // while the scaled pixels are kept.
    cairo_surface_set_device_offset(item.scaled->surface.get(), -std::round(item.box.left * scale),
                                    -std::round(item.box.top * scale));
    if (is_new) {
        ApplyViewTransform(*item.scaled, view);
        DrawItem(*item.scaled, item);
    }
    cairo_save(surface.Cairo());
    // These pixels are scaled already, so the zoom must not act on them again. The restore brings
    // it back for the items that follow.
    cairo_identity_matrix(surface.Cairo());
    DrawSurfacePaintOnto(*item.scaled, surface, 0, 0);
    cairo_restore(surface.Cairo());
}

// Those in front first.
void MatScene::ReadPictures(const CRV_DrawSurface& surface, const PixelRegion* places) const {
    std::vector<ShownPicture> pictures;
    for (const Item& item : items_ | std::views::reverse) {
        const auto* const image = dynamic_cast<const CRV_VexoObjectImage*>(item.object);
        if (image && !item.scaled && IsDrawn(item, places))
            pictures.push_back({&image->Picture(), image->DotsOn(surface)});
    }
    if (!pictures.empty()) ReadShownPixels(pictures);
}

void MatScene::Draw(CRV_DrawSurface& surface, const PixelRegion* places, const MatView& view) {
    constexpr double kMostScaled = 2;  // windows full
    const auto area = [](const CRV_IntRect& box) { return 1.0 * box.Width() * box.Height(); };
    double room = kMostScaled * area(surface.extent);
    cairo_save(surface.Cairo());
    ApplyViewTransform(surface, view);
    ReadPictures(surface, places);
    for (Item& item : items_) {
        if (IsDrawn(item, places)) {
            if (item.object->kind == ObjectKind::Image)
                DrawScaled(surface, item, view);
            else
                DrawItem(surface, item);
            // A picture may have been read just now.
            if (!item.look.comparable) item.look = GetDrawnLook(*item.object);
        }
        // In a window of 1000 by 800 the room is 1,600,000 pixels. Two pictures that fill the
        // window use it up; a third takes it below zero and loses its copy, but only after it has
        // been painted.
        if (item.scaled && (room -= area(item.box)) < 0) item.scaled.reset();
    }
    cairo_restore(surface.Cairo());
}

PixelRegion MatScene::Update(const CRV_VexoPage* page, const std::vector<CRV_VexoObject*>& previews,
                             const MatView& view, bool outlines_only,
                             const CRV_VexoObject* left_out) {
    if (picture_.Cairo() == nullptr) return {};
    const std::vector<Item> before = std::exchange(items_, {});
    items_.reserve(before.size());
    for (CRV_VexoObject* const preview : previews) Add(*preview, true, view);
    if (page != nullptr) {
        for (const auto& layer : page->layers) Collect(*layer, left_out, view);
        ShareDashes(*page);
    }

    const bool other_look = outlines_only_ != outlines_only || fill_alpha_ != TranslucentFillAlpha;
    outlines_only_ = outlines_only;
    fill_alpha_ = TranslucentFillAlpha;
    // The exchange stands first so that the flag is cleared even when the look differs as well.
    // Everything is drawn anew, so the noted places and the shift no longer matter.
    if (std::exchange(all_changed_, false) || other_look) {
        uncovered_ = {};
        moved_ = false;
        CopySurface(background_, picture_, picture_.extent);
        Draw(picture_, nullptr, view);
        return PixelRegion(picture_.extent);
    }
    // Objects are drawn whole, beside the picture, and only the changed places are taken over: an
    // object that is cut off while it is drawn comes out a shade different.
    PixelRegion changes = FindChanges(before);
    changes.Add(std::exchange(uncovered_, {}));
    if (changes.IsEmpty() && !moved_) return changes;
    // Outside the changed places the scratch surface holds leftovers, so the same region limits
    // the copy in and the copy back.
    CopySurface(background_, scratch_, changes);
    Draw(scratch_, &changes, view);
    CopySurface(scratch_, picture_, changes);
    // A shift moves pixels all over the window, so the whole of it is reported, even if little was
    // drawn.
    return std::exchange(moved_, false) ? PixelRegion(picture_.extent) : std::move(changes);
}
