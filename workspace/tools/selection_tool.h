#pragma once

#include "workspace/tools/transform_handles.h"

class CRV_VexoPage;

// Picks objects on the mat and moves, turns and scales them: with a click, a rubber band around
// them, or the handles on their frame.
class SelectionTool : public MatTool {
public:
    using MatTool::MatTool;

    MatToolAnswer Finish() override;
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse& mouse) override;
    MatToolAnswer Cancel() override;

    // The right button: the menu is to work on what is under the mouse, or on the selection that
    // this belongs to.
    MatToolAnswer SelectForMenu(const MatMouse& mouse);

private:
    // Selects what was found at a place unless it is selected already. Without anything there the
    // answer is false, and nothing is selected any more unless it was to be added.
    bool Select(CRV_VexoObject* object, bool add);
    // A click on a handle is meant for another object below it, but for none around the selection.
    void SelectBelowHandle(CRV_Point place, bool add);
    [[nodiscard]] CRV_Point ToInches(const MatMouse& mouse) const;
    MatToolAnswer Hover(const MatMouse& mouse);

    void BeginTransform(MatDragMode mode, CRV_Point place);
    // The document's state is kept only when the mouse has really moved something.
    void BeginUndoStep();
    void DragMove(CRV_Point place);
    void DragScale(CRV_Point place, bool keep);
    void DragRotate(const MatMouse& mouse);

    MatToolAnswer EndTransform();
    MatToolAnswer FinishBand(bool touching);

    bool on_handle_ = false;          // pressed
    bool on_one_of_several_ = false;  // pressed; a click leaves that object alone selected
    std::optional<std::string> status_before_;  // while a turn shows its angle in the status bar
    CRV_Point offset_;                          // from the press to the corner of the selection
    CRV_Point centre_;                          // of a rotation, in inches
    double start_angle_ = 0;                    // degrees
    int rotate_type_ = 0;
};

// A turn by the mouse keeps to steps of the preferences while Shift is held.
[[nodiscard]] double ConstrainAngle(double degrees, double step);
