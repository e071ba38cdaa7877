/*
 * Gives a pattern fill its picture from a picture file or a content package, and moves the fill to
 * and from project XML and a packed bit stream. Packages are opened through callbacks that other
 * code registers in one shared reader, so until then no pattern is found in them. Each format has
 * a writer and a reader that must stay in step. The bit stream has no field names, so there the
 * order of the calls is the format itself.
 */
#include "objects/patterns/pattern_fill.h"

#include <array>
#include <cmath>
#include <utility>

#include "document/project/project_xml_context.h"
#include "document/project/xml_words.h"
#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"
#include "foundation/memory_limit.h"
#include "foundation/paths.h"
#include "foundation/xml_writer.h"
#include "objects/patterns/pattern_object.h"
#include "objects/pictures/side_picture_store.h"
#include "platform/system/ascii.h"

namespace {

using namespace std::string_view_literals;

constexpr std::array kSourceTypes{"library"sv, "file"sv, "vexopat"sv};
// The position of a word must match the value of its PatternOffsetType. The bit stream stores that
// value as a byte and checks it against the size of this list, so a new type needs its word here
// too.
constexpr std::array kOffsetTypes{"none"sv, "row"sv, "column"sv};

// Built at the first call, so a reader can be registered even while other static objects are still
// being set up.
PatternPackageReader& Packages() {
    static PatternPackageReader reader;
    return reader;
}

}  // namespace

void SetPatternPackageReader(PatternPackageReader reader) {
    Packages() = std::move(reader);
}

std::optional<PatternPackage> ReadPatternPackage(const std::string& path) {
    // An empty std::function tests false. Without this check, calling it would throw
    // std::bad_function_call.
    return Packages().read ? Packages().read(path) : std::nullopt;
}

bool IsPatternPackage(const std::string& path) {
    return Packages().holds_pattern && Packages().holds_pattern(path);
}

bool PatternFillSetSourceFile(CRV_VexoPatternFill& fill, const std::string& path) {
    return ReadWithinMemory([&] {
        // A package that yields no pattern isn't given up yet: its path goes on to the plain
        // picture reader below.
        const auto package =
            PathHasExtension(path, "vexopat") ? ReadPatternPackage(path) : std::nullopt;
        auto picture = package ? SidePictureFromImage(PictureUse::Pattern, package->picture, false)
                               : SidePictureFromFile(PictureUse::Pattern, path);
        if (!picture) return false;
        // The fill is touched only from here on, once there is a picture, so a failed read leaves
        // the old fill whole.
        fill.picture = std::move(*picture);
        fill.source_path = path;
        // Zero stands for a picture from no package and also clears the id of an earlier one.
        fill.content_id = package ? package->id : 0;
        return true;
    });
}

std::unique_ptr<CRV_VexoPatternObject> CRV_VexoPatternFills::Make(const CRV_VexoPatternFill& fill,
                                                                  CRV_VexoObject& owner) const {
    return std::make_unique<CRV_VexoObjectPattern>(fill, owner);
}

void CRV_VexoPatternFills::WriteXml(const CRV_VexoPatternFill& fill, CRV_XmlWriter& writer,
                                    CRV_VexoProjectXmlContext& context) const {
    // A snapshot names the picture's files by path. The other modes write the picture's data
    // instead and need context.pictures to be set, as it is dereferenced below.
    const bool snapshot = context.mode & ProjectXmlWriteMode::Snapshot;
    writer.WriteText("<pattern_fill").WriteAttribute("img_src2", fill.source_path);
    if (snapshot) {
        writer.WriteAttribute("img_srci", fill.picture.import_path)
            .WriteAttribute("thumb_src", fill.picture.thumbnail_path)
            .WriteAttribute("img_src_tmp", fill.picture.working_copy_path);
    }
    writer.WriteAttribute("src_type", WordOf(kSourceTypes, fill.source_type))
        .WriteAttribute("origin_x", fill.origin_x)
        .WriteAttribute("origin_y", fill.origin_y)
        .WriteAttribute("width", fill.width)
        .WriteAttribute("height", fill.height)
        .WriteAttribute("offset_type", WordOf(kOffsetTypes, fill.offset_type))
        .WriteAttribute("offset", fill.offset)
        .WriteAttribute("rotate", fill.rotate)
        .WriteAttribute("skew", fill.skew)
        .WriteAttribute("transform_sync", fill.transform_sync)
        .WriteAttribute("mirror_h", fill.mirror_h)
        .WriteAttribute("mirror_v", fill.mirror_v);
    // The tag stays open until the end of the method, so these helpers may add nothing but
    // attributes.
    SidePictureWriteSize(fill.picture, writer);
    SidePictureWriteNumbers(fill.picture, writer);
    // The text of a snapshot has only paths, so the handle of the files is passed to the context
    // along with it.
    if (!snapshot)
        SidePictureWriteData(fill.picture, writer, *context.pictures);
    else if (fill.picture.files)
        context.side_files.push_back(fill.picture.files);
    writer.WriteText(" />\n");
}

bool CRV_VexoPatternFills::ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoPatternFill& fill,
                                   const CRV_VexoProjectXmlContext& context) const {
    // The attribute img_src marks the first version of the format and wins when img_src2 is there
    // as well.
    const bool first_version = static_cast<bool>(XmlAttributesFind(element, "img_src"));
    XmlReadAttribute(element, first_version ? "img_src" : "img_src2", fill.source_path);
    // Looking for the picture takes the source path, which therefore has to be read before.
    fill.picture = SidePictureReadXml(PictureUse::Pattern, element, fill.source_path, context);
    // The source may also be a package.
    if (fill.picture.working_copy_path.empty())
        (void)PatternFillSetSourceFile(fill, fill.source_path);
    XmlReadWord(element, "src_type", kSourceTypes, fill.source_type);
    // Lower case makes a file's "Row" match the word "row".
    const std::string offset_type =
        AsciiLower(XmlNodeGetValue(XmlAttributesFind(element, "offset_type")));
    TakeWord(kOffsetTypes, offset_type, fill.offset_type);
    XmlReadAttribute(element, "origin_x", fill.origin_x);
    XmlReadAttribute(element, "origin_y", fill.origin_y);
    XmlReadAttribute(element, "width", fill.width);
    XmlReadAttribute(element, "height", fill.height);
    XmlReadAttribute(element, "offset", fill.offset);
    XmlReadAttribute(element, "rotate", fill.rotate);
    XmlReadAttribute(element, "skew", fill.skew);
    XmlReadAttribute(element, "transform_sync", fill.transform_sync);
    XmlReadAttribute(element, "mirror_h", fill.mirror_h);
    XmlReadAttribute(element, "mirror_v", fill.mirror_v);
    // A picture that can't be found is no failure: the fill still has its path and measures.
    return true;
}

void CRV_VexoPatternFills::WriteBitStream(const CRV_VexoPatternFill& fill,
                                          CRV_BitStream& stream) const {
    // A reserved word that the reader skips.
    stream.WriteUInt32(0);
    // Doubles shrink to floats, so 0.1 comes back as about 0.1000000015.
    for (const double value : {fill.origin_x, fill.origin_y, fill.width, fill.height})
        stream.WriteFloat(static_cast<float>(value));
    stream.WriteByte(static_cast<std::uint8_t>(fill.offset_type));
    for (const double value : {fill.offset, fill.rotate, fill.skew})
        stream.WriteFloat(static_cast<float>(value));
    stream.WriteByte(fill.transform_sync);
    // The vertical mirror goes before the horizontal one, the other way round than in the XML. The
    // reader relies on it.
    stream.WriteByte(fill.mirror_v);
    stream.WriteByte(fill.mirror_h);
    SidePictureWriteRecord(fill.picture, stream, PictureSizeBits::Short);
}

bool CRV_VexoPatternFills::ReadBitStream(CRV_BitReader& reader, CRV_VexoPatternFill& fill) const {
    const auto read = [&](double& value) {
        const double read = reader.ReadFloat();
        // NaN and infinity leave the value that the fill had. Their bytes are consumed all the
        // same, so the fields behind them stay aligned.
        if (std::isfinite(read)) value = read;
    };
    (void)reader.ReadUInt32();
    for (double* const value : {&fill.origin_x, &fill.origin_y, &fill.width, &fill.height})
        read(*value);
    const std::uint8_t offset_type = reader.ReadByte();
    // Bytes 0 to 2 name a type; from 3 on the fill keeps the type it had, as the cast itself would
    // let any byte through.
    if (offset_type < kOffsetTypes.size())
        fill.offset_type = static_cast<PatternOffsetType>(offset_type);
    for (double* const value : {&fill.offset, &fill.rotate, &fill.skew}) read(*value);
    fill.transform_sync = reader.ReadByte() != 0;
    fill.mirror_v = reader.ReadByte() != 0;
    fill.mirror_h = reader.ReadByte() != 0;
    return SidePictureReadRecord(PictureUse::Pattern, reader, PictureSizeBits::Short, fill.picture);
}
