#pragma once

#include <array>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "document/object/common_sides.h"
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
    // Has sides that lie on others, which gave them their dashes.
    bool follows_others = false;
    std::vector<std::size_t> ends;  // behind the dashes of each line of the outline
    // Of each dash on its line: 2.5 is the middle of the third piece.
    std::vector<CommonSides::Stretch> places;
};

// Stones and strips in the place of an outline are solid.
[[nodiscard]] bool IsDashed(const CRV_VexoObject& object);

// None when the object has no pattern that could be laid along its outline.
[[nodiscard]] std::unique_ptr<CRV_VexoObjectDash> MakeDashes(const CRV_VexoObject& source);
// The same for shapes that may lie side by side, one for each: the fold between two of them has the
// dashes of only one.
[[nodiscard]] std::vector<std::unique_ptr<CRV_VexoObjectDash>> MakeDashes(
    std::span<const CRV_VexoObject* const> sources);
// Of these, the dashes of the shapes that don't have their own ones everywhere.
[[nodiscard]] std::unordered_map<const CRV_VexoObject*, std::unique_ptr<CRV_VexoObjectDash>>
FindSharedDashes(const std::vector<CRV_VexoObject*>& objects);
