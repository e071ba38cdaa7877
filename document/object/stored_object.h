#pragma once

#include <string>
#include <vector>

#include "document/object/object.h"

// An object of a kind that no room of this program knows. It can't be drawn or edited, but it keeps
// its place among the others, and the next save writes its element back as it was.
class CRV_VexoStoredObject : public CRV_VexoObject {
public:
    CRV_VexoStoredObject() { bounds = EmptyBounds; }

    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Clone(bool apply) const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CloneGeometry(bool apply) const override;
    void ExpandToObjects(std::vector<std::unique_ptr<CRV_VexoObject>>&) const override {}
    [[nodiscard]] unsigned Refusals() const override { return Refusal::All; }
    [[nodiscard]] bool IsCutWhenShown() const override { return false; }
    [[nodiscard]] bool IsPrinted() const override { return false; }
    [[nodiscard]] bool HasOutline() const override { return false; }
    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;

private:
    struct Attribute {
        std::string name, value;
    };

    std::string element_name_;
    std::vector<Attribute> attributes_;
    // The child elements; an empty text stands for the transform, which may have changed.
    std::vector<std::string> parts_;
};
