#pragma once

#include <array>

#include "panels/properties/choice_list.h"
#include "panels/properties/property_section.h"

// The mat and how it is looked at. Each choice runs the command that the menus have for it.
class DocumentSection : public PropertySection {
public:
    explicit DocumentSection(CRV_VexoWorkspaceUI& workspace);

    void ShowValues() override;

protected:
    bool OnInitDialog() override;

private:
    std::array<ChoiceList, 4> lists_;  // units, mat, orientation, material
    CRV_ControlEditBox zoom_;
};
