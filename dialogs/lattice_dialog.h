#pragma once

#include <memory>

#include "document/object/object_settings.h"
#include "toolkit/object_previews.h"
#include "toolkit/ok_cancel_dialog.h"

// Asks for the strips of a lattice, and shows them on the first of the selected objects.
class CRV_VexoLatticeDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 392;
    CRV_VexoLatticeDialog(const CRV_VexoObject& sample, const CRV_VexoLatticeSettings& settings,
                          MatUnits units);
    ~CRV_VexoLatticeDialog() override;

    [[nodiscard]] const CRV_VexoLatticeSettings& GetSettings() const { return settings_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;
    void OnTyping() override;

private:
    void ShowLattice();
    // The item of a strip that would have no width, or of a gap that is none; 0 without such.
    [[nodiscard]] int FindImpossible() const;
    void TakeDirection();

    const CRV_VexoObject& sample_;
    MatUnits units_;
    CRV_VexoLatticeSettings settings_;
    std::unique_ptr<CRV_VexoObject> lattice_;
    CRV_VexoControlLatticePreview preview_;
    int direction_ = -1;  // in the list
    bool is_shown_ = false;
};
