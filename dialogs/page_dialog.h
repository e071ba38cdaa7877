#pragma once

#include "dialogs/name_color_dialog.h"

// Asks for the name and the colour of a page.
class CRV_VexoPageDialog : public NameColorDialog {
public:
    static constexpr int kTemplate = 263;
    CRV_VexoPageDialog(std::string name, COLORREF color)
        : NameColorDialog(kTemplate, std::move(name), color) {}
};
