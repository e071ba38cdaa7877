#include "app/update_notice.h"

#include "foundation/update_check.h"
#include "platform/desktop/shell.h"
#include "toolkit/ok_cancel_dialog.h"

namespace {

class CRV_VexoUpdateAvailableDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 579;

    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }
};

}  // namespace

void OfferUpdate(HWND owner) {
    if (CRV_VexoUpdateAvailableDialog().Run(owner) == IDOK) ShellOpen(UpdateServerAddress());
}
