#include "cutter/cut_preparation.h"

#include "document/object.h"

void PrepareObjects(const CutObjectList& objects, const CRV_VexoCutPathSetOptions&,
                    PreparedObjects& results) {
    RestoreWeldFlags(results);
    results = {};
    // Each object is cut by itself, so that none is left out.
    for (CRV_VexoObject* const object : objects) {
        object->weld_result.reset();
        object->clip_result.reset();
        bool weld = false;
        object->GetWeld(weld);
        if (!weld) continue;
        object->SetWeld(false);
        results.weldRestoreList.push_back(object);
    }
}

void RestoreWeldFlags(PreparedObjects& results) {
    for (CRV_VexoObject* const object : results.weldRestoreList) object->SetWeld(true);
    results.weldRestoreList.clear();
}
