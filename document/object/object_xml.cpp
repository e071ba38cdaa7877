#include "document/object/object_xml.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <string_view>
#include <unordered_set>

#include "document/object/object.h"
#include "document/object/object_makers.h"
#include "document/object/pattern_object.h"
#include "document/project/kept_xml.h"
#include "document/project/project_xml_context.h"
#include "document/project/xml_words.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

namespace {

using namespace std::string_view_literals;

constexpr std::array kFillTypes{"none"sv, "color"sv, "pattern"sv};
constexpr std::array kStrokeTypes{"none"sv, "color"sv, "pen"sv};
constexpr std::array kCutDrawTypes{"cut"sv, "draw"sv, "score"sv, "printcut_cut"sv,
                                   "printcut_print"sv};
constexpr std::array kStyles{"normal"sv, "shadow"sv, "blackout"sv, "shadow_blackout"sv};
constexpr std::array kShadowTypes{"straight"sv, "rounded"sv, "pointed"sv};
constexpr std::array kRotateTypes{"angle"sv, "skew"sv};

constexpr std::array kDashNames{"stroke_d1"sv, "stroke_g1"sv, "stroke_d2"sv, "stroke_g2"sv,
                                "stroke_d3"sv, "stroke_g3"sv, "stroke_d4"sv, "stroke_g4"sv};

// Writes attributes one after the other, and leaves the last value open for the caller to close.
class OpenAttributes {
public:
    explicit OpenAttributes(CRV_XmlWriter& writer) : writer_(writer) {}

    CRV_XmlWriter& operator()(std::string_view name) {
        writer_.WriteText(first_ ? " " : "\" ").WriteText(name).WriteText("=\"");
        first_ = false;
        return writer_;
    }

private:
    CRV_XmlWriter& writer_;
    bool first_ = true;
};

CRV_VexoMissingSettings& Missing(CRV_VexoObject& object) {
    if (!object.missing) object.missing = std::make_unique<CRV_VexoMissingSettings>();
    return *object.missing;
}

void ReadPen(CRV_VexoObject& object, const CRV_XmlNodeHandle& element) {
    CRV_VexoStrokePen read;
    const CRV_XmlNodeHandle color = XmlAttributesFind(element, "stroke_pen_color");
    if (!color || !XmlReadAttribute(element, "stroke_pen_name", read.name) ||
        !XmlReadAttribute(element, "stroke_pen_set_name", read.set_name))
        return;
    XmlReadColor(element, "stroke_pen_color", read.color);
    const CRV_VexoPenLibrary* const library = GetPenLibrary();
    const CRV_VexoStrokePen* const pen =
        library ? PenLibraryFindPen(*library, read.color, read.name, read.set_name) : nullptr;
    if (pen) {
        object.SetStrokePen(pen);
        return;
    }
    object.appearance.stroke_pen.reset();
    Missing(object).pen = read;
}

void ReadDashPattern(CRV_VexoObject& object, const CRV_XmlNodeHandle& element) {
    if (XmlNodeGetInt(XmlAttributesFind(element, "stroke_sz")) <= 0) return;
    std::array<double, kDashNames.size()> lengths{};
    for (std::size_t i = 0; i < lengths.size(); ++i)
        XmlReadAttribute(element, kDashNames[i], lengths[i]);
    const CRV_VexoLineStyle read(lengths,
                                 XmlNodeGetBool(XmlAttributesFind(element, "stroke_custom")));
    const CRV_VexoLineStyle* const shared = LineStyleLibraryShare(read);
    object.SetDashPattern(shared);
    if (!shared) Missing(object).dash_pattern = read;
}

std::string NumberedName(char letter, std::size_t number) {
    return std::string(1, letter).append(std::to_string(number));
}

struct NumberedId {
    std::uint32_t number;
    std::uint32_t id;
};

// The attributes "z1", "z2" and so on (or "i1", "i2") up to the count, in the order of their
// numbers. Looks at the attributes there are, since the count may be anything.
std::vector<NumberedId> ReadNumberedIds(const CRV_XmlNodeHandle& element, char letter,
                                        std::uint32_t count) {
    std::vector<NumberedId> ids;
    for (const CRV_XmlNodeHandle& attribute : XmlNodeGetAttributes(element)) {
        const std::string_view name = XmlNodeGetName(attribute);
        if (name.size() < 2 || name[0] != letter || name[1] == '0') continue;
        std::uint32_t number = 0;
        const char* const end = name.data() + name.size();
        const auto [stop, error] = std::from_chars(name.data() + 1, end, number);
        if (error != std::errc() || stop != end || number > count) continue;
        ids.push_back({number, XmlNodeGetUInt(attribute)});
    }
    std::ranges::sort(ids, {}, &NumberedId::number);
    return ids;
}

void AddIds(CRV_VexoObject& object, const std::vector<NumberedId>& ids) {
    std::unordered_set<std::uint32_t> known(object.content_ids.begin(), object.content_ids.end());
    for (const NumberedId& entry : ids)
        if (entry.id != 0 && known.insert(entry.id).second) object.content_ids.push_back(entry.id);
}

}  // namespace

// ---- attributes

void CRV_VexoObject::WriteAttributesXml(CRV_XmlWriter& writer) const {
    OpenAttributes attribute(writer);
    attribute("id").WriteInt(id);
    attribute("name").WriteEscaped(name);
    attribute("library").WriteEscaped(library);
    attribute("fill_type").WriteText(WordOf(kFillTypes, appearance.fill_type));
    attribute("fill_color").WriteUInt(appearance.fill_color);
    attribute("stroke_type").WriteText(WordOf(kStrokeTypes, appearance.stroke_type));
    attribute("stroke_color").WriteUInt(appearance.stroke_color);
    const CRV_VexoStrokePen* const pen = appearance.stroke_pen     ? appearance.Pen()
                                         : missing && missing->pen ? &*missing->pen
                                                                   : nullptr;
    if (pen) {
        attribute("stroke_pen_color").WriteUInt(pen->color);
        attribute("stroke_pen_name").WriteEscaped(pen->name);
        attribute("stroke_pen_set_name").WriteEscaped(pen->set_name);
    }
    attribute("cutdraw_type").WriteText(WordOf(kCutDrawTypes, appearance.cutdraw_type));
    attribute("style").WriteText(WordOf(kStyles, appearance.style));
    attribute("shadow_type").WriteText(WordOf(kShadowTypes, appearance.shadow_type));
    attribute("shadow_size").WriteDouble(appearance.shadow_size);
    attribute("keep_aspect_ratio").WriteBool(keep_aspect_ratio);
    attribute("selected").WriteBool(selected);
    attribute("visible").WriteBool(visible);
    attribute("locked").WriteBool(locked);
    attribute("weld").WriteBool(weld);
    attribute("perm_group").WriteBool(perm_group);
    attribute("path_object").WriteBool(decorations.path_object != nullptr);
    attribute("rotate_type").WriteText(WordOf(kRotateTypes, rotate_type));
    const CRV_VexoLineStyle* const dashes = appearance.dash_pattern ? appearance.dash_pattern
                                            : missing && missing->dash_pattern
                                                ? &*missing->dash_pattern
                                                : nullptr;
    if (dashes) {
        attribute("stroke_sz").WriteInt(dashes->count);
        attribute("stroke_custom").WriteBool(dashes->custom);
        for (std::size_t i = 0; i < kDashNames.size(); ++i)
            attribute(kDashNames[i]).WriteDouble(dashes->lengths[i]);
    }
    if (content_ids.empty()) return;
    attribute("z").WriteUInt(static_cast<std::uint32_t>(content_ids.size()));
    for (std::size_t i = 0; i < content_ids.size(); ++i)
        attribute(NumberedName('z', i + 1)).WriteUInt(content_ids[i]);
}

void CRV_VexoObject::ReadAttributesXml(const CRV_XmlNodeHandle& element,
                                       CRV_VexoProjectXmlContext& context) {
    XmlReadAttribute(element, "id", id);
    XmlReadAttribute(element, "name", name);
    XmlReadAttribute(element, "library", library);
    XmlReadWord(element, "fill_type", kFillTypes, appearance.fill_type);
    XmlReadColor(element, "fill_color", appearance.fill_color);
    XmlReadWord(element, "stroke_type", kStrokeTypes, appearance.stroke_type);
    ReadPen(*this, element);  // it brings a color of its own
    XmlReadColor(element, "stroke_color", appearance.stroke_color);
    XmlReadWord(element, "cutdraw_type", kCutDrawTypes, appearance.cutdraw_type);
    XmlReadWord(element, "style", kStyles, appearance.style);
    XmlReadWord(element, "shadow_type", kShadowTypes, appearance.shadow_type);
    XmlReadAttribute(element, "shadow_size", appearance.shadow_size);
    XmlReadAttribute(element, "keep_aspect_ratio", keep_aspect_ratio);
    // The page selects its objects once all of them are there.
    if (XmlAttributesFind(element, "selected")) selected = false;
    XmlReadAttribute(element, "visible", visible);
    XmlReadAttribute(element, "locked", locked);
    XmlReadAttribute(element, "weld", weld);
    XmlReadAttribute(element, "perm_group", perm_group);
    XmlReadWord(element, "rotate_type", kRotateTypes, rotate_type);
    ReadDashPattern(*this, element);

    content_ids.clear();
    if (const CRV_XmlNodeHandle count = XmlAttributesFind(element, "z")) {
        const std::vector<NumberedId> ids = ReadNumberedIds(
            element, 'z', static_cast<std::uint32_t>(std::max(0, XmlNodeGetInt(count))));
        AddIds(*this, ids);
        for (const NumberedId& entry : ids) context.content_ids.push_back(entry.id);
    }

    if (appearance.cutdraw_type == CutDrawType::Score) {
        appearance.cutdraw_type = CutDrawType::Cut;
        SetDashPattern(LineStyleForScore());
    }
}

void CRV_VexoObject::WriteDigiIdsXml(CRV_XmlWriter& writer) const {
    if (content_ids.empty()) return;
    writer.WriteText("<did").WriteAttribute("t", content_ids.size());
    for (std::size_t i = 0; i < content_ids.size(); ++i)
        writer.WriteAttribute(NumberedName('i', i + 1), content_ids[i]);
    writer.WriteText(" />\n");
}

void CRV_VexoObject::ReadDigiIdsXml(const CRV_XmlNodeHandle& element) {
    const std::uint32_t count = XmlNodeGetUInt(XmlAttributesFind(element, "t"));
    AddIds(*this, ReadNumberedIds(element, 'i', count));
}

// ---- transform

void CRV_VexoObject::WriteTransformXml(CRV_XmlWriter& writer) const {
    writer.WriteText("<transform");
    for (std::size_t i = 0; i < 9; ++i)
        writer.WriteAttribute("abcdefghi"sv.substr(i, 1), transform[i]);
    writer.WriteText(" />\n");
}

void CRV_VexoObject::ReadTransformXml(const CRV_XmlNodeHandle& element) {
    for (std::size_t i = 0; i < 9; ++i)
        XmlReadAttribute(element, "abcdefghi"sv.substr(i, 1), transform[i]);
}

// ---- stones, lattice, pattern fill

void CRV_VexoObject::WriteRhinestoneXml(CRV_XmlWriter& writer) const {
    const CRV_VexoRhinestoneSettings* const settings = decorations.rhinestone_settings.get();
    if (!settings) {
        if (missing) writer.WriteText(missing->rhinestone_xml);
        return;
    }
    const std::string* const stone = !settings->missing_stone.empty() ? &settings->missing_stone
                                     : settings->stone                ? &settings->stone->name
                                                                      : nullptr;
    writer.WriteText("<rhinestone");
    if (stone) writer.WriteAttribute("name", *stone);
    writer.WriteAttribute("sizemm", settings->size)
        .WriteAttribute("spacingmm", settings->spacing)
        .WriteAttribute("fill", settings->fill)
        .WriteAttribute("color", settings->color)
        .WriteText(" />\n");
}

void CRV_VexoObject::ReadRhinestoneXml(const CRV_XmlNodeHandle& element) {
    const RhinestoneBuilder* const stones = GetRhinestoneBuilder();
    if (!stones) {
        Missing(*this).rhinestone_xml = XmlElementToText(element);
        return;
    }
    CRV_VexoRhinestoneSettings settings;
    if (const CRV_XmlNodeHandle attribute = XmlAttributesFind(element, "name")) {
        const std::string name = XmlNodeGetValueStd(attribute);
        settings.stone = stones->FindStone(name);
        if (!settings.stone) {
            settings.stone = stones->FirstStone();
            settings.missing_stone = name;
        }
    }
    XmlReadAttribute(element, "sizemm", settings.size);
    XmlReadAttribute(element, "spacingmm", settings.spacing);
    XmlReadAttribute(element, "fill", settings.fill);
    XmlReadColor(element, "color", settings.color);
    SetRhinestoneSettings(&settings, false);
}

void LatticeSettingsWriteXml(CRV_XmlWriter& writer, const CRV_VexoLatticeSettings& settings) {
    const std::string_view line = settings.horizontal && settings.vertical ? "a"
                                  : settings.horizontal                    ? "h"
                                  : settings.vertical                      ? "v"
                                                                           : "";
    writer.WriteText("<lattice")
        .WriteAttribute("line", line)
        .WriteAttribute("w", settings.w)
        .WriteAttribute("g", settings.g)
        .WriteAttribute("a", settings.a)
        .WriteAttribute("r", settings.r)
        .WriteAttribute("i", settings.i)
        .WriteText(" />\n");
}

void LatticeSettingsReadXml(const CRV_XmlNodeHandle& element, CRV_VexoLatticeSettings& settings) {
    const std::string_view line = XmlNodeGetValue(XmlAttributesFind(element, "line"));
    if (line == "a" || line == "h" || line == "v") {
        settings.horizontal = line != "v";
        settings.vertical = line != "h";
    }
    XmlReadAttribute(element, "w", settings.w);
    XmlReadAttribute(element, "g", settings.g);
    XmlReadAttribute(element, "a", settings.a);
    XmlReadAttribute(element, "r", settings.r);
    XmlReadAttribute(element, "i", settings.i);
}

void CRV_VexoObject::WriteLatticeXml(CRV_XmlWriter& writer) const {
    if (decorations.lattice_settings)
        LatticeSettingsWriteXml(writer, *decorations.lattice_settings);
}

void CRV_VexoObject::ReadLatticeXml(const CRV_XmlNodeHandle& element) {
    CRV_VexoLatticeSettings settings;
    LatticeSettingsReadXml(element, settings);
    SetLatticeSettings(&settings, false);
}

void CRV_VexoObject::WritePatternFillXml(CRV_XmlWriter& writer,
                                         CRV_VexoProjectXmlContext& context) const {
    const CRV_VexoPatternFill* const fill =
        decorations.pattern_fill ? GetPatternFillSource() : nullptr;
    if (!fill || !GetPatternFills()) {
        if (missing) writer.WriteText(missing->pattern_fill_xml);
        return;
    }
    GetPatternFills()->WriteXml(*fill, writer, context);
}

void CRV_VexoObject::ReadPatternFillXml(const CRV_XmlNodeHandle& element,
                                        const CRV_VexoProjectXmlContext& context) {
    CRV_VexoPatternFill fill;
    if (GetPatternFills() && GetPatternFills()->ReadXml(element, fill, context))
        SetPatternFill(&fill);
    else
        Missing(*this).pattern_fill_xml = XmlElementToText(element);
}

// ---- whole elements

namespace {

void WriteBuildingBlocks(const CRV_VexoObject& object, CRV_XmlWriter& writer,
                         CRV_VexoProjectXmlContext& context) {
    object.WriteTransformXml(writer);
    object.WriteOutlinesXml(writer);
    object.WriteRhinestoneXml(writer);
    object.WriteLatticeXml(writer);
    object.WritePatternFillXml(writer, context);
}

// The outline and the transform first, whatever their order, then the decorations that lean on
// them.
void ReadBuildingBlocks(CRV_VexoObject& object, const CRV_XmlNodeHandle& element,
                        const CRV_VexoProjectXmlContext& context) {
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        const std::string_view name = XmlNodeGetName(child);
        if (name == "outlines") object.ReadOutlinesXml(child);
        if (name == "transform") object.ReadTransformXml(child);
    }
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        const std::string_view name = XmlNodeGetName(child);
        if (name == "rhinestone") object.ReadRhinestoneXml(child);
        if (name == "lattice") object.ReadLatticeXml(child);
        if (name == "pattern_fill") object.ReadPatternFillXml(child, context);
    }
}

}  // namespace

bool CRV_VexoObject::ReadXml(const CRV_XmlNodeHandle&, CRV_VexoProjectXmlContext&) {
    return true;
}

void CRV_VexoObject::WriteElementXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context,
                                     std::string_view element_name) const {
    writer.WriteText("<").WriteText(element_name).WriteText(" ");
    WriteAttributesXml(writer);
    writer.WriteText("\" >\n");
    WriteBuildingBlocks(*this, writer, context);
    writer.WriteText("</").WriteText(element_name).WriteText(">\n");
}

bool CRV_VexoObject::WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const {
    WriteElementXml(writer, context, "object");
    return true;
}

bool CRV_VexoObject::WriteObjectXml(CRV_XmlWriter& writer,
                                    CRV_VexoProjectXmlContext& context) const {
    const std::string_view element = children.empty() ? "object" : "object_group";
    writer.WriteText("<").WriteText(element).WriteText(" ");
    WriteAttributesXml(writer);
    writer.WriteText("\" >\n");
    WriteBuildingBlocks(*this, writer, context);
    for (const CRV_VexoObject* const child : children) child->WriteObjectXml(writer, context);
    writer.WriteText("</").WriteText(element).WriteText(">\n");
    return true;
}

void CRV_VexoObject::ReadElementXml(const CRV_XmlNodeHandle& element,
                                    CRV_VexoProjectXmlContext& context) {
    ReadAttributesXml(element, context);
    ReadBuildingBlocks(*this, element, context);
    ApplyMatrixToGeometry(transform, false);
}

bool CRV_VexoObject::ReadObjectXml(const CRV_XmlNodeHandle& element,
                                   CRV_VexoProjectXmlContext& context) {
    if (!IsGroup()) {
        ReadElementXml(element, context);
        return true;
    }
    // The members bring their own settings.
    ReadAttributesXml(element, context);
    ReadTransformXml(XmlNodeFindChild(element, "transform"));
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        const std::string_view name = XmlNodeGetName(child);
        if (name != "object" && name != "object_group") continue;
        std::unique_ptr<CRV_VexoObject> member =
            MakeObjectOfKind(name == "object" ? ObjectKind::Shape : ObjectKind::Group);
        member->ReadObjectXml(child, context);
        AddChild(std::move(member));
    }
    UpdateGeometry();
    return true;
}
