#include "app/saved_workspaces.h"

#include <algorithm>

#include "app/main_window.h"
#include "workspace/app_settings.h"

namespace {

constexpr int kName = 3341;
constexpr int kList = 3351, kRename = 3352, kDelete = 3353;

}  // namespace

bool CRV_VexoSaveWorkspaceDialog::OnInitDialog() {
    CRV_ControlEditBox& box = Bind(kName, name_);
    box.SelectAll();
    box.TakeFocus();
    return false;
}

bool CRV_VexoSaveWorkspaceDialog::Accept() {
    return !name_.empty() || Refuse(kName);
}

bool CRV_VexoManageWorkspaceDialog::OnInitDialog() {
    Bind(list_, kList);
    Bind(kRename, [this] { Rename(); });
    Bind(kDelete, [this] { Delete(); });
    ShowNames(0);
    return true;
}

void CRV_VexoManageWorkspaceDialog::ShowNames(int selected) {
    list_.ClearItems();
    for (const WorkspaceLayout& layout : AppSettings.workspaces) list_.AddItem(layout.name);
    const int last = static_cast<int>(AppSettings.workspaces.size()) - 1;
    list_.SelectItem(std::min(selected, last));
    EnableItem(kRename, last >= 0);
    EnableItem(kDelete, last >= 0);
}

int CRV_VexoManageWorkspaceDialog::GetSelected() const {
    const int selected = list_.GetSelectedItem();
    return selected < static_cast<int>(AppSettings.workspaces.size()) ? selected : -1;
}

void CRV_VexoManageWorkspaceDialog::Rename() {
    const int selected = GetSelected();
    if (selected < 0) return;
    std::string name = AppSettings.workspaces[static_cast<std::size_t>(selected)].name;
    if (CRV_VexoSaveWorkspaceDialog(name).Run(window_) != IDOK) return;
    AppSettings.workspaces[static_cast<std::size_t>(selected)].name = name;
    ShowNames(selected);
}

void CRV_VexoManageWorkspaceDialog::Delete() {
    const int selected = GetSelected();
    if (selected < 0) return;
    AppSettings.workspaces.erase(AppSettings.workspaces.begin() + selected);
    // The numbers of those behind it have changed.
    int& current = AppSettings.current_workspace;
    if (current == selected + kFirstSavedLayout) current = 1;
    if (current > selected + kFirstSavedLayout) --current;
    ShowNames(selected);
}

bool CRV_VexoManageWorkspaceDialog::OnChosen(int command) {
    if (command != IDOK && command != IDCANCEL) return false;
    End(IDOK);
    return true;
}
