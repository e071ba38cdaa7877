/*
 * Ties the mat's window to the workspace: it registers itself as canvas and view, and reports its
 * client size to the mat view. Any refresh repaints the whole window, whichever parts are named.
 */
#include "workspace/mat_canvas.h"

#include "platform/device_context.h"

CRV_VexoControlMat::CRV_VexoControlMat(CRV_VexoWorkspaceUI& workspace) : workspace_(workspace) {
    // Made once and shared, because the window class goes on using the brush.
    static const HBRUSH background = CreateSolidBrush(RGB(179, 213, 151));
    RegisterControlClass("WNDCLASS_CONTROLVEXOPAGE", background, CS_DBLCLKS);
    workspace_.canvas = this;
    workspace_.AddView(*this);
}

CRV_VexoControlMat::~CRV_VexoControlMat() {
    workspace_.RemoveView(*this);
    workspace_.canvas = nullptr;
}

void CRV_VexoControlMat::DocumentReplaced() {}

void CRV_VexoControlMat::FinishWork() {}

void CRV_VexoControlMat::Refresh(unsigned) {
    // The workspace can ask for a refresh before the window exists.
    if (GetHandle()) Invalidate();
}

bool CRV_VexoControlMat::OnAttached() {
    StoreInWindow();
    int width = 0, height = 0;
    if (GetClientSize(width, height)) workspace_.mat_view.SetWindowSize(width, height);
    return true;
}

LRESULT CRV_VexoControlMat::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_SIZE) {
        // The new size must be set before the refresh, which makes others read the scroll range.
        workspace_.mat_view.SetWindowSize(LOWORD(static_cast<std::uintptr_t>(lParam)),
                                          HIWORD(static_cast<std::uintptr_t>(lParam)));
        workspace_.Refresh(WorkspacePart::Scroll);
    }
    return CRV_Control::OnMessage(message, wParam, lParam);
}
