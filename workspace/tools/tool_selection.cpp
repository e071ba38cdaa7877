#include "workspace/mat/mat_canvas.h"
#include "workspace/tools/tool_table.h"

void WorkspaceSelectTool(CRV_VexoWorkspaceUI& workspace, MatToolId tool) {
    if (workspace.canvas && !workspace.canvas->HasTool(tool)) return;
    workspace.tool = tool;
    workspace.lent_by = MatToolId::TextOnPath;
    if (tool == MatToolId::Selection || tool == MatToolId::Shape) workspace.NoteChoice();
    if (tool <= MatToolId::Draw) workspace.document.tool = static_cast<ToolType>(tool);
    workspace.Refresh(WorkspacePart::Tool);
    const MatToolRow* const row = FindMatTool(tool);
    if (!workspace.GetPage() || !row) return;
    workspace.status_text = row->name;
    workspace.hint = row->hint;
    if (tool == MatToolId::Selection) WorkspaceUpdateForSelection(workspace);
    if (row->sections) workspace.property_sections = *row->sections;
    workspace.Refresh(WorkspacePart::Status | WorkspacePart::Hint | WorkspacePart::Properties |
                      WorkspacePart::Commands);
}
