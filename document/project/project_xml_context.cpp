#include "document/project/project_xml_context.h"

#include "document/object/object.h"
#include "document/page/selection.h"
#include "document/project/project_pictures.h"

CRV_VexoProjectXmlContext::CRV_VexoProjectXmlContext()
    : pictures(std::make_shared<ProjectPictures>()) {}

void ProjectXmlContextAddSelectedId(CRV_VexoProjectXmlContext& context, int id) {
    context.unresolved_ids.try_emplace(id, context.pending_selection.size());
    context.pending_selection.push_back({id, nullptr});
}

void ProjectXmlContextResolveObject(CRV_VexoProjectXmlContext& context, CRV_VexoObject* object) {
    const auto waiting = context.unresolved_ids.find(object->id);
    if (waiting == context.unresolved_ids.end()) return;
    context.pending_selection[waiting->second].object = object;
    context.unresolved_ids.erase(waiting);
}

void ProjectXmlContextApplySelection(const CRV_VexoProjectXmlContext& context,
                                     CRV_VexoSelection& selection) {
    SelectionClear(selection);
    for (const auto& pending : context.pending_selection) {
        if (!pending.object || selection.Contains(pending.object)) continue;
        SelectionAdd(selection, *pending.object);
        pending.object->SetSelected(true);
    }
}
