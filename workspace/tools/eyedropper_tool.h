#pragma once

#include "workspace/tools/mat_tool.h"

// Gives the selected objects the fill of the object under the mouse or, with Shift, its stroke.
class EyedropperTool : public MatTool {
public:
    EyedropperTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag);

    MatToolAnswer Finish() override { return End(); }
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse& mouse) override;
    MatToolAnswer Cancel() override { return End(); }
    void DocumentReplaced() override;

private:
    // Shows which object it is.
    MatToolAnswer Pick(const MatMouse& mouse);
    void ShowSample(const CRV_VexoObject* object, bool stroke);
    MatToolAnswer End();
};
