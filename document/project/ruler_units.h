#pragma once

#include "document/project/document.h"

// The unit in which the user reads and enters lengths.

[[nodiscard]] constexpr double UnitsPerInch(MatUnits units) {
    if (units == MatUnits::Millimetres) return 25.4;
    return units == MatUnits::Centimetres ? 2.54 : 1.0;
}

// Digits behind the point of a length: enough for a step of any machine.
[[nodiscard]] constexpr int LengthDecimals(MatUnits units) {
    return units == MatUnits::Millimetres ? 2 : 3;
}

[[nodiscard]] constexpr const char* UnitName(MatUnits units) {
    if (units == MatUnits::Millimetres) return "mm";
    return units == MatUnits::Centimetres ? "cm" : "in.";
}
