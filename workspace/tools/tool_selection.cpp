#include "workspace/mat/mat_canvas.h"
#include "workspace/workspace_ui.h"

namespace {

// What the status bar and the hints panel show for a tool.
struct ToolTexts {
    MatToolId tool;
    const char* name;
    int hint;
};
constexpr ToolTexts kToolTexts[] = {
    {MatToolId::Selection, "Selection Tool", 1}, {MatToolId::Shape, "Shape Tool", 2},
    {MatToolId::Type, "Type Tool", 4},           {MatToolId::VerticalType, "Vertical Type Tool", 4},
    {MatToolId::ZoomIn, "Zoom In Tool", 5},      {MatToolId::ZoomOut, "Zoom Out Tool", 6},
    {MatToolId::Hand, "Hand Tool", 7},           {MatToolId::Draw, "Draw Tool", 3},
};

}  // namespace

void WorkspaceSelectTool(CRV_VexoWorkspaceUI& workspace, MatToolId tool) {
    if (workspace.canvas && !workspace.canvas->HasTool(tool)) return;
    workspace.tool = tool;
    if (tool <= MatToolId::Draw) workspace.document.tool = static_cast<ToolType>(tool);
    workspace.Refresh(WorkspacePart::Tool);
    if (!workspace.GetPage()) return;
    workspace.status_text.clear();
    for (const ToolTexts& texts : kToolTexts) {
        if (texts.tool != tool) continue;
        workspace.status_text = texts.name;
        workspace.hint = texts.hint;
    }
    if (tool == MatToolId::Selection) WorkspaceUpdateForSelection(workspace);
    if (tool == MatToolId::Shape)
        workspace.property_sections = PropertySections::PositionAndAppearance;
    if (tool == MatToolId::Type || tool == MatToolId::VerticalType)
        workspace.property_sections = PropertySections::AppearanceAndText;
    workspace.Refresh(WorkspacePart::Status | WorkspacePart::Hint | WorkspacePart::Properties);
}
