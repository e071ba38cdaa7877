#pragma once

#include "document/object/object_color.h"
#include "foundation/matrix.h"
#include "foundation/point.h"

// How the mat comes to lie in a printed picture of print-and-cut.
struct PrintedPicture {
    bool turned = false;                    // by a quarter
    double height = 6.0;                    // of the material, in inches
    double units_x = 96.0, units_y = 96.0;  // of the picture, per inch
    CRV_Point origin;                       // in these units
    ObjectColor cut_line_color = 0;

    // Of a place on the mat.
    [[nodiscard]] CRV_Point PositionOf(CRV_Point place) const;
    // The same for what isn't drawn point by point.
    [[nodiscard]] CRV_Matrix3 Placement() const;
};
