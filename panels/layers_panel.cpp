#include "panels/layers_panel.h"

#include "toolkit/controls/menu.h"
#include "toolkit/windows/keys.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kHeader = 1166;
constexpr int kList = 1080;
constexpr int kScrollBar = 1681;

}  // namespace

CRV_VexoLayersDialog::CRV_VexoLayersDialog(CRV_VexoWorkspaceUI& workspace)
    : ClosablePanel(kTemplate, CommandId::LayersPanel, workspace), list_(workspace, scroll_bar_) {}

bool CRV_VexoLayersDialog::OnInitDialog() {
    Bind(header_, kHeader);
    Bind(list_, kList);
    Bind(scroll_bar_, kScrollBar, [this] { list_.SyncScrollPosition(); });
    for (std::size_t i = 0; i < buttons_.size(); ++i) Bind(buttons_[i], kButtons[i]);

    RECT size;
    GetClientRect(size);
    header_.SetWidth(size.right);
    Anchor(header_, Follow::Width);
    Anchor(list_, Follow::Width | Follow::Height);
    Anchor(scroll_bar_, Follow::Right | Follow::Height);
    for (CRV_Control& button : buttons_) Anchor(button, Follow::Bottom);
    RefreshList();
    return true;
}

void CRV_VexoLayersDialog::OnResized() {
    RefreshList();
}

bool CRV_VexoLayersDialog::OnChosen(int command) {
    if (command == kMenuButton) {
        ShowMenu();
        return true;
    }
    // The second copy of a double click would lie unseen on the first.
    if (command == CommandId::DuplicateLayer && Keys::IsQuickClick()) return true;
    return workspace_.commands.Run(workspace_, command);
}

void CRV_VexoLayersDialog::ShowMenu() {
    PopupMenu menu(MenuId::LayersPanel);
    workspace_.commands.ShowStates(workspace_, menu);
    RECT button;
    buttons_.back().GetWindowRect(button);
    const int command = menu.Show(window_, button.left, button.bottom);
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
    list_.ShowChosenRow();
    list_.SyncScrollPosition();
}

void CRV_VexoLayersDialog::EnableButtons() {
    for (CRV_Control& button : buttons_) {
        if (button.GetId() == kMenuButton) continue;
        button.Enable(workspace_.commands.IsEnabled(workspace_, button.GetId()));
    }
}

void CRV_VexoLayersDialog::DocumentReplaced() {
    list_.ForgetRows();
}

void CRV_VexoLayersDialog::CatchUp() {
    RefreshList();
    EnableButtons();
}

void CRV_VexoLayersDialog::Refresh(unsigned parts) {
    if (!IsShown()) return;
    if (parts & WorkspacePart::Layers) RefreshList();
    if (parts & WorkspacePart::Commands) EnableButtons();
}
