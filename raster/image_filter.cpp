/*
 * Changes pictures in place, either level by level through a table or with a window that weighs
 * each pixel against its neighbours. Sharpening hands the square from SharpenWeights to Convolve,
 * which scales it to a sum of 1 and thereby settles its signs. Both ways change the three colours
 * and leave an alpha alone.
 */
#include "raster/image_filter.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using Weights = std::vector<double>;  // a square of them, row by row

// A bell around the middle, taken from twice its own weight: what differs from its surroundings
// stands out more.
Weights SharpenWeights(int size) {
    const int reach = size / 2;
    Weights weights;
    double sum = 0;
    for (int y = -reach; y <= reach; ++y) {
        for (int x = -reach; x <= reach; ++x) {
            weights.push_back(std::exp(-(x * x + y * y)));
            sum += weights.back();
        }
    }
    // This makes the total negative, so the division in Convolve turns the middle positive and its
    // surroundings negative. For size 3 the sum is 3.01 and the new total -4.01; the middle ends
    // at 1.50 and its direct neighbours at -0.09.
    weights[weights.size() / 2] = -2 * sum;
    return weights;
}

// Each colour becomes the weighted mean of its surroundings; beyond the edge the nearest pixel
// counts. Nothing happens when the square has no middle or doesn't fit in the picture.
bool Convolve(CRV_Image& image, Weights weights, int size) {
    if (size % 2 == 0 || size > image.width || size > image.height) return false;
    double sum = 0;
    for (const double weight : weights) sum += weight;
    // Weights that cancel each other out can't be scaled to a sum of 1 and are used as they are.
    if (std::abs(sum) <= 1e-12) sum = 1;
    for (double& weight : weights) weight /= sum;

    // Reading from the picture itself would mix in pixels that are already changed.
    const CRV_Image before = image;
    const int reach = size / 2;
    const int step = image.BytesPerPixel();
    std::vector<const std::uint8_t*> rows(static_cast<std::size_t>(size));
    for (int y = 0; y < image.height; ++y) {
        // With size 5, the top row of the picture takes rows 0, 0, 0, 1 and 2.
        for (int i = 0; i < size; ++i) {
            rows[static_cast<std::size_t>(i)] =
                before.Row(std::clamp(y - reach + i, 0, image.height - 1));
        }
        std::uint8_t* to = image.Row(y);
        for (int x = 0; x < image.width; ++x, to += step) {
            std::array<double, 3> sums{};
            const double* weight = weights.data();
            for (const std::uint8_t* row : rows) {
                for (int i = 0; i < size; ++i, ++weight) {
                    const std::uint8_t* from =
                        row + std::clamp(x - reach + i, 0, image.width - 1) * step;
                    for (std::size_t c = 0; c < 3; ++c) sums[c] += *weight * from[c];
                }
            }
            for (std::size_t c = 0; c < 3; ++c) {
                // Rounds to the nearest level; the clamp comes first, and 255.5 is still cut to
                // 255.
                to[c] = static_cast<std::uint8_t>(std::clamp(sums[c], 0.0, 255.0) + 0.5);
            }
        }
    }
    return true;
}

}  // namespace

std::unique_ptr<CRV_ImageFilter> CRV_ImageFilter::Clone() const {
    return std::make_unique<CRV_ImageFilter>();
}

bool CRV_ImageFilter::Apply(CRV_Image& /*image*/) const {
    return true;
}

void CRV_ImageFilter::ReadXml(const CRV_XmlNodeHandle& /*node*/) {}

void CRV_ImageFilter::WriteXml(CRV_XmlWriter& /*writer*/) const {}

std::unique_ptr<CRV_ImageFilter> CRV_ImageFilterBrightness::Clone() const {
    auto clone = std::make_unique<CRV_ImageFilterBrightness>();
    clone->brightness = brightness;
    clone->contrast = contrast;
    return clone;
}

bool CRV_ImageFilterBrightness::Apply(CRV_Image& image) const {
    const double offset = std::floor(midpoint * brightness * 0.01);
    const double factor = (contrast + 100) * 0.01;
    // A result depends on the level alone, so all 256 are worked out once and then looked up.
    // Brightness 50 and contrast 20 give offset 63 and factor 1.2 around a midpoint of 127: level
    // 100 becomes floor(36 * 1.2) + 127 = 170.
    std::array<std::uint8_t, 256> levels;
    for (std::size_t level = 0; level < levels.size(); ++level) {
        const double changed =
            std::floor((static_cast<double>(level) + offset - midpoint) * factor) + midpoint;
        levels[level] = static_cast<std::uint8_t>(std::clamp(changed, 0.0, 255.0));
    }
    const auto step = static_cast<std::size_t>(image.BytesPerPixel());
    for (std::size_t i = 0; i < image.pixels.size(); i += step) {
        for (std::size_t c = 0; c < 3; ++c) image.pixels[i + c] = levels[image.pixels[i + c]];
    }
    return true;
}

void CRV_ImageFilterBrightness::ReadXml(const CRV_XmlNodeHandle& node) {
    XmlReadAttribute(node, "brightness", brightness);
    XmlReadAttribute(node, "contrast", contrast);
}

void CRV_ImageFilterBrightness::WriteXml(CRV_XmlWriter& writer) const {
    // The text first closes the quotes that the caller left open; the last value leaves its own
    // open in turn.
    writer.WriteText("\" brightness=\"").WriteInt(brightness);
    writer.WriteText("\" contrast=\"").WriteInt(contrast);
}

std::unique_ptr<CRV_ImageFilter> CRV_ImageFilterSharpen::Clone() const {
    return std::make_unique<CRV_ImageFilterSharpen>();
}

bool CRV_ImageFilterSharpen::Apply(CRV_Image& image) const {
    // A shortest side of 3 gives a window of 3. With 2 or 4 Convolve refuses the even size, and
    // nothing changes.
    const int size = std::min({5, image.width, image.height});
    if (size > 0 && !image.IsEmpty()) Convolve(image, SharpenWeights(size), size);
    return true;
}
