#pragma once

#include "workspace/tools/mat_tool.h"

// Goes closer: to a place that is clicked, or to what a pulled rectangle surrounds.
class ZoomInTool : public MatTool {
public:
    ZoomInTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag);

    MatToolAnswer Finish() override { return Cancel(); }
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse& mouse) override;
    MatToolAnswer Cancel() override;

private:
    bool rectangle_dragged_ = false;
};

class ZoomOutTool : public MatTool {
public:
    ZoomOutTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag);

    MatToolAnswer Press(const MatMouse& mouse) override;
};

// Pulls the mat along under the mouse.
class HandTool : public MatTool {
public:
    HandTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag);

    MatToolAnswer Finish() override { return Release({}); }
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse& mouse) override;
    MatToolAnswer Cancel() override { return Release({}); }

private:
    CRV_Point last_pixel_;
};
