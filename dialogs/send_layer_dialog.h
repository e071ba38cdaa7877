#pragma once

#include "toolkit/combo_box.h"
#include "toolkit/ok_cancel_dialog.h"

class CRV_VexoDocument;
class CRV_VexoPage;

// Asks to which other page the current row of the layers panel should go.
class CRV_VexoSendLayerDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 303;

    explicit CRV_VexoSendLayerDialog(const CRV_VexoDocument& document) : document_(document) {}

    // The chosen page; null when cancelled.
    [[nodiscard]] CRV_VexoPage* Ask(HWND owner);

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    const CRV_VexoDocument& document_;
    std::vector<CRV_VexoPage*> pages_;  // all but the current one
    CRV_VexoPage* chosen_ = nullptr;
    CRV_ControlDropList list_;
};
