#include "toolkit/resource_icon.h"

#include "foundation/draw_surface_window.h"

void ResourceIcon::Draw(const CRV_DrawSurface& surface, int x, int y, int size) {
    if (icon_ == nullptr) icon_ = LoadIcon(id_);
    if (icon_ == nullptr) return;
    DrawSurfaceDrawIcon(surface, icon_, x, y, size);
    cairo_surface_mark_dirty(surface.surface.get());
}
