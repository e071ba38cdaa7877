#include "panels/tools_panel.h"

#include <algorithm>

#include "workspace/mat/mat_canvas.h"
#include "workspace/workspace_ui.h"

namespace {

// A button's number is this and the tool's own.
constexpr int kFirstButton = 3100;
constexpr std::array kTools{MatToolId::Selection,    MatToolId::Shape,      MatToolId::Type,
                            MatToolId::VerticalType, MatToolId::TextOnPath, MatToolId::ZoomIn,
                            MatToolId::ZoomOut,      MatToolId::Hand,       MatToolId::Draw,
                            MatToolId::Distort,      MatToolId::Eyedropper};

}  // namespace

CRV_VexoToolsDialog::CRV_VexoToolsDialog(CRV_VexoWorkspaceUI& workspace)
    : Form(kTemplate), workspace_(workspace) {
    workspace_.AddView(*this);
}

CRV_VexoToolsDialog::~CRV_VexoToolsDialog() {
    workspace_.RemoveView(*this);
}

bool CRV_VexoToolsDialog::OnInitDialog() {
    for (const MatToolId tool : kTools) {
        const bool offered = !workspace_.canvas || workspace_.canvas->HasTool(tool);
        EnableItem(kFirstButton + static_cast<int>(tool), offered);
    }
    SelectTool(workspace_.tool);
    return true;
}

void CRV_VexoToolsDialog::SelectTool(MatToolId tool) {
    for (const MatToolId each : kTools)
        CheckItem(kFirstButton + static_cast<int>(each), each == tool);
}

bool CRV_VexoToolsDialog::OnChosen(int command) {
    const auto tool = static_cast<MatToolId>(command - kFirstButton);
    if (std::ranges::find(kTools, tool) == kTools.end()) return false;
    WorkspaceSelectTool(workspace_, tool);
    if (workspace_.canvas) workspace_.canvas->TakeFocus();
    return true;
}

void CRV_VexoToolsDialog::Refresh(unsigned parts) {
    if (window_ != nullptr && parts & WorkspacePart::Tool) SelectTool(workspace_.tool);
}
