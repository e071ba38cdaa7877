#pragma once

#include <functional>

#include "document/object/object_settings.h"
#include "toolkit/cell_grid.h"
#include "toolkit/ok_cancel_dialog.h"
#include "toolkit/scroll_bar.h"

// Asks for the picture that fills the selected objects and how its tiles lie, and shows each change
// on the mat.
class CRV_VexoPatternFillDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 389;
    using Show = std::function<void(const CRV_VexoPatternFill&)>;
    CRV_VexoPatternFillDialog(const CRV_VexoPatternFill& fill, Show show)
        : CRV_OkCancelDialog(kTemplate), fill_(fill), show_(std::move(show)) {}

protected:
    bool OnInitDialog() override;
    // False without a picture, and when tiles would have no size.
    bool Accept() override;

private:
    void ShowPatterns();
    void SelectPattern(int index);
    void ChooseFile();
    void TakePicture(const std::string& path, PatternSourceType source);
    void ShowFill();

    CRV_VexoPatternFill fill_;
    Show show_;
    CRV_VexoControlFillPatterns patterns_;
    CRV_ControlScrollBar bar_;
    int offset_type_ = 0;  // in the list
};
