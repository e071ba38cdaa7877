#pragma once

#include "foundation/matrix.h"
#include "postscript/language/composites.h"

// Programs write a matrix as an array of six numbers. Both take an array that has as many.
[[nodiscard]] CRV_Matrix3 PsMatrixFromArray(const PsArray& array);
void PsMatrixToArray(const CRV_Matrix3& matrix, PsArray& array);
