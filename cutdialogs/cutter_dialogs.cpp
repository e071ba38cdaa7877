#include "cutdialogs/cutter_dialogs.h"

#include "cutter/cutter_list.h"
#include "platform/controls/controls.h"
#include "toolkit/message_boxes.h"
#include "toolkit/text_ids.h"

namespace {

enum Item : int {
    kBrandItem = 3651,
    kModelItem = 3652,
    kListItem = 3661,
    kAddItem = 3662,
    kRemoveItem = 3663,
    kRemoveAllItem = 3664,
};

CRV_VexoCutterManager& UserCutters() {
    return *CutterManagerFind(kUserCutters);
}

}  // namespace

std::intptr_t CRV_VexoCutterChooserDialog::Run(HWND owner) {
    return RunModal(kTemplate, owner);
}

bool CRV_VexoCutterChooserDialog::OnInitDialog() {
    brands_.Attach(kBrandItem, window_);
    models_.Attach(kModelItem, window_);
    for (const CRV_VexoCutter* const cutter : CutterManagerFind(kCutterCatalogue)->cutters) {
        brands_.AddItem(cutter->GetDisplayName());
    }
    brands_.SelectItem(0);
    ShowModels();
    return true;
}

CRV_VexoCutter* CRV_VexoCutterChooserDialog::GetChosen() const {
    const auto& cutters = CutterManagerFind(kCutterCatalogue)->cutters;
    const int place = brands_.GetSelectedItem();
    return place >= 0 && place < std::ssize(cutters) ? cutters[static_cast<std::size_t>(place)]
                                                     : nullptr;
}

void CRV_VexoCutterChooserDialog::ShowModels() {
    models_.ClearItems();
    const CRV_VexoCutter* const cutter = GetChosen();
    if (cutter == nullptr) return;
    for (const std::string& model : cutter->FillModelList()) models_.AddItem(model);
    models_.SelectItem(0);
    models_.Enable(models_.GetItemCount() > 1);
}

void CRV_VexoCutterChooserDialog::Accept() {
    CRV_VexoCutter* const cutter = GetChosen();
    if (cutter == nullptr) return;
    CRV_VexoCutterManager& user = UserCutters();
    if (CutterManagerIndexOf(user, cutter) < 0) CutterManagerAddCutter(user, cutter);
    if (models_.GetSelectedItem() >= 0) cutter->SetModelIndex(models_.GetSelectedItem());
    user.current = cutter;
    EndDialog(window_, IDOK);
}

bool CRV_VexoCutterChooserDialog::OnCommand(int command, const DialogMessage& message) {
    if (command == IDOK) Accept();
    if (command == IDCANCEL) EndDialog(window_, IDCANCEL);
    if (command == kBrandItem && HIWORD(message.wParam) == CBN_SELCHANGE) ShowModels();
    return true;
}

std::intptr_t CRV_VexoCutterManagerDialog::Run(HWND owner) {
    return RunModal(kTemplate, owner);
}

bool CRV_VexoCutterManagerDialog::OnInitDialog() {
    list_.Attach(kListItem, window_);
    ShowCutters();
    return true;
}

void CRV_VexoCutterManagerDialog::ShowCutters() {
    const CRV_VexoCutterManager& user = UserCutters();
    SendMessageA(list_.GetHandle(), LB_RESETCONTENT, 0, 0);
    for (const CRV_VexoCutter* const cutter : user.cutters) {
        const std::string name = cutter->GetDisplayName();
        SendMessageA(list_.GetHandle(), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.c_str()));
    }
    const int current = CutterManagerIndexOf(user, user.current);
    SendMessageA(list_.GetHandle(), LB_SETCURSEL, static_cast<WPARAM>(current), 0);
    EnableButtons();
}

void CRV_VexoCutterManagerDialog::EnableButtons() {
    const bool chosen = SendMessageA(list_.GetHandle(), LB_GETCURSEL, 0, 0) >= 0;
    EnableWindow(GetDlgItem(window_, kRemoveItem), chosen);
    EnableWindow(GetDlgItem(window_, kRemoveAllItem), !UserCutters().cutters.empty());
}

void CRV_VexoCutterManagerDialog::Remove() {
    CRV_VexoCutterManager& user = UserCutters();
    const auto place = SendMessageA(list_.GetHandle(), LB_GETCURSEL, 0, 0);
    if (place < 0 || place >= std::ssize(user.cutters)) return;
    changed_ |= CutterManagerRemoveCutter(user, user.cutters[static_cast<std::size_t>(place)]);
    ShowCutters();
}

void CRV_VexoCutterManagerDialog::RemoveAll() {
    CRV_VexoCutterManager& user = UserCutters();
    if (user.cutters.empty() ||
        MessageBoxFromResources(window_, MB_YESNO | MB_ICONQUESTION, TextId::ManageCutters,
                                TextId::RemoveAllCuttersQuestion) != IDYES)
        return;
    user.cutters.clear();
    user.current = nullptr;
    changed_ = true;
    ShowCutters();
}

bool CRV_VexoCutterManagerDialog::OnCommand(int command, const DialogMessage& message) {
    switch (command) {
        case IDOK:
        case IDCANCEL:
            EndDialog(window_, command);
            return true;
        case kListItem:
            if (HIWORD(message.wParam) == LBN_SELCHANGE) EnableButtons();
            return true;
        case kAddItem:
            if (CRV_VexoCutterChooserDialog().Run(window_) == IDOK) {
                changed_ = true;
                ShowCutters();
            }
            return true;
        case kRemoveItem:
            Remove();
            return true;
        case kRemoveAllItem:
            RemoveAll();
            return true;
        default:
            return false;
    }
}
