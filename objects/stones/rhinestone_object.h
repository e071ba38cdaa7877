#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "document/object/object_makers.h"
#include "document/object/shape_object.h"

// Rhinestones: each is a hole to be cut into the template, and shows the stone that goes into it.
// Either all stones of an object, which it carries, or a single one that stands on the page by
// itself and follows its own size.
class CRV_VexoObjectRhinestone : public CRV_VexoObjectShape {
public:
    CRV_VexoObjectRhinestone() { kind = ObjectKind::Rhinestone; }

    // Round holes at these places on the mat; the stone's shape and colour come from the settings.
    void TakeStones(const std::vector<CRV_Point>& centres, double radius,
                    const CRV_VexoRhinestoneSettings& settings);

    // Projects keep none of them, and a hole is round and solid.
    [[nodiscard]] unsigned Refusals() const override {
        return Refusal::Lattice | Refusal::Shadow | Refusal::Dashes;
    }
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    void ExpandToObjects(std::vector<std::unique_ptr<CRV_VexoObject>>& list) const override;
    bool SetRhinestoneSettings(const CRV_VexoRhinestoneSettings* settings, bool build) override;
    void RebuildDecorations() override;

    void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
              ObjectColor color_b = 0) override;
    void DrawPrintAndCut(CRV_DrawSurface& surface, std::uint32_t flags,
                         const PrintedPicture& picture) override;

    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;

private:
    // With a line of that colour around each.
    void PaintStones(CRV_DrawSurface& surface, std::optional<ObjectColor> outline);

    std::shared_ptr<CRV_VexoObject> stone_;  // in its colours; none without a shape
};

// What objects ask of the stones.
class CRV_VexoRhinestones : public RhinestoneBuilder {
public:
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Build(
        const CRV_VexoRhinestoneSettings& settings, const CRV_VexoObject& source) const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> SingleStone(
        const CRV_VexoObject& stones, int index,
        const CRV_VexoRhinestoneSettings& settings) const override;
    [[nodiscard]] const CRV_VexoObject* FindStone(std::string_view name) const override;
    [[nodiscard]] const CRV_VexoObject* FirstStone() const override;
};
