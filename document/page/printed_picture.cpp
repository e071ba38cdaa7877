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
