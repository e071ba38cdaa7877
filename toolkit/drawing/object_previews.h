#pragma once

#include "toolkit/drawing/preview_control.h"

// How an object preview shows its content; else only lines.
namespace PreviewFlags {
enum : unsigned { WithNodes = 1, Filled = 2 };
}

// The objects that a dialog speaks of, over a grid.
class CRV_VexoControlObjectPreview : public PreviewControl {
public:
    CRV_VexoControlObjectPreview();

protected:
    void RenderContent(CRV_DrawSurface& picture, unsigned flags) override;
};

// The same, and one of their outlines, or one step of it, can be shown in red.
class CRV_VexoControlObjectPathPreview : public CRV_VexoControlObjectPreview {
public:
    void HighlightItem(const CRV_VexoSubPath* path) { Highlight({&path, 1}); }
    void HighlightStep(const CRV_VexoPathCommand& step) { Highlight(step); }
};

// The objects of a cut. Its owner shows the outlines in red one after another, as they will be cut,
// or some at a time.
class CRV_VexoControlCutPathSorterPreview : public PreviewControl {
public:
    CRV_VexoControlCutPathSorterPreview();

    void HighlightPaths(std::span<const CRV_VexoSubPath* const> paths) { Highlight(paths); }

protected:
    void RenderContent(CRV_DrawSurface& picture, unsigned flags) override;
};

// A lattice in its real size. Any flag makes the background dark.
class CRV_VexoControlLatticePreview : public PreviewControl {
public:
    CRV_VexoControlLatticePreview();

protected:
    void DrawBackground(const CRV_DrawSurface&) override {}
    void RenderContent(CRV_DrawSurface& picture, unsigned flags) override;
};
