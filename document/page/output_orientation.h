#pragma once

#include "document/object/object_color.h"
#include "foundation/matrix.h"
#include "foundation/point.h"

// How the page lies in the machine: the launcher of a job sets it, the printed side of
// print-and-cut and the cutters follow it.
struct CutRotation {
    int angle = 0;  // whole degrees
    double width = 6.0;
    double height = 6.0;  // of the material, in inches
    CRV_Matrix3 matrix;   // turns about the middle of the material
};
inline CutRotation OutputRotation;

// The colour of printed cut lines.
inline ObjectColor PrintCutLineColor = 0;

void SetCutRotationTransform(int angle, double width, double height);
void OutputOrientPoint(double& x, double& y);

// Where a place on the mat comes to lie in the printed picture of print-and-cut.
[[nodiscard]] CRV_Point OutputPosition(CRV_Point point);
