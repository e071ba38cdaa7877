#pragma once

#include <span>
#include <vector>

#include "document/object/object.h"
#include "document/outline/sub_path_output.h"
#include "foundation/draw_surface.h"

// Draws objects so that they fill a rectangle of a preview as far as their proportions allow.
class ObjectPreview {
public:
    explicit ObjectPreview(std::vector<CRV_VexoObject*> objects) : objects_(std::move(objects)) {}

    void DrawObjects(CRV_DrawSurface& surface, const CRV_IntRect& rect, std::uint32_t flags) const;
    // Some lines of their outlines in red, in their places among the objects.
    void DrawSubPaths(CRV_DrawSurface& surface, std::span<const CRV_VexoSubPath* const> sub_paths,
                      const CRV_IntRect& rect) const;

    // The same for one step of an outline, with its ends marked.
    void DrawStep(CRV_DrawSurface& surface, const CRV_VexoPathCommand& step,
                  const CRV_IntRect& rect) const;

    // The corner and the size of what is shown, in inches.
    [[nodiscard]] CRV_Point MinPosition() const;
    [[nodiscard]] CRV_Point Size() const;

private:
    void Fit(CRV_DrawSurface& surface, const CRV_IntRect& rect) const;

    std::vector<CRV_VexoObject*> objects_;
};
