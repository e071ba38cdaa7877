#include "document/object/child_list.h"

#include <algorithm>

#include "document/object/object.h"

CRV_VexoChildList::CRV_VexoChildList() = default;
CRV_VexoChildList::~CRV_VexoChildList() = default;
CRV_VexoChildList::CRV_VexoChildList(CRV_VexoChildList&&) noexcept = default;
CRV_VexoChildList& CRV_VexoChildList::operator=(CRV_VexoChildList&&) noexcept = default;

int CRV_VexoChildList::IndexOf(const CRV_VexoObject* object) const {
    const auto found = std::find(members_.begin(), members_.end(), object);
    return found == members_.end() ? -1 : static_cast<int>(found - members_.begin());
}

void CRV_VexoChildList::Append(std::unique_ptr<CRV_VexoObject> object) {
    Insert(size(), std::move(object));
}

void CRV_VexoChildList::Insert(int index, std::unique_ptr<CRV_VexoObject> object) {
    members_.insert(members_.begin() + index, object.get());
    owned_.insert(owned_.begin() + index, std::move(object));
}

void CRV_VexoChildList::AppendListed(CRV_VexoObject& object) {
    members_.push_back(&object);
    owned_.emplace_back();
}

bool CRV_VexoChildList::Owns(int index) const {
    return owned_[static_cast<std::size_t>(index)] != nullptr;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoChildList::Release(int index) {
    return std::move(owned_[static_cast<std::size_t>(index)]);
}

void CRV_VexoChildList::Keep(int index, std::unique_ptr<CRV_VexoObject> object) {
    owned_[static_cast<std::size_t>(index)] = std::move(object);
}

std::unique_ptr<CRV_VexoObject> CRV_VexoChildList::Remove(int index) {
    std::unique_ptr<CRV_VexoObject> object = Release(index);
    members_.erase(members_.begin() + index);
    owned_.erase(owned_.begin() + index);
    return object;
}

void CRV_VexoChildList::Clear() {
    members_.clear();
    owned_.clear();
}
