#pragma once

#include <memory>
#include <vector>

#include "dialogs/live_dialog.h"
#include "document/page/selection.h"
#include "toolkit/controls/slider.h"
#include "toolkit/drawing/object_previews.h"

// Asks how much the selected outlines are to be simplified, and shows what becomes of them.
class CRV_VexoSimplifyDialog : public LiveDialog {
public:
    static constexpr int kTemplate = 375;
    explicit CRV_VexoSimplifyDialog(const CRV_VexoSelection& selection);
    ~CRV_VexoSimplifyDialog() override;

    // How far the new outline may lie from the old one, in internal units.
    [[nodiscard]] double GetTolerance() const;

protected:
    bool OnInitDialog() override;
    bool Accept() override;
    void ShowEffect() override;

private:
    const CRV_VexoSelection& selection_;
    int amount_;
    std::vector<std::unique_ptr<CRV_VexoObject>> simplified_;  // copies
    CRV_VexoControlObjectPreview preview_;
    CRV_ControlSlider slider_;
    CRV_Control slider_label_;
    CRV_Control count_label_;
    CRV_Control ok_;
    CRV_Control cancel_;
};
