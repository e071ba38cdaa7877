#pragma once

#include <array>
#include <optional>

#include "document/object/object.h"

// The cell of a letter: as wide as the way to the next one and as high as the em. It marks selected
// letters, and tells where the caret stands and which letter was clicked.
class CRV_VexoObjectHiliteBox : public CRV_VexoObject {
public:
    CRV_VexoObjectHiliteBox();

    void SetBoxSize(double width, double height);
    // In the letter's own units; none for a cell that was read without its outline.
    [[nodiscard]] std::optional<CRV_Bounds> GetCell() const;

    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;
};
