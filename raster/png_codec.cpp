/*
 * Turns PNG bytes into pixels and back with libpng, and inspects or trims PNG files without
 * unpacking their pixels. A decode tests and cuts off the signature, lets ReadHeader check the
 * size and settle on 8-bit RGB or RGBA, then takes the pixels at once with ReadPixels or singly
 * with ReadRow. An error in libpng jumps out to RunWithEscape, and the method fails. Decoding
 * fills an image of its own and assigns it to the caller's at the end, so a failure leaves that
 * one as it was.
 */
#include "raster/png_codec.h"

#include <png.h>
#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <string_view>

#include "foundation/files.h"
#include "raster/escape.h"
#include "raster/exif_notes.h"

namespace {

constexpr std::size_t kSignatureBytes = 8;
constexpr double kScreenGamma = 2.2;
constexpr std::size_t kBestCompression = 1100;  // no packed byte gives more bytes than this

// libpng requires that its error handler doesn't return. The jump skips destructors, so code run
// inside RunWithEscape mustn't create objects that need one.
[[noreturn]] void JumpOut(png_structp png, png_const_charp /*message*/) {
    std::longjmp(*static_cast<std::jmp_buf*>(png_get_error_ptr(png)), 1);
}

void KeepQuiet(png_structp /*png*/, png_const_charp /*message*/) {}

// Owns the libpng structures for reading one picture. libpng keeps the addresses of escape_ and of
// this object, so it can be neither copied nor moved. The bytes are only viewed and have to
// outlive it. Width, Height and the reading methods need a successful ReadHeader first.
class PngDecoder {
public:
    PngDecoder(std::span<const std::uint8_t> bytes, std::int64_t most_pixels)
        : rest_(bytes), size_(bytes.size()), most_pixels_(static_cast<std::uint64_t>(most_pixels)) {
        png_ = png_create_read_struct(PNG_LIBPNG_VER_STRING, &escape_, JumpOut, KeepQuiet);
        info_ = png_ != nullptr ? png_create_info_struct(png_) : nullptr;
    }
    PngDecoder(const PngDecoder&) = delete;
    PngDecoder& operator=(const PngDecoder&) = delete;
    ~PngDecoder() { png_destroy_read_struct(&png_, &info_, nullptr); }

    // Reads the header into the image and chooses what becomes of the pixels.
    [[nodiscard]] bool ReadHeader(CRV_ImagePng& image) {
        // info_ is null when either structure couldn't be created, so this one test covers both.
        return info_ != nullptr && RunWithEscape(escape_, [&] {
                   png_set_read_fn(png_, this, Read);
                   // The callers have cut the signature off, and libpng would otherwise look for
                   // it in the data.
                   png_set_sig_bytes(png_, static_cast<int>(kSignatureBytes));
                   // Nobody reads these notes, and they could ask for more room than any picture.
                   static constexpr png_byte kNotes[] = "tEXt\0zTXt\0iTXt\0sPLT\0pCAL\0sCAL";
                   // Each name takes five bytes with its closing zero, the last one by the
                   // literal's own: 30 / 5 gives 6 names.
                   png_set_keep_unknown_chunks(png_, PNG_HANDLE_CHUNK_NEVER, kNotes,
                                               sizeof kNotes / 5);
                   png_read_info(png_, info_);
                   // This comes before the transformations, while the row size is still that of
                   // the file's own packed rows.
                   CheckSize();
                   ChooseTransformations(image);
                   // From here on libpng describes the pixels as they will be delivered, so the
                   // colour type and channels read below are those after the transformations.
                   png_read_update_info(png_, info_);
                   image.color_type = png_get_color_type(png_, info_);
                   image.interlace_method = png_get_interlace_type(png_, info_);
                   image.compression_method = png_get_compression_type(png_, info_);
                   image.filter_method = png_get_filter_type(png_, info_);
                   image.channels = png_get_channels(png_, info_);
                   constexpr double kMetresPerInch = 0.0254;
                   // libpng gives 0 when the file states no density in metres, and DecodePngMemory
                   // takes that as a sign to ask the Exif notes. 11811 dots a metre become
                   // 299.9994 an inch.
                   image.density = {png_get_x_pixels_per_meter(png_, info_) * kMetresPerInch,
                                    png_get_y_pixels_per_meter(png_, info_) * kMetresPerInch};
               });
    }

    [[nodiscard]] int Width() const { return static_cast<int>(png_get_image_width(png_, info_)); }
    [[nodiscard]] int Height() const { return static_cast<int>(png_get_image_height(png_, info_)); }

    [[nodiscard]] bool ReadPixels(std::vector<png_bytep>& rows) {
        return RunWithEscape(escape_, [&] {
            png_read_image(png_, rows.data());
            // Reads on to the end of the file, so that notes behind the pixels are known too and a
            // file cut off there fails.
            png_read_end(png_, info_);
        });
    }

    // Interlaced ones can only be read at once.
    [[nodiscard]] bool ComesInRows() const {
        return png_get_interlace_type(png_, info_) == PNG_INTERLACE_NONE;
    }
    // Gives the next row from the top, so rows can't be skipped or asked for again. The buffer
    // needs Width times the channels in bytes.
    [[nodiscard]] bool ReadRow(png_bytep row) {
        return RunWithEscape(escape_, [&] { png_read_row(png_, row, nullptr); });
    }

    // Known when the pixels were read.
    [[nodiscard]] ExifNotes GetNotes() const {
        png_bytep notes = nullptr;
        png_uint_32 size = 0;
        if (png_get_eXIf_1(png_, info_, &size, &notes) == 0) return {};
        // The bytes belong to libpng and go with the decoder.
        return ReadExifNotes({notes, size});
    }

private:
    static void Read(png_structp png, png_bytep to, std::size_t count) {
        auto& rest = static_cast<PngDecoder*>(png_get_io_ptr(png))->rest_;
        // png_error doesn't return, so the copy below stays within the data.
        if (count > rest.size()) png_error(png, "the data end too early");
        std::memcpy(to, rest.data(), count);
        rest = rest.subspan(count);
    }

    void CheckSize() {
        const std::uint64_t height = png_get_image_height(png_, info_);
        const std::uint64_t pixels = height * png_get_image_width(png_, info_);
        // Width and height fit in 31 bits each, so their product fits in 64. The second test
        // catches a small file that claims a huge picture: 20000 by 20000 in 24 bits is
        // 1,200,000,000 bytes, and divided by 1100 that asks for at least 1,090,909 bytes of file.
        const std::uint64_t packed = height * png_get_rowbytes(png_, info_);
        if (pixels > most_pixels_ || packed / kBestCompression > size_) {
            png_error(png_, "the picture is too large");
        }
    }

    // Brings each kind of PNG to 8 bits a channel, with three channels or, with alpha, four. Grey
    // becomes RGB, palette entries become their colours, and a transparent colour or palette entry
    // becomes alpha. The type and depth are those of the file, since libpng applies the
    // transformations only later.
    void ChooseTransformations(CRV_ImagePng& image) {
        const int type = png_get_color_type(png_, info_);
        const int depth = png_get_bit_depth(png_, info_);
        if (depth == 16) png_set_strip_16(png_);
        if (type == PNG_COLOR_TYPE_PALETTE) png_set_palette_to_rgb(png_);
        if (depth < 8) png_set_expand(png_);
        if (png_get_valid(png_, info_, PNG_INFO_tRNS) != 0) png_set_tRNS_to_alpha(png_);
        if ((type & PNG_COLOR_MASK_COLOR) == 0) png_set_gray_to_rgb(png_);

        png_color_16p background = nullptr;
        if (!image.stay_transparent && png_get_bKGD(png_, info_, &background) != 0) {
            // Blends the picture with its background and drops the alpha, so it comes out with
            // three channels. The 1 tells libpng that the colour is in the file's own format and
            // has to be expanded like the pixels.
            png_set_background(png_, background, PNG_BACKGROUND_GAMMA_FILE, 1, 1.0);
            const auto level = [&](png_uint_16 value) {
                if (depth == 16) return static_cast<std::uint8_t>(value >> 8);
                // Only small grey values need stretching: 5 in 4 bits becomes 5 * 255 / 15 = 85.
                // Palette colours have 8 bits already, however small their indices, and of 16 bits
                // the upper eight are kept.
                const bool small = depth < 8 && type == PNG_COLOR_TYPE_GRAY;
                return static_cast<std::uint8_t>(small ? value * 255 / ((1 << depth) - 1) : value);
            };
            image.background = {level(background->red), level(background->green),
                                level(background->blue)};
        }
        double gamma = 0;
        // A file gamma of 1 / 2.2 cancels out against the screen's and leaves the pixels alone;
        // without a stated gamma nothing is corrected.
        if (png_get_gAMA(png_, info_, &gamma) != 0) png_set_gamma(png_, kScreenGamma, gamma);
    }

    std::span<const std::uint8_t> rest_;
    std::size_t size_;
    std::uint64_t most_pixels_;
    std::jmp_buf escape_{};
    png_structp png_ = nullptr;
    png_infop info_ = nullptr;
};

bool IsPng(std::span<const std::uint8_t> bytes) {
    return bytes.size() >= kSignatureBytes && png_sig_cmp(bytes.data(), 0, kSignatureBytes) == 0;
}

// One of the notes before the pixels, with its length and its check number; empty without it.
std::span<const std::uint8_t> FindNote(std::span<const std::uint8_t> bytes, std::string_view name) {
    // Four bytes each for the length, the name and the check number. With its 13 bytes of data the
    // header note takes 25, so the next one starts at 8 + 25 = 33.
    constexpr std::size_t kFrame = 12;
    if (!IsPng(bytes)) return {};
    std::size_t at = kSignatureBytes;
    while (bytes.size() >= at + kFrame) {
        const std::size_t length = png_get_uint_32(&bytes[at]);
        const std::string_view found(reinterpret_cast<const char*>(&bytes[at + 4]), 4);
        // The loop's condition keeps the subtraction from going below zero. A length beyond the
        // end stops the search, so a returned note lies wholly within the bytes.
        if (found == "IDAT" || bytes.size() - at - kFrame < length) break;
        if (found == name) return bytes.subspan(at, length + kFrame);
        at += length + kFrame;
    }
    return {};
}

void DropNote(std::vector<std::uint8_t>& bytes, std::string_view name) {
    const auto note = FindNote(bytes, name);
    // Without a note the range is empty and nothing is erased. The others stay valid, since each
    // has its own check number and none holds a position.
    const auto first = bytes.begin() + (note.empty() ? 0 : note.data() - bytes.data());
    bytes.erase(first, first + std::ssize(note));
}

bool HasAlpha(std::span<const std::uint8_t> bytes) {
    // The length and name take 8 bytes, the width and height 8 and the depth 1, which puts the
    // colour type at 17.
    constexpr std::size_t kColorType = 17;
    const auto header = FindNote(bytes, "IHDR");
    return (header.size() > kColorType && (header[kColorType] & PNG_COLOR_MASK_ALPHA) != 0) ||
           !FindNote(bytes, "tRNS").empty();
}

// What can't be seen has no colour either.
void BlackenTransparent(CRV_Image& image) {
    // Needs four bytes a pixel; the caller checks the channels first.
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
        if (image.pixels[i + 3] == 0) std::fill_n(&image.pixels[i], 3, std::uint8_t{0});
    }
}

// Writes one picture into `bytes`, then is used up. After a failure `bytes` may hold the beginning
// of a file, so it counts only when Encode gave true. As with the decoder, libpng keeps addresses
// inside it, which rules out copies.
class PngEncoder {
public:
    PngEncoder() {
        png_ = png_create_write_struct(PNG_LIBPNG_VER_STRING, &escape_, JumpOut, KeepQuiet);
        info_ = png_ != nullptr ? png_create_info_struct(png_) : nullptr;
    }
    PngEncoder(const PngEncoder&) = delete;
    PngEncoder& operator=(const PngEncoder&) = delete;
    ~PngEncoder() { png_destroy_write_struct(&png_, &info_); }

    [[nodiscard]] bool Encode(int width, int height, int bits_per_pixel, const std::uint8_t* pixels,
                              PngPacking packing) {
        const int type = bits_per_pixel == 32 ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB;
        const std::size_t row_bytes =
            static_cast<std::size_t>(width) * static_cast<std::size_t>(bits_per_pixel / 8);
        return info_ != nullptr && RunWithEscape(escape_, [&] {
                   // Writing to memory leaves nothing to flush.
                   png_set_write_fn(png_, &bytes, Append, [](png_structp) {});
                   png_set_IHDR(png_, info_, static_cast<png_uint_32>(width),
                                static_cast<png_uint_32>(height), 8, type, PNG_INTERLACE_NONE,
                                PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
                   // Trades size for speed: the lowest compression level, and one fixed filter so
                   // that libpng needn't try several on each row.
                   if (packing == PngPacking::Quick) {
                       png_set_compression_level(png_, 1);
                       png_set_filter(png_, PNG_FILTER_TYPE_BASE, PNG_FILTER_SUB);
                   }
                   png_write_info(png_, info_);
                   for (int y = 0; y < height; ++y) {
                       png_write_row(png_, pixels + static_cast<std::size_t>(y) * row_bytes);
                   }
                   png_write_end(png_, info_);
               });
    }

    std::vector<std::uint8_t> bytes;

private:
    static void Append(png_structp png, png_bytep from, std::size_t count) {
        auto& all = *static_cast<std::vector<std::uint8_t>*>(png_get_io_ptr(png));
        all.insert(all.end(), from, from + count);
    }

    std::jmp_buf escape_{};
    png_structp png_ = nullptr;
    png_infop info_ = nullptr;
};

std::vector<std::uint8_t> Encode(int width, int height, int bits_per_pixel,
                                 std::span<const std::uint8_t> pixels,
                                 PngPacking packing = PngPacking::Small) {
    // Dividing instead of multiplying can't overflow, and the width is known to be above zero by
    // then. 3 by 2 pixels in 24 bits need 18 bytes: 17 / 3 / 3 gives 1 row and is refused.
    const bool usual = (bits_per_pixel == 24 || bits_per_pixel == 32) && width > 0 && height > 0 &&
                       pixels.size() / static_cast<std::size_t>(bits_per_pixel / 8) /
                               static_cast<std::size_t>(width) >=
                           static_cast<std::size_t>(height);
    PngEncoder encoder;
    if (!usual || !encoder.Encode(width, height, bits_per_pixel, pixels.data(), packing)) return {};
    // A member isn't moved by a plain return; without std::move the whole file would be copied.
    return std::move(encoder.bytes);
}

}  // namespace

void CRV_ImagePng::Clear() {
    CRV_Image::Clear();
    background.reset();
}

bool CRV_ImagePng::Load(const std::string& path) {
    const auto bytes = FileReadAll(path);
    return bytes && DecodePngMemory(*bytes, *this);
}

std::uint8_t CRV_ImagePng::GetAlphaAt(int x, int y) const {
    const bool inside = x >= 0 && x < width && y >= 0 && y < height;
    // 0 also means that there is no alpha to read, as in a 24-bit picture, so look at
    // bits_per_pixel before taking it for transparent.
    if (IsEmpty() || bits_per_pixel != 32 || !inside) return 0;
    return Row(y)[x * 4 + 3];
}

bool DecodePngMemory(std::span<const std::uint8_t> bytes, CRV_ImagePng& image,
                     std::int64_t most_pixels) {
    if (!IsPng(bytes)) return false;
    PngDecoder decoder(bytes.subspan(kSignatureBytes), most_pixels);
    CRV_ImagePng decoded;
    // These are the caller's settings, and the assignment at the end would lose them.
    // stay_transparent has to be set before ReadHeader, which decides about the background by it.
    decoded.horizontal_resolution = image.horizontal_resolution;
    decoded.vertical_resolution = image.vertical_resolution;
    decoded.stay_transparent = image.stay_transparent;
    if (!decoder.ReadHeader(decoded)) return false;
    // Clearing an image drops its background, so the one found in the header is set again once the
    // pixels have their room.
    const auto background = decoded.background;
    if (!decoded.SetPixels(decoded.channels * 8, decoder.Width(), decoder.Height())) return false;
    decoded.background = background;

    std::vector<png_bytep> rows(static_cast<std::size_t>(decoded.height));
    // The rows point into the pixels of `decoded`, which mustn't be resized or moved until they
    // are read.
    for (int y = 0; y < decoded.height; ++y) rows[static_cast<std::size_t>(y)] = decoded.Row(y);
    if (!decoder.ReadPixels(rows)) return false;
    const ExifNotes notes = decoder.GetNotes();
    decoded.turn = notes.turn;
    if (decoded.density.horizontal == 0) decoded.density = notes.density;
    if (decoded.channels == 4) BlackenTransparent(decoded);
    image = std::move(decoded);
    return true;
}

namespace {

// Makes one pixel of each block of so many on a side, while the rows come in.
class BlockAverage {
public:
    BlockAverage(CRV_Image& reduced, int whole_width, int block)
        : reduced_(reduced),
          whole_width_(whole_width),
          block_(block),
          sums_(static_cast<std::size_t>(reduced.width) * 4) {}

    void AddRow(const std::uint8_t* row) {
        if (reduced_.BytesPerPixel() == 4)
            Add<4>(row);
        else
            Add<3>(row);
        if (++rows_ == block_) Finish();
    }
    // The last blocks may be lower.
    void Finish() {
        // Makes the closing call harmless when the height is a multiple of the block: no row is
        // begun below the last one.
        if (rows_ == 0) return;
        std::uint8_t* to = reduced_.Row(y_++);
        const int step = reduced_.BytesPerPixel();
        for (int x = 0; x < reduced_.width; ++x, to += step) {
            const std::uint32_t* const sum = &sums_[static_cast<std::size_t>(x) * 4];
            // The last block may be narrower: with 10 pixels and blocks of 4, the third one covers
            // 10 - 2 * 4 = 2 columns.
            const int columns = std::min(block_, whole_width_ - x * block_);
            const auto count = static_cast<std::uint32_t>(columns * rows_);
            const std::uint32_t weight = step == 4 ? sum[3] : count;
            // Adding half the divisor rounds to the nearest value. A block that is wholly
            // transparent has a weight of 0 and skips the division.
            for (int i = 0; i < 3 && weight > 0; ++i)
                to[i] = static_cast<std::uint8_t>((sum[i] + weight / 2) / weight);
            // An opaque pixel of red 200 beside a transparent one keeps red at 200, while the
            // alpha becomes (255 + 1) / 2 = 128.
            if (step == 4) to[3] = static_cast<std::uint8_t>((weight + count / 2) / count);
        }
        std::ranges::fill(sums_, 0);
        rows_ = 0;
    }

private:
    // Colours are weighted by their alpha.
    template <int kStep>
    void Add(const std::uint8_t* pixel) {
        std::uint32_t* sum = sums_.data();
        for (int left = whole_width_; left > 0; left -= block_, sum += 4) {
            std::uint32_t red = 0, green = 0, blue = 0, alpha = 0;
            // With blocks of up to 8 a sum reaches at most 64 * 255 * 255 = 4,161,600, which 32
            // bits hold easily.
            for (int i = std::min(left, block_); i > 0; --i, pixel += kStep) {
                const std::uint32_t weight = kStep == 4 ? pixel[3] : 1;
                red += pixel[0] * weight;
                green += pixel[1] * weight;
                blue += pixel[2] * weight;
                alpha += weight;
            }
            sum[0] += red;
            sum[1] += green;
            sum[2] += blue;
            sum[3] += alpha;
        }
    }

    CRV_Image& reduced_;
    int whole_width_, block_;
    std::vector<std::uint32_t> sums_;  // four for each block
    int rows_ = 0;                     // in these sums
    int y_ = 0;
};

}  // namespace

bool DecodePngReduced(std::span<const std::uint8_t> bytes, int least_side, CRV_Image& image,
                      CRV_IntPoint& whole, std::int64_t most_pixels) {
    if (!IsPng(bytes)) return false;
    PngDecoder decoder(bytes.subspan(kSignatureBytes), most_pixels);
    CRV_ImagePng header;
    if (!decoder.ReadHeader(header)) return false;
    const CRV_IntPoint size{decoder.Width(), decoder.Height()};
    constexpr int kLargestBlock = 8;
    int block = 1;
    // For 3000 by 2000 and a least side of 500, the halves 1500 and 750 pass and 375 doesn't, so
    // the block is 4 and the view 750 by 500.
    while (block < kLargestBlock && std::max(size.x, size.y) / (2 * block) >= least_side)
        block *= 2;
    CRV_ImagePng at_once;
    // An interlaced picture is decoded whole and then averaged from memory; others need room for
    // only one row. `header` and `at_once` both keep the default for stay_transparent, so their
    // pixels have the same number of channels, on which AddRow relies.
    if (block == 1 || !decoder.ComesInRows()) {
        at_once.horizontal_resolution = image.horizontal_resolution;
        at_once.vertical_resolution = image.vertical_resolution;
        if (!DecodePngMemory(bytes, at_once, most_pixels)) return false;
        if (block == 1) {
            image = std::move(at_once);
            whole = size;
            return true;
        }
    }
    CRV_Image reduced;
    // Rounds up, so that left-over columns and rows get a pixel too: 10 wide in blocks of 4 gives
    // 3.
    if (!reduced.SetPixels(header.channels * 8, (size.x + block - 1) / block,
                           (size.y + block - 1) / block))
        return false;
    BlockAverage average(reduced, size.x, block);
    std::vector<std::uint8_t> row(static_cast<std::size_t>(size.x) *
                                  static_cast<std::size_t>(header.channels));
    for (int y = 0; y < size.y; ++y) {
        // An empty `at_once` means that the rows come straight from the decoder.
        if (at_once.IsEmpty() && !decoder.ReadRow(row.data())) return false;
        average.AddRow(at_once.IsEmpty() ? row.data() : at_once.Row(y));
    }
    average.Finish();
    reduced.horizontal_resolution = image.horizontal_resolution;
    reduced.vertical_resolution = image.vertical_resolution;
    image = std::move(reduced);
    whole = size;
    return true;
}

bool DecodePngMemory(std::span<const std::uint8_t> bytes, CRV_ImagePng& image) {
    // An exported page is opaque, and with little on it the file is small.
    return DecodePngMemory(bytes, image,
                           HasAlpha(bytes) ? MostPixelsFrom(bytes.size()) : kMaxImagePixels);
}

bool PngIsWhole(std::span<const std::uint8_t> bytes, CRV_IntPoint& size, std::int64_t most_pixels) {
    constexpr std::size_t kHead = 8, kFrame = 12;
    if (!IsPng(bytes)) return false;
    PngDecoder decoder(bytes.subspan(kSignatureBytes), most_pixels);
    CRV_ImagePng header;
    if (!decoder.ReadHeader(header)) return false;
    // Set before the walk below, so the size is known even if the file then proves to be cut off.
    size = {decoder.Width(), decoder.Height()};
    for (auto rest = bytes.subspan(kSignatureBytes); rest.size() >= kFrame;) {
        const std::size_t length = png_get_uint_32(rest.data());
        if (length > rest.size() - kFrame) return false;
        // The check number covers the name and the data but not the length, and stands right
        // behind them, 8 + length bytes from the start of the note.
        const auto checked = rest.subspan(4, length + 4);
        if (crc32_z(0, checked.data(), checked.size()) != png_get_uint_32(&rest[length + kHead]))
            return false;
        // Only an intact end note makes the file whole; bytes after it aren't looked at.
        if (std::memcmp(checked.data(), "IEND", 4) == 0) return true;
        rest = rest.subspan(length + kFrame);
    }
    return false;
}

bool PngHasBackground(std::span<const std::uint8_t> bytes) {
    // A background matters only where something can be seen through.
    return HasAlpha(bytes) && !FindNote(bytes, "bKGD").empty();
}

void PngDropBackground(std::vector<std::uint8_t>& bytes) {
    // Without it a picture with alpha keeps that when decoded, instead of being blended.
    DropNote(bytes, "bKGD");
}

void PngDropTurn(std::vector<std::uint8_t>& bytes) {
    // The whole Exif note goes, and with it any density it held.
    DropNote(bytes, "eXIf");
}

std::vector<std::uint8_t> EncodePngMemory(const CRV_Image& image, PngPacking packing) {
    return Encode(image.width, image.height, image.bits_per_pixel, image.pixels, packing);
}

bool WritePngFile(int width, int height, int bits_per_pixel, std::span<const std::uint8_t> pixels,
                  const std::string& path) {
    const std::vector<std::uint8_t> bytes = Encode(width, height, bits_per_pixel, pixels);
    // A picture that can't be encoded returns before the file is touched.
    return !bytes.empty() && FileWriteAll(path, bytes);
}

bool WriteImagePngFile(const CRV_Image& image, const std::string& path) {
    return WritePngFile(image.width, image.height, image.bits_per_pixel, image.pixels, path);
}
