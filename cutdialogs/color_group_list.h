#pragma once

#include "cutter/color_groups.h"
#include "toolkit/controls/list_view.h"

// The colours of the page, each with a box by which it is cut or left out.
class ColorGroupList : public CRV_ControlListView {
public:
    void ShowGroups(const CRV_VexoCutByColor::CUT_COLOR_GROUPS& groups);
    void ShowBoxes(const CRV_VexoCutByColor::CUT_COLOR_GROUPS& groups);
    // Takes the boxes over; false when none has changed.
    bool ReadBoxes(CRV_VexoCutByColor::CUT_COLOR_GROUPS& groups) const;
};
