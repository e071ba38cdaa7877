#pragma once

#include <vector>

#include "document/object.h"
#include "foundation/draw_surface.h"
#include "toolkit/control.h"

// A window of a dialog that shows objects. The picture is kept, so a part of it can be marked and
// the mark taken away again.
class PreviewControl : public CRV_Control {
public:
    // Without a list only the background shows. The objects must live as long as they are shown;
    // the flags are the kind's own.
    bool SetContent(const std::vector<CRV_VexoObject*>* objects, unsigned flags);
    // Draws everything anew.
    void Refresh();
    // Copies the picture to the window.
    void Present() const;

protected:
    explicit PreviewControl(const char* window_class);

    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    // True when the press is dealt with.
    virtual bool OnLeftButtonDown(int, int, int) { return false; }
    // A light grid.
    virtual void DrawBackground();
    virtual void RenderContent(unsigned flags) = 0;

    // Where the objects are fitted into.
    [[nodiscard]] CRV_IntRect FittingRect() const;
    // Shows one line of the objects' outlines in red, and all others as they are.
    void Highlight(const CRV_VexoSubPath* path);

    CRV_DrawSurface buffer_;
    std::vector<CRV_VexoObject*> objects_;

private:
    [[nodiscard]] bool CreateBuffers();

    CRV_DrawSurface plain_;  // the picture without a mark
    bool has_content_ = false;
    unsigned flags_ = 0;
};
