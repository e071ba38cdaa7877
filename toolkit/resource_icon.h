#pragma once

#include "foundation/draw_surface.h"
#include "platform/drawing/icon.h"

// An icon of the resources that a control draws; loaded when it is drawn first.
class ResourceIcon {
public:
    explicit ResourceIcon(int id) : id_(id) {}
    ~ResourceIcon() { DestroyIcon(icon_); }
    ResourceIcon(const ResourceIcon&) = delete;
    ResourceIcon& operator=(const ResourceIcon&) = delete;

    void Draw(const CRV_DrawSurface& surface, int x, int y, int size = 16);

private:
    int id_;
    HICON icon_ = nullptr;
};
