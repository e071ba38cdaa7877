#include <vector>

#include "document/project/project_xml_context.h"
#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"
#include "foundation/files.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "objects/pictures/image_object.h"
#include "objects/pictures/side_picture_store.h"

// Pictures in project files, undo texts and content packages.

bool CRV_VexoObjectImage::WriteXml(CRV_XmlWriter& writer,
                                   CRV_VexoProjectXmlContext& context) const {
    writer.WriteText("<image")
        .WriteAttribute("img_src2", source_path_)
        .WriteAttribute("thumb_src", picture_.thumbnail_path)
        .WriteAttribute("img_src_tmp", picture_.working_copy_path);
    SidePictureWriteSize(picture_, writer);
    if (context.mode & ProjectXmlWriteMode::Snapshot) {
        SidePictureWriteNumbers(picture_, writer);
        if (picture_.files) context.side_files.push_back(picture_.files);
    } else {
        SidePictureWriteData(picture_, writer);
    }
    WriteAttributesXml(writer);
    writer.WriteText("\" >\n");
    WriteTransformXml(writer);
    WriteOutlinesXml(writer);
    writer.WriteText("</image>\n");
    return true;
}

bool CRV_VexoObjectImage::ReadXml(const CRV_XmlNodeHandle& element,
                                  CRV_VexoProjectXmlContext& context) {
    const bool first_version = static_cast<bool>(XmlAttributesFind(element, "img_src"));
    XmlReadAttribute(element, first_version ? "img_src" : "img_src2", source_path_);
    picture_ =
        SidePictureReadXml(PictureUse::OnPage, element, source_path_, context.side_file_folder);
    if (!picture_.import_path.empty()) source_path_ = picture_.import_path;
    ReadAttributesXml(element, context);
    ReadOutlinesXml(XmlNodeFindChild(element, "outlines"));
    ReadTransformXml(XmlNodeFindChild(element, "transform"));
    // A lost picture keeps the frame that the file tells.
    if (picture_.files || sub_paths.empty()) BuildFrameOutline();
    ApplyMatrixToGeometry(transform, false);
    return true;
}

bool CRV_VexoObjectImage::WriteBitStream(CRV_BitStream& stream) const {
    constexpr std::uint32_t kReserved = 0;
    const auto bytes =
        FileReadAll(picture_.working_copy_path).value_or(std::vector<std::uint8_t>{});
    stream.WriteUInt32(kReserved);
    stream.WriteUInt32(kReserved);
    BitStreamWriteString16(stream, name);
    stream.WriteUInt32(kReserved);
    stream.WriteUInt32(static_cast<std::uint32_t>(bytes.empty() ? 0 : picture_.width));
    stream.WriteUInt32(static_cast<std::uint32_t>(bytes.empty() ? 0 : picture_.height));
    stream.WriteByte(static_cast<std::uint8_t>(picture_.format));
    stream.WriteUInt32(static_cast<std::uint32_t>(bytes.size()));
    stream.Append(bytes);
    WriteTransformBitStream(stream);
    return WriteOutlinesBitStream(stream);
}

bool CRV_VexoObjectImage::ReadBitStream(CRV_BitReader& reader) {
    (void)reader.ReadUInt32();
    (void)reader.ReadUInt32();
    name = reader.ReadString16();
    (void)reader.ReadUInt32();
    (void)reader.ReadUInt32();  // the size, which the picture itself tells
    (void)reader.ReadUInt32();
    const std::uint8_t format = reader.ReadByte();
    const std::uint32_t length = reader.ReadUInt32();
    const std::vector<std::uint8_t> bytes = reader.ReadBytes(length);
    if (bytes.size() != length) return false;
    const auto picture =
        format == 0 ? std::nullopt
                    : SidePictureFromBytes(PictureUse::OnPage, bytes,
                                           format == 1 ? PictureFormat::Jpeg : PictureFormat::Png);
    if (picture) picture_ = *picture;
    ReadTransformBitStream(reader);
    if (!ReadOutlinesBitStream(reader)) return false;
    if (picture) BuildFrameOutline();
    ApplyMatrixToGeometry(transform, false);
    return true;
}
