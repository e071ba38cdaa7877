#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "document/object/group.h"
#include "document/object/text_object.h"
#include "document/page/layer.h"

namespace {

// Texts give their characters, except blanks; members of groups come from layers of their own.
template <class Wanted>
void CollectWanted(const std::vector<std::unique_ptr<CRV_VexoObject>>& objects,
                   std::vector<CRV_VexoObject*>& out, Wanted&& wanted) {
    for (const auto& object : objects) {
        if (object->kind == ObjectKind::Group || !wanted(*object)) continue;
        if (object->kind == ObjectKind::Text) {
            std::ranges::copy_if(
                object->children, std::back_inserter(out),
                [](const CRV_VexoObject* letter) { return !letter->sub_paths.empty(); });
        } else {
            out.push_back(object.get());
        }
    }
}

}  // namespace

void CRV_VexoLayer::CollectPrintObjects(std::vector<CRV_VexoObject*>& out) const {
    if (!visible) return;
    if (folder) {
        for (const auto& child : children) child->CollectPrintObjects(out);
    }
    CollectWanted(objects_, out, [](const CRV_VexoObject& object) {
        return object.visible && object.IsPrinted();
    });
}

void CRV_VexoLayer::CollectCutObjects(std::vector<CRV_VexoObject*>& out) const {
    if (!visible) return;
    if (folder) {
        for (const auto& child : children) child->CollectCutObjects(out);
    }
    CollectWanted(objects_, out, [](const CRV_VexoObject& object) {
        return object.visible && object.kind != ObjectKind::Image && object.IsCut();
    });
}

void CRV_VexoLayer::CollectHiddenCutObjects(std::vector<CRV_VexoObject*>& out,
                                            bool is_hidden) const {
    is_hidden = is_hidden || !visible;
    if (folder) {
        for (const auto& child : children) child->CollectHiddenCutObjects(out, is_hidden);
    }
    CollectWanted(objects_, out, [&](const CRV_VexoObject& object) {
        return (is_hidden || !object.visible) && object.kind != ObjectKind::Image &&
               object.IsCutWhenShown();
    });
}

void CRV_VexoLayer::CollectContentIds(std::vector<std::uint32_t>& out) const {
    const auto append = [&](const CRV_VexoObject& object) {
        out.insert(out.end(), object.content_ids.begin(), object.content_ids.end());
    };
    for (const auto& object : objects_) {
        if (object->kind == ObjectKind::Text) {
            for (const CRV_VexoObject* glyph : object->children) append(*glyph);
        } else {
            append(*object);
        }
    }
    for (const auto& child : children) child->CollectContentIds(out);
}

void CRV_VexoLayer::CollectFonts(std::vector<const CRV_VexoFont*>& out) const {
    for (const auto& object : objects_) {
        if (!object->AsText()) continue;
        for (CRV_VexoObject* const glyph : object->children) {
            if (glyph->AsGlyph()) out.push_back(&glyph->AsGlyph()->GetFont());
        }
    }
    for (const auto& child : children) child->CollectFonts(out);
}

void CRV_VexoLayer::CollectThumbnailObjects(std::vector<CRV_VexoObject*>& out) const {
    if (!IsPlainFolder()) {
        for (const auto& object : objects_) out.push_back(object.get());
        return;
    }
    for (const auto& child : children) child->CollectThumbnailObjects(out);
}

void CRV_VexoLayer::UpdateGeometry() {
    if (stype != LayerStype::Folder) {
        for (const auto& object : objects_) object->UpdateGeometry();
        return;
    }
    for (const auto& child : children) child->UpdateGeometry();
}

void CRV_VexoLayer::RebuildDecorations() {
    // Members go along with their groups.
    for (const auto& object : objects_)
        if (!object->parent) object->RebuildDecorations();
    for (const auto& child : children) child->RebuildDecorations();
}

void CRV_VexoLayer::ReleaseObjectsFromGroups() {
    std::vector<CRV_VexoObject*> objects;
    CollectOwnObjects(objects);
    // Inside the layer's own group the members stay.
    const std::unordered_set<const CRV_VexoObject*> own(objects.begin(), objects.end());
    std::erase_if(objects,
                  [&](const CRV_VexoObject* object) { return own.contains(object->parent); });
    GroupsReleaseMembers(objects);
}

int CRV_VexoLayer::RemoveEmptyGroups() {
    int removed = 0;
    for (std::size_t i = objects_.size(); i-- > 0;) {
        CRV_VexoObject& object = *objects_[i];
        if (!IsPlainGroup(object) || !object.children.empty()) continue;
        DeleteObject(object);
        ++removed;
    }
    return removed;
}
