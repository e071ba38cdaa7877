/*
 * Times decoding a PNG against bare libpng, and scaling a picture down against copying its pixels.
 * Photo makes the input of 4000 by 3000 pixels, and Compare runs both sides in turn. Only our side
 * is handed to the framework as the time of a round, while the counter "ratio" sets the two sums
 * against each other.
 */
#include <benchmark/benchmark.h>
#include <png.h>

#include <chrono>
#include <cstring>
#include <memory>

#include "raster/png_codec.h"
#include "raster/resample.h"

namespace {

constexpr int kWidth = 4000;
constexpr int kHeight = 3000;

// Something like a photograph: smooth, with some grain.
CRV_Image Photo() {
    CRV_Image image;
    // On failure the image goes back as it is, without the pixels being written.
    if (!image.SetPixels(24, kWidth, kHeight)) return image;
    std::uint32_t grain = 1;
    for (int y = 0; y < kHeight; ++y) {
        std::uint8_t* pixel = image.Row(y);
        for (int x = 0; x < kWidth * 3; ++x) {
            // A simple generator that relies on unsigned overflow, of which the top two bits add a
            // grain of 0 to 3. The smooth part is at most (3999 + 5998) / 40 = 249, so the sum
            // stays within 252 and never wraps around in a byte.
            grain = grain * 1664525 + 1013904223;
            *pixel++ = static_cast<std::uint8_t>((x / 3 + y * 2) / 40 + (grain >> 30));
        }
    }
    return image;
}

template <class Work>
double Seconds(const Work& work) {
    // Real time, from a clock that is never set back.
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Times both in turns, so that what else the machine does hits them alike.
template <class Ours, class Plain>
void Compare(benchmark::State& state, const Ours& ours, const Plain& plain) {
    double our_time = 0;
    double plain_time = 0;
    for (auto _ : state) {
        plain_time += Seconds(plain);
        const double time = Seconds(ours);
        our_time += time;
        // Takes effect only for benchmarks registered with UseManualTime. Without it the framework
        // would time both sides together.
        state.SetIterationTime(time);
    }
    state.counters["ratio"] = our_time / plain_time;
}

void DecodeWithLibpngAlone(const std::vector<std::uint8_t>& file) {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    const std::uint8_t* next = file.data();
    // libpng keeps the address of next and hands it to the callback, which moves it on by what it
    // has copied. So next must live until reading has ended.
    png_set_read_fn(png, &next, [](png_structp reader, png_bytep to, std::size_t count) {
        const auto** from = static_cast<const std::uint8_t**>(png_get_io_ptr(reader));
        std::memcpy(to, *from, count);
        *from += count;
    });
    png_read_info(png, info);
    const std::size_t row_bytes = png_get_rowbytes(png, info);
    // Left unfilled on purpose: clearing memory that is overwritten anyway would count against
    // libpng.
    const auto pixels = std::make_unique_for_overwrite<std::uint8_t[]>(row_bytes * kHeight);
    std::vector<png_bytep> rows;
    // Row pointers into one block, so that libpng writes the rows one behind the other.
    for (std::size_t y = 0; y < kHeight; ++y) rows.push_back(pixels.get() + y * row_bytes);
    png_read_image(png, rows.data());
    png_read_end(png, nullptr);
    png_destroy_read_struct(&png, &info, nullptr);
    benchmark::DoNotOptimize(pixels.get());
}

// ratio: decoding into an image, against libpng alone.
void PngDecoding(benchmark::State& state) {
    const std::vector<std::uint8_t> file = EncodePngMemory(Photo());
    Compare(
        state,
        [&] {
            CRV_ImagePng image;
            benchmark::DoNotOptimize(DecodePngMemory(file, image));
        },
        [&] { DecodeWithLibpngAlone(file); });
}
BENCHMARK(PngDecoding)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);

// ratio: 4000 x 3000 pixels down to 1000 x 750, against copying the source.
void Resampling(benchmark::State& state) {
    const CRV_Image photo = Photo();
    // Allocated before the timing starts, so that the plain side measures the copying alone.
    std::vector<std::uint8_t> copy(photo.pixels.size());
    Compare(
        state,
        [&] {
            benchmark::DoNotOptimize(ResampleTwoPass(photo.pixels, {0, 0, kWidth, kHeight},
                                                     {0, 0, kWidth / 4, kHeight / 4}, 24));
        },
        [&] {
            std::memcpy(copy.data(), photo.pixels.data(), copy.size());
            // Makes the compiler treat memory as used, since nothing here reads the copy.
            benchmark::ClobberMemory();
        });
}
BENCHMARK(Resampling)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
