/*
 * Carries out the work on a picture's pixels: taking in bytes, turning, scaling and drawing one
 * picture on another. SetPixels asks PixelBytes whether a size can be and then keeps exactly as
 * many bytes as it needs; the loops here rely on that match. Scaling builds a second picture in
 * Resized, and Resize takes over its pixels only on success. Drawing first finds the common part
 * with ClipTo, so a picture may hang over the edges of the other.
 */
#include "raster/image.h"

#include <algorithm>
#include <utility>

#include "raster/resample.h"

namespace {

constexpr int kOpaque = 255;

// The bytes of a picture of this size, or 0 for one that can't be.
std::size_t PixelBytes(int depth, int width, int height) {
    const bool usual = (depth == 24 || depth == 32) && width > 0 && height > 0;
    // Multiplied in 64 bits, as two large sides would overflow an int. 16384 x 16384 is exactly
    // the limit of 2^28 pixels and still passes.
    if (!usual || std::int64_t{width} * height > kMaxImagePixels) return 0;
    return static_cast<std::size_t>(width) * static_cast<std::size_t>(height) *
           static_cast<std::size_t>(depth / 8);
}

// Cut towards zero, at least one pixel.
int WholePixels(double length) {
    // The clamp comes before the cast, since casting a double beyond the range of int is
    // undefined. 0.4 gives 1, 7.9 gives 7.
    return static_cast<int>(std::clamp(length, 1.0, static_cast<double>(kMaxImagePixels)));
}

// Without pixels when that fails, or when nothing is to be done.
CRV_Image Resized(const CRV_Image& image, int width, int height, bool keep_aspect) {
    // The width decides first, and the height only when the picture would be too high for it. 400
    // x 200 into 100 x 100 has a fitting height of 50 and becomes 100 x 50; into 100 x 20 it
    // becomes 40 x 20.
    if (keep_aspect) {
        const int fitting_height =
            WholePixels(static_cast<double>(image.height) * width / image.width);
        if (height < fitting_height) {
            width = WholePixels(static_cast<double>(image.width) / image.height * height);
        } else {
            height = fitting_height;
        }
    }
    width = std::max(1, width);
    height = std::max(1, height);
    CRV_Image resized;
    if (PixelBytes(image.bits_per_pixel, width, height) == 0) return resized;
    (void)resized.SetPixels(image.bits_per_pixel, width, height,
                            ResampleTwoPass(image.pixels, {0, 0, image.width, image.height},
                                            {0, 0, width, height}, image.bits_per_pixel));
    return resized;
}

struct Overlap {
    int from;   // first column or row of the source
    int count;  // how many lie in the destination
};

// The part of a source, along one axis, that falls into the destination when it starts at `place`.
// 10 pixels at -3 in a destination of 5 give from 3 and count 5; at 20 they give count 0. 64 bits
// keep the negation and the difference from overflowing.
Overlap ClipTo(int source_length, int place, int destination_length) {
    const int from = std::clamp<std::int64_t>(-std::int64_t{place}, 0, source_length);
    const std::int64_t end =
        std::min<std::int64_t>(source_length, std::int64_t{destination_length} - place);
    return {from, static_cast<int>(std::max<std::int64_t>(0, end - from))};
}

}  // namespace

// The resolutions stay and so outlast SetPixels, which calls this. The turn doesn't: whoever sets
// one has to do it after SetPixels.
void CRV_Image::Clear() {
    pixels.clear();
    width = height = bits_per_pixel = 0;
    turn = {};
}

bool CRV_Image::Load(const std::string& /*path*/) {
    return false;
}

void CRV_Image::Assign(const CRV_Image& source) {
    // Clear would empty the source before it is copied.
    if (&source == this) return;
    Clear();
    width = source.width;
    height = source.height;
    bits_per_pixel = source.bits_per_pixel;
    horizontal_resolution = source.horizontal_resolution;
    vertical_resolution = source.vertical_resolution;
    turn = source.turn;
    pixels = source.pixels;
}

bool CRV_Image::SetPixels(int depth, int new_width, int new_height,
                          std::span<const std::uint8_t> data) {
    const std::size_t bytes = PixelBytes(depth, new_width, new_height);
    if (bytes == 0 || (!data.empty() && data.size() < bytes)) return false;
    // Zeroed pixels are transparent as well where there are 32 bits. With data, the copy is made
    // before the old pixels go, so the span may lie in this very picture.
    if (data.empty()) {
        return SetPixels(depth, new_width, new_height, std::vector<std::uint8_t>(bytes));
    }
    return SetPixels(depth, new_width, new_height,
                     std::vector<std::uint8_t>(data.begin(), data.begin() + bytes));
}

bool CRV_Image::SetPixels(int depth, int new_width, int new_height,
                          std::vector<std::uint8_t>&& data) {
    const std::size_t bytes = PixelBytes(depth, new_width, new_height);
    // Unlike in the form above, empty data is refused. The check comes before Clear, so that a
    // refusal changes nothing.
    if (bytes == 0 || data.size() < bytes) return false;
    Clear();
    bits_per_pixel = depth;
    width = new_width;
    height = new_height;
    pixels = std::move(data);
    pixels.resize(bytes);
    return true;
}

void CRV_Image::Fill(std::uint32_t color) {
    const std::uint8_t bytes[4] = {static_cast<std::uint8_t>(color),
                                   static_cast<std::uint8_t>(color >> 8),
                                   static_cast<std::uint8_t>(color >> 16), kOpaque};
    const std::size_t step = static_cast<std::size_t>(BytesPerPixel());
    for (std::size_t i = 0; i < pixels.size(); i += step) std::copy_n(bytes, step, &pixels[i]);
}

void CRV_Image::SetOpacity(double factor) {
    if (bits_per_pixel != 32) return;
    const auto alpha = static_cast<std::uint8_t>(std::clamp(factor, 0.0, 1.0) * kOpaque);
    for (std::size_t i = 3; i < pixels.size(); i += 4) pixels[i] = alpha;
}

void CRV_Image::MakeAlphaMask(const CRV_Image& source) {
    // An empty source has 0 bytes per pixel, hence the max; its mask is empty too, SetPixels
    // refuses it and this picture ends up cleared. The mask is finished before this picture
    // changes, so the source may be the picture itself.
    std::vector<std::uint8_t> mask(
        source.pixels.size() / static_cast<std::size_t>(std::max(1, source.BytesPerPixel())) * 3);
    if (source.bits_per_pixel == 32) {
        const std::uint8_t* alpha = source.pixels.data() + 3;
        for (std::size_t i = 0; i < mask.size(); i += 3, alpha += 4)
            std::fill_n(&mask[i], 3, static_cast<std::uint8_t>(kOpaque - *alpha));
    }
    if (!SetPixels(24, source.width, source.height, std::move(mask))) Clear();
}

void CRV_Image::TurnUpright() {
    // Taken out at once, so that a second call doesn't turn the picture again.
    const ImageTurn wanted = std::exchange(turn, {});
    if (wanted == ImageTurn{} || IsEmpty()) return;
    CRV_Image upright;
    const int new_width = wanted.swaps_sides ? height : width;
    if (!upright.SetPixels(bits_per_pixel, new_width, wanted.swaps_sides ? width : height)) return;
    const int step = BytesPerPixel();
    // In squares, so that columns don't fetch every row anew for each pixel.
    constexpr int kSquare = 64;
    // Goes through the new picture and looks up where each pixel came from, so the mirroring is
    // undone before the sides are swapped. With 3 x 2 pixels, swapped and mirrored in x, the new
    // top left pixel has from_x 1 and from_y 0: the old bottom left one.
    const auto turn_square = [&](int left, int top) {
        for (int y = top; y < std::min(top + kSquare, upright.height); ++y) {
            const int from_y = wanted.mirrors_y ? upright.height - 1 - y : y;
            std::uint8_t* to = upright.Row(y) + left * step;
            for (int x = left; x < std::min(left + kSquare, upright.width); ++x, to += step) {
                const int from_x = wanted.mirrors_x ? upright.width - 1 - x : x;
                const std::uint8_t* const from =
                    wanted.swaps_sides ? Row(from_x) + from_y * step : Row(from_y) + from_x * step;
                std::copy_n(from, step, to);
            }
        }
    };
    for (int top = 0; top < upright.height; top += kSquare)
        for (int left = 0; left < upright.width; left += kSquare) turn_square(left, top);
    width = upright.width;
    height = upright.height;
    pixels = std::move(upright.pixels);
    if (wanted.swaps_sides) std::swap(horizontal_resolution, vertical_resolution);
}

void CRV_Image::Resize(int new_width, int new_height, bool keep_aspect) {
    if (IsEmpty() || (new_width == width && new_height == height)) return;
    // The result has default resolutions and no turn, so only its size and pixels are taken over.
    CRV_Image resized = Resized(*this, new_width, new_height, keep_aspect);
    if (resized.IsEmpty()) return;
    width = resized.width;
    height = resized.height;
    pixels = std::move(resized.pixels);
}

CRV_Image CRV_Image::Reduced(int longest_side) const {
    if (std::max(width, height) <= longest_side) return *this;
    return Resized(*this, longest_side, longest_side, true);
}

void CRV_Image::ResizeToHeight(int new_height) {
    if (new_height == height || IsEmpty()) return;
    // The width is worked out here, 300 x 200 at height 100 becoming 150 wide, so Resize has
    // nothing to fit.
    Resize(WholePixels(static_cast<double>(width) / height * new_height), new_height, false);
}

void CRV_Image::CopyInto(CRV_Image& destination, int x, int y) const {
    const Overlap columns = ClipTo(width, x, destination.width);
    const Overlap rows = ClipTo(height, y, destination.height);
    // Without a common column the pointers below would start outside the rows; without a common
    // row the loop doesn't run.
    if (IsEmpty() || destination.IsEmpty() || columns.count == 0) return;
    for (int row = rows.from; row < rows.from + rows.count; ++row) {
        const std::uint8_t* from = Row(row) + columns.from * BytesPerPixel();
        std::uint8_t* to =
            destination.Row(y + row) + (x + columns.from) * destination.BytesPerPixel();
        for (int i = 0; i < columns.count; ++i) {
            std::copy_n(from, 3, to);
            from += BytesPerPixel();
            to += destination.BytesPerPixel();
        }
    }
}

void CRV_Image::ResampleInto(const CRV_Image& source, const CRV_IntRect& rect, double opacity) {
    const std::int64_t rect_width = std::int64_t{rect.right} - rect.left;
    const std::int64_t rect_height = std::int64_t{rect.bottom} - rect.top;
    if (IsEmpty() || source.IsEmpty() || rect_width <= 0 || rect_height <= 0) return;
    if (rect_width * rect_height > kMaxImagePixels) return;

    const bool scaled = rect_width != source.width || rect_height != source.height;
    CRV_Image copy;
    // Drawn onto itself, the picture would read pixels it has already overwritten, so it needs a
    // copy even at the same size.
    if (scaled || &source == this) {
        copy.Assign(source);
        copy.Resize(static_cast<int>(rect_width), static_cast<int>(rect_height), false);
    }
    const CRV_Image& drawn = copy.IsEmpty() ? source : copy;

    // Clipped by the size of what is drawn and not of the rectangle: a copy that couldn't be
    // scaled still has its old size.
    const Overlap columns = ClipTo(drawn.width, rect.left, width);
    const Overlap rows = ClipTo(drawn.height, rect.top, height);
    const double strength = std::clamp(opacity, 0.0, 1.0);
    for (int row = rows.from; row < rows.from + rows.count && columns.count > 0; ++row) {
        const std::uint8_t* from = drawn.Row(row) + columns.from * drawn.BytesPerPixel();
        std::uint8_t* to = Row(rect.top + row) + (rect.left + columns.from) * BytesPerPixel();
        for (int i = 0; i < columns.count; ++i) {
            const int alpha = drawn.bits_per_pixel == 32 ? from[3] : kOpaque;
            // Alpha 200 at half strength gives 100; a source of 250 over 50 then becomes (250 *
            // 100 + 50 * 155) / 255 = 128. The destination's own alpha isn't touched.
            const int over = static_cast<int>(alpha * strength);
            for (int c = 0; c < 3; ++c) {
                to[c] = static_cast<std::uint8_t>((from[c] * over + to[c] * (kOpaque - over)) /
                                                  kOpaque);
            }
            from += drawn.BytesPerPixel();
            to += BytesPerPixel();
        }
    }
}

void ImageFillColor(CRV_Image& image, std::uint32_t color) {
    image.Fill(color);
}
