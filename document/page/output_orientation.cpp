#include "document/page/output_orientation.h"

#include <cmath>

#include "document/object/object_defaults.h"

void SetCutRotationTransform(int angle, double width, double height) {
    OutputRotation = {angle, width, height, {}};
    if (angle == 0) return;
    const CRV_Point centre{width * 0.5 * InternalUnitsPerInch, height * 0.5 * InternalUnitsPerInch};
    MatrixTranslate(OutputRotation.matrix, -centre.x, -centre.y);
    MatrixRotateDegrees(OutputRotation.matrix, angle);
    MatrixTranslate(OutputRotation.matrix, centre.x, centre.y);
}

void OutputOrientPoint(double& x, double& y) {
    const double width = InternalUnitsPerInch * OutputRotation.width;
    const double height = InternalUnitsPerInch * OutputRotation.height;
    const CRV_Point from{x, y};
    if (OutputRotation.angle == 90) {
        x = from.y;
        y = height - from.x;
    } else if (OutputRotation.angle == 180) {
        x = width - from.x;
        y = height - from.y;
    } else if (OutputRotation.angle < 0) {
        x = width - from.y;
        y = from.x;
    }
}

CRV_Point OutputPosition(CRV_Point point) {
    if (OutputRotation.angle != 0)
        point = {InternalUnitsPerInch * OutputRotation.height - point.y, point.x};
    const auto output = [](double value, double units, double origin) {
        return std::trunc(value / InternalUnitsPerInch * units - origin);
    };
    return {output(point.x, ObjectDefaults.output_units_x, ObjectDefaults.output_origin.x),
            output(point.y, ObjectDefaults.output_units_y, ObjectDefaults.output_origin.y)};
}
