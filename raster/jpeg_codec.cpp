/*
 * Reads and writes JPEG pictures in memory through libjpeg. The library reports an error by a
 * jump, so calls that can fail run inside RunWithEscape, which turns the jump into false. A
 * decoder is used in the order ReadHeader, HasLikelySize, perhaps Reduce, Start, a ReadRow for
 * each row, Finish; Decode and DecodePixels keep to it and touch the caller's picture only once
 * all rows are there. An encoder goes through Start, WriteRow and Finish before its Bytes are
 * taken.
 */
#include "raster/jpeg_codec.h"

#include <jerror.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <memory>
#include <string_view>

#include "foundation/files.h"
#include "raster/cmyk_profile.h"
#include "raster/escape.h"
#include "raster/exif_notes.h"

namespace {

// The largest length that a marker can state in its two bytes, so saved markers aren't cut.
constexpr unsigned int kLongestMarker = 0xFFFF;
constexpr int kPerInch = 1;      // a unit of resolution
constexpr int kMostScans = 100;  // a damaged file could ask for no end of them

// Makes the library jump to `escape` where it would end the program, and keeps it quiet.
struct JpegErrors {
    // Has to stay the first member: error_exit gets a pointer to it through cinfo->err and casts
    // that back to the whole JpegErrors.
    jpeg_error_mgr manager{};
    std::jmp_buf escape{};

    JpegErrors() {
        jpeg_std_error(&manager);
        manager.error_exit = [](j_common_ptr cinfo) {
            // The jump runs no destructors, so the functions given to RunWithEscape create no
            // objects that would need one.
            std::longjmp(reinterpret_cast<JpegErrors*>(cinfo->err)->escape, 1);
        };
        manager.output_message = [](j_common_ptr) {};
        // Levels below 0 are warnings of damaged data, the others mere traces. Apart from the one
        // picked out here they are dropped, and the library decodes on.
        manager.emit_message = [](j_common_ptr cinfo, int level) {
            // The pixels end before the picture does; the library would fill up with grey.
            if (level < 0 && cinfo->err->msg_code == JWRN_HIT_MARKER) cinfo->err->error_exit(cinfo);
        };
    }
};

class JpegDecoder {
public:
    // The bytes are read where they are, without a copy, and must outlive the decoder. A failed
    // creation is only noted in created_, and ReadHeader then refuses.
    explicit JpegDecoder(std::span<const std::uint8_t> bytes) {
        cinfo_.err = &errors_.manager;
        created_ = RunWithEscape(errors_.escape, [&] { jpeg_create_decompress(&cinfo_); });
        source_.next_input_byte = bytes.data();
        source_.bytes_in_buffer = bytes.size();
        source_.init_source = [](j_decompress_ptr) {};
        source_.term_source = [](j_decompress_ptr) {};
        source_.resync_to_restart = jpeg_resync_to_restart;
        // The whole file is in the buffer from the start, so a wish for more means that it ended
        // too early. error_exit jumps away, and the return is never reached.
        source_.fill_input_buffer = [](j_decompress_ptr cinfo) -> boolean {
            cinfo->err->msg_code = JERR_INPUT_EOF;
            cinfo->err->error_exit(reinterpret_cast<j_common_ptr>(cinfo));
            return FALSE;
        };
        source_.skip_input_data = [](j_decompress_ptr cinfo, long count) {
            if (count <= 0) return;
            // A length that points beyond the end takes the same jump, before the pointer could
            // leave the buffer.
            if (static_cast<std::size_t>(count) > cinfo->src->bytes_in_buffer) {
                cinfo->src->fill_input_buffer(cinfo);
            }
            cinfo->src->next_input_byte += count;
            cinfo->src->bytes_in_buffer -= static_cast<std::size_t>(count);
        };
        // Set after jpeg_create_decompress, which clears the struct except for a few fields such
        // as err.
        cinfo_.src = &source_;
    }
    // No copies: cinfo_ points to errors_, source_ and progress_ in this same object.
    JpegDecoder(const JpegDecoder&) = delete;
    JpegDecoder& operator=(const JpegDecoder&) = delete;
    ~JpegDecoder() { jpeg_destroy_decompress(&cinfo_); }

    [[nodiscard]] bool ReadHeader() {
        return created_ && RunWithEscape(errors_.escape, [&] {
                   // Asked for before the header is read, or the library would drop these markers.
                   // APP1 carries the Exif notes, APP2 the colour profile.
                   jpeg_save_markers(&cinfo_, JPEG_APP0 + 1, kLongestMarker);
                   jpeg_save_markers(&cinfo_, JPEG_APP0 + 2, kLongestMarker);
                   jpeg_read_header(&cinfo_, TRUE);
               });
    }

    // Whether so few bytes can hold so large a picture: the library makes room for all of it.
    [[nodiscard]] bool HasLikelySize(std::size_t bytes) const {
        constexpr std::size_t kMostFromByte = 10000;  // pixels
        const std::int64_t pixels = std::int64_t{cinfo_.image_width} * cinfo_.image_height;
        // Both limits must hold. A file of 1000 bytes may have about 10 million pixels, so 4000 x
        // 3000 is refused by the second one: 12,000,000 / 10,000 = 1200.
        return pixels <= MostPixelsFrom(bytes) &&
               static_cast<std::size_t>(pixels) / kMostFromByte <= bytes;
    }

    void Reduce(int least_side) {
        constexpr unsigned kMost = 8;
        const auto least = static_cast<unsigned>(std::max(1, least_side));
        const unsigned longer = std::max(cinfo_.image_width, cinfo_.image_height);
        // Doubles the divisor for as long as the longer side stays at least `least`. From 1, with
        // 4000 pixels and a least side of 900, it goes to 2 and 4 and stops, as 4000 / 8 is only
        // 500; the picture comes out 1000 long. The library reads the divisor in Start, so this
        // has to come before.
        while (cinfo_.scale_denom < kMost && longer / (2 * cinfo_.scale_denom) >= least)
            cinfo_.scale_denom *= 2;
    }

    [[nodiscard]] bool Start() {
        progress_.progress_monitor = [](j_common_ptr cinfo) {
            const auto* decoder = reinterpret_cast<j_decompress_ptr>(cinfo);
            // Checked whenever the library reports progress, which it does only inside calls that
            // can take the jump.
            if (decoder->input_scan_number > kMostScans) cinfo->err->error_exit(cinfo);
        };
        cinfo_.progress = &progress_;
        return RunWithEscape(errors_.escape, [&] { jpeg_start_decompress(&cinfo_); });
    }

    [[nodiscard]] bool ReadRow(std::uint8_t* row) {
        return RunWithEscape(errors_.escape, [&] { jpeg_read_scanlines(&cinfo_, &row, 1); });
    }

    [[nodiscard]] bool Finish() {
        return RunWithEscape(errors_.escape, [&] { jpeg_finish_decompress(&cinfo_); });
    }

    [[nodiscard]] const jpeg_decompress_struct& Info() const { return cinfo_; }

    [[nodiscard]] ExifNotes GetNotes() const {
        // The length is given because a string_view of the bare literal would end at the first
        // zero.
        static constexpr std::string_view kStart("Exif\0\0", 6);
        for (auto marker = cinfo_.marker_list; marker != nullptr; marker = marker->next) {
            const std::span data(marker->data, marker->data_length);
            // Other data can come under the same marker, so only the first one with this start and
            // something after it counts.
            if (marker->marker == JPEG_APP0 + 1 && data.size() > kStart.size() &&
                std::ranges::equal(data.first(kStart.size()), kStart))
                return ReadExifNotes(data.subspan(kStart.size()));
        }
        return {};
    }

    [[nodiscard]] ImageDensity GetDensity() const {
        constexpr int kPerCentimetre = 2;
        constexpr double kCentimetres = 2.54;
        const double across = cinfo_.X_density, down = cinfo_.Y_density;
        if (cinfo_.density_unit == kPerInch) return {across, down};
        if (cinfo_.density_unit == kPerCentimetre)
            return {across * kCentimetres, down * kCentimetres};
        // Without a unit the two numbers are only a ratio, so the Exif notes are asked instead.
        return GetNotes().density;
    }

private:
    JpegErrors errors_;
    jpeg_source_mgr source_{};
    jpeg_progress_mgr progress_{};
    jpeg_decompress_struct cinfo_{};
    bool created_ = false;
};

// Turns decoded rows of any colour space into red, green and blue.
class RowConverter {
public:
    explicit RowConverter(const jpeg_decompress_struct& info)
        : space_(info.out_color_space),
          width_(info.output_width),
          inverted_(info.saw_Adobe_marker != FALSE) {
        // Only inks need a profile here. The output width is known once decoding has started, so a
        // converter is made after Start.
        if (space_ == JCS_CMYK) cmyk_ = std::make_unique<CRV_CmykContext>(ReadJpegIccProfile(info));
    }

    // Has to be asked before Convert, which takes whatever is neither RGB nor grey for CMYK and
    // would find no cmyk_ for it.
    [[nodiscard]] bool CanConvert() const {
        return space_ == JCS_GRAYSCALE || space_ == JCS_RGB || space_ == JCS_CMYK;
    }

    void Convert(std::vector<std::uint8_t>& row, std::uint8_t* rgb) const {
        if (space_ == JCS_RGB) {
            std::copy_n(row.begin(), width_ * 3, rgb);
        } else if (space_ == JCS_GRAYSCALE) {
            for (std::size_t x = 0; x < width_; ++x) std::fill_n(rgb + x * 3, 3, row[x]);
        } else {
            // With this marker the inks are stored inverted, 255 meaning none. They are changed in
            // place, as the next read overwrites the row anyway.
            if (inverted_) {
                for (std::uint8_t& ink : row) ink = static_cast<std::uint8_t>(255 - ink);
            }
            cmyk_->ConvertRow(row.data(), rgb, width_);
        }
    }

private:
    J_COLOR_SPACE space_;
    std::size_t width_;
    bool inverted_;
    std::unique_ptr<CRV_CmykContext> cmyk_;
};

bool DecodePixels(JpegDecoder& decoder, std::vector<std::uint8_t>& pixels) {
    const jpeg_decompress_struct& info = decoder.Info();
    const RowConverter converter(info);
    const std::int64_t count = std::int64_t{info.output_width} * info.output_height;
    if (!converter.CanConvert() || count > kMaxImagePixels) return false;

    // The pixels grow row by row: a damaged header costs no time.
    const std::size_t row_bytes = std::size_t{info.output_width} * 3;
    pixels.reserve(row_bytes * info.output_height);
    std::vector<std::uint8_t> row(std::size_t{info.output_width} *
                                  static_cast<std::size_t>(info.output_components));
    // The library raises output_scanline with each row, and `info` refers to its live struct. A
    // read can't return without a row, since the source ends in an error instead of waiting for
    // data.
    while (info.output_scanline < info.output_height) {
        if (!decoder.ReadRow(row.data())) return false;
        pixels.resize(pixels.size() + row_bytes);
        converter.Convert(row, pixels.data() + pixels.size() - row_bytes);
    }
    // Reads on to the end marker, so a file that breaks off after its last row fails as well.
    return decoder.Finish();
}

class JpegEncoder {
public:
    JpegEncoder() {
        cinfo_.err = &errors_.manager;
        created_ = RunWithEscape(errors_.escape, [&] { jpeg_create_compress(&cinfo_); });
    }
    JpegEncoder(const JpegEncoder&) = delete;
    JpegEncoder& operator=(const JpegEncoder&) = delete;
    ~JpegEncoder() {
        jpeg_destroy_compress(&cinfo_);
        // jpeg_mem_dest allocates with malloc and leaves the freeing to its caller. Before Start
        // the pointer is null, which free accepts.
        std::free(data_);
    }

    [[nodiscard]] bool Start(const CRV_Image& image, int quality) {
        return created_ && RunWithEscape(errors_.escape, [&] {
                   jpeg_mem_dest(&cinfo_, &data_, &size_);
                   cinfo_.image_width = static_cast<JDIMENSION>(image.width);
                   cinfo_.image_height = static_cast<JDIMENSION>(image.height);
                   cinfo_.input_components = 3;
                   cinfo_.in_color_space = JCS_RGB;
                   // Needs the colour space set above and overwrites density and quality, so those
                   // follow it.
                   jpeg_set_defaults(&cinfo_);
                   cinfo_.density_unit = kPerInch;
                   cinfo_.X_density = static_cast<UINT16>(image.horizontal_resolution);
                   cinfo_.Y_density = static_cast<UINT16>(image.vertical_resolution);
                   jpeg_set_quality(&cinfo_, quality, TRUE);
                   jpeg_start_compress(&cinfo_, TRUE);
               });
    }

    [[nodiscard]] bool WriteRow(const std::uint8_t* rgb) {
        auto* row = const_cast<std::uint8_t*>(rgb);  // the library only reads it
        return RunWithEscape(errors_.escape, [&] { jpeg_write_scanlines(&cinfo_, &row, 1); });
    }

    [[nodiscard]] bool Finish() {
        return RunWithEscape(errors_.escape, [&] { jpeg_finish_compress(&cinfo_); });
    }

    // Complete only after Finish, and valid only while the encoder lives.
    [[nodiscard]] std::span<const std::uint8_t> Bytes() const { return {data_, size_}; }

private:
    JpegErrors errors_;
    jpeg_compress_struct cinfo_{};
    unsigned char* data_ = nullptr;
    unsigned long size_ = 0;
    bool created_ = false;
};

}  // namespace

bool CRV_ImageJpg::Load(const std::string& path) {
    const auto bytes = FileReadAll(path);
    return bytes && DecodeJpegMemory(*bytes, *this);
}

namespace {

bool Decode(JpegDecoder& decoder, std::size_t bytes, int least_side, CRV_Image& image,
            ImageDensity* density = nullptr) {
    std::vector<std::uint8_t> pixels;
    if (bytes == 0 || !decoder.ReadHeader() || !decoder.HasLikelySize(bytes)) return false;
    // The notes are gone once all is decoded.
    const ImageTurn turn = decoder.GetNotes().turn;
    const ImageDensity told = decoder.GetDensity();
    if (least_side > 0) decoder.Reduce(least_side);
    if (!decoder.Start() || !DecodePixels(decoder, pixels)) return false;
    // The picture changes only here, after the last row; a damaged file leaves it as it was. The
    // turn follows because SetPixels resets it.
    if (!image.SetPixels(24, static_cast<int>(decoder.Info().output_width),
                         static_cast<int>(decoder.Info().output_height), std::move(pixels)))
        return false;
    image.turn = turn;
    if (density != nullptr) *density = told;
    return true;
}

}  // namespace

bool DecodeJpegMemory(std::span<const std::uint8_t> bytes, CRV_Image& image,
                      ImageDensity* density) {
    JpegDecoder decoder(bytes);
    return Decode(decoder, bytes.size(), 0, image, density);
}

bool DecodeJpegReduced(std::span<const std::uint8_t> bytes, int least_side, CRV_Image& image,
                       CRV_IntPoint& whole) {
    JpegDecoder decoder(bytes);
    if (!Decode(decoder, bytes.size(), least_side, image)) return false;
    // The size in the file, which Reduce doesn't change: 4000 x 3000 even if the picture came out
    // as 1000 x 750.
    whole = {static_cast<int>(decoder.Info().image_width),
             static_cast<int>(decoder.Info().image_height)};
    return true;
}

bool JpegIsWhole(std::span<const std::uint8_t> bytes, CRV_IntPoint& size) {
    // The end marker. Only these two bytes and the header are looked at, so damage among the
    // pixels goes unnoticed, and a file with further bytes after its end doesn't count as whole.
    constexpr std::array<std::uint8_t, 2> kEnd{0xFF, 0xD9};
    if (bytes.size() < kEnd.size() || !std::ranges::equal(bytes.last(kEnd.size()), kEnd))
        return false;
    JpegDecoder decoder(bytes);
    if (!decoder.ReadHeader() || !decoder.HasLikelySize(bytes.size())) return false;
    size = {static_cast<int>(decoder.Info().image_width),
            static_cast<int>(decoder.Info().image_height)};
    return true;
}

void JpegDropTurn(std::vector<std::uint8_t>& bytes) {
    constexpr std::uint8_t kStart = 0xFF, kNotes = 0xE1, kScan = 0xDA;
    constexpr std::size_t kHead = 4;
    std::size_t at = 2;
    // Walks from segment to segment behind the two bytes that start the file, and stops at the
    // scan, where compressed data begins. Needs four bytes for the marker and its length.
    while (bytes.size() >= at + kHead && bytes[at] == kStart && bytes[at + 1] != kScan) {
        // A marker may have extra 0xFF bytes before it; they are passed one at a time.
        if (bytes[at + 1] == kStart) {
            ++at;
            continue;
        }
        // The stated length, high byte first, includes its own two bytes but not the marker's:
        // 0x00 0x10 makes 18 in all. Even a stated 0 moves on by 2, so the walk ends.
        const std::size_t length = 2U + (std::size_t{bytes[at + 2]} << 8 | bytes[at + 3]);
        if (bytes.size() - at < length) return;
        if (bytes[at + 1] != kNotes) {
            at += length;
            continue;
        }
        const auto notes = bytes.begin() + static_cast<std::ptrdiff_t>(at);
        // `at` stays, as the next segment has moved to this place. Every such segment before the
        // scan goes, whatever it holds.
        bytes.erase(notes, notes + static_cast<std::ptrdiff_t>(length));
    }
}

bool ProbeJpegMemory(std::span<const std::uint8_t> bytes) {
    // Reads the header alone; the pixels may still be damaged.
    return !bytes.empty() && JpegDecoder(bytes).ReadHeader();
}

std::vector<std::uint8_t> EncodeJpegMemory(const CRV_Image& image, int quality) {
    JpegEncoder encoder;
    if (image.IsEmpty() || !encoder.Start(image, quality)) return {};
    const auto step = static_cast<std::size_t>(image.BytesPerPixel());
    std::vector<std::uint8_t> row(static_cast<std::size_t>(image.width) * 3);
    for (int y = 0; y < image.height; ++y) {
        const std::uint8_t* from = image.Row(y);
        // The rows are packed to three bytes a pixel, which leaves out an alpha.
        for (std::size_t x = 0; x < row.size(); x += 3, from += step) {
            std::copy_n(from, 3, &row[x]);
        }
        if (!encoder.WriteRow(row.data())) return {};
    }
    if (!encoder.Finish()) return {};
    // Copied, since the encoder frees its buffer on return.
    return {encoder.Bytes().begin(), encoder.Bytes().end()};
}

bool WriteJpegFile(const CRV_Image& image, const std::string& path) {
    const std::vector<std::uint8_t> bytes = EncodeJpegMemory(image);
    // An empty result means that encoding failed, and then no file is written.
    return !bytes.empty() && FileWriteAll(path, bytes);
}
