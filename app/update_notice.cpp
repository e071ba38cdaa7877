#include "app/update_notice.h"

#include "foundation/update_check.h"
#include "toolkit/help_file.h"
#include "toolkit/ok_cancel_dialog.h"

void OfferUpdate(WindowRef owner) {
    class CRV_VexoUpdateAvailableDialog : public CRV_OkCancelDialog {
    public:
        CRV_VexoUpdateAvailableDialog() : CRV_OkCancelDialog(579) {}
    };
    if (CRV_VexoUpdateAvailableDialog().Ask(owner)) OpenWebPage(UpdateServerAddress());
}
