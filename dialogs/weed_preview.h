#pragma once

#include <vector>

#include "objects/weeding/weed_box.h"
#include "toolkit/drawing/self_drawn_control.h"

// Shows the objects to be weeded with the lines through their waste. The user puts lines there with
// the mouse, moves them, and pulls them out of the frame to be rid of them.
class CRV_VexoControlWeedPreview : public SelfDrawnControl {
public:
    CRV_VexoControlWeedPreview();

    // Both must live as long as the control.
    void SetContent(CRV_VexoObjectWeedBox& weed_box, const std::vector<CRV_VexoObject*>& objects);
    // What a press beside all lines adds.
    void SetTool(WeedLineKind kind, bool horizontal);

protected:
    void Paint(CRV_DrawSurface& picture) override;
    void OnPress(const MouseAt& mouse) override;
    void OnMove(const MouseAt& mouse) override;
    void OnRelease(const MouseAt& mouse) override;
    void OnMouseLost() override { held_ = nullptr; }

private:
    // How the frame fits into the window.
    struct Fit {
        double pixels_per_inch = 1;
        CRV_Point corner;  // where the mat's origin comes to
    };
    [[nodiscard]] Fit GetFit() const;
    [[nodiscard]] CRV_Point PlaceOf(const MouseAt& mouse) const;
    void PutLine(CRV_Point place);

    CRV_VexoObjectWeedBox* weed_box_ = nullptr;
    const std::vector<CRV_VexoObject*>* objects_ = nullptr;
    WeedLineKind kind_ = WeedLineKind::AroundShapes;
    bool horizontal_ = true;

    // The line that follows the mouse; none while that is outside the frame.
    const CRV_VexoWeedLine* held_ = nullptr;
    WeedLineKind held_kind_ = WeedLineKind::AroundShapes;
    bool held_horizontal_ = true;
};
