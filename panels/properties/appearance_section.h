#pragma once

#include "panels/properties/appearance_buttons.h"
#include "panels/properties/choice_list.h"
#include "panels/properties/line_style_list.h"
#include "panels/properties/property_section.h"

// How the selected objects look and what the machine does with their outlines. With nothing
// selected, fill and stroke are those of the next object.
class AppearanceSection : public PropertySection {
public:
    explicit AppearanceSection(CRV_VexoWorkspaceUI& workspace);

    void ShowValues() override;

protected:
    bool OnInitDialog() override;

private:
    void ShowFill();
    void ShowPattern(const CRV_VexoObject* sample);
    void ShowStroke();
    void ShowShadow();

    // Stones and lattices follow the outline that they lie on.
    void ChangeOutlines(const char* label,
                        const std::function<void(CRV_VexoSelection& selection)>& change);
    // Fill and stroke also go to the next object.
    void ChangeFill(FillType type, std::optional<ObjectColor> color);
    void ChangeStroke(StrokeType type, std::optional<ObjectColor> color);
    void ChoosePattern();
    void ChoosePen();
    void ChooseLineStyle();

    ChoiceList fill_, stroke_, cut_type_, style_, corners_;
    CRV_VexoControlFillButton fill_button_;
    std::string shown_pattern_;  // the picture on the button
    CRV_VexoControlStrokeButton stroke_button_;
    LineStyleList line_style_;
    CRV_ControlEditBox shadow_size_;
    CRV_ControlCheckBox weld_;
};
