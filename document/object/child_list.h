#pragma once

#include <memory>
#include <vector>

class CRV_VexoObject;

// The members of a group in their order. On a page the layer nodes own them and the group only
// lists them; off the page the group owns them. A text always owns its glyphs.
class CRV_VexoChildList {
public:
    CRV_VexoChildList();
    ~CRV_VexoChildList();
    CRV_VexoChildList(CRV_VexoChildList&&) noexcept;
    CRV_VexoChildList& operator=(CRV_VexoChildList&&) noexcept;

    [[nodiscard]] auto begin() const { return members_.begin(); }
    [[nodiscard]] auto end() const { return members_.end(); }
    [[nodiscard]] bool empty() const { return members_.empty(); }
    [[nodiscard]] int size() const { return static_cast<int>(members_.size()); }
    CRV_VexoObject* operator[](int index) const {
        return members_[static_cast<std::size_t>(index)];
    }
    [[nodiscard]] CRV_VexoObject* front() const { return members_.front(); }
    // -1 for an object that is no member.
    [[nodiscard]] int IndexOf(const CRV_VexoObject* object) const;

    void Append(std::unique_ptr<CRV_VexoObject> object);
    void Insert(int index, std::unique_ptr<CRV_VexoObject> object);
    void AppendListed(CRV_VexoObject& object);

    [[nodiscard]] bool Owns(int index) const;
    // Hands over the ownership, and goes on listing the member; none when another owns it.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Release(int index);
    // Takes back the ownership of a member that is listed.
    void Keep(int index, std::unique_ptr<CRV_VexoObject> object);

    // Takes the member off the list; with it goes the object itself when the list owned it.
    std::unique_ptr<CRV_VexoObject> Remove(int index);
    void Clear();

private:
    std::vector<CRV_VexoObject*> members_;
    std::vector<std::unique_ptr<CRV_VexoObject>> owned_;  // by the same index; none when not owned
};
