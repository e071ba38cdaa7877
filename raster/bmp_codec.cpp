#include "raster/bmp_codec.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <optional>

#include "foundation/files.h"

namespace {

constexpr std::size_t kFileHeader = 14;
constexpr std::size_t kOldInfoHeader = 12;  // with sizes of 16 bits and palette entries of 3 bytes
constexpr std::size_t kInfoHeader = 40;
constexpr std::uint32_t kUncompressed = 0;
constexpr std::uint32_t kRuns8 = 1;
constexpr std::uint32_t kRuns4 = 2;
constexpr std::uint32_t kBitFields = 3;
// No real picture has more pixels to a byte of its runs; a damaged one could ask for any size.
constexpr std::size_t kMostFromByte = 1000;
constexpr double kInchesPerMetre = 1 / 0.0254;

using Color = std::array<std::uint8_t, 3>;  // red, green, blue

std::uint32_t ReadLittle(std::span<const std::uint8_t> bytes, std::size_t offset, int count) {
    std::uint32_t value = 0;
    for (int i = count - 1; i >= 0; --i) {
        value = value << 8 | bytes[offset + static_cast<std::size_t>(i)];
    }
    return value;
}

struct BmpLayout {
    int width = 0;
    int height = 0;  // negative when the first row is the top one
    int bits = 0;
    std::uint32_t compression = 0;
    ImageDensity density;
    std::array<std::uint32_t, 3> masks{};  // where red, green and blue lie in 16 and 32 bits
    std::size_t palette_offset = 0;
    std::size_t palette_entry = 4;
    std::size_t palette_count = 0;
    std::size_t data_offset = 0;

    [[nodiscard]] int Rows() const { return std::abs(height); }
    [[nodiscard]] std::size_t UsedRowBytes() const {
        return (static_cast<std::size_t>(width) * static_cast<std::size_t>(bits) + 7) / 8;
    }
    [[nodiscard]] std::size_t RowBytes() const { return (UsedRowBytes() + 3) / 4 * 4; }
};

void ReadInfoHeader(std::span<const std::uint8_t> bytes, std::size_t header_size,
                    BmpLayout& layout) {
    if (header_size == kOldInfoHeader) {
        layout.width = static_cast<int>(ReadLittle(bytes, 18, 2));
        layout.height = static_cast<int>(ReadLittle(bytes, 20, 2));
        layout.bits = static_cast<int>(ReadLittle(bytes, 24, 2));
        layout.palette_entry = 3;
        return;
    }
    layout.width = static_cast<int>(ReadLittle(bytes, 18, 4));
    layout.height = static_cast<int>(ReadLittle(bytes, 22, 4));
    layout.bits = static_cast<int>(ReadLittle(bytes, 28, 2));
    layout.compression = ReadLittle(bytes, 30, 4);
    layout.density = {ReadLittle(bytes, 38, 4) / kInchesPerMetre,
                      ReadLittle(bytes, 42, 4) / kInchesPerMetre};
    layout.palette_count = ReadLittle(bytes, 46, 4);
}

// Where everything lies; nothing when the header is cut off or its sizes can't be.
std::optional<BmpLayout> ReadLayout(std::span<const std::uint8_t> bytes) {
    if (bytes.size() < kFileHeader + kOldInfoHeader) return std::nullopt;
    if (bytes[0] != 'B' || bytes[1] != 'M') return std::nullopt;
    const std::size_t header_size = ReadLittle(bytes, 14, 4);
    const bool known = header_size == kOldInfoHeader || header_size >= kInfoHeader;
    if (!known || bytes.size() - kFileHeader < header_size) return std::nullopt;

    BmpLayout layout;
    ReadInfoHeader(bytes, header_size, layout);
    const std::int64_t pixels = std::int64_t{layout.width} * std::abs(std::int64_t{layout.height});
    if (layout.width <= 0 || pixels <= 0 || pixels > MostPixelsFrom(bytes.size()))
        return std::nullopt;

    layout.palette_offset = kFileHeader + header_size;
    layout.masks = layout.bits == 16 ? std::array<std::uint32_t, 3>{0x7C00, 0x3E0, 0x1F}
                                     : std::array<std::uint32_t, 3>{0xFF0000, 0xFF00, 0xFF};
    if (layout.compression == kBitFields) {
        constexpr std::size_t kMasks = kFileHeader + kInfoHeader;
        if (bytes.size() < kMasks + 12) return std::nullopt;
        for (std::size_t i = 0; i < 3; ++i) layout.masks[i] = ReadLittle(bytes, kMasks + i * 4, 4);
        if (header_size == kInfoHeader) layout.palette_offset += 12;
    }

    layout.data_offset = ReadLittle(bytes, 10, 4);
    const std::size_t most = layout.bits <= 8 ? std::size_t{1} << std::max(0, layout.bits) : 0;
    if (layout.palette_count == 0 || layout.palette_count > most) layout.palette_count = most;
    if (layout.data_offset < layout.palette_offset) {
        layout.data_offset = layout.palette_offset + layout.palette_count * layout.palette_entry;
    }
    const std::size_t room = layout.data_offset - layout.palette_offset;
    layout.palette_count = std::min(layout.palette_count, room / layout.palette_entry);
    return layout;
}

// The colours by number; without a palette they are shades of grey.
std::array<Color, 256> ReadPalette(std::span<const std::uint8_t> bytes, const BmpLayout& layout) {
    std::array<Color, 256> palette{};
    for (std::size_t i = 0; i < palette.size() && layout.palette_count == 0; ++i) {
        const std::size_t top = (std::size_t{1} << std::clamp(layout.bits, 1, 8)) - 1;
        palette[i].fill(static_cast<std::uint8_t>(std::min(i, top) * 255 / top));
    }
    for (std::size_t i = 0; i < layout.palette_count; ++i) {
        const std::size_t entry = layout.palette_offset + i * layout.palette_entry;
        palette[i] = {bytes[entry + 2], bytes[entry + 1], bytes[entry]};
    }
    return palette;
}

// Writes colour numbers from left to right and row after row; what lies outside is left out.
class RunWriter {
public:
    explicit RunWriter(const BmpLayout& layout)
        : width_(static_cast<std::size_t>(layout.width)),
          rows_(static_cast<std::size_t>(layout.Rows())),
          row_bytes_((width_ + 3) / 4 * 4),
          numbers(row_bytes_ * rows_) {}

    void Put(std::uint32_t number) {
        if (x_ < width_ && y_ < rows_) {
            numbers[y_ * row_bytes_ + x_] = static_cast<std::uint8_t>(number);
        }
        ++x_;
    }
    void NextRow() {
        x_ = 0;
        ++y_;
    }
    void Move(std::size_t right, std::size_t on) {
        x_ += right;
        y_ += on;
    }
    [[nodiscard]] bool IsFull() const { return y_ >= rows_ || (y_ + 1 == rows_ && x_ >= width_); }

private:
    std::size_t width_;
    std::size_t rows_;
    std::size_t row_bytes_;
    std::size_t x_ = 0;
    std::size_t y_ = 0;

public:
    std::vector<std::uint8_t> numbers;  // rows padded to four bytes
};

// Unpacks runs of 8 or 4 bits a pixel into colour numbers of a byte each; empty when they end
// before the picture does.
std::vector<std::uint8_t> UnpackRuns(std::span<const std::uint8_t> data, const BmpLayout& layout) {
    const bool halves = layout.bits == 4;
    const auto number = [halves](std::uint32_t byte, std::size_t i) {
        return !halves ? byte : i % 2 == 0 ? byte >> 4 : byte & 15;
    };
    const auto pixels =
        static_cast<std::size_t>(layout.width) * static_cast<std::size_t>(layout.Rows());
    if (pixels / kMostFromByte > data.size()) return {};
    RunWriter writer(layout);
    std::size_t at = 0;
    while (at + 2 <= data.size()) {
        const std::size_t count = data[at];
        const std::uint8_t value = data[at + 1];
        at += 2;
        if (count > 0) {
            for (std::size_t i = 0; i < count; ++i) writer.Put(number(value, i));
        } else if (value == 0) {
            writer.NextRow();
        } else if (value == 1) {
            return std::move(writer.numbers);
        } else if (value == 2) {
            if (at + 2 > data.size()) return {};
            writer.Move(data[at], data[at + 1]);
            at += 2;
        } else {
            const std::size_t bytes = halves ? (value + 1U) / 2 : value;
            if (at + bytes > data.size()) return {};
            for (std::size_t i = 0; i < value; ++i) {
                writer.Put(number(data[at + (halves ? i / 2 : i)], i));
            }
            at += (bytes + 1) / 2 * 2;
        }
    }
    if (!writer.IsFull()) return {};
    return std::move(writer.numbers);
}

// The bits under the mask, stretched to a byte.
std::uint8_t Masked(std::uint32_t value, std::uint32_t mask) {
    if (mask == 0) return 0;
    const int shift = std::countr_zero(mask);
    const std::uint64_t top = mask >> shift;
    return static_cast<std::uint8_t>(std::uint64_t{(value & mask) >> shift} * 255 / top);
}

class RowReader {
public:
    RowReader(std::span<const std::uint8_t> bytes, const BmpLayout& layout,
              const std::array<Color, 256>& palette)
        : bytes_(bytes), layout_(layout), palette_(palette) {}

    // The row at this place of the file.
    void Read(int row, std::uint8_t* rgb) const {
        const std::size_t start =
            layout_.data_offset + static_cast<std::size_t>(row) * layout_.RowBytes();
        for (std::size_t x = 0; x < static_cast<std::size_t>(layout_.width); ++x, rgb += 3) {
            std::ranges::copy(PixelAt(start, x), rgb);
        }
    }

private:
    [[nodiscard]] Color PixelAt(std::size_t row, std::size_t x) const {
        const auto bits = static_cast<std::size_t>(layout_.bits);
        if (bits == 24) {
            const std::size_t at = row + x * 3;
            return {bytes_[at + 2], bytes_[at + 1], bytes_[at]};
        }
        if (bits <= 8) {
            const std::size_t last_bit = x * bits + bits - 1;
            const std::uint32_t index = bytes_[row + last_bit / 8] >> (7 - last_bit % 8);
            return palette_[index & ((1U << bits) - 1)];
        }
        const std::uint32_t value = ReadLittle(bytes_, row + x * (bits / 8), layout_.bits / 8);
        return {Masked(value, layout_.masks[0]), Masked(value, layout_.masks[1]),
                Masked(value, layout_.masks[2])};
    }

    std::span<const std::uint8_t> bytes_;
    const BmpLayout& layout_;
    const std::array<Color, 256>& palette_;
};

// Only padding may be missing, and only at the very end.
bool HasAllPixels(std::span<const std::uint8_t> bytes, const BmpLayout& layout) {
    const std::size_t there = bytes.size() - std::min(bytes.size(), layout.data_offset);
    const std::size_t rows_before = static_cast<std::size_t>(layout.Rows()) - 1;
    return there >= rows_before * layout.RowBytes() + layout.UsedRowBytes();
}

bool HasPalette(std::span<const std::uint8_t> bytes, const BmpLayout& layout) {
    return bytes.size() - layout.palette_offset >= layout.palette_count * layout.palette_entry;
}

}  // namespace

bool CRV_ImageBmp::Load(const std::string& path) {
    int new_width = 0;
    int new_height = 0;
    std::vector<std::uint8_t> red;
    std::vector<std::uint8_t> green;
    std::vector<std::uint8_t> blue;
    if (BmpRead(path, new_width, new_height, red, green, blue) != 0) return false;

    const std::size_t row = static_cast<std::size_t>(new_width);
    std::vector<std::uint8_t> interleaved;
    interleaved.reserve(red.size() * 3);
    for (std::size_t i = 0; i < red.size(); ++i) {
        // A file that starts with its top row is turned round.
        const std::size_t from = new_height > 0 ? i : red.size() - (i / row + 1) * row + i % row;
        interleaved.insert(interleaved.end(), {red[from], green[from], blue[from]});
    }
    return SetPixels(24, new_width, std::abs(new_height), std::move(interleaved));
}

bool WriteBmp24File(int width, int height, int bits_per_pixel, std::span<const std::uint8_t> pixels,
                    const std::string& path, ImageDensity density) {
    CRV_Image image;
    if (path.empty() || pixels.empty() || !image.SetPixels(bits_per_pixel, width, height, pixels)) {
        return false;
    }
    std::vector<std::uint8_t> file(kFileHeader + kInfoHeader);
    const auto put = [&file](std::size_t offset, std::uint32_t value) {
        for (std::size_t i = 0; i < 4; ++i) {
            file[offset + i] = static_cast<std::uint8_t>(value >> (8 * i));
        }
    };
    file[0] = 'B';
    file[1] = 'M';
    put(10, kFileHeader + kInfoHeader);
    put(14, kInfoHeader);
    put(18, static_cast<std::uint32_t>(width));
    put(22, static_cast<std::uint32_t>(height));
    put(26, 24U << 16 | 1U);  // one plane of 24 bits
    put(38, static_cast<std::uint32_t>(std::lround(density.horizontal * kInchesPerMetre)));
    put(42, static_cast<std::uint32_t>(std::lround(density.vertical * kInchesPerMetre)));

    const std::size_t row_bytes = (static_cast<std::size_t>(width) * 3 + 3) / 4 * 4;
    std::size_t to = file.size();
    file.resize(to + row_bytes * static_cast<std::size_t>(height));
    put(2, static_cast<std::uint32_t>(file.size()));
    for (int y = height - 1; y >= 0; --y, to += row_bytes) {
        const std::uint8_t* from = image.Row(y);
        for (std::size_t x = 0; x < static_cast<std::size_t>(width); ++x) {
            std::reverse_copy(from, from + 3, &file[to + x * 3]);
            from += image.BytesPerPixel();
        }
    }
    return FileWriteAll(path, file);
}

bool WriteBmpFile(int width, int height, int bits_per_pixel, std::span<const std::uint8_t> pixels,
                  const std::string& path, ImageDensity density) {
    return WriteBmp24File(width, height, bits_per_pixel, pixels, path, density);
}

int BmpRead(const std::string& path, int& width, int& height, std::vector<std::uint8_t>& red,
            std::vector<std::uint8_t>& green, std::vector<std::uint8_t>& blue) {
    const auto file = FileReadAll(path);
    if (!file) return 1;
    const std::span<const std::uint8_t> bytes = *file;
    const std::optional<BmpLayout> layout = ReadLayout(bytes);
    if (!layout || (layout->bits != 8 && layout->bits != 24)) return 1;
    if (layout->compression != kUncompressed) return 1;
    if (!HasPalette(bytes, *layout) || !HasAllPixels(bytes, *layout)) return 1;

    const auto columns = static_cast<std::size_t>(layout->width);
    const std::size_t pixels = columns * static_cast<std::size_t>(layout->Rows());
    for (std::vector<std::uint8_t>* plane : {&red, &green, &blue}) plane->resize(pixels);
    std::vector<std::uint8_t> row(columns * 3);
    const std::array<Color, 256> palette = ReadPalette(bytes, *layout);
    const RowReader reader(bytes, *layout, palette);
    for (std::size_t i = 0; i < pixels; ++i) {
        const std::size_t x = i % columns;
        if (x == 0) reader.Read(static_cast<int>(i / columns), row.data());
        red[i] = row[x * 3];
        green[i] = row[x * 3 + 1];
        blue[i] = row[x * 3 + 2];
    }
    width = layout->width;
    height = layout->height;
    return 0;
}

bool DecodeBmpMemory(std::span<const std::uint8_t> bytes, CRV_Image& image) {
    std::optional<BmpLayout> layout = ReadLayout(bytes);
    if (!layout || bytes.size() < layout->data_offset) return false;
    static constexpr struct {
        int bits;
        std::uint32_t compression;
    } kForms[] = {{1, kUncompressed},  {4, kUncompressed},  {8, kUncompressed}, {16, kUncompressed},
                  {24, kUncompressed}, {32, kUncompressed}, {8, kRuns8},        {4, kRuns4},
                  {16, kBitFields},    {32, kBitFields}};
    const bool known = std::ranges::any_of(kForms, [&](const auto& form) {
        return form.bits == layout->bits && form.compression == layout->compression;
    });
    if (!known) return false;

    const std::array<Color, 256> palette = ReadPalette(bytes, *layout);
    std::vector<std::uint8_t> unpacked;
    if (layout->compression == kRuns8 || layout->compression == kRuns4) {
        unpacked = UnpackRuns(bytes.subspan(layout->data_offset), *layout);
        bytes = unpacked;
        layout->bits = 8;
        layout->data_offset = 0;
    }
    if (!HasAllPixels(bytes, *layout) || !image.SetPixels(24, layout->width, layout->Rows()))
        return false;
    const RowReader reader(bytes, *layout, palette);
    for (int y = 0; y < image.height; ++y) {
        reader.Read(layout->height > 0 ? image.height - 1 - y : y, image.Row(y));
    }
    return true;
}

ImageDensity GetBmpDensity(std::span<const std::uint8_t> bytes) {
    const std::optional<BmpLayout> layout = ReadLayout(bytes);
    return layout ? layout->density : ImageDensity();
}

bool ProbeBmpMemory(std::span<const std::uint8_t> bytes) {
    return ReadLayout(bytes).has_value();
}
