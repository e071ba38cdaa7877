#include "panels/page_bar.h"

#include "platform/device_context.h"
#include "workspace/workspace_ui.h"

CRV_VexoControlPageBar::CRV_VexoControlPageBar(CRV_VexoWorkspaceUI& workspace)
    : workspace_(workspace) {
    static const HBRUSH background = CreateSolidBrush(0x97D5B3);
    RegisterControlClass("WNDCLASS_CONTROLVEXOPAGEBAR", background, CS_DBLCLKS);
    workspace_.AddView(*this);
}

CRV_VexoControlPageBar::~CRV_VexoControlPageBar() {
    workspace_.RemoveView(*this);
}

void CRV_VexoControlPageBar::Refresh(unsigned parts) {
    if (GetHandle() && (parts & WorkspacePart::Pages)) Invalidate();
}
