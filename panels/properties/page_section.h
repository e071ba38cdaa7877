#pragma once

#include "panels/properties/property_section.h"

// The name and the colour of the current page, as in Page Properties.
class PageSection : public PropertySection {
public:
    explicit PageSection(CRV_VexoWorkspaceUI& workspace);

    void ShowValues() override;

protected:
    bool OnInitDialog() override;

private:
    CRV_ControlEditBox name_;
    CRV_ControlColorButton color_;
};
