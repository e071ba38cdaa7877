#pragma once

#include <array>

#include "document/page/selection.h"
#include "panels/properties/choice_list.h"
#include "panels/properties/property_section.h"

// Where the selected objects lie and how large they are.
class PositionSection : public PropertySection {
public:
    explicit PositionSection(CRV_VexoWorkspaceUI& workspace);

    void ShowValues() override;
    void ShowPlace() override;

protected:
    bool OnInitDialog() override;

private:
    void Transform(const char* label,
                   const std::function<void(CRV_VexoSelection& selection)>& change);

    void Align(void (*align)(CRV_VexoSelection& selection, const AlignRect& rect),
               const char* label);

    CRV_ControlEditBox x_, y_, width_, height_, angle_;
    CRV_ControlCheckBox keep_proportions_;
    ChoiceList rotate_type_;
    std::array<CRV_ControlButton, 6> align_buttons_;
};
