#pragma once

#include "toolkit/windows/ok_cancel_dialog.h"

class CRV_VexoDocument;
class CRV_VexoPage;

// Asks to which other page the current layer should go.
class CRV_VexoSendLayerDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 303;
    explicit CRV_VexoSendLayerDialog(const CRV_VexoDocument& document)
        : CRV_OkCancelDialog(kTemplate), document_(document) {}

    // Null when none was chosen.
    [[nodiscard]] CRV_VexoPage* GetPage() const;

protected:
    bool OnInitDialog() override;
    bool Accept() override { return GetPage() != nullptr; }

private:
    const CRV_VexoDocument& document_;
    std::vector<CRV_VexoPage*> pages_;  // all but the current one
    int chosen_ = 0;
};
