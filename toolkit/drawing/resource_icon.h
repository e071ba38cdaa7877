#pragma once

#include "foundation/draw_surface.h"
#include "platform/drawing/icon.h"
#include "toolkit/drawing/gdi_canvas.h"

// An icon of the resources that a control draws; loaded when it is drawn first.
class ResourceIcon {
public:
    explicit ResourceIcon(int id) : id_(id) {}
    ~ResourceIcon() { DestroyIcon(icon_); }
    ResourceIcon(const ResourceIcon&) = delete;
    ResourceIcon& operator=(const ResourceIcon&) = delete;

    // Of its own; empty when there is no such icon.
    [[nodiscard]] SIZE GetSize();
    void Draw(const CRV_DrawSurface& surface, int x, int y, int size = 16);

    // In its own size.
    void Draw(const CRV_GdiCanvas& canvas, int x, int y);

private:
    [[nodiscard]] HICON Load();

    int id_;
    HICON icon_ = nullptr;
};
