#include <array>
#include <cmath>
#include <cstdint>
#include <limits>

#include "document/object/group.h"
#include "document/object/object.h"
#include "document/object/object_bit_stream.h"
#include "document/object/object_makers.h"
#include "document/object/pattern_object.h"
#include "document/object/shape_object.h"
#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"

// Past the end of its data a reader gives zeros and stays where it is. So each piece is checked by
// how far the reader has moved: no damaged count makes more than the data that are there.

namespace {

constexpr std::uint32_t kMarker = 0xAABBCCDD;
constexpr std::uint32_t kReserved = 0;
constexpr int kStreamDashes = 8;
// Groups within groups; readers go down into them.
constexpr int kMaxDepth = 250;

// Not-a-number and the infinities come from damaged data and would spoil every bound they touch.
double Sound(double value, double otherwise = 0) {
    return std::isfinite(value) ? value : otherwise;
}

template <class Enum>
Enum ReadCode(CRV_BitReader& reader, Enum highest, Enum otherwise) {
    const auto code = static_cast<Enum>(reader.ReadByte());
    return code <= highest ? code : otherwise;
}

// How a record stores the numbers of an outline.
enum class Coordinates { Float, Double };
enum class KindWidth { Bits16, Bits32 };

bool ReadNode(CRV_BitReader& reader, Coordinates coordinates, KindWidth width,
              CRV_VexoPathNode& node) {
    const bool is_float = coordinates == Coordinates::Float;
    const bool is_short = width == KindWidth::Bits16;
    const std::size_t start = reader.Position();
    const double x = Sound(is_float ? reader.ReadFloat() : reader.ReadDouble());
    const double y = Sound(is_float ? reader.ReadFloat() : reader.ReadDouble());
    const std::uint32_t kind = is_short ? reader.ReadUInt16() : reader.ReadUInt32();
    node.MoveTo({x, y});
    node.kind = kind <= 2 ? static_cast<NodeKind>(kind) : NodeKind::Line;
    return reader.Position() - start == (is_float ? 8u : 16u) + (is_short ? 2u : 4u);
}

bool ReadCount(CRV_BitReader& reader, std::uint32_t& count) {
    const std::size_t start = reader.Position();
    count = reader.ReadUInt32();
    return reader.Position() != start;
}

bool ReadSubPaths(CRV_VexoObject& object, CRV_BitReader& reader, std::uint32_t count,
                  Coordinates coordinates, KindWidth width) {
    for (std::uint32_t i = 0; i < count; ++i) {
        std::uint32_t nodes = 0;
        if (!ReadCount(reader, nodes)) return false;
        CRV_VexoSubPath& sub_path =
            *object.sub_paths.emplace_back(std::make_unique<CRV_VexoSubPath>());
        for (std::uint32_t n = 0; n < nodes; ++n) {
            CRV_VexoPathNode node;
            if (!ReadNode(reader, coordinates, width, node)) return false;
            sub_path.nodes.push_back(node);
        }
        sub_path.nodes.shrink_to_fit();
        SubPathUpdateClosed(sub_path);
    }
    return true;
}

// The same behind a count of four bytes.
bool ReadCountedSubPaths(CRV_VexoObject& object, CRV_BitReader& reader, Coordinates coordinates) {
    std::uint32_t count = 0;
    return ReadCount(reader, count) &&
           ReadSubPaths(object, reader, count, coordinates, KindWidth::Bits32);
}

void ReadEmSize(CRV_VexoObject& object, CRV_BitReader& reader) {
    for (double* const size : {&object.em_width, &object.em_height}) {
        *size = Sound(reader.ReadDouble(), 1);
        if (*size <= 0) *size = 1;
    }
}

void SetLibraryOrigin(CRV_VexoObject& object) {
    constexpr double kPointsPerInch = 72;
    object.origin_x = object.em_width * (InternalUnitsPerInch / kPointsPerInch);
    object.origin_y = object.em_height * (InternalUnitsPerInch / kPointsPerInch);
    object.outline_scale = InternalUnitsPerInch;
}

// The fill settings, when the object has a picture that fills it.
const CRV_VexoPatternFill* FillOf(const CRV_VexoObject& object) {
    if (object.appearance.fill_type != FillType::Pattern || !GetPatternFills()) return nullptr;
    return object.decorations.pattern_fill ? object.GetPatternFillSource() : nullptr;
}

void WriteStyle(const CRV_VexoObject& object, CRV_BitStream& stream) {
    // Readers look for a pattern behind that fill type, so without one the fill is a colour.
    const CRV_VexoPatternFill* const fill = FillOf(object);
    const FillType fill_type = object.appearance.fill_type == FillType::Pattern && !fill
                                   ? FillType::Color
                                   : object.appearance.fill_type;
    stream.WriteByte(static_cast<std::uint8_t>(fill_type));
    stream.WriteUInt32(object.appearance.fill_color);
    stream.WriteFloat(static_cast<float>(object.appearance.fill_aux));
    stream.WriteUInt32(kMarker);
    if (fill) GetPatternFills()->WriteBitStream(*fill, stream);
    stream.WriteByte(static_cast<std::uint8_t>(object.appearance.stroke_type));
    stream.WriteUInt32(object.appearance.stroke_color);
    stream.WriteFloat(static_cast<float>(object.appearance.stroke_aux));
    stream.WriteFloat(static_cast<float>(object.appearance.stroke_width));
    stream.WriteByte(static_cast<std::uint8_t>(object.appearance.aux_a));
    stream.WriteByte(static_cast<std::uint8_t>(object.appearance.aux_b));
    const CRV_VexoLineStyle* const dashes = object.GetDashPattern();
    stream.WriteUInt16(static_cast<std::uint16_t>(dashes ? dashes->count : 0));
    if (dashes && dashes->count != 0) {
        stream.WriteByte(dashes->custom);
        for (int i = 0; i < kStreamDashes; ++i)
            stream.WriteDouble(dashes->lengths[static_cast<std::size_t>(i)]);
    }
    stream.WriteUInt32(kMarker);
}

void ReadDashes(CRV_VexoObject& object, CRV_BitReader& reader) {
    if (reader.ReadUInt16() == 0) return;
    const bool custom = reader.ReadByte() != 0;
    std::array<double, kStreamDashes> lengths;
    for (double& length : lengths) length = Sound(reader.ReadDouble());
    object.SetDashPattern(LineStyleLibraryShare(CRV_VexoLineStyle(lengths, custom)));
}

// Everything up to the members; gives their number in `members`.
bool ReadRecord(CRV_VexoObject& object, CRV_BitReader& reader, std::uint32_t& members) {
    (void)reader.ReadUInt32();
    object.name = reader.ReadString16();
    (void)reader.ReadUInt32();
    (void)reader.ReadByte();  // the kind: the caller has made the object by it
    object.appearance.cutdraw_type = ReadCode(reader, CutDrawType::PrintCutPrint, CutDrawType::Cut);
    if (!object.ReadStyleBitStream(reader)) return false;
    const std::size_t start = reader.Position();
    object.ReadTransformBitStream(reader);
    members = reader.ReadUInt32();
    if (reader.Position() - start != 9 * sizeof(double) + 4) return false;
    return object.ReadOutlinesBitStream(reader);
}

// A line to be scored is cut with dashes.
void CutInPlaceOfScore(CRV_VexoObject& object) {
    if (object.appearance.cutdraw_type != CutDrawType::Score) return;
    object.appearance.cutdraw_type = CutDrawType::Cut;
    object.SetDashPattern(LineStyleForScore());
}

// What a record in a group is read as: texts come back as groups of their letters' outlines.
std::unique_ptr<CRV_VexoObject> MakeMember(std::uint8_t kind_code) {
    const auto kind = static_cast<ObjectKind>(kind_code);
    const bool has_members =
        kind == ObjectKind::Group || kind == ObjectKind::GroupSvg || kind == ObjectKind::Text;
    if (has_members) return std::make_unique<CRV_VexoObjectGroup>();
    auto picture = kind == ObjectKind::Image ? MakeObjectOfKind(kind) : nullptr;
    return picture ? std::move(picture) : std::make_unique<CRV_VexoObjectShape>();
}

class DepthGuard {
public:
    DepthGuard() { ++depth_; }
    ~DepthGuard() { --depth_; }
    DepthGuard(const DepthGuard&) = delete;
    DepthGuard& operator=(const DepthGuard&) = delete;
    [[nodiscard]] static bool TooDeep() { return depth_ > kMaxDepth; }

private:
    static inline thread_local int depth_ = 0;
};

}  // namespace

// ---- writing

bool CRV_VexoObject::WriteBitStream(CRV_BitStream& stream) const {
    if (decorations.rhinestone_object) return decorations.rhinestone_object->WriteBitStream(stream);
    if (decorations.lattice_object) return decorations.lattice_object->WriteBitStream(stream);
    const DepthGuard guard;
    if (DepthGuard::TooDeep()) return false;
    stream.WriteUInt32(kReserved);
    BitStreamWriteString16(stream, name);
    stream.WriteUInt32(kReserved);
    stream.WriteByte(static_cast<std::uint8_t>(kind));
    stream.WriteByte(static_cast<std::uint8_t>(appearance.cutdraw_type));
    WriteStyle(*this, stream);
    WriteTransformBitStream(stream);
    stream.WriteUInt32(static_cast<std::uint32_t>(children.size()));
    if (!WriteOutlinesBitStream(stream)) return false;
    for (const CRV_VexoObject* const child : children) {
        stream.WriteByte(static_cast<std::uint8_t>(child->kind));
        if (!child->WriteBitStream(stream)) return false;
    }
    return true;
}

void CRV_VexoObject::WriteTransformBitStream(CRV_BitStream& stream) const {
    for (const double entry : transform.m) stream.WriteDouble(entry);
}

bool CRV_VexoObject::WriteOutlinesBitStream(CRV_BitStream& stream) const {
    const SubPathList& outline = DisplayedOutline();
    if (outline.size() > std::numeric_limits<std::uint16_t>::max()) return false;
    stream.WriteDouble(em_width);
    stream.WriteDouble(em_height);
    stream.WriteUInt16(static_cast<std::uint16_t>(outline.size()));
    for (const auto& sub_path : outline) {
        stream.WriteUInt32(static_cast<std::uint32_t>(sub_path->nodes.size()));
        for (const CRV_VexoPathNode& node : sub_path->nodes) {
            stream.WriteDouble(node.source_x);
            stream.WriteDouble(node.source_y);
            stream.WriteUInt16(static_cast<std::uint16_t>(node.kind));
        }
    }
    return true;
}

// ---- reading

void CRV_VexoObject::ReadTransformBitStream(CRV_BitReader& reader) {
    for (double& entry : transform.m) entry = Sound(reader.ReadDouble());
}

bool CRV_VexoObject::ReadStyleBitStream(CRV_BitReader& reader) {
    appearance.fill_type = ReadCode(reader, FillType::Pattern, FillType::Color);
    appearance.fill_color = reader.ReadUInt32();
    appearance.fill_aux = Sound(reader.ReadFloat());
    (void)reader.ReadUInt32();
    if (appearance.fill_type == FillType::Pattern) {
        CRV_VexoPatternFill fill;
        // Without the room that knows patterns there is no telling where theirs ends.
        if (!GetPatternFills() || !GetPatternFills()->ReadBitStream(reader, fill)) return false;
        SetPatternFill(&fill);
    }
    appearance.stroke_type = ReadCode(reader, StrokeType::Pen, StrokeType::Color);
    appearance.stroke_color = reader.ReadUInt32();
    appearance.stroke_aux = Sound(reader.ReadFloat());
    const double width = Sound(reader.ReadFloat());
    if (width > 0) appearance.stroke_width = width;
    appearance.aux_a = reader.ReadByte();
    appearance.aux_b = reader.ReadByte();
    ReadDashes(*this, reader);
    (void)reader.ReadUInt32();
    return true;
}

bool CRV_VexoObject::ReadOutlinesBitStream(CRV_BitReader& reader) {
    const std::size_t start = reader.Position();
    ReadEmSize(*this, reader);
    origin_x = em_width;
    origin_y = em_height;
    outline_scale = 1;
    const std::uint32_t count = reader.ReadUInt16();
    if (reader.Position() - start != 2 * sizeof(double) + 2) return false;
    return ReadSubPaths(*this, reader, count, Coordinates::Double, KindWidth::Bits16);
}

bool CRV_VexoObject::ReadBitStream(CRV_BitReader& reader) {
    std::uint32_t members = 0;
    if (!ReadRecord(*this, reader, members)) return false;
    UpdateGeometry();
    CutInPlaceOfScore(*this);
    return true;
}

bool CRV_VexoObjectGroup::ReadBitStream(CRV_BitReader& reader) {
    const DepthGuard guard;
    std::uint32_t members = 0;
    if (DepthGuard::TooDeep() || !ReadRecord(*this, reader, members)) return false;
    for (std::uint32_t i = 0; i < members; ++i) {
        if (reader.AtEnd()) return false;
        std::unique_ptr<CRV_VexoObject> member = MakeMember(reader.ReadByte());
        if (!member->ReadBitStream(reader)) return false;
        AddChild(std::move(member));
    }
    UpdateGeometry();
    return true;
}

bool CRV_VexoObject::ReadLibraryRecord(CRV_BitReader& reader) {
    (void)reader.ReadUInt32();
    name = reader.ReadString16();
    (void)reader.ReadUInt32();
    const std::uint32_t members = reader.ReadUInt32();  // of a group only
    ReadEmSize(*this, reader);
    SetLibraryOrigin(*this);
    if (!ReadCountedSubPaths(*this, reader, IsGroup() ? Coordinates::Float : Coordinates::Double)) {
        return false;
    }
    if (!IsGroup()) {
        Scale(em_width, em_height);
        return true;
    }
    for (std::uint32_t i = 0; i < members; ++i) {
        if (reader.AtEnd()) return false;
        auto member = std::make_unique<CRV_VexoObjectShape>();
        if (!member->ReadLibraryRecord(reader)) return false;
        AddChild(std::move(member));
    }
    Scale(origin_x, origin_x);
    return true;
}

bool ObjectReadLibraryShape(CRV_VexoObject& object, CRV_BitReader& reader) {
    ReadEmSize(object, reader);
    (void)reader.ReadDouble();
    const double units_per_em = Sound(reader.ReadDouble());
    if (units_per_em <= 0) return false;
    object.outline_scale = InternalUnitsPerInch / units_per_em;
    if (!ReadCountedSubPaths(object, reader, Coordinates::Float)) return false;
    object.Scale(object.outline_scale, object.outline_scale);
    return true;
}
