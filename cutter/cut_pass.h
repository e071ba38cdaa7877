#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "document/object/object_color.h"

class CRV_Image;
class CRV_VexoObject;
struct CRV_VexoPatternFill;

using CutObjectList = std::vector<CRV_VexoObject*>;

// What the preparation of a cut has made of its objects: one outline for those that are welded, a
// copy without what lies beyond the material, the dashes of an outline. The objects point to their
// results, which live as long as this record.
struct PreparedObjects {
    std::vector<std::shared_ptr<CRV_VexoObject>> weldResults;
    std::vector<std::shared_ptr<CRV_VexoObject>> clipResults;
    CutObjectList dashOutlines;     // owned by the objects whose dashes they are
    CutObjectList weldRestoreList;  // their weld flag is off for the length of the cut
};

// The objects that the machine cuts in one run.
struct CRV_VexoCutPass : PreparedObjects {
    CutObjectList objects;
};

// What the machine gets for the objects of the pass, in their order.
void CollectEffectiveCutObjects(const CRV_VexoCutPass& pass, CutObjectList& out);
// Fills the picture with the colour or pattern of the pass, for the question whether to cut it.
void CutPassDrawColorSwatch(const CRV_VexoCutPass& pass, CRV_Image& image);

enum class ColorGroupKind : std::int32_t { NoColor = 0, Color = 1, Pattern = 2 };

// The objects of one colour or pattern, which the user can leave out of the cut.
struct CRV_VexoCutColorGroup {
    ColorGroupKind kind = ColorGroupKind::NoColor;
    ObjectColor color = 0;
    const CRV_VexoPatternFill* pattern = nullptr;
    bool enabled = true;
    CutObjectList objects;
};

struct CRV_VexoCutByColor {
    // All that is to be cut, by colour, in the order in which the colours first came up.
    class CUT_COLOR_GROUPS {
    public:
        std::vector<CRV_VexoCutColorGroup> groups;

        // False for an object that is filled in no known way; it isn't cut.
        bool AddObject(CRV_VexoObject* object);
        [[nodiscard]] int CountEnabledGroups() const;
        void AppendEnabledObjects(CRV_VexoCutPass& pass) const;

    private:
        CRV_VexoCutColorGroup& FindOrAdd(const CRV_VexoCutColorGroup& key);
    };
};

void CutColorGroupsAddAll(const CutObjectList& objects,
                          CRV_VexoCutByColor::CUT_COLOR_GROUPS& groups);
