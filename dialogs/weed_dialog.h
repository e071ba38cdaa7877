#pragma once

#include <memory>
#include <vector>

#include "dialogs/weed_preview.h"
#include "document/project/ruler_units.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Puts a frame and lines around the selected objects, by which their waste comes off in strips.
class CRV_VexoWeedDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 475;
    CRV_VexoWeedDialog(const std::vector<CRV_VexoObject*>& objects, MatUnits units)
        : CRV_OkCancelDialog(kTemplate), objects_(objects), units_(units), weed_box_(objects) {}

    // None when the objects have no outline.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> MakeResult() const;

protected:
    bool OnInitDialog() override;

private:
    void ShowBox();

    std::vector<CRV_VexoObject*> objects_;
    MatUnits units_;
    CRV_VexoObjectWeedBox weed_box_;
    CRV_VexoControlWeedPreview preview_;
    double border_offset_ = 0.2;  // inches
    bool has_box_ = false;
};
