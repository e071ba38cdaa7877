#pragma once

#include "panels/properties/property_section.h"

// The pixels of the selected pictures, and how finely they are printed in their present size.
class ImageSection : public PropertySection {
public:
    explicit ImageSection(CRV_VexoWorkspaceUI& workspace);

    void ShowValues() override;

protected:
    bool OnInitDialog() override { return true; }
};
