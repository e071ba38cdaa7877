#include "cutdialogs/cutter_dialogs.h"

#include "cutter/cutter_list.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"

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

bool CRV_VexoCutterChooserDialog::OnInitDialog() {
    Bind(brands_, kBrandItem, [this] { ShowModels(); });
    Bind(models_, kModelItem);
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

bool CRV_VexoCutterChooserDialog::Accept() {
    CRV_VexoCutter* const cutter = GetChosen();
    if (cutter == nullptr) return false;
    CRV_VexoCutterManager& user = UserCutters();
    if (CutterManagerIndexOf(user, cutter) < 0) CutterManagerAddCutter(user, cutter);
    if (models_.GetSelectedItem() >= 0) cutter->SetModelIndex(models_.GetSelectedItem());
    user.current = cutter;
    return true;
}

bool CRV_VexoCutterManagerDialog::OnInitDialog() {
    Bind(list_, kListItem, [this] { EnableButtons(); });
    Bind(kAddItem, [this] { Add(); });
    Bind(kRemoveItem, [this] { Remove(); });
    Bind(kRemoveAllItem, [this] { RemoveAll(); });
    ShowCutters();
    return true;
}

void CRV_VexoCutterManagerDialog::ShowCutters() {
    const CRV_VexoCutterManager& user = UserCutters();
    list_.ClearItems();
    for (const CRV_VexoCutter* const cutter : user.cutters)
        list_.AddItem(cutter->GetMachineDisplayName());
    list_.SelectItem(CutterManagerIndexOf(user, user.current));
    EnableButtons();
}

void CRV_VexoCutterManagerDialog::EnableButtons() {
    EnableItem(kRemoveItem, list_.GetSelectedItem() >= 0);
    EnableItem(kRemoveAllItem, !UserCutters().cutters.empty());
}

void CRV_VexoCutterManagerDialog::Add() {
    if (!CRV_VexoCutterChooserDialog().Ask(window_)) return;
    changed_ = true;
    ShowCutters();
}

void CRV_VexoCutterManagerDialog::Remove() {
    CRV_VexoCutterManager& user = UserCutters();
    const int place = list_.GetSelectedItem();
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
