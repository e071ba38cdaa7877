#include "document/page/printed_picture.h"

#include <cmath>

#include "document/object/object_defaults.h"

CRV_Point PrintedPicture::PositionOf(CRV_Point place) const {
    if (turned) place = {InternalUnitsPerInch * height - place.y, place.x};
    const auto output = [](double value, double units, double start) {
        return std::trunc(value / InternalUnitsPerInch * units - start);
    };
    return {output(place.x, units_x, origin.x), output(place.y, units_y, origin.y)};
}

CRV_Matrix3 PrintedPicture::Placement() const {
    CRV_Matrix3 matrix;
    if (turned) matrix = {{0, 1, 0, -1, 0, 0, InternalUnitsPerInch * height, 0, 1}};
    MatrixScale(matrix, units_x / InternalUnitsPerInch, units_y / InternalUnitsPerInch);
    MatrixTranslate(matrix, -origin.x, -origin.y);
    return matrix;
}
