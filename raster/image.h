#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "foundation/point.h"
#include "raster/image_turn.h"

using HDC = struct DeviceContextHandle*;
using HBITMAP = struct BitmapHandle*;

// The most pixels that a picture from outside may have.
inline constexpr std::int64_t kMaxImagePixels = std::int64_t{1} << 28;
// The same for a file of so many bytes: a small one that asks for much was made to do so. An almost
// empty page of 24 x 12 inches at 600 dots is no larger.
[[nodiscard]] constexpr std::int64_t MostPixelsFrom(std::size_t file_bytes) {
    constexpr std::size_t kSmallFile = 1'000'000;
    constexpr std::int64_t kMostFromSmallFile = 105'000'000;
    return file_bytes < kSmallFile ? kMostFromSmallFile : kMaxImagePixels;
}

// The dots per inch that a picture file tells; 0 where it doesn't.
struct ImageDensity {
    double horizontal = 0;
    double vertical = 0;
};

// A picture in memory: rows from the top without gaps, each pixel red, green, blue, and straight
// alpha where it has 32 bits.
class CRV_Image {
public:
    int width = 0;
    int height = 0;
    int horizontal_resolution = 72;  // dots per inch
    int vertical_resolution = 72;
    int bits_per_pixel = 0;  // 24, 32, or 0 while empty
    ImageTurn turn;          // what brings it upright, as its file says
    std::vector<std::uint8_t> pixels;

    CRV_Image() = default;
    CRV_Image(const CRV_Image&) = default;
    CRV_Image(CRV_Image&&) = default;
    CRV_Image& operator=(const CRV_Image&) = default;
    CRV_Image& operator=(CRV_Image&&) = default;
    virtual ~CRV_Image() = default;

    virtual void Clear();
    // Reads the file; the picture stays as it was when that fails.
    [[nodiscard]] virtual bool Load(const std::string& path);

    [[nodiscard]] bool IsEmpty() const { return pixels.empty(); }
    [[nodiscard]] int BytesPerPixel() const { return bits_per_pixel / 8; }
    [[nodiscard]] std::size_t RowBytes() const {
        return static_cast<std::size_t>(width) * static_cast<std::size_t>(BytesPerPixel());
    }
    [[nodiscard]] std::uint8_t* Row(int y) {
        return pixels.data() + static_cast<std::size_t>(y) * RowBytes();
    }
    [[nodiscard]] const std::uint8_t* Row(int y) const {
        return pixels.data() + static_cast<std::size_t>(y) * RowBytes();
    }

    [[nodiscard]] virtual bool IsBottomUp() const { return false; }

    void Assign(const CRV_Image& source);
    // Makes the picture anew from the given bytes, or black without any. False, and nothing
    // changed, for a size or depth that can't be, or too few bytes.
    [[nodiscard]] bool SetPixels(int depth, int new_width, int new_height,
                                 std::span<const std::uint8_t> data = {});
    [[nodiscard]] bool SetPixels(int depth, int new_width, int new_height,
                                 std::vector<std::uint8_t>&& data);

    // A colour holds red in its lowest byte, then green, then blue.
    void Fill(std::uint32_t color);
    // Makes a 32-bit picture evenly transparent; 1 is opaque.
    void SetOpacity(double factor);
    // Becomes a grey picture of the source's transparency: opaque is black.
    void MakeAlphaMask(const CRV_Image& source);

    void TurnUpright();

    // With `keep_aspect` the picture is fitted into the new size.
    void Resize(int new_width, int new_height, bool keep_aspect);
    // A copy that is no wider or higher than that.
    [[nodiscard]] CRV_Image Reduced(int longest_side) const;
    void ResizeToHeight(int new_height);

    // Copies this 24-bit picture into another, its top left corner at (x, y).
    void CopyInto(CRV_Image& destination, int x, int y) const;
    // Draws the picture at (x, y), what is below shining through by the alpha; CopyToDc replaces
    // what is below.
    void BlendToDc(HDC dc, int x, int y) const;
    void CopyToDc(HDC dc, int x, int y) const;

    // Draws the source, scaled into the rectangle, on this picture.
    void ResampleInto(const CRV_Image& source, const CRV_IntRect& rect, double opacity);
};

void ImageFillColor(CRV_Image& image, std::uint32_t color);

// The picture as a 24-bit bitmap of the same size; null on failure.
[[nodiscard]] HBITMAP ImageCreateDib(const CRV_Image& image, HDC dc, bool top_down);
