/*
 * Scales 8-bit pixels of three or four channels in two passes, first along the rows, then along
 * the columns. For each pass CoverageOf works out a table of which old positions feed each new
 * one, and with what share. ResampleRow applies it to neighbouring pixels, ResampleColumns to
 * whole rows. Between the passes lies a buffer of the new width and the old height, already
 * rounded to bytes. A pass whose length stays the same is left out.
 */
#include "raster/resample.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace {

// For each new position the old ones that it covers, each with its share.
struct Contributions {
    struct Entry {
        std::size_t first;   // first old position
        std::size_t count;   // how many follow, itself included
        std::size_t weight;  // where their shares start
    };
    std::vector<Entry> entries;
    // The shares of all entries, back to back; those of one entry add up to 1.
    std::vector<double> weights;
};

// In bytes, 4 GiB: the limit for the buffer between the passes.
constexpr std::size_t kMostBetween = std::size_t{1} << 32;

double Triangle(double t) {
    return std::abs(t) < 1 ? 1 - std::abs(t) : 0;
}

// When shrinking, the triangle is widened so that no old pixel is passed over; when enlarging it
// reaches one old pixel to each side. From 4 to 2, the reach is 2, and new position 1 has its
// centre at 2: old positions 0 to 3 get 0, 0.25, 0.5 and 0.25.
Contributions CoverageOf(int old_length, int new_length) {
    const double scale = static_cast<double>(new_length) / old_length;
    const double reach = scale < 1 ? 1 / scale : 1;
    const double filter_scale = std::min(scale, 1.0);
    const int window = 2 * static_cast<int>(std::ceil(reach)) + 1;

    Contributions table;
    table.entries.reserve(static_cast<std::size_t>(new_length));
    for (int i = 0; i < new_length; ++i) {
        const double centre = i / scale;
        int left = std::max(0, static_cast<int>(std::floor(centre - reach)));
        int right = std::min(old_length - 1, static_cast<int>(std::ceil(centre + reach)));
        // Rounding outwards can give one position too many. With reach 1 and centre 1.5 it yields
        // 0 to 3, though the window is 3. Both ends then lie beyond the reach and weigh nothing,
        // so either may go.
        if (right - left + 1 > window) {
            left < (old_length - 1) / 2 ? ++left : --right;
        }
        const std::size_t start = table.weights.size();
        double sum = 0;
        for (int j = left; j <= right; ++j) {
            table.weights.push_back(filter_scale * Triangle(filter_scale * (centre - j)));
            sum += table.weights.back();
        }
        // At the edges part of the triangle falls outside the picture, and without this they would
        // turn dark. From 4 to 2, position 0 has 0.5 and 0.25, which become 2/3 and 1/3.
        if (sum > 0) {
            for (std::size_t k = start; k < table.weights.size(); ++k) table.weights[k] /= sum;
        }
        table.entries.push_back(
            {static_cast<std::size_t>(left), static_cast<std::size_t>(right - left + 1), start});
    }
    return table;
}

// Adding a half makes the cut round to nearest. No clamping is needed, as shares that add up to 1
// keep the sum within 0 to 255.
std::uint8_t ToByte(double sum) {
    return static_cast<std::uint8_t>(static_cast<int>(sum + 0.5));
}

template <std::size_t Channels>
void ResampleRow(const std::uint8_t* from, std::uint8_t* to, const Contributions& table) {
    for (const Contributions::Entry& entry : table.entries) {
        const double* weight = &table.weights[entry.weight];
        const std::uint8_t* pixel = from + entry.first * Channels;
        double sums[Channels] = {};
        for (std::size_t k = 0; k < entry.count; ++k, pixel += Channels) {
            for (std::size_t c = 0; c < Channels; ++c) sums[c] += weight[k] * pixel[c];
        }
        for (std::size_t c = 0; c < Channels; ++c) *to++ = ToByte(sums[c]);
    }
}

// All columns at once, row after row, which is how the pixels lie in memory.
void ResampleColumns(const std::vector<std::uint8_t>& from, std::size_t row_bytes,
                     std::vector<std::uint8_t>& to, const Contributions& table) {
    // One running total for each byte of a row, used again for each new row.
    std::vector<double> sums(row_bytes);
    std::uint8_t* target = to.data();
    for (const Contributions::Entry& entry : table.entries) {
        std::fill(sums.begin(), sums.end(), 0.0);
        for (std::size_t k = 0; k < entry.count; ++k) {
            const double weight = table.weights[entry.weight + k];
            const std::uint8_t* row = from.data() + (entry.first + k) * row_bytes;
            for (std::size_t x = 0; x < row_bytes; ++x) sums[x] += weight * row[x];
        }
        for (std::size_t x = 0; x < row_bytes; ++x) target[x] = ToByte(sums[x]);
        target += row_bytes;
    }
}

}  // namespace

std::vector<std::uint8_t> ResampleTwoPass(std::span<const std::uint8_t> pixels,
                                          const CRV_IntRect& source, const CRV_IntRect& target,
                                          int bits_per_pixel) {
    const bool usual = (bits_per_pixel == 24 || bits_per_pixel == 32) && source.Width() > 0 &&
                       source.Height() > 0 && target.Width() > 0 && target.Height() > 0;
    const bool same = source.Width() == target.Width() && source.Height() == target.Height();
    if (!usual || same) return {};
    const auto channels = static_cast<std::size_t>(bits_per_pixel / 8);
    const std::size_t source_row = static_cast<std::size_t>(source.Width()) * channels;
    const std::size_t target_row = static_cast<std::size_t>(target.Width()) * channels;
    const auto source_rows = static_cast<std::size_t>(source.Height());
    // Rows must follow each other without padding. Bytes beyond the last row are ignored.
    if (pixels.size() < source_row * source_rows) return {};
    // A very high and narrow picture made wide has no room between the two steps.
    if (target_row * source_rows > kMostBetween) return {};

    std::vector<std::uint8_t> rows(target_row * source_rows);
    if (source.Width() == target.Width()) {
        // With equal widths the buffer is as large as the source, which the check above found to
        // be there.
        std::copy_n(pixels.begin(), rows.size(), rows.begin());
    } else {
        const Contributions table = CoverageOf(source.Width(), target.Width());
        const auto resample = channels == 3 ? ResampleRow<3> : ResampleRow<4>;
        for (std::size_t y = 0; y < source_rows; ++y) {
            resample(pixels.data() + y * source_row, rows.data() + y * target_row, table);
        }
    }
    if (source.Height() == target.Height()) return rows;

    std::vector<std::uint8_t> result(target_row * static_cast<std::size_t>(target.Height()));
    ResampleColumns(rows, target_row, result, CoverageOf(source.Height(), target.Height()));
    return result;
}
