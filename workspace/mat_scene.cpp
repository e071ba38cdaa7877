/*
 * Keeps a finished picture of the mat's objects and repaints only the places where something
 * changed. Each update lists the objects afresh from back to front, with their look and the pixels
 * they cover, and compares that list with the previous one. The places that differ are painted on
 * a scratch surface and copied into the picture. A new size or a switch of outline mode repaints
 * everything.
 */
#include "workspace/mat_scene.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "document/draw_flags.h"
#include "document/layer.h"
#include "document/object.h"
#include "document/page.h"
#include "workspace/mat_view.h"
#include "workspace/surface_copy.h"

namespace {

std::uint32_t DrawingFlags(bool preview, bool outlines_only) {
    std::uint32_t flags = DrawFlags::Stroke;
    if (!outlines_only) flags |= DrawFlags::Fill | DrawFlags::TranslucentFill;
    if (outlines_only && !preview) flags |= DrawFlags::GreyWhenUnstroked;
    if (preview) flags |= DrawFlags::GroupMembers;
    return flags;
}

}  // namespace

// The later cairo call acts on a point first, so the shift is not zoomed: with zoom 2, origin 30
// and scroll 10, mat position 5 lands at 5 * 2 + 20 = 30. Starting from the identity drops any
// transform that was set before.
void ApplyViewTransform(CRV_DrawSurface& surface, const MatView& view) {
    cairo_t* const cairo = surface.Cairo();
    surface.scale = view.GetZoom();
    cairo_identity_matrix(cairo);
    cairo_translate(cairo, view.GetOrigin() - view.GetScrollX(),
                    view.GetOrigin() - view.GetScrollY());
    cairo_scale(cairo, view.GetZoom(), view.GetZoom());
}

bool MatScene::Resize(int width, int height, double device_scale) {
    all_changed_ = true;
    return DrawSurfaceCreate(background, width, height, DrawSurfaceKind::Window, device_scale) &&
           DrawSurfaceCreate(picture_, width, height, DrawSurfaceKind::Window, device_scale) &&
           DrawSurfaceCreate(scratch_, width, height, DrawSurfaceKind::Window, device_scale);
}

void MatScene::Add(CRV_VexoObject& object, bool preview, const MatView& view) {
    Item item{&object, object.id, preview, GetDrawnLook(object), {}};
    // Cut to the picture, so an object wholly outside gets an empty box, which Draw skips and
    // AddPixelRect ignores.
    item.box = IntersectionOf(PixelsOfLook(item.look, view), picture_.extent);
    items_.push_back(item);
}

void MatScene::Collect(const CRV_VexoLayer& layer, const CRV_VexoObject* left_out,
                       const MatView& view) {
    if (!layer.visible) return;
    for (const auto& child : layer.children) Collect(*child, left_out, view);
    for (const auto& object : layer.Objects()) {
        const bool drawn = object->visible && object->kind != ObjectKind::Group;
        if (drawn && object.get() != left_out) Add(*object, false, view);
    }
}

// Pairs each item with its old entry by address. An old object may be gone by now, so its address
// serves only as a key, and the id is compared too in case a new object stands at the same
// address.
PixelRects MatScene::FindChanges(const std::vector<Item>& before) const {
    PixelRects changes;
    std::unordered_map<const CRV_VexoObject*, std::size_t> places;
    places.reserve(before.size());
    for (std::size_t i = 0; i < before.size(); ++i) places.emplace(before[i].object, i);
    std::vector<char> kept(before.size());
    std::size_t front = 0;  // the foremost place met so far
    for (const Item& item : items_) {
        const auto found = places.find(item.object);
        const Item* const old = found == places.end() ? nullptr : &before[found->second];
        if (old != nullptr && old->id == item.id && old->preview == item.preview) {
            kept[found->second] = 1;
            // An item that now comes after one it used to precede has changed its depth. With A,
            // B, C before and B, A, C now, B raises front to 1, and A at place 0 is repainted
            // though it looks the same; C at 2 is not.
            const bool passed = found->second < front;
            front = std::max(front, found->second);
            const bool same = item.look.comparable && old->look.comparable &&
                              item.look.digest == old->look.digest && item.box == old->box;
            if (same && !passed) continue;
            AddPixelRect(changes, old->box);
        }
        AddPixelRect(changes, item.box);
    }
    // What has gone, or has returned under another id or as a preview, leaves its old box to be
    // painted over.
    for (std::size_t i = 0; i < before.size(); ++i) {
        if (!kept[i]) AddPixelRect(changes, before[i].box);
    }
    return changes;
}

void MatScene::Draw(CRV_DrawSurface& surface, const PixelRects* places, const MatView& view) const {
    constexpr ObjectColor kPreviewColor = 0x00FF00;
    cairo_save(surface.Cairo());
    ApplyViewTransform(surface, view);
    for (const Item& item : items_) {
        if (IsEmptyRect(item.box) || (places && !TouchesAny(*places, item.box))) continue;
        ObjectColor color = item.object->layer ? item.object->layer->color : 0;
        if (item.preview) color = kPreviewColor;
        item.object->Draw(surface, DrawingFlags(item.preview, outlines_only_), 0, color);
    }
    cairo_restore(surface.Cairo());
}

PixelRects MatScene::Update(const CRV_VexoPage* page, const std::vector<CRV_VexoObject*>& previews,
                            const MatView& view, bool outlines_only,
                            const CRV_VexoObject* left_out) {
    if (picture_.Cairo() == nullptr) return {};
    const std::vector<Item> before = std::exchange(items_, {});
    items_.reserve(before.size());
    // Previews are added before the page and are therefore drawn beneath it.
    for (CRV_VexoObject* const preview : previews) Add(*preview, true, view);
    if (page != nullptr) {
        for (const auto& layer : page->layers) Collect(*layer, left_out, view);
    }

    // Exchanged in a statement of its own, because the test below could skip it, and Draw reads
    // the new value.
    const bool other_look = std::exchange(outlines_only_, outlines_only) != outlines_only;
    if (std::exchange(all_changed_, false) || other_look) {
        CopySurface(background, picture_, picture_.extent);
        Draw(picture_, nullptr, view);
        return {picture_.extent};
    }
    // Objects are drawn whole, beside the picture, and only the changed places are taken over: an
    // object that is cut off while it is drawn comes out a shade different.
    PixelRects changes = FindChanges(before);
    if (changes.empty()) return changes;
    // Only the changed places of the scratch get a fresh background; paint that spills beyond them
    // stays there and is not copied.
    CopySurface(background, scratch_, changes);
    Draw(scratch_, &changes, view);
    CopySurface(scratch_, picture_, changes);
    return changes;
}
