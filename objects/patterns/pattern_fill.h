#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "document/object/object_makers.h"
#include "document/object/object_settings.h"
#include "raster/image.h"

// What a content package holds as its pattern. The reader of packages enters itself; without one
// their patterns are passed over.
struct PatternPackage {
    CRV_Image picture;
    std::uint32_t id = 0;
};
struct PatternPackageReader {
    std::function<bool(const std::string& path)> holds_pattern;  // reads no picture
    std::function<std::optional<PatternPackage>(const std::string& path)> read;
};
void SetPatternPackageReader(PatternPackageReader reader);
[[nodiscard]] bool IsPatternPackage(const std::string& path);
// None when the file is no package with a pattern.
[[nodiscard]] std::optional<PatternPackage> ReadPatternPackage(const std::string& path);

// Fills with the picture file, or the picture in a package. False, and nothing changed, when it
// can't be read.
[[nodiscard]] bool PatternFillSetSourceFile(CRV_VexoPatternFill& fill, const std::string& path);

// Pattern fills as objects, project files and content packages need them.
class CRV_VexoPatternFills : public PatternFills {
public:
    [[nodiscard]] std::unique_ptr<CRV_VexoPatternObject> Make(const CRV_VexoPatternFill& fill,
                                                              CRV_VexoObject& owner) const override;
    [[nodiscard]] bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoPatternFill& fill,
                               const CRV_VexoProjectXmlContext& context) const override;
    void WriteXml(const CRV_VexoPatternFill& fill, CRV_XmlWriter& writer,
                  CRV_VexoProjectXmlContext& context) const override;
    [[nodiscard]] bool ReadBitStream(CRV_BitReader& reader,
                                     CRV_VexoPatternFill& fill) const override;
    void WriteBitStream(const CRV_VexoPatternFill& fill, CRV_BitStream& stream) const override;
};
