#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "document/object/object_settings.h"

class CRV_VexoObject;
class CRV_VexoPatternObject;
class CRV_VexoProjectXmlContext;
class CRV_XmlNodeHandle;
class CRV_XmlWriter;
class CRV_BitStream;
class CRV_BitReader;

using ObjectMaker = std::function<std::unique_ptr<CRV_VexoObject>()>;

// The room that has a class of objects enters its maker at start-up, by the name of the element
// that stores such an object and, where streams hold it, by its kind. Shapes and groups are there
// from the start.
void RegisterObjectMaker(std::string_view element_name, ObjectMaker maker);
void RegisterObjectMaker(ObjectKind kind, ObjectMaker maker);
// Where nobody entered a maker it is an object that keeps the whole element and writes it back.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> MakeObjectForElement(std::string_view element_name);
// None when nobody entered a maker.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> MakeObjectOfKind(ObjectKind kind);

struct OutlineGrowth {
    ShadowType corners = ShadowType::Rounded;
    double distance = 0;   // internal units
    double smoothing = 0;  // how far curves may lie beside the grown outline; 0 leaves it alone
};

// What objects ask of the path engine. It works on outlines as they lie on the mat, and its answers
// lie there, too. Without one there are no shadows and no lattices.
class PathEngine {
public:
    virtual ~PathEngine() = default;

    // None when nothing comes of it.
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> GrowOutline(
        const CRV_VexoObject& source, const OutlineGrowth& growth) const = 0;
    // The same outline with fewer nodes, none farther off than the tolerance.
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> SimplifyOutline(
        const CRV_VexoObject& source, double tolerance) const = 0;
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> ApplyLattice(
        const CRV_VexoLatticeSettings& settings, const CRV_VexoObject& object) const = 0;
};

// What objects ask of the stones.
class RhinestoneBuilder {
public:
    virtual ~RhinestoneBuilder() = default;

    // Lays stones along or inside the source's outline; none when that fails.
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> Build(
        const CRV_VexoRhinestoneSettings& settings, const CRV_VexoObject& source) const = 0;
    // One stone of the layout, the sub-path at the index, as an object of its own.
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> SingleStone(
        const CRV_VexoObject& stones, int index,
        const CRV_VexoRhinestoneSettings& settings) const = 0;

    // The library of stone shapes: by name, else its first; none when it is empty.
    [[nodiscard]] virtual const CRV_VexoObject* FindStone(std::string_view name) const = 0;
    [[nodiscard]] virtual const CRV_VexoObject* FirstStone() const = 0;
};

// What objects ask of the pictures that fill them.
class PatternFills {
public:
    virtual ~PatternFills() = default;

    [[nodiscard]] virtual std::unique_ptr<CRV_VexoPatternObject> Make(
        const CRV_VexoPatternFill& fill, CRV_VexoObject& owner) const = 0;

    [[nodiscard]] virtual bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoPatternFill& fill,
                                       const CRV_VexoProjectXmlContext& context) const = 0;
    // One "pattern_fill" element; a snapshot names the side files in place of their content.
    virtual void WriteXml(const CRV_VexoPatternFill& fill, CRV_XmlWriter& writer,
                          CRV_VexoProjectXmlContext& context) const = 0;
    [[nodiscard]] virtual bool ReadBitStream(CRV_BitReader& reader,
                                             CRV_VexoPatternFill& fill) const = 0;
    virtual void WriteBitStream(const CRV_VexoPatternFill& fill, CRV_BitStream& stream) const = 0;
};

// None until the room in question has entered itself.
void SetPathEngine(std::unique_ptr<PathEngine> engine);
[[nodiscard]] const PathEngine* GetPathEngine();
void SetRhinestoneBuilder(std::unique_ptr<RhinestoneBuilder> builder);
[[nodiscard]] const RhinestoneBuilder* GetRhinestoneBuilder();
void SetPatternFills(std::unique_ptr<PatternFills> fills);
[[nodiscard]] const PatternFills* GetPatternFills();
