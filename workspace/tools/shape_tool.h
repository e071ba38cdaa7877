#pragma once

#include "document/outline/path_editing.h"
#include "workspace/tools/mat_tool.h"

// Edits outlines: picks nodes and handles and moves them, and bends the pieces between them.
class ShapeTool : public MatTool {
public:
    ShapeTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag);

    MatToolAnswer Start() override;
    MatToolAnswer Finish() override;
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse& mouse) override;
    MatToolAnswer Cancel() override;
    void DocumentReplaced() override;

    // Backspace and Delete.
    MatToolAnswer DeleteNodes();

private:
    bool PressOnNode(CRV_VexoObject& object, CRV_Point place, bool add);
    bool PressOnSegment(CRV_VexoObject& object, CRV_Point place);
    MatToolAnswer Drag(CRV_Point place);
    MatToolAnswer Hover(CRV_Point place);
    // What is pulled stands where it was, and as it was.
    void PutBack();
    MatToolAnswer EndWork();
    MatToolAnswer EndDrag();
    MatToolAnswer FinishBand();
    void Mark(CRV_VexoObject* object, CRV_VexoNodeRef node);

    CRV_VexoSegmentDrag segment_;
    CRV_VexoObject* bent_ = nullptr;  // whose outline has the segment
    bool nodes_moved_ = false;        // in this drag
};
