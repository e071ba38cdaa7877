#pragma once

#include "workspace/tools/mat_tool.h"

// Writes on the mat: a click places the caret, on the mat, among the letters of a text or on the
// outline of a shape, and what is typed comes in there. A drag selects letters. There is one tool
// for each direction of texts; a click into a text changes to the one that it was written with.
class TypeTool : public MatTool {
public:
    TypeTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag, MatToolId id);

    MatToolAnswer Start() override;
    MatToolAnswer Finish() override;
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse& mouse) override;
    MatToolAnswer DoubleClick(const MatMouse& mouse) override;
    MatToolAnswer Key(int key) override;
    MatToolAnswer Type(char32_t character) override;
    void FollowPage() override;
    void DocumentReplaced() override;

private:
    // The tool that a click beside all texts is for.
    [[nodiscard]] MatToolId ToolForNewTexts() const;
    [[nodiscard]] CRV_VexoObject* TextAt(CRV_Point place) const;
    // Selects the text and takes the tool of its direction.
    CRV_VexoObjectGroupText& BeginEditing(CRV_VexoObject& object);
    void PlaceOnMat(CRV_Point place);
    void PlaceOnShape(CRV_VexoObject* shape, CRV_Point place);
    [[nodiscard]] MatToolAnswer Shown();

    MatToolId id_;
};
