#include "panels/layers_panel.h"

#include "platform/controls/menu.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kHeader = 1166;
constexpr int kList = 1080;
constexpr int kScrollBar = 1681;

}  // namespace

CRV_VexoLayersDialog::CRV_VexoLayersDialog(CRV_VexoWorkspaceUI& workspace)
    : workspace_(workspace), list_(workspace, scroll_bar_) {
    scroll_bar_.change_event.AddListener([this](long) { list_.SyncScrollPosition(); });
    workspace_.AddView(*this);
}

CRV_VexoLayersDialog::~CRV_VexoLayersDialog() {
    workspace_.RemoveView(*this);
}

bool CRV_VexoLayersDialog::OnInitDialog() {
    header_.Attach(kHeader, window_);
    list_.Attach(kList, window_);
    scroll_bar_.Attach(kScrollBar, window_);
    for (std::size_t i = 0; i < buttons_.size(); ++i) buttons_[i].Attach(kButtons[i], window_);

    GetClientRect(window_, &first_size_);
    header_.SetWidth(first_size_.right);
    ControlAnchorListAdd(anchors_, header_, false, false, true, false);
    ControlAnchorListAdd(anchors_, list_, false, false, true, true);
    ControlAnchorListAdd(anchors_, scroll_bar_, true, false, false, true);
    for (CRV_Control& button : buttons_)
        ControlAnchorListAdd(anchors_, button, false, true, false, false);
    RefreshList();
    return true;
}

bool CRV_VexoLayersDialog::OnSize(int width, int height) {
    if (anchors_.empty()) return false;
    ControlAnchorListApply(anchors_, width - first_size_.right, height - first_size_.bottom);
    header_.Invalidate();
    RefreshList();
    return true;
}

bool CRV_VexoLayersDialog::OnClose() {
    ShowWindow(window_, SW_HIDE);
    workspace_.Refresh(WorkspacePart::Commands);
    return true;
}

bool CRV_VexoLayersDialog::OnCommand(int command, const DialogMessage& message) {
    if (HIWORD(message.wParam) != BN_CLICKED) return false;
    if (command == kMenuButton) {
        ShowMenu();
        return true;
    }
    return workspace_.commands.Run(workspace_, command);
}

void CRV_VexoLayersDialog::ShowMenu() {
    const HMENU menu = LoadMenu(MenuId::LayersPanel);
    const HMENU popup = GetSubMenu(menu, 0);
    workspace_.commands.ShowStates(workspace_, popup);
    RECT button;
    buttons_.back().GetWindowRect(button);
    const int command = TrackPopupMenu(popup, TPM_RETURNCMD, button.left, button.bottom, window_);
    DestroyMenu(menu);
    if (command != 0) workspace_.commands.Run(workspace_, command);
}

void CRV_VexoLayersDialog::UpdateScrollRange() {
    int width = 0;
    int height = 0;
    list_.GetClientSize(width, height);
    scroll_bar_.SetRange(list_.CountHiddenRows(height));
}

void CRV_VexoLayersDialog::RefreshList() {
    if (window_ == nullptr) return;
    UpdateScrollRange();
    list_.SyncScrollPosition();
}

void CRV_VexoLayersDialog::EnableButtons() {
    for (CRV_Control& button : buttons_) {
        if (button.GetId() == kMenuButton) continue;
        EnableWindow(button.GetHandle(), workspace_.commands.IsEnabled(workspace_, button.GetId()));
    }
}

void CRV_VexoLayersDialog::DocumentReplaced() {
    list_.ForgetRows();
}

bool CRV_VexoLayersDialog::OnShowWindow(bool shown) {
    if (shown) {
        RefreshList();
        EnableButtons();
    }
    return false;
}

void CRV_VexoLayersDialog::Refresh(unsigned parts) {
    if (!IsWindowVisible(window_)) return;
    if (parts & WorkspacePart::Layers) RefreshList();
    if (parts & WorkspacePart::Commands) EnableButtons();
}
