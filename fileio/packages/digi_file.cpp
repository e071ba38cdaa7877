#include "fileio/packages/digi_file.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "document/object/object_makers.h"
#include "fileio/packages/packed_object.h"
#include "fileio/packages/stored_name.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/text/font.h"
#include "platform/system/text_encoding.h"
#include "raster/gif_decoder.h"
#include "raster/jpeg_codec.h"
#include "raster/png_codec.h"

namespace {

enum class PictureKind : std::uint8_t { Pixels = 0, Jpeg = 2, Png = 3, Gif = 4 };

std::string_view MagicOf(DigiFileKind kind) {
    constexpr std::string_view kMagics[] = {"DVEXO", "FVEXO", "PVEXO"};
    return kMagics[static_cast<std::size_t>(kind)];
}

// Red, green, blue and alpha.
bool TakePixels(const std::vector<std::uint8_t>& bytes, int width, int height, CRV_Image& image) {
    constexpr int kDepth = 32;
    return image.SetPixels(kDepth, width, height, bytes);
}

bool DecodePicture(PictureKind kind, const std::vector<std::uint8_t>& bytes, CRV_Image& image) {
    CRV_ImagePng png;
    png.stay_transparent = true;
    switch (kind) {
        case PictureKind::Jpeg:
            return DecodeJpegMemory(bytes, image);
        case PictureKind::Png:
            if (!DecodePngMemory(bytes, png)) return false;
            image = std::move(png);
            return true;
        case PictureKind::Gif:
            return GifDecodeMemory(bytes, image);
        default:
            return false;
    }
}

// A small picture that shows what a part holds: its kind, its size, and its bytes.
struct SamplePicture {
    PictureKind kind;
    std::vector<std::uint8_t> bytes;
};

bool ReadSample(CRV_BitReader& reader, SamplePicture& sample, bool wanted) {
    sample.kind = static_cast<PictureKind>(reader.ReadByte());
    (void)reader.ReadUInt32();  // width and height
    const std::uint32_t size = reader.ReadUInt32();
    if (!reader.Holds(size)) return false;
    if (!wanted) return reader.Skip(size);
    sample.bytes = reader.ReadBytes(size);
    return true;
}

// Data behind their length, some filler included.
std::optional<std::vector<std::uint8_t>> ReadData(CRV_BitReader& reader) {
    const std::uint32_t size = reader.ReadUInt32();
    if (!reader.Holds(size)) return std::nullopt;
    return reader.ReadBytes(size);
}

std::unique_ptr<CRV_VexoObject> ReadDesign(CRV_BitReader& reader, bool is_group, ObjectKind kind) {
    if (is_group) {
        auto group = std::make_unique<CRV_VexoObjectGroup>();
        return group->ReadBitStream(reader) ? UnwrapPackedObject(std::move(group)) : nullptr;
    }
    std::unique_ptr<CRV_VexoObject> object;
    if (kind == ObjectKind::Image) object = MakeObjectOfKind(kind);
    if (!object) object = MakeObjectOfKind(ObjectKind::Shape);
    return object && object->ReadBitStream(reader) ? std::move(object) : nullptr;
}

// The beginning of a font part, up to the sample picture.
bool ReadFontName(CRV_BitReader& reader, std::string& name) {
    (void)reader.ReadUInt32();
    const std::vector<std::uint8_t> bytes = reader.ReadBytes(reader.ReadByte());
    const std::string stored(bytes.begin(), bytes.end());
    (void)reader.ReadString8();
    name = TextToUtf8(stored);
    const bool is_sound = !name.empty() && IsCheckNumberOf(reader.ReadUInt32(), stored);
    (void)reader.ReadByte();
    return is_sound;
}

}  // namespace

bool CRV_VexoDigiFile::Open(const std::string& path, DigiFileKind kind) {
    constexpr std::int64_t kReserved = 26;  // bytes between the content's number and the directory
    if (!reader_.OpenFile(path)) return false;
    const std::string_view magic = MagicOf(kind);
    const std::vector<std::uint8_t> found = reader_.ReadBytes(magic.size());
    if (!std::ranges::equal(found, magic)) return false;
    (void)reader_.ReadUInt32();  // the version
    content_id_ = reader_.ReadUInt32();
    if (!reader_.Skip(kReserved)) return false;

    const std::uint64_t length = reader_.ReadUInt16();
    const std::uint64_t bodies = reader_.Position() + length;
    const int count = reader_.ReadUInt16();
    directory_.clear();
    for (int i = 0; i < count; ++i) {
        const std::uint8_t type = reader_.ReadByte();
        const std::uint64_t offset = reader_.ReadUInt32();
        if (!reader_.Skip(4)) return false;
        directory_.push_back({type, bodies + offset});
    }
    return true;
}

CRV_BitReader* CRV_VexoDigiFile::GoTo(Tag tag) {
    const auto entry = std::find_if(
        directory_.rbegin(), directory_.rend(),
        [tag](const Entry& one) { return one.type == static_cast<std::uint8_t>(tag); });
    const bool found =
        entry != directory_.rend() && reader_.Seek(static_cast<std::size_t>(entry->position));
    return found ? &reader_ : nullptr;
}

std::unique_ptr<CRV_VexoObject> ImportDigiContents(const std::string& path) {
    const UncountedEdits reading;
    CRV_VexoDigiFile file;
    if (!file.Open(path, DigiFileKind::Design)) return nullptr;
    CRV_BitReader* const reader = file.GoTo(CRV_VexoDigiFile::Tag::Contents);
    if (!reader) return nullptr;
    SamplePicture sample;
    (void)reader->ReadUInt32();  // the length of what follows up to the design
    (void)reader->ReadUInt32();
    std::string name = reader->ReadString8();
    if (!ReadSample(*reader, sample, false)) return nullptr;
    const bool is_group = reader->ReadUInt32() & 1;
    (void)reader->ReadUInt32();
    const auto kind = static_cast<ObjectKind>(reader->ReadByte());
    if (reader->ReadUInt32() == 0) return nullptr;
    std::unique_ptr<CRV_VexoObject> design = ReadDesign(*reader, is_group, kind);
    if (!design) return nullptr;
    design->name = std::move(name);
    design->AddDigiId(file.ContentId(), false);
    return design;
}

bool LoadDigiPatternImage(const std::string& path, CRV_Image& image, std::uint32_t* content_id) {
    CRV_VexoDigiFile file;
    if (!file.Open(path, DigiFileKind::Pattern)) return false;
    if (content_id) *content_id = file.ContentId();
    CRV_BitReader* const reader = file.GoTo(CRV_VexoDigiFile::Tag::Pattern);
    SamplePicture sample;
    if (!reader || !reader->Skip(4) || !ReadSample(*reader, sample, false)) return false;
    const int width = reader->ReadUInt16();
    const int height = reader->ReadUInt16();
    (void)reader->ReadByte();    // bits a pixel
    (void)reader->ReadUInt32();  // dots an inch
    const auto kind = static_cast<PictureKind>(reader->ReadByte());
    const auto data = ReadData(*reader);
    if (!data) return false;
    return kind == PictureKind::Pixels ? TakePixels(*data, width, height, image)
                                       : DecodePicture(kind, *data, image);
}

std::optional<DigiFont> LoadDigiFont(const std::string& path) {
    CRV_VexoDigiFile file;
    if (!file.Open(path, DigiFileKind::Font)) return std::nullopt;
    DigiFont font;
    font.content_id = file.ContentId();
    if (CRV_BitReader* const header = file.GoTo(CRV_VexoDigiFile::Tag::Header)) {
        (void)header->ReadString8();  // the title
        for (std::string& text : font.texts) text = header->ReadString8();
    }
    CRV_BitReader* const reader = file.GoTo(CRV_VexoDigiFile::Tag::Font);
    SamplePicture sample;
    if (!reader || !ReadFontName(*reader, font.name) || !ReadSample(*reader, sample, false))
        return std::nullopt;
    auto data = ReadData(*reader);
    if (!data) return std::nullopt;
    font.data = std::move(*data);
    return font;
}

std::optional<DigiFontSample> LoadDigiFontSample(const std::string& path) {
    CRV_VexoDigiFile file;
    if (!file.Open(path, DigiFileKind::Font)) return std::nullopt;
    CRV_BitReader* const reader = file.GoTo(CRV_VexoDigiFile::Tag::Font);
    DigiFontSample font;
    SamplePicture sample;
    if (!reader || !ReadFontName(*reader, font.name) || !ReadSample(*reader, sample, true))
        return std::nullopt;
    (void)DecodePicture(sample.kind, sample.bytes, font.picture);
    return font;
}

void EnterContentPackages() {
    SetFontPackageReader([](const std::string& path) -> std::optional<FontPackage> {
        auto font = LoadDigiFont(path);
        if (!font) return std::nullopt;
        return FontPackage{std::move(font->name), font->content_id, std::move(font->data)};
    });
    SetPatternPackageReader({[](const std::string& path) {
                                 CRV_VexoDigiFile file;
                                 return file.Open(path, DigiFileKind::Pattern) &&
                                        file.GoTo(CRV_VexoDigiFile::Tag::Pattern) != nullptr;
                             },
                             [](const std::string& path) -> std::optional<PatternPackage> {
                                 PatternPackage pattern;
                                 if (!LoadDigiPatternImage(path, pattern.picture, &pattern.id))
                                     return std::nullopt;
                                 return pattern;
                             }});
}
