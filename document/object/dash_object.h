#pragma once

#include <array>

#include "document/object/shape_object.h"

// The dashes of an outline as lines of their own: what the cutter gets in place of the solid
// outline.
class CRV_VexoObjectDash : public CRV_VexoObjectShape {
public:
    CRV_VexoObjectDash();
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;

    int index = 0;  // element of the pattern that the pen is in
    int count = 0;
    std::array<double, 32> lengths{};  // dash, gap, dash, ...
    double remaining = 0;              // of the element
    bool pen_down = true;
};

// None when the object has no pattern that could be laid along its outline.
[[nodiscard]] std::unique_ptr<CRV_VexoObjectDash> MakeDashes(const CRV_VexoObject& source);
// Each sub-path starts anew with the first dash; along it the pattern runs on.
void DashSubPath(CRV_VexoObjectDash& dash, const CRV_VexoSubPath& sub_path);
