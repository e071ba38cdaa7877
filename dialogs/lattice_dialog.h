#pragma once

#include <memory>
#include <vector>

#include "dialogs/live_dialog.h"
#include "document/object/object_settings.h"
#include "toolkit/drawing/object_previews.h"

// Asks for the strips of a lattice, and shows them on the objects that are to get it.
class CRV_VexoLatticeDialog : public LiveDialog {
public:
    static constexpr int kTemplate = 392;
    CRV_VexoLatticeDialog(const std::vector<CRV_VexoObject*>& objects,
                          const CRV_VexoLatticeSettings& settings, MatUnits units);
    ~CRV_VexoLatticeDialog() override;

    // Null when the objects are to have no lattice.
    [[nodiscard]] const CRV_VexoLatticeSettings* GetSettings() const {
        return HasStrips() ? &settings_ : nullptr;
    }

protected:
    bool OnInitDialog() override;
    bool Accept() override;
    void ShowEffect() override;
    // A strip that would have no width, or a gap that is none.
    [[nodiscard]] int FindImpossible() const override;

private:
    void TakeDirection();
    [[nodiscard]] bool HasStrips() const { return settings_.horizontal || settings_.vertical; }
    void AddLattice(const CRV_VexoObject& object);

    std::vector<CRV_VexoObject*> objects_;
    MatUnits units_;
    CRV_VexoLatticeSettings settings_;
    std::vector<std::unique_ptr<CRV_VexoObject>> lattices_;
    CRV_VexoControlLatticePreview preview_;
    int direction_ = -1;  // in the list
};
