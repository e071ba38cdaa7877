#pragma once

#include "document/object/object.h"

// A plain outline: what the drawing tools, the importers and most commands make.
class CRV_VexoObjectShape : public CRV_VexoObject {
public:
    CRV_VexoObjectShape();

    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;

    // The elements of the two earlier file formats.
    virtual bool ReadXmlV2(const CRV_XmlNodeHandle& element);
    virtual bool ReadXmlV1(const CRV_XmlNodeHandle& element);
};

// Replaces the outline by a rectangle at the origin (inches).
void ShapeMakeRectangle(CRV_VexoObject& object, double width, double height);
