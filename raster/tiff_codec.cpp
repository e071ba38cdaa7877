/*
 * Reads and writes TIFF pictures through libtiff, which sees a MemoryFile instead of a file on
 * disk. Decoding checks the claimed size before it makes room, settles how alpha is treated, lets
 * the library produce finished pixels, then sorts their bytes and takes the alpha weight off where
 * needed. Writing encodes everything in memory and touches the disk only at the end. A MemoryFile
 * must outlive the Tiff opened on it, since the library keeps its address.
 */
#include "raster/tiff_codec.h"

#include <tiffio.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <vector>

#include "foundation/files.h"
#include "raster/alpha.h"

namespace {

using Tiff = std::unique_ptr<TIFF, decltype([](TIFF* tiff) { TIFFClose(tiff); })>;
using Options =
    std::unique_ptr<TIFFOpenOptions, decltype([](TIFFOpenOptions* o) { TIFFOpenOptionsFree(o); })>;

// A file in memory for the library to read or write.
struct MemoryFile {
    // Borrowed from the caller. Being empty is what marks a file for writing, so readers must turn
    // away empty input before opening.
    std::span<const std::uint8_t> given;  // while reading
    std::vector<std::uint8_t> written;
    // Shared by reading and writing. Seek may put it past the end.
    std::size_t position = 0;

    [[nodiscard]] std::size_t Length() const {
        return given.empty() ? written.size() : given.size();
    }

    static MemoryFile& Of(thandle_t handle) { return *static_cast<MemoryFile*>(handle); }

    static tmsize_t Read(thandle_t handle, void* to, tmsize_t count) {
        MemoryFile& file = Of(handle);
        const std::uint8_t* from = file.given.empty() ? file.written.data() : file.given.data();
        // The inner minimum keeps the subtraction from wrapping when the position is past the end.
        // With 10 bytes, position 8 leaves 2, and position 12 leaves 0.
        const std::size_t left = file.Length() - std::min(file.position, file.Length());
        const std::size_t taken = std::min(static_cast<std::size_t>(count), left);
        if (taken > 0) std::memcpy(to, from + file.position, taken);
        file.position += taken;
        return static_cast<tmsize_t>(taken);
    }

    static tmsize_t Write(thandle_t handle, void* from, tmsize_t count) {
        MemoryFile& file = Of(handle);
        const std::size_t end = file.position + static_cast<std::size_t>(count);
        // Grows only when needed, as the library also goes back to overwrite earlier bytes. A gap
        // left by seeking past the end is filled with zeros.
        if (end > file.written.size()) file.written.resize(end);
        std::memcpy(file.written.data() + file.position, from, static_cast<std::size_t>(count));
        file.position = end;
        return count;
    }

    static toff_t Seek(thandle_t handle, toff_t offset, int whence) {
        MemoryFile& file = Of(handle);
        const toff_t base = whence == SEEK_CUR   ? file.position
                            : whence == SEEK_END ? file.Length()
                                                 : 0;
        // The offset is unsigned, so a step back arrives as a huge number, and the sum wraps round
        // to the right place: 10 with an offset of -4 gives 6.
        file.position = static_cast<std::size_t>(base + offset);
        return file.position;
    }

    static toff_t Size(thandle_t handle) { return Of(handle).Length(); }
};

// A result other than 0 tells the library that the message is dealt with, so its global handlers
// stay silent.
int KeepQuiet(TIFF* /*tiff*/, void* /*user*/, const char* /*module*/, const char* /*format*/,
              va_list /*values*/) {
    return 1;
}

// The mode must match the file: "r" with given bytes, "w" without. The options are needed only
// during the call that opens.
Tiff Open(MemoryFile& file, const char* mode) {
    const Options options(TIFFOpenOptionsAlloc());
    if (!options) return nullptr;
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), KeepQuiet, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), KeepQuiet, nullptr);
    const bool is_read = !file.given.empty();
    // Caps each single allocation by the library at four bytes for each pixel of the largest
    // picture allowed, which when reading depends on the size of the file.
    TIFFOpenOptionsSetMaxSingleMemAlloc(
        options.get(), (is_read ? MostPixelsFrom(file.given.size()) : kMaxImagePixels) * 4);
    // The callback for mapping answers 0, so all reading goes through Read. Closing does nothing,
    // because the MemoryFile belongs to the caller.
    return Tiff(TIFFClientOpenExt(
        "", mode, &file, MemoryFile::Read, MemoryFile::Write, MemoryFile::Seek,
        [](thandle_t) { return 0; }, MemoryFile::Size, [](thandle_t, void**, toff_t*) { return 0; },
        [](thandle_t, void*, toff_t) {}, options.get()));
}

// These must be set before the first row is written. There are three samples a pixel, so alpha
// isn't stored. The resolutions are cast because the library takes them as double from its
// variable arguments.
bool SetFields(TIFF* tiff, const CRV_Image& image) {
    return TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, image.width) != 0 &&
           TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, image.height) != 0 &&
           TIFFSetField(tiff, TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT) != 0 &&
           TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, 3) != 0 &&
           TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 8) != 0 &&
           TIFFSetField(tiff, TIFFTAG_FILLORDER, FILLORDER_LSB2MSB) != 0 &&
           TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG) != 0 &&
           TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB) != 0 &&
           TIFFSetField(tiff, TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH) != 0 &&
           TIFFSetField(tiff, TIFFTAG_XRESOLUTION,
                        static_cast<double>(image.horizontal_resolution)) != 0 &&
           TIFFSetField(tiff, TIFFTAG_YRESOLUTION,
                        static_cast<double>(image.vertical_resolution)) != 0 &&
           TIFFSetField(tiff, TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_UINT) != 0;
}

// Whether the strips can hold so large a picture, before room is made for it. Of the packings only
// those of fax machines give more than so many bytes for one: a bit may stand for a whole row.
bool HasLikelySize(TIFF* tiff, std::size_t file_bytes, std::uint32_t height) {
    // Each strip has bytes of its own. Some programs count a few too many.
    const std::uint32_t strips =
        TIFFIsTiled(tiff) != 0 ? TIFFNumberOfTiles(tiff) : TIFFNumberOfStrips(tiff);
    std::uint64_t stored = 0;
    for (std::uint32_t strip = 0; strip < strips; ++strip)
        stored += std::min<std::uint64_t>(TIFFGetStrileByteCount(tiff, strip), file_bytes);
    // Leaves room for counts that are a little too high: the strips together may claim about twice
    // the file's size. Each count was capped at that size, so that a single absurd one can't make
    // the sum overflow.
    if (stored / 2 > file_bytes) return false;

    constexpr std::uint64_t kBestCompression = 1500;
    std::uint16_t packing = COMPRESSION_NONE;
    TIFFGetFieldDefaulted(tiff, TIFFTAG_COMPRESSION, &packing);
    const bool is_fax = packing >= COMPRESSION_CCITTRLE && packing <= COMPRESSION_CCITTFAX4;
    // At one bit for a row, 8000 rows need at least 1000 bytes.
    if (is_fax) return height / 8 <= file_bytes;
    const std::uint64_t row = TIFFScanlineSize64(tiff);
    // With rows of 3000 bytes and a height of 10000, the file must have at least 20000 bytes. A
    // row size of 0 is refused.
    return row != 0 && row * height / kBestCompression <= file_bytes;
}

// The library's reader would weight the colours by their alpha. Told that they are weighted
// already, it hands them over as they are. True when the file's own colours really are weighted.
bool KeepColorsAsTheyAre(TIFF* tiff) {
    // Must run before the pixels are read. Only the first extra sample decides; without one, or
    // with one that isn't alpha, nothing is changed.
    std::uint16_t count = 0;
    std::uint16_t* kinds = nullptr;
    if (TIFFGetField(tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) == 0 || count == 0) return false;
    if (kinds[0] == EXTRASAMPLE_ASSOCALPHA) return true;
    if (kinds[0] != EXTRASAMPLE_UNASSALPHA) return false;
    // `kinds` points into the library's own memory, so a copy is changed and handed back. This
    // affects only the open handle, not the file's bytes.
    std::vector<std::uint16_t> told(kinds, kinds + count);
    told[0] = EXTRASAMPLE_ASSOCALPHA;
    TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, count, told.data());
    return false;
}

// The library gives each pixel as one number, red in its lowest byte.
void SplitColors(std::vector<std::uint8_t>& pixels) {
    for (std::size_t i = 0; i < pixels.size(); i += 4) {
        std::uint32_t pixel = 0;
        // Copied out whole before its bytes are overwritten. Shifting gives red, green, blue,
        // alpha on any byte order: 0x80332211 becomes 11, 22, 33, 80.
        std::memcpy(&pixel, &pixels[i], sizeof pixel);
        for (std::size_t c = 0; c < 4; ++c)
            pixels[i + c] = static_cast<std::uint8_t>(pixel >> (8 * c));
    }
}

// The library mirrors the picture as its file wants, but leaves rows and columns as they are.
ImageTurn TurnLeftBy(TIFF* tiff) {
    // Orientations 5 to 8 swap rows and columns, and of these 6 and 8 also need both mirrorings.
    // So 6 gives true three times, 5 only the first, and 1 to 4 none.
    std::uint16_t orientation = ORIENTATION_TOPLEFT;
    TIFFGetFieldDefaulted(tiff, TIFFTAG_ORIENTATION, &orientation);
    const bool across = orientation == ORIENTATION_RIGHTTOP || orientation == ORIENTATION_LEFTBOT;
    const bool swaps = orientation >= ORIENTATION_LEFTTOP && orientation <= ORIENTATION_LEFTBOT;
    return {swaps, across, across};
}

ImageDensity DensityOf(TIFF* tiff) {
    constexpr double kCentimetresPerInch = 2.54;
    std::uint16_t unit = RESUNIT_INCH;
    float horizontal = 0, vertical = 0;
    TIFFGetFieldDefaulted(tiff, TIFFTAG_RESOLUTIONUNIT, &unit);
    TIFFGetField(tiff, TIFFTAG_XRESOLUTION, &horizontal);
    TIFFGetField(tiff, TIFFTAG_YRESOLUTION, &vertical);
    // Brings the values to dots per inch: 100 per centimetre become 254. Without a real unit the
    // numbers give only a ratio, and the density becomes 0, as it does when the tags are absent.
    const double factor = unit == RESUNIT_INCH         ? 1
                          : unit == RESUNIT_CENTIMETER ? kCentimetresPerInch
                                                       : 0;
    return {horizontal * factor, vertical * factor};
}

void TakeWeightOff(std::vector<std::uint8_t>& pixels) {
    for (std::size_t i = 0; i < pixels.size(); i += 4) {
        const int alpha = pixels[i + 3];
        // At 255 the weight changes nothing, and at 0 there is no colour left to win back.
        if (alpha == 0 || alpha == 255) continue;
        for (std::size_t c = i; c < i + 3; ++c) {
            pixels[c] = WithoutAlphaWeight(pixels[c], alpha);
        }
    }
}

}  // namespace

bool WriteTiffFile(const CRV_Image& image, const std::string& path) {
    if (image.IsEmpty()) return false;
    MemoryFile file;
    Tiff tiff = Open(file, "w");
    // Declared after `file`, `tiff` is closed before it goes, also on the early returns.
    if (!tiff || !SetFields(tiff.get(), image)) return false;
    std::vector<std::uint8_t> row(static_cast<std::size_t>(image.width) * 3);
    for (int y = 0; y < image.height; ++y) {
        const std::uint8_t* from = image.Row(y);
        for (std::size_t x = 0; x < row.size(); x += 3, from += image.BytesPerPixel()) {
            std::copy_n(from, 3, &row[x]);
        }
        if (TIFFWriteScanline(tiff.get(), row.data(), static_cast<std::uint32_t>(y), 0) != 1) {
            return false;
        }
    }
    // Closing can't report an error, so what is still pending is written out here, where failure
    // shows.
    if (TIFFFlush(tiff.get()) != 1) return false;
    // Closes the file before its bytes are used, as the library may still write while closing.
    tiff.reset();
    return FileWriteAll(path, file.written);
}

bool DecodeTiffMemory(std::span<const std::uint8_t> bytes, CRV_Image& image,
                      ImageDensity& density) {
    if (bytes.empty()) return false;
    MemoryFile file{.given = bytes, .written = {}};
    const Tiff tiff = Open(file, "r");
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    if (!tiff || TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width) != 1 ||
        TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height) != 1) {
        return false;
    }
    // Multiplied in 64 bits, which two 32-bit numbers can't overflow. Both size checks come before
    // the pixels get their room.
    const std::uint64_t count = std::uint64_t{width} * height;
    if (count == 0 || count > static_cast<std::uint64_t>(MostPixelsFrom(bytes.size())) ||
        !HasLikelySize(tiff.get(), bytes.size(), height)) {
        return false;
    }

    const bool weighted = KeepColorsAsTheyAre(tiff.get());
    std::vector<std::uint8_t> pixels(static_cast<std::size_t>(count) * 4);
    // The 1 at the end makes the library stop at the first error, so a damaged picture fails
    // instead of coming out in part.
    if (TIFFReadRGBAImageOriented(tiff.get(), width, height,
                                  reinterpret_cast<std::uint32_t*>(pixels.data()),
                                  ORIENTATION_TOPLEFT, 1) != 1) {
        return false;
    }
    SplitColors(pixels);
    if (weighted) TakeWeightOff(pixels);
    // The image is first touched here, so every failure before this leaves it as it was.
    if (!image.SetPixels(32, static_cast<int>(width), static_cast<int>(height), std::move(pixels)))
        return false;
    image.turn = TurnLeftBy(tiff.get());
    density = DensityOf(tiff.get());
    return true;
}

// Opening reads the header and the first directory, but decodes no pixels. A file that passes can
// still fail in DecodeTiffMemory.
bool ProbeTiffMemory(std::span<const std::uint8_t> bytes) {
    MemoryFile file{.given = bytes, .written = {}};
    return !bytes.empty() && Open(file, "r") != nullptr;
}
