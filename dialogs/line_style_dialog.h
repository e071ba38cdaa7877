#pragma once

#include <array>

#include "dialogs/line_style_preview.h"
#include "document/style/line_style_library.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Asks for the dashes and gaps of a line style, four of each at most.
class CRV_VexoEditLineStyleDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 416;
    // Begins with that style; null for a solid line.
    CRV_VexoEditLineStyleDialog(const CRV_VexoLineStyle* style, MatUnits units);

    // The library's entry for what was entered, after OK.
    [[nodiscard]] const CRV_VexoLineStyle* GetStyle() const;

protected:
    bool OnInitDialog() override;
    bool Accept() override;
    void OnTyping() override;

private:
    void ShowSample();

    MatUnits units_;
    std::array<double, 8> lengths_{};  // inches
    CRV_VexoLineStyle shown_;
    CRV_VexoControlLineStylePreview preview_;
    bool ready_ = false;
};
