#include "panels/closable_panel.h"

#include "workspace/workspace_ui.h"

ClosablePanel::ClosablePanel(int template_id, int command, CRV_VexoWorkspaceUI& workspace)
    : Form(template_id), workspace_(workspace), command_(command) {
    workspace_.AddView(*this);
}

ClosablePanel::~ClosablePanel() {
    workspace_.RemoveView(*this);
}

bool ClosablePanel::OnClose() {
    workspace_.commands.Run(workspace_, command_);
    return true;
}

bool ClosablePanel::Covers(const POINT& screen) const {
    const WindowFrame frame = GetWindowFrame(GetHandle());
    return screen.x >= frame.x && screen.x < frame.x + frame.width && screen.y >= frame.y &&
           screen.y < frame.y + frame.height;
}

bool ClosablePanel::OnShowWindow(bool shown) {
    if (shown) CatchUp();
    return false;
}
