#pragma once

#include <string>

#include "foundation/point.h"

class CRV_VexoObject;

// Writes the outlines of a picture, one shape or a group with one for each colour, as a drawing of
// that size in inches. False when the file can't be written; the old one then stands.
[[nodiscard]] bool WriteTracedSvg(const CRV_VexoObject& outlines, CRV_Point inches,
                                  const std::string& path);
