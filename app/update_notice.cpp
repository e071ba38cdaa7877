#include "app/update_notice.h"

#include "foundation/update_check.h"
#include "platform/desktop/shell.h"
#include "toolkit/ok_cancel_dialog.h"

void OfferUpdate(HWND owner) {
    class CRV_VexoUpdateAvailableDialog : public CRV_OkCancelDialog {};
    if (CRV_VexoUpdateAvailableDialog().RunModal(579, owner, 2945) == IDOK)
        ShellOpen(UpdateServerAddress());
}
