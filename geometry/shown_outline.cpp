#include "geometry/shown_outline.h"

std::vector<const CRV_VexoSubPath*> GetShownOutline(const CRV_VexoObject& object,
                                                    int path_list_flags) {
    const SubPathList& list = ObjectGetPathList(object, path_list_flags);
    // Stones and strips may have holes of their own, which stay.
    const bool is_decoration = &list != &object.DisplayedOutline();
    std::vector<const CRV_VexoSubPath*> shown;
    for (const auto& sub_path : list) {
        if (is_decoration || !IsFilledHole(object, *sub_path)) shown.push_back(sub_path.get());
    }
    return shown;
}

std::vector<const CRV_VexoSubPath*> GetCutOutline(const CRV_VexoObject& object) {
    return GetShownOutline(object, PathListFlags::Stones | PathListFlags::Lattice);
}
