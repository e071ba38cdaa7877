#pragma once

#include <string>

#include "document/object/object_makers.h"
#include "document/object/object_settings.h"

// Fills with the picture file. False, and nothing changed, when it can't be read.
[[nodiscard]] bool PatternFillSetSourceFile(CRV_VexoPatternFill& fill, const std::string& path);

// Pattern fills as objects, project files and content packages need them.
class CRV_VexoPatternFills : public PatternFills {
public:
    [[nodiscard]] std::unique_ptr<CRV_VexoPatternObject> Make(const CRV_VexoPatternFill& fill,
                                                              CRV_VexoObject& owner) const override;
    [[nodiscard]] bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoPatternFill& fill,
                               const std::string& side_file_folder) const override;
    void WriteXml(const CRV_VexoPatternFill& fill, CRV_XmlWriter& writer,
                  bool snapshot) const override;
    [[nodiscard]] bool ReadBitStream(CRV_BitReader& reader,
                                     CRV_VexoPatternFill& fill) const override;
    void WriteBitStream(const CRV_VexoPatternFill& fill, CRV_BitStream& stream) const override;
};
