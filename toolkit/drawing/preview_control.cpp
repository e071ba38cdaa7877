#include "toolkit/drawing/preview_control.h"

#include "geometry/object_preview.h"
#include "platform/drawing/device_context.h"

namespace {

constexpr std::uint32_t kGridColor = 0xEEEEEE;
constexpr int kGridSize = 16;
constexpr double kMargin = 0.05;  // of the width, on every side

}  // namespace

bool PreviewControl::SetContent(const std::vector<CRV_VexoObject*>* objects, unsigned flags) {
    has_content_ = objects != nullptr;
    objects_ = objects ? *objects : std::vector<CRV_VexoObject*>();
    flags_ = flags;
    Redraw();
    return true;
}

void PreviewControl::Paint(CRV_DrawSurface& picture) {
    DrawBackground(picture);
    if (has_content_) RenderContent(picture, flags_);
    if (DrawSurfaceCreate(plain_, picture.Width(), picture.Height(), DrawSurfaceKind::Window,
                          GetScreenScale())) {
        DrawSurfacePaintOnto(picture, plain_, 0, 0);
    }
}

void PreviewControl::DrawBackground(const CRV_DrawSurface& picture) {
    DrawSurfaceSetColor(picture, kGridColor);
    for (int x = kGridSize; x <= picture.Width(); x += kGridSize) {
        DrawSurfaceMoveTo(picture, x, 0);
        DrawSurfaceLineTo(picture, x, picture.Height());
    }
    for (int y = kGridSize; y <= picture.Height(); y += kGridSize) {
        DrawSurfaceMoveTo(picture, 0, y);
        DrawSurfaceLineTo(picture, picture.Width(), y);
    }
    cairo_stroke(picture.Cairo());
}

CRV_IntRect PreviewControl::FittingRect() const {
    const double width = picture_.Width();
    const auto margin = static_cast<int>(kMargin * width);
    return {margin, margin, static_cast<int>(width - 2 * kMargin * width + margin),
            static_cast<int>(picture_.Height() - 2 * kMargin * width + margin)};
}

void PreviewControl::Highlight(std::span<const CRV_VexoSubPath* const> paths) {
    if (!plain_.surface) return;
    DrawSurfacePaintOnto(plain_, picture_, 0, 0);
    ObjectPreview(objects_).DrawSubPaths(picture_, paths, FittingRect());
    Present();
}

void PreviewControl::Highlight(const CRV_VexoPathCommand& step) {
    if (!plain_.surface) return;
    DrawSurfacePaintOnto(plain_, picture_, 0, 0);
    ObjectPreview(objects_).DrawStep(picture_, step, FittingRect());
    Present();
}
