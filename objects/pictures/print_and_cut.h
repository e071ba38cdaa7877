#pragma once

#include <memory>
#include <string>

#include "document/object/object.h"

class CRV_VexoObjectImage;

// A picture that is to be printed, named "Print", and before it the outlines along which it is cut,
// named "Cut". The group has the name that the outlines had.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> MakePrintAndCutGroup(
    std::unique_ptr<CRV_VexoObject> picture, std::unique_ptr<CRV_VexoObject> outlines);

// The picture of such a group; null for any other object.
[[nodiscard]] const CRV_VexoObjectImage* GetPrintAndCutPicture(const CRV_VexoObject& group);
// The outlines along which such a picture is cut, also when the two were ungrouped.
[[nodiscard]] CRV_VexoObject* FindCutLine(const CRV_VexoObjectImage& picture);
// True when both show the same picture and one covers the other, be it turned or mirrored.
[[nodiscard]] bool LieOnEachOther(const CRV_VexoObjectImage& a, const CRV_VexoObjectImage& b);

// The same for a PNG file, cut around its opaque parts; null when it can't be read or has none.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ImportPngForPrintAndCut(const std::string& path);
