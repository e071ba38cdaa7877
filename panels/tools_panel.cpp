/*
 * Keeps the tool buttons in step with the workspace: a click selects the tool there, and a Refresh
 * that names the Tool part checks the matching button. The constructor and destructor add and
 * remove the panel as a view.
 */
#include "panels/tools_panel.h"

#include "workspace/mat/mat_canvas.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace_ui.h"

namespace {

// A button's number is this and the tool's own.
constexpr int kFirstButton = 3100;

int ButtonOf(const MatToolRow& row) {
    return kFirstButton + static_cast<int>(row.id);
}

}  // namespace

CRV_VexoToolsDialog::CRV_VexoToolsDialog(CRV_VexoWorkspaceUI& workspace)
    : Form(kTemplate), workspace_(workspace) {
    workspace_.AddView(*this);
}

CRV_VexoToolsDialog::~CRV_VexoToolsDialog() {
    workspace_.RemoveView(*this);
}

bool CRV_VexoToolsDialog::OnInitDialog() {
    // A tool without a make function keeps its button, but disabled.
    for (const MatToolRow& row : MatTools()) EnableItem(ButtonOf(row), row.make != nullptr);
    SelectTool(workspace_.tool);
    return true;
}

void CRV_VexoToolsDialog::SelectTool(MatToolId tool) {
    for (const MatToolRow& row : MatTools()) CheckItem(ButtonOf(row), row.id == tool);
}

bool CRV_VexoToolsDialog::OnChosen(int command) {
    const auto tool = static_cast<MatToolId>(command - kFirstButton);
    // Commands that stand for no tool are left unhandled.
    if (!FindMatTool(tool)) return false;
    WorkspaceSelectTool(workspace_, tool);
    if (workspace_.canvas) workspace_.canvas->TakeFocus();
    return true;
}

void CRV_VexoToolsDialog::Refresh(unsigned parts) {
    // Refresh can come before the window exists; OnInitDialog then catches up.
    if (window_ != nullptr && parts & WorkspacePart::Tool) SelectTool(workspace_.tool);
}
