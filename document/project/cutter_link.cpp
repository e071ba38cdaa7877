#include "document/project/cutter_link.h"

namespace {

std::unique_ptr<CutterLink>& Entered() {
    static std::unique_ptr<CutterLink> link = std::make_unique<CutterLink>();
    return link;
}

}  // namespace

void CutterLink::ForEachPrepared(const std::vector<CRV_VexoObject*>& objects, bool /*keep_colors*/,
                                 const std::function<void(CRV_VexoObject&)>& draw) const {
    for (CRV_VexoObject* const object : objects) draw(*object);
}

const CutterLink& GetCutterLink() {
    return *Entered();
}

void SetCutterLink(std::unique_ptr<CutterLink> link) {
    Entered() = link ? std::move(link) : std::make_unique<CutterLink>();
}
