#pragma once

#include "dialogs/previewed_dialog.h"
#include "document/object/object_settings.h"
#include "document/project/ruler_units.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/drawing/cell_grid.h"

// Asks for the picture that fills the selected objects and how its tiles lie.
class CRV_VexoPatternFillDialog : public PreviewedDialog {
public:
    static constexpr int kTemplate = 389;
    CRV_VexoPatternFillDialog(const CRV_VexoPatternFill& fill, MatUnits units)
        : PreviewedDialog(kTemplate),
          units_(units),
          fill_(fill),
          offset_type_(static_cast<int>(fill.offset_type)) {}

    [[nodiscard]] CRV_VexoPatternFill GetFill() const;

protected:
    bool OnInitDialog() override;
    [[nodiscard]] int FindImpossible() const override;

private:
    void ShowPatterns();
    void SelectPattern(int index);
    void ChooseFile();
    bool TakePicture(const std::string& path, PatternSourceType source);

    MatUnits units_;
    CRV_VexoPatternFill fill_;
    int offset_type_;  // in the list
    CRV_VexoControlFillPatterns patterns_;
    CRV_ControlScrollBar bar_;
};
