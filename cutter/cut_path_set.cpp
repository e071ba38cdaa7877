#include "cutter/cut_path_set.h"

#include "cutter/cut_preparation.h"
#include "document/object/object.h"
#include "document/page/page.h"

void PageCollectCutObjects(const CRV_VexoPage* page, CutObjectList& out) {
    if (page != nullptr) PageGatherCutObjects(*page, out);
}

void PageCollectPrintObjects(const CRV_VexoPage* page, CutObjectList& out) {
    if (page != nullptr) PageGatherPrintObjects(*page, out);
}

void CutPathSetPrepare(CRV_VexoCutPathSet& set, const CRV_VexoCutPathSetOptions& options) {
    set.options = options;
    set.effectiveObjects.clear();
    PrepareObjects(set.objects, options, set);
    for (CRV_VexoObject* const object : set.objects) {
        if (CRV_VexoObject* const cut = ObjectGetOutputSubstitute(*object)) {
            set.effectiveObjects.push_back(cut);
        }
    }
    RestoreWeldFlags(set);
}

void CutPathSetCollectVisible(const CRV_VexoCutPathSet& set, CutObjectList& out, unsigned skip) {
    const auto isSkipped = [&](const CRV_VexoObject& object) {
        CutDrawType type = CutDrawType::Cut;
        object.GetCutDrawType(type);
        return ((skip & CutPathSetSkip::Images) && object.kind == ObjectKind::Image) ||
               ((skip & CutPathSetSkip::PrintCutPrint) && type == CutDrawType::PrintCutPrint) ||
               ((skip & CutPathSetSkip::PrintCutCut) && type == CutDrawType::PrintCutCut);
    };
    for (CRV_VexoObject* const object : set.effectiveObjects) {
        if (object->visible && !isSkipped(*object)) out.push_back(object);
    }
}
