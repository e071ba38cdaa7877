#include "app/saved_workspaces.h"

#include <algorithm>

#include "app/main_window.h"
#include "workspace/app_settings.h"

namespace {

constexpr int kName = 3341;
constexpr int kList = 3351, kRename = 3352, kDelete = 3353;

}  // namespace

bool CRV_VexoSaveWorkspaceDialog::OnInitDialog() {
    name_box_.Attach(kName, window_);
    name_box_.SetText(name_);
    SendMessageA(name_box_.GetHandle(), EM_SETSEL, 0, -1);
    SetFocus(name_box_.GetHandle());
    return false;
}

bool CRV_VexoSaveWorkspaceDialog::Accept() {
    const std::string name = name_box_.GetText();
    if (name.empty()) return false;
    name_ = name;
    return true;
}

bool CRV_VexoManageWorkspaceDialog::OnInitDialog() {
    ShowNames(0);
    return true;
}

void CRV_VexoManageWorkspaceDialog::ShowNames(int selected) {
    SendDlgItemMessageA(window_, kList, LB_RESETCONTENT, 0, 0);
    for (const WorkspaceLayout& layout : AppSettings.workspaces)
        SendDlgItemMessageA(window_, kList, LB_ADDSTRING, 0,
                            reinterpret_cast<LPARAM>(layout.name.c_str()));
    const int last = static_cast<int>(AppSettings.workspaces.size()) - 1;
    SendDlgItemMessageA(window_, kList, LB_SETCURSEL, static_cast<WPARAM>(std::min(selected, last)),
                        0);
    for (const int button : {kRename, kDelete})
        EnableWindow(GetDlgItem(window_, button), last >= 0);
}

int CRV_VexoManageWorkspaceDialog::GetSelected() const {
    const auto selected = static_cast<int>(SendDlgItemMessageA(window_, kList, LB_GETCURSEL, 0, 0));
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

bool CRV_VexoManageWorkspaceDialog::OnCommand(int command, const DialogMessage&) {
    switch (command) {
        case kRename:
            Rename();
            return true;
        case kDelete:
            Delete();
            return true;
        case IDOK:
        case IDCANCEL:
            EndDialog(window_, IDOK);
            return true;
        default:
            return false;
    }
}
