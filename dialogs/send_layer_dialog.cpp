#include "dialogs/send_layer_dialog.h"

#include "document/page/page.h"
#include "document/project/document.h"

namespace {

constexpr int kPageList = 3311;

}  // namespace

CRV_VexoPage* CRV_VexoSendLayerDialog::Ask(HWND owner) {
    return RunModal(kTemplate, owner) == IDOK ? chosen_ : nullptr;
}

bool CRV_VexoSendLayerDialog::OnInitDialog() {
    list_.Attach(kPageList, window_);
    for (const auto& page : document_.pages) {
        if (page.get() == document_.current_page) continue;
        pages_.push_back(page.get());
        list_.AddItem(page->name);
    }
    list_.SelectItem(0);
    return true;
}

bool CRV_VexoSendLayerDialog::Accept() {
    const int index = list_.GetSelectedItem();
    if (index < 0) return false;
    chosen_ = pages_[static_cast<std::size_t>(index)];
    return true;
}
