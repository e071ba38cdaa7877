#pragma once

#include "document/object/object_settings.h"
#include "document/style/line_style_library.h"
#include "toolkit/controls/combo_box.h"

// A closed list with a sample of every line style that the program knows. Its last entry asks for
// another one.
class LineStyleList : public CRV_ControlDropList {
public:
    // Null for a solid line. No entry is chosen for lines that differ.
    void ShowStyle(ValueAnswer answer, const CRV_VexoLineStyle* style);
    // Null for a solid line, and when another one is asked for.
    [[nodiscard]] const CRV_VexoLineStyle* GetStyle() const;
    [[nodiscard]] bool IsCustomChosen() const;

private:
    // The library grows while the program runs.
    void AddNewStyles();

    int count_ = 0;  // of the styles in the list
};
