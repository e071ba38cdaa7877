#pragma once

#include <span>
#include <vector>

#include "document/object/object.h"
#include "document/outline/sub_path_output.h"
#include "toolkit/drawing/self_drawn_control.h"

// Shows the objects that a dialog speaks of. One of their outlines can be marked.
class PreviewControl : public SelfDrawnControl {
public:
    // Without a list only the background shows. The objects must live as long as they are shown;
    // the flags are the kind's own.
    bool SetContent(const std::vector<CRV_VexoObject*>* objects, unsigned flags);

protected:
    explicit PreviewControl(const char* window_class) : SelfDrawnControl(window_class) {}

    void Paint(CRV_DrawSurface& picture) override;
    // A light grid.
    virtual void DrawBackground(const CRV_DrawSurface& picture);
    virtual void RenderContent(CRV_DrawSurface& picture, unsigned flags) = 0;

    // Where the objects are fitted into.
    [[nodiscard]] CRV_IntRect FittingRect() const;
    // Shows some lines of the objects' outlines in red, and all others as they are.
    void Highlight(std::span<const CRV_VexoSubPath* const> paths);
    // The same for one step of a line, with its ends marked.
    void Highlight(const CRV_VexoPathCommand& step);

    std::vector<CRV_VexoObject*> objects_;

private:
    CRV_DrawSurface plain_;  // the picture without a mark
    bool has_content_ = false;
    unsigned flags_ = 0;
};
