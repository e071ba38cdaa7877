#pragma once

#include "panels/properties/property_section.h"

// Where the selected objects lie and how large they are.
class PositionSection : public PropertySection {
public:
    explicit PositionSection(CRV_VexoWorkspaceUI& workspace);

    void ShowValues() override;

protected:
    bool OnInitDialog() override;

private:
    void Transform(const char* label,
                   const std::function<void(CRV_VexoSelection& selection)>& change);

    CRV_ControlEditBox x_, y_, width_, height_;
    CRV_ControlCheckBox keep_proportions_;
};
