/*
 * Writes and reads a picture object as project XML and as a bit stream. Both readers fetch the
 * picture before the outlines and the transform, because the frame is rebuilt from the picture's
 * size. The transform comes last, as the frame lies untransformed at the origin until then.
 */
#include "document/project/project_xml_context.h"
#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"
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
    // A snapshot refers to the working files by path and passes their handle to the context;
    // otherwise the data is written through context.pictures, which must be set.
    if (context.mode & ProjectXmlWriteMode::Snapshot) {
        SidePictureWriteNumbers(picture_, writer);
        if (picture_.files) context.side_files.push_back(picture_.files);
    } else {
        if (context.pictures->each_once) SidePictureWriteNumbers(picture_, writer);
        SidePictureWriteData(picture_, writer, *context.pictures);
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
    picture_ = SidePictureReadXml(PictureUse::OnPage, element, source_path_, context);
    // The path that came with the picture takes precedence over the one in the attribute.
    if (!picture_.import_path.empty()) source_path_ = picture_.import_path;
    ReadAttributesXml(element, context);
    ReadOutlinesXml(XmlNodeFindChild(element, "outlines"));
    ReadTransformXml(XmlNodeFindChild(element, "transform"));
    // A lost picture keeps the frame that the file tells.
    if (picture_.files || sub_paths.empty()) BuildFrameOutline();
    // Has to follow the frame, whose corners are still in picture pixels, such as 0 to 400.
    ApplyMatrixToGeometry(transform, false);
    return true;
}

// Fields have no names here, so order and widths must match the reader: two reserved words, the
// name, another reserved word, the picture, the transform and the outlines.
bool CRV_VexoObjectImage::WriteBitStream(CRV_BitStream& stream) const {
    constexpr std::uint32_t kReserved = 0;
    stream.WriteUInt32(kReserved);
    stream.WriteUInt32(kReserved);
    BitStreamWriteString16(stream, name);
    stream.WriteUInt32(kReserved);
    SidePictureWriteRecord(picture_, stream, PictureSizeBits::Long);
    WriteTransformBitStream(stream);
    return WriteOutlinesBitStream(stream);
}

bool CRV_VexoObjectImage::ReadBitStream(CRV_BitReader& reader) {
    (void)reader.ReadUInt32();
    (void)reader.ReadUInt32();
    name = reader.ReadString16();
    (void)reader.ReadUInt32();
    // On failure the name has been replaced already, so the object is left partly read.
    if (!SidePictureReadRecord(PictureUse::OnPage, reader, PictureSizeBits::Long, picture_))
        return false;
    ReadTransformBitStream(reader);
    if (!ReadOutlinesBitStream(reader)) return false;
    // Without its files the picture keeps the outlines just read from the stream.
    if (picture_.files) BuildFrameOutline();
    ApplyMatrixToGeometry(transform, false);
    return true;
}
