#include "toolkit/drawing/resource_icon.h"

#include "foundation/draw_surface_window.h"

HICON ResourceIcon::Load() {
    if (icon_ == nullptr) icon_ = LoadIcon(id_);
    return icon_;
}

SIZE ResourceIcon::GetSize() {
    return Load() != nullptr ? GetIconSize(icon_) : SIZE{};
}

void ResourceIcon::Draw(const CRV_DrawSurface& surface, int x, int y, int size) {
    if (Load() == nullptr) return;
    DrawSurfaceDrawIcon(surface, icon_, x, y, size);
    cairo_surface_mark_dirty(surface.surface.get());
}

void ResourceIcon::Draw(const CRV_GdiCanvas& canvas, int x, int y) {
    if (Load() != nullptr) DrawIconEx(canvas.GetDC(), x, y, icon_, 0, 0);
}
