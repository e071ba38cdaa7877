#pragma once

#include <optional>

#include "fileio/painted_path.h"

class CRV_VexoObject;
class CRV_VexoObjectGroup;

// Many programs write a QR code or a Data Matrix as one path of squares, as rows of strokes, or as
// a shape for each of its squares. The knife would cut it into them. Only the marks in its corners
// or along its sides tell a code from a mosaic, however it is written.

// Of one in strokes: what these cover. None for all others.
[[nodiscard]] std::optional<PaintedPath> FillScanCode(const PaintedPath& strokes,
                                                      double stroke_width);
// For a filled shape. False for all but a code, which gets its lines without the gaps that rounded
// numbers leave: what touches in it is one area.
[[nodiscard]] bool StraightenScanCode(CRV_VexoObject& shape);
// Makes one shape of each code in the drawing that has several.
void JoinScanCodes(CRV_VexoObjectGroup& drawing);
