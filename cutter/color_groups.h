#pragma once

#include <cstdint>
#include <vector>

#include "document/object/object_color.h"

class CRV_Image;
class CRV_VexoObject;
struct CRV_VexoPatternFill;

using CutObjectList = std::vector<CRV_VexoObject*>;

// A pen is meant to draw it, and no blade to cut it.
[[nodiscard]] bool IsDrawn(const CRV_VexoObject* outline);

enum class ColorGroupKind : std::int32_t { NoColor = 0, Color = 1, Pattern = 2 };

// The objects of one colour or pattern that are meant for one tool, which the user can leave out of
// the cut.
struct CRV_VexoCutColorGroup {
    ColorGroupKind kind = ColorGroupKind::NoColor;
    ObjectColor color = 0;
    const CRV_VexoPatternFill* pattern = nullptr;
    bool is_drawn = false;
    bool lacks_border = false;  // lines to which the style Shadow gives none
    bool enabled = true;
    CutObjectList objects;
};

struct CRV_VexoCutByColor {
    // All that is to be cut, by colour, in the order in which the colours first came up.
    class CUT_COLOR_GROUPS {
    public:
        std::vector<CRV_VexoCutColorGroup> groups;

        // False for an object that is filled in no known way; it isn't cut.
        bool AddObject(CRV_VexoObject* object, bool lacks_border);
        [[nodiscard]] int CountEnabledGroups() const;
        // Those of one colour after those of another.
        [[nodiscard]] CutObjectList GetEnabledObjects() const;

    private:
        CRV_VexoCutColorGroup& FindOrAdd(const CRV_VexoCutColorGroup& key);
    };
};

// Fills the picture with the colour or pattern of the group, for the question whether to cut it.
void CutColorGroupDrawSwatch(const CRV_VexoCutColorGroup& group, CRV_Image& image);
