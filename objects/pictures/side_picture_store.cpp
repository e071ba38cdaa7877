#include "objects/pictures/side_picture_store.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <random>
#include <utility>
#include <vector>

#include "document/project/image_temp_registry.h"
#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"
#include "foundation/files.h"
#include "foundation/memory_limit.h"
#include "foundation/special_folders.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "raster/jpeg_codec.h"
#include "raster/media_importer.h"
#include "raster/png_codec.h"

namespace {

constexpr double kThumbnailInches = 10;
constexpr int kThumbnailPixels = 720;
constexpr int kFineThumbnailPixels = 3000;  // of pictures that aren't large
constexpr int kFinestJpeg = 95;
constexpr double kMostDots = 1e9;

const char* PrefixOf(PictureUse use) {
    return use == PictureUse::OnPage ? "img" : "pat";
}

// The program's share in the files of one picture.
struct SideFiles {
    ImageTempReference picture, import_copy;
};

bool TakeShare(PictureUse use, SidePicture& picture) {
    CRV_VexoImageTempRegistry& registry =
        use == PictureUse::OnPage ? ImageTempRegistry() : PatternTempRegistry();
    auto files = std::make_shared<SideFiles>();
    files->picture =
        ImageTempReference(registry, picture.working_copy_path, picture.thumbnail_path);
    if (!files->picture.Holds()) return false;
    if (!picture.import_path.empty())
        files->import_copy = ImageTempReference(registry, picture.import_path, "");
    picture.files = std::move(files);
    return true;
}

// It need not outlive a power cut.
bool WriteFile(const std::string& path, std::span<const std::uint8_t> bytes) {
    const FileStream file = FileOpen(path, "wb");
    if (file && std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size() &&
        std::fflush(file.get()) == 0)
        return true;
    FileDeleteIfExists(path);
    return false;
}

std::string MakeName(PictureUse use, const char* part, const SidePicture& picture,
                     const char* ending) {
    return PathJoin(GetAssetsFolder(), std::string(PrefixOf(use)) + part +
                                           std::to_string(picture.sequence_number) + '_' +
                                           std::to_string(picture.random_number) + ending);
}

void TakeFreeNumbers(PictureUse use, SidePicture& picture, const char* ending) {
    static std::uint32_t next_number[2] = {1, 1};
    static std::minstd_rand random{std::random_device()()};
    do {
        picture.sequence_number = next_number[static_cast<std::size_t>(use)]++;
        picture.random_number = std::uniform_int_distribution<std::uint32_t>(1, 32768)(random);
        picture.working_copy_path = MakeName(use, "_", picture, ending);
    } while (FileExists(picture.working_copy_path));
}

// A picture that is large on paper, or very fine, gets a smaller one for the mat. `shows_itself` is
// false for a file that looks otherwise here than elsewhere.
bool MakeThumbnail(PictureUse use, SidePicture& picture, const CRV_Image& image,
                   bool shows_itself) {
    picture.thumbnail_path = picture.working_copy_path;
    picture.thumbnail_width = static_cast<int>(picture.width);
    picture.thumbnail_height = static_cast<int>(picture.height);
    const bool is_large = picture.width > kThumbnailInches * picture.dpi_x ||
                          picture.height > kThumbnailInches * picture.dpi_y;
    const int longest_side = is_large ? kThumbnailPixels : kFineThumbnailPixels;
    if (shows_itself && std::max(picture.width, picture.height) <= longest_side) return true;
    const CRV_Image thumbnail = image.Reduced(longest_side);
    picture.thumbnail_path = MakeName(use, "_", picture, "_th.png");
    picture.thumbnail_width = thumbnail.width;
    picture.thumbnail_height = thumbnail.height;
    return WriteFile(picture.thumbnail_path, EncodePngMemory(thumbnail, PngPacking::Quick));
}

// The bytes are those of the decoded image. It may be smaller than the whole picture, but not than
// a thumbnail.
std::optional<SidePicture> Store(PictureUse use, std::span<const std::uint8_t> bytes,
                                 PictureFormat format, const CRV_Image& image, CRV_IntPoint whole,
                                 bool import_copy) {
    if (bytes.empty() || image.IsEmpty()) return std::nullopt;
    SidePicture picture;
    picture.format = format;
    picture.width = whole.x;
    picture.height = whole.y;
    picture.dpi_x = std::max(1, image.horizontal_resolution);
    picture.dpi_y = std::max(1, image.vertical_resolution);
    const char* const ending = format == PictureFormat::Jpeg ? ".jpg" : ".png";
    TakeFreeNumbers(use, picture, ending);
    if (!WriteFile(picture.working_copy_path, bytes)) return std::nullopt;
    if (!MakeThumbnail(use, picture, image, !PngHasBackground(bytes))) {
        FileDeleteIfExists(picture.working_copy_path);
        return std::nullopt;
    }
    if (import_copy) {
        picture.import_path = MakeName(use, "_import_", picture, ending);
        // It never changes, so one place on the disk does for both.
        std::error_code error;
        std::filesystem::create_hard_link(picture.working_copy_path, picture.import_path, error);
        if (error && !WriteFile(picture.import_path, bytes)) picture.import_path.clear();
    }
    if (!TakeShare(use, picture)) return std::nullopt;
    return picture;
}

bool Decode(std::span<const std::uint8_t> bytes, PictureFormat format, CRV_Image& image,
            std::int64_t most_pixels = kMaxImagePixels) {
    if (format == PictureFormat::Jpeg) return DecodeJpegMemory(bytes, image);
    CRV_ImagePng png;
    png.horizontal_resolution = image.horizontal_resolution;
    png.vertical_resolution = image.vertical_resolution;
    if (!DecodePngMemory(bytes, png, most_pixels)) return false;
    image = std::move(png);
    return true;
}

struct StoredPicture {
    CRV_Image image;  // the resolution is known before the pixels
    std::vector<std::uint8_t> bytes;
    // What a project holds was let in once, however small it was packed.
    std::int64_t most_pixels = kMaxImagePixels;
};

// Some files call a JPEG a PNG.
std::optional<SidePicture> StoreAnyFormat(PictureUse use, StoredPicture& stored, bool import_copy) {
    CRV_Image& image = stored.image;
    CRV_IntPoint whole;
    if (DecodeJpegReduced(stored.bytes, kThumbnailPixels, image, whole))
        return Store(use, stored.bytes, PictureFormat::Jpeg, image, whole, import_copy);
    if (!Decode(stored.bytes, PictureFormat::Png, image, stored.most_pixels)) return std::nullopt;
    return Store(use, stored.bytes, PictureFormat::Png, image, {image.width, image.height},
                 import_copy);
}

double StoredLength(const CRV_XmlNodeHandle& element, const char* name) {
    const double length = XmlNodeGetDouble(XmlAttributesFind(element, name), 1);
    return length >= 1 && length <= kMaxImagePixels ? std::trunc(length) : 1;
}

int StoredResolution(const CRV_XmlNodeHandle& element, const char* name) {
    const int dpi = XmlNodeGetInt(XmlAttributesFind(element, name));
    return dpi >= 1 && dpi <= 1'000'000 ? dpi : 72;
}

// The text comes from a snapshot and names side files in the folder. Those of a crashed program are
// copied, since its folder will go.
std::optional<SidePicture> FindSideFiles(PictureUse use, const CRV_XmlNodeHandle& element,
                                         const std::string& folder, SidePicture picture) {
    const auto inside = [&](const char* name) {
        const std::string path = XmlNodeGetValueStd(XmlAttributesFind(element, name));
        const auto found = PathInsideFolder(folder, PathGetFileName(path));
        return found && *found == path && FileExists(path) ? path : std::string();
    };
    picture.working_copy_path = inside("img_src_tmp");
    picture.thumbnail_path = inside("thumb_src");
    picture.import_path = inside(use == PictureUse::OnPage ? "img_src2" : "img_srci");
    picture.sequence_number = XmlNodeGetUInt(XmlAttributesFind(element, "img_data_id"));
    picture.random_number = XmlNodeGetUInt(XmlAttributesFind(element, "img_data_id2"));
    picture.thumbnail_width = static_cast<int>(StoredLength(element, "img_th_w"));
    picture.thumbnail_height = static_cast<int>(StoredLength(element, "img_th_h"));
    picture.format = PathHasExtension(picture.working_copy_path, "jpg") ? PictureFormat::Jpeg
                                                                        : PictureFormat::Png;
    if (folder == GetAssetsFolder())
        return TakeShare(use, picture) ? std::optional(picture) : std::nullopt;

    StoredPicture stored;
    stored.image.horizontal_resolution = picture.dpi_x;
    stored.image.vertical_resolution = picture.dpi_y;
    stored.bytes = FileReadAll(picture.working_copy_path).value_or(std::vector<std::uint8_t>{});
    return StoreAnyFormat(use, stored, !picture.import_path.empty());
}

// Files of the first version hold bare rows of pixels.
std::optional<SidePicture> ReadBarePixels(PictureUse use, const CRV_XmlNodeHandle& element,
                                          const SidePicture& size) {
    const auto rows = XmlNodeGetBase64(XmlAttributesFind(element, "img_data"));
    const int depth = XmlNodeGetInt(XmlAttributesFind(element, "img_d"));
    CRV_Image image;
    if (!rows || size.width * size.height * (depth / 8) != static_cast<double>(rows->size()) ||
        !image.SetPixels(depth, static_cast<int>(size.width), static_cast<int>(size.height), *rows))
        return std::nullopt;
    return SidePictureFromImage(use, image, true);
}

// What the file really is; none when it can't be read.
std::optional<MediaKind> ReadPicture(const std::string& path, CRV_Image& picture) {
    const CRV_MediaImporterRegistry* const registry = GetMediaImporterRegistry();
    // Reading a device or a pipe might never end.
    std::error_code error;
    if (!registry || !std::filesystem::is_regular_file(path, error)) return std::nullopt;
    const auto importer = FindMediaImporter(*registry, path);
    if (!importer || !importer->Load(path) || !importer->TakePicture(picture)) return std::nullopt;
    return importer->Kind();
}

}  // namespace

bool PictureReadFile(const std::string& path, CRV_Image& picture) {
    return ReadWithinMemory([&] { return ReadPicture(path, picture).has_value(); });
}

std::optional<SidePicture> SidePictureFromFile(PictureUse use, const std::string& path,
                                               ImageTurn* turn, CRV_Image* pixels) {
    CRV_Image image;
    const std::optional<MediaKind> kind = ReadPicture(path, image);
    if (!kind) return std::nullopt;
    const bool is_jpeg = kind == MediaKind::Jpeg;
    const bool keeps_bytes =
        (is_jpeg || kind == MediaKind::Png) && (turn != nullptr || image.turn == ImageTurn{});
    if (turn != nullptr)
        *turn = image.turn;
    else
        image.TurnUpright();
    auto bytes = keeps_bytes ? FileReadAll(path)
                 : is_jpeg   ? std::optional(EncodeJpegMemory(image, kFinestJpeg))
                             : std::optional(EncodePngMemory(image, PngPacking::Quick));
    if (!bytes) return std::nullopt;
    if (!is_jpeg) PngDropBackground(*bytes);
    auto picture = Store(use, *bytes, is_jpeg ? PictureFormat::Jpeg : PictureFormat::Png, image,
                         {image.width, image.height}, false);
    if (pixels != nullptr) *pixels = std::move(image);
    return picture;
}

std::optional<SidePicture> SidePictureFromImage(PictureUse use, const CRV_Image& picture,
                                                bool import_copy) {
    return Store(use, EncodePngMemory(picture, PngPacking::Quick), PictureFormat::Png, picture,
                 {picture.width, picture.height}, import_copy);
}

void SidePictureWriteRecord(const SidePicture& picture, CRV_BitStream& stream,
                            PictureSizeBits size_bits) {
    const auto bytes = FileReadAll(picture.working_copy_path).value_or(std::vector<std::uint8_t>{});
    for (const double length : {picture.width, picture.height}) {
        const double pixels = bytes.empty() ? 0 : length;
        if (size_bits == PictureSizeBits::Short)
            stream.WriteUInt16(static_cast<std::uint16_t>(std::min(pixels, 65535.0)));
        else
            stream.WriteUInt32(static_cast<std::uint32_t>(pixels));
    }
    stream.WriteByte(static_cast<std::uint8_t>(picture.format));
    stream.WriteUInt32(static_cast<std::uint32_t>(bytes.size()));
    stream.Append(bytes);
}

bool SidePictureReadRecord(PictureUse use, CRV_BitReader& reader, PictureSizeBits size_bits,
                           SidePicture& picture) {
    // The picture itself tells its size.
    for (int side = 0; side < 2; ++side)
        (void)(size_bits == PictureSizeBits::Short ? reader.ReadUInt16() : reader.ReadUInt32());
    const std::uint8_t format = reader.ReadByte();
    const std::uint32_t length = reader.ReadUInt32();
    StoredPicture stored{{}, reader.ReadBytes(length), MostPixelsFrom(length)};
    if (stored.bytes.size() != length) return false;
    PngDropBackground(stored.bytes);
    if (format != 0)
        if (auto read = StoreAnyFormat(use, stored, false)) picture = std::move(*read);
    return true;
}

bool SidePictureLoad(const SidePicture& picture, CRV_Image& image, std::optional<CRV_Point> dots) {
    const auto bytes = FileReadAll(picture.working_copy_path);
    if (!bytes || !dots || picture.format != PictureFormat::Jpeg)
        return bytes && Decode(*bytes, picture.format, image);
    const double share = std::max(dots->x / picture.width, dots->y / picture.height);
    const double least = std::ceil(2 * share * std::max(picture.width, picture.height));
    CRV_IntPoint whole;
    return DecodeJpegReduced(*bytes, static_cast<int>(std::min(kMostDots, least)), image, whole);
}

void SidePictureWriteSize(const SidePicture& picture, CRV_XmlWriter& writer) {
    writer.WriteAttribute("img_w", picture.width)
        .WriteAttribute("img_h", picture.height)
        .WriteAttribute("img_dpix", picture.dpi_x)
        .WriteAttribute("img_dpiy", picture.dpi_y);
}

void SidePictureWriteNumbers(const SidePicture& picture, CRV_XmlWriter& writer) {
    writer.WriteAttribute("img_data_id", picture.sequence_number)
        .WriteAttribute("img_data_id2", picture.random_number)
        .WriteAttribute("img_th_w", picture.thumbnail_width)
        .WriteAttribute("img_th_h", picture.thumbnail_height);
}

void SidePictureWriteData(const SidePicture& picture, CRV_XmlWriter& writer) {
    const auto bytes = FileReadAll(picture.working_copy_path);
    writer.WriteAttribute("img_data_type", picture.format == PictureFormat::Jpeg ? "jpg" : "png")
        .WriteAttribute("img_data_sz", bytes ? bytes->size() : 0);
    if (!bytes) return;
    writer.WriteText(" img_data=\"");
    writer.WriteBase64(*bytes);
    writer.WriteText("\"");
}

SidePicture SidePictureReadXml(PictureUse use, const CRV_XmlNodeHandle& element,
                               const std::string& source_path,
                               const std::string& side_file_folder) {
    SidePicture lost;
    lost.width = StoredLength(element, "img_w");
    lost.height = StoredLength(element, "img_h");
    if (XmlAttributesFind(element, "img_src"))
        return ReadBarePixels(use, element, lost).value_or(lost);
    lost.dpi_x = StoredResolution(element, "img_dpix");
    lost.dpi_y = StoredResolution(element, "img_dpiy");
    if (!side_file_folder.empty())
        return FindSideFiles(use, element, side_file_folder, lost).value_or(lost);

    StoredPicture stored;
    stored.image.horizontal_resolution = lost.dpi_x;
    stored.image.vertical_resolution = lost.dpi_y;
    if (auto bytes = XmlNodeGetBase64(XmlAttributesFind(element, "img_data")))
        stored.bytes = std::move(*bytes);
    std::optional<SidePicture> picture = StoreAnyFormat(use, stored, true);
    // It lies as it was placed, whatever its file says now.
    ImageTurn turn;
    if (!picture) picture = SidePictureFromFile(use, source_path, &turn);
    return picture.value_or(lost);
}
