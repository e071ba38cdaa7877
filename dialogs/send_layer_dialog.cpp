#include "dialogs/send_layer_dialog.h"

#include "document/page/page.h"
#include "document/project/document.h"

namespace {

constexpr int kPageList = 3311;

}  // namespace

CRV_VexoPage* CRV_VexoSendLayerDialog::GetPage() const {
    const auto index = static_cast<std::size_t>(chosen_);
    return chosen_ >= 0 && index < pages_.size() ? pages_[index] : nullptr;
}

bool CRV_VexoSendLayerDialog::OnInitDialog() {
    std::vector<std::string> names;
    for (const auto& page : document_.pages) {
        if (page.get() == document_.current_page) continue;
        pages_.push_back(page.get());
        names.push_back(page->name);
    }
    Bind(kPageList, chosen_, names);
    return true;
}
