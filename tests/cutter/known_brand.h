#pragma once

#include <algorithm>
#include <string_view>

#include "cutter/cutter_catalogue.h"

inline const CutterBrand& BrandOf(std::string_view key) {
    return **std::ranges::find(GetCutterBrands(), key, &CutterBrand::keyPrefix);
}
