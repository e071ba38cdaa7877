#include "objects/pictures/side_picture_store.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <map>
#include <random>
#include <utility>
#include <vector>

#include "document/page/page_drawing.h"
#include "document/project/project_xml_context.h"
#include "foundation/base64.h"
#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"
#include "foundation/files.h"
#include "foundation/memory_limit.h"
#include "foundation/special_folders.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "objects/pictures/side_picture_files.h"
#include "raster/jpeg_codec.h"
#include "raster/media_importer.h"
#include "raster/png_codec.h"

namespace {

constexpr double kThumbnailInches = 10;
constexpr int kThumbnailPixels = 720;
constexpr int kFineThumbnailPixels = 3000;  // of pictures that aren't large
constexpr int kFinestJpeg = 95;
constexpr double kMostDots = 1e9;
constexpr int kWholePicture = static_cast<int>(kMostDots);
constexpr int kMostOpenFiles = 500;  // so that the program can open others, too

int write_error = 0;

const char* PrefixOf(PictureUse use) {
    return use == PictureUse::OnPage ? "img" : "pat";
}

// The pictures of the running program, by their working copies.
std::map<std::string, std::weak_ptr<SidePictureFiles>>& OpenPictures() {
    static std::map<std::string, std::weak_ptr<SidePictureFiles>> pictures;
    return pictures;
}

std::optional<SidePicture> FindOpenPicture(const std::string& working_copy_path) {
    const auto found = OpenPictures().find(working_copy_path);
    auto files = found == OpenPictures().end() ? nullptr : found->second.lock();
    if (!files) return std::nullopt;
    SidePicture picture = files->record;
    picture.files = std::move(files);
    return picture;
}

std::size_t DigestOf(std::span<const std::uint8_t> bytes) {
    return std::hash<std::string_view>{}(
        {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

// One with the same bytes, which needn't lie on the disk again.
std::optional<SidePicture> FindSamePicture(PictureUse use, std::span<const std::uint8_t> bytes,
                                           const SidePicture& picture, bool import_copy) {
    const std::size_t digest = DigestOf(bytes);
    for (const auto& [path, entry] : OpenPictures()) {
        const auto files = entry.lock();
        if (!files || files->use != use || files->digest != digest) continue;
        const SidePicture& other = files->record;
        if (other.dpi_x != picture.dpi_x || other.dpi_y != picture.dpi_y ||
            other.import_path.empty() == import_copy || other.thumbnail_width == 0)
            continue;
        std::optional<SidePicture> same = FindOpenPicture(path);
        const auto its_bytes = SidePictureReadBytes(*same);
        if (its_bytes && std::ranges::equal(*its_bytes, bytes)) return same;
    }
    return std::nullopt;
}

bool TakeShare(PictureUse use, SidePicture& picture) {
    CRV_VexoImageTempRegistry& registry =
        use == PictureUse::OnPage ? ImageTempRegistry() : PatternTempRegistry();
    auto files = std::make_shared<SidePictureFiles>();
    files->use = use;
    files->picture =
        ImageTempReference(registry, picture.working_copy_path, picture.thumbnail_path);
    if (!files->picture.Holds()) return false;
    if (!picture.import_path.empty())
        files->import_copy = ImageTempReference(registry, picture.import_path, "");
    std::error_code error;
    files->size = std::filesystem::file_size(picture.working_copy_path, error);
    files->working_copy = FileOpen(picture.working_copy_path, "rbe");
    if (files->working_copy && fileno(files->working_copy.get()) > kMostOpenFiles)
        files->working_copy.reset();
    files->record = picture;
    std::erase_if(OpenPictures(), [](const auto& entry) { return entry.second.expired(); });
    OpenPictures()[picture.working_copy_path] = files;
    picture.files = std::move(files);
    return true;
}

// It need not outlive a power cut.
bool WriteFile(const std::string& path, std::span<const std::uint8_t> bytes) {
    errno = 0;
    const FileStream file = FileOpen(path, "wb");
    if (file && std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size() &&
        std::fflush(file.get()) == 0)
        return true;
    write_error = errno != 0 ? errno : EIO;
    FileDeleteIfExists(path);
    return false;
}

// The same bytes under one more name. They never change, so one place on the disk does for both.
bool CopyFile(const std::string& from, const std::string& to) {
    std::error_code error;
    std::filesystem::create_hard_link(from, to, error);
    if (!error) return true;
    const auto bytes = FileReadAll(from);
    if (!bytes) write_error = ENOENT;
    return bytes && WriteFile(to, *bytes);
}

std::string MakeName(PictureUse use, const char* part, const SidePicture& picture,
                     const char* ending) {
    return PathJoin(GetAssetsFolder(), std::string(PrefixOf(use)) + part +
                                           std::to_string(picture.sequence_number) + '_' +
                                           std::to_string(picture.random_number) + ending);
}

const char* EndingOf(PictureFormat format) {
    return format == PictureFormat::Jpeg ? ".jpg" : ".png";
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

// A pattern that is large on paper, or very fine, gets a smaller one for the mat. `shows_itself` is
// false for a file that looks otherwise here than elsewhere. Without room for it on the disk the
// picture itself is read in its place.
void MakeThumbnail(PictureUse use, SidePicture& picture, const CRV_Image& image,
                   bool shows_itself) {
    picture.thumbnail_path = picture.working_copy_path;
    picture.thumbnail_width = static_cast<int>(picture.width);
    picture.thumbnail_height = static_cast<int>(picture.height);
    if (use == PictureUse::OnPage) return;  // the mat shows it as fine as it needs it
    const bool is_large = picture.width > kThumbnailInches * picture.dpi_x ||
                          picture.height > kThumbnailInches * picture.dpi_y;
    const int longest_side = is_large ? kThumbnailPixels : kFineThumbnailPixels;
    if (shows_itself && std::max(picture.width, picture.height) <= longest_side) return;
    const CRV_Image thumbnail = image.Reduced(longest_side);
    picture.thumbnail_path = MakeName(use, "_", picture, "_th.png");
    picture.thumbnail_width = thumbnail.width;
    picture.thumbnail_height = thumbnail.height;
    if (!WriteFile(picture.thumbnail_path, EncodePngMemory(thumbnail, PngPacking::Quick)))
        picture.thumbnail_path.clear();
}

// The bytes are those of the decoded image. It may be smaller than the whole picture, but not than
// a thumbnail; one on a page needs no pixels.
std::optional<SidePicture> Store(PictureUse use, std::span<const std::uint8_t> bytes,
                                 PictureFormat format, const CRV_Image& image, CRV_IntPoint whole,
                                 bool import_copy) {
    if (bytes.empty() || (use == PictureUse::Pattern && image.IsEmpty())) return std::nullopt;
    SidePicture picture;
    picture.format = format;
    picture.width = whole.x;
    picture.height = whole.y;
    picture.dpi_x = std::max(1, image.horizontal_resolution);
    picture.dpi_y = std::max(1, image.vertical_resolution);
    if (auto same = FindSamePicture(use, bytes, picture, import_copy)) return same;
    const char* const ending = EndingOf(format);
    TakeFreeNumbers(use, picture, ending);
    if (!WriteFile(picture.working_copy_path, bytes)) return std::nullopt;
    MakeThumbnail(use, picture, image, !PngHasBackground(bytes));
    if (import_copy) {
        picture.import_path = MakeName(use, "_import_", picture, ending);
        if (!CopyFile(picture.working_copy_path, picture.import_path)) picture.import_path.clear();
    }
    if (!TakeShare(use, picture)) return std::nullopt;
    picture.files->digest = DigestOf(bytes);
    write_error = 0;  // what is missing beside the picture does no harm
    return picture;
}

bool DecodePng(std::span<const std::uint8_t> bytes, CRV_Image& image, std::int64_t most_pixels) {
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
    if (use == PictureUse::OnPage) {
        // Its pixels are read when it is shown.
        if (JpegIsWhole(stored.bytes, whole))
            return Store(use, stored.bytes, PictureFormat::Jpeg, image, whole, import_copy);
        if (PngIsWhole(stored.bytes, whole, stored.most_pixels))
            return Store(use, stored.bytes, PictureFormat::Png, image, whole, import_copy);
    }
    if (DecodeJpegReduced(stored.bytes, kThumbnailPixels, image, whole))
        return Store(use, stored.bytes, PictureFormat::Jpeg, image, whole, import_copy);
    if (!DecodePng(stored.bytes, image, stored.most_pixels)) return std::nullopt;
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

// Side files of a crashed program. They stay in its folder until all of its work is back. ENOENT is
// left for those that are gone from there.
SidePicture TakeOver(PictureUse use, const SidePicture& left, ProjectPictures& pictures) {
    // Another page may have brought it along.
    for (const auto& files : OpenSidePictures())
        if (files->left_copy == left.working_copy_path && files->record.dpi_x == left.dpi_x &&
            files->record.dpi_y == left.dpi_y)
            return *FindOpenPicture(files->record.working_copy_path);
    SidePicture picture = left;
    const char* const ending = EndingOf(left.format);
    TakeFreeNumbers(use, picture, ending);
    write_error = 0;
    if (!CopyFile(left.working_copy_path, picture.working_copy_path)) {
        if (FileExists(left.working_copy_path))
            pictures.error = write_error == ENOENT ? EIO : write_error;
        else if (pictures.error == 0)
            pictures.error = ENOENT;
        return picture;
    }
    const auto take = [&](std::string& path, const char* part, const char* its_ending) {
        if (path.empty()) return;
        const std::string from = std::exchange(path, MakeName(use, part, picture, its_ending));
        if (!CopyFile(from, path)) path.clear();
    };
    if (left.thumbnail_path == left.working_copy_path)
        picture.thumbnail_path = picture.working_copy_path;
    else
        take(picture.thumbnail_path, "_", "_th.png");
    take(picture.import_path, "_import_", ending);
    if (TakeShare(use, picture))
        picture.files->left_copy = left.working_copy_path;
    else
        pictures.error = EIO;
    return picture;
}

// The text comes from a snapshot and names side files in the folder.
SidePicture FindSideFiles(PictureUse use, const CRV_XmlNodeHandle& element,
                          const std::string& folder, SidePicture picture,
                          ProjectPictures& pictures) {
    // By their names: the home folder may have got another path since.
    const auto inside = [&](const char* name) {
        const std::string path = XmlNodeGetValueStd(XmlAttributesFind(element, name));
        return PathInsideFolder(folder, PathGetFileName(path)).value_or("");
    };
    const auto existing = [&](const char* name) {
        const std::string path = inside(name);
        return FileExists(path) ? path : std::string();
    };
    picture.working_copy_path = inside("img_src_tmp");
    if (picture.working_copy_path.empty()) return picture;
    if (const auto open = FindOpenPicture(picture.working_copy_path)) return *open;
    picture.thumbnail_path = existing("thumb_src");
    picture.import_path = existing(use == PictureUse::OnPage ? "img_src2" : "img_srci");
    picture.sequence_number = XmlNodeGetUInt(XmlAttributesFind(element, "img_data_id"));
    picture.random_number = XmlNodeGetUInt(XmlAttributesFind(element, "img_data_id2"));
    picture.thumbnail_width = static_cast<int>(StoredLength(element, "img_th_w"));
    picture.thumbnail_height = static_cast<int>(StoredLength(element, "img_th_h"));
    picture.format = PathHasExtension(picture.working_copy_path, "jpg") ? PictureFormat::Jpeg
                                                                        : PictureFormat::Png;
    if (folder == GetAssetsFolder()) {
        if (!TakeShare(use, picture)) pictures.error = ENOENT;
        return picture;
    }
    const auto [known, is_new] =
        pictures.read.try_emplace({use, picture.dpi_x, picture.dpi_y,
                                   XmlNodeGetValue(XmlAttributesFind(element, "img_src_tmp"))});
    if (is_new) known->second = TakeOver(use, picture, pictures);
    return known->second;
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

// The Base64 text of a picture, which may stand in an element before this one.
std::string_view FindData(PictureUse use, const CRV_XmlNodeHandle& element,
                          ProjectPictures& pictures) {
    const std::string_view data = XmlNodeGetValue(XmlAttributesFind(element, "img_data"));
    const bool is_lost = XmlNodeGetUInt(XmlAttributesFind(element, "img_data_sz")) == 0;
    if (data.empty() && is_lost) return data;
    std::string_view& named =
        pictures.texts[{use, XmlNodeGetUInt(XmlAttributesFind(element, "img_data_id")),
                        XmlNodeGetUInt(XmlAttributesFind(element, "img_data_id2"))}];
    if (!data.empty()) named = data;
    return named;
}

// Bytes that can't be read as a picture, now or ever, are saved again as they came.
std::optional<SidePicture> KeepUnread(PictureUse use, std::span<const std::uint8_t> bytes,
                                      SidePicture picture) {
    if (bytes.empty()) return std::nullopt;
    TakeFreeNumbers(use, picture, EndingOf(picture.format));
    picture.thumbnail_width = picture.thumbnail_height = 0;
    if (!WriteFile(picture.working_copy_path, bytes) || !TakeShare(use, picture))
        return std::nullopt;
    return picture;
}

// None when there is no room for what is there.
std::optional<SidePicture> ReadData(PictureUse use, std::string_view data, const SidePicture& size,
                                    const std::string& source_path) {
    StoredPicture stored;
    stored.image.horizontal_resolution = size.dpi_x;
    stored.image.vertical_resolution = size.dpi_y;
    stored.bytes = Base64Decode(data);
    write_error = 0;
    std::optional<SidePicture> picture = StoreAnyFormat(use, stored, true);
    // It lies as it was placed, whatever its file says now.
    ImageTurn turn;
    if (!picture && write_error == 0) picture = SidePictureFromFile(use, source_path, &turn);
    if (!picture && write_error == 0) picture = KeepUnread(use, stored.bytes, size);
    return picture;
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

int SidePictureWriteError() {
    return write_error;
}

std::optional<SidePicture> SidePictureFromFile(PictureUse use, const std::string& path,
                                               ImageTurn* turn, CRV_Image* pixels) {
    write_error = 0;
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
    write_error = 0;
    return Store(use, EncodePngMemory(picture, PngPacking::Quick), PictureFormat::Png, picture,
                 {picture.width, picture.height}, import_copy);
}

void SidePictureWriteRecord(const SidePicture& picture, CRV_BitStream& stream,
                            PictureSizeBits size_bits) {
    const auto bytes = SidePictureReadBytes(picture).value_or(std::vector<std::uint8_t>{});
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

std::optional<std::vector<std::uint8_t>> SidePictureReadBytes(const SidePicture& picture) {
    const SidePictureFiles* const files = picture.files.get();
    if (!files) return std::nullopt;
    const std::string path =
        files->working_copy ? "/proc/self/fd/" + std::to_string(fileno(files->working_copy.get()))
                            : picture.working_copy_path;
    auto bytes = FileReadAll(path);
    if (!bytes || bytes->size() != files->size) return std::nullopt;
    return bytes;
}

bool SidePicturesRestoreFiles() {
    (void)GetAssetsFolder();  // is made anew
    bool all_written = true;
    for (const auto& files : OpenSidePictures()) {
        const std::string& path = files->record.working_copy_path;
        const auto bytes =
            FileExists(path) ? std::nullopt : SidePictureReadBytes(*FindOpenPicture(path));
        if (bytes && !WriteFile(path, *bytes)) all_written = false;
    }
    return all_written;
}

bool SidePictureLoadThumbnail(const SidePicture& picture, CRV_Image& image) {
    if (picture.thumbnail_width == 0) return false;
    if (PictureReadFile(picture.thumbnail_path, image)) return true;
    return ReadWithinMemory([&] {
        if (!SidePictureLoad(picture, image)) return false;
        image = image.Reduced(std::max(picture.thumbnail_width, picture.thumbnail_height));
        return true;
    });
}

namespace {

// What the longer side must have at least.
int LeastSide(CRV_Point size, CRV_Point dots) {
    const double share = std::max(dots.x / size.x, dots.y / size.y);
    const double least = std::ceil(2 * share * std::max(size.x, size.y));
    return static_cast<int>(std::min(kMostDots, least));
}

}  // namespace

bool SidePictureDecode(std::span<const std::uint8_t> bytes, PictureFormat format, int least_side,
                       CRV_Image& image) {
    CRV_IntPoint whole;
    return format == PictureFormat::Jpeg
               ? DecodeJpegReduced(bytes, least_side, image, whole)
               : DecodePngReduced(bytes, least_side, image, whole, kMaxImagePixels);
}

bool SidePictureLoad(const SidePicture& picture, CRV_Image& image, std::optional<CRV_Point> dots) {
    const auto bytes = SidePictureReadBytes(picture);
    if (!bytes && !picture.working_copy_path.empty()) PageDrawing::NoteMissingPicture();
    const int least_side = dots ? LeastSide({picture.width, picture.height}, *dots) : kWholePicture;
    return bytes && SidePictureDecode(*bytes, picture.format, least_side, image);
}

std::vector<std::shared_ptr<SidePictureFiles>> OpenSidePictures() {
    std::vector<std::shared_ptr<SidePictureFiles>> pictures;
    for (const auto& [path, entry] : OpenPictures())
        if (auto files = entry.lock()) pictures.push_back(std::move(files));
    return pictures;
}

int ReducedPictureSide(CRV_Point size, CRV_Point dots) {
    constexpr int kMostHalvings = 3;
    const int least = std::max(1, LeastSide(size, dots));
    int side = static_cast<int>(std::max(size.x, size.y));
    for (int i = 0; i < kMostHalvings && side / 2 >= least; ++i) side /= 2;
    return side;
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

void SidePictureWriteData(const SidePicture& picture, CRV_XmlWriter& writer,
                          ProjectPictures& pictures) {
    writer.WriteAttribute("img_data_type", picture.format == PictureFormat::Jpeg ? "jpg" : "png");
    const auto known = pictures.written.find(picture.working_copy_path);
    const bool is_repeated = known != pictures.written.end();
    if (is_repeated && (pictures.each_once || pictures.RepeatsMuch())) {
        writer.WriteAttribute("img_data_sz", known->second);
        return;
    }
    const auto bytes = SidePictureReadBytes(picture);
    writer.WriteAttribute("img_data_sz", bytes ? bytes->size() : 0);
    if (!bytes) {
        if (!picture.working_copy_path.empty()) pictures.error = ENOENT;
        return;
    }
    if (bytes->size() > ProjectPictures::kLargest) pictures.error = EFBIG;
    if (is_repeated)
        pictures.repeated += bytes->size();
    else
        pictures.written.emplace(picture.working_copy_path, bytes->size());
    writer.WriteText(" img_data=\"");
    writer.WriteBase64(*bytes);
    writer.WriteText("\"");
}

SidePicture SidePictureReadXml(PictureUse use, const CRV_XmlNodeHandle& element,
                               const std::string& source_path,
                               const CRV_VexoProjectXmlContext& context) {
    ProjectPictures& pictures = *context.pictures;
    SidePicture lost;
    lost.width = StoredLength(element, "img_w");
    lost.height = StoredLength(element, "img_h");
    std::optional<SidePicture> picture;
    if (XmlAttributesFind(element, "img_src")) {
        write_error = 0;
        picture = ReadBarePixels(use, element, lost);
    } else {
        lost.dpi_x = StoredResolution(element, "img_dpix");
        lost.dpi_y = StoredResolution(element, "img_dpiy");
        if (!context.side_file_folder.empty())
            return FindSideFiles(use, element, context.side_file_folder, lost, pictures);
        const std::string_view data = FindData(use, element, pictures);
        const auto known = pictures.read.find({use, lost.dpi_x, lost.dpi_y, data});
        if (known != pictures.read.end()) return known->second;
        picture = ReadData(use, data, lost, source_path);
        if (picture && !data.empty())
            pictures.read.try_emplace({use, lost.dpi_x, lost.dpi_y, data}, *picture);
    }
    if (picture) return *picture;
    if (write_error != 0) {
        pictures.error = write_error;
        TakeFreeNumbers(use, lost, EndingOf(lost.format));
    }
    return lost;
}
