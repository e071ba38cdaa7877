#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "foundation/files.h"
#include "raster/image.h"

// Pictures made and read by ImageMagick, to judge ours by. Files live in a folder of the test's
// own.
class MagickTest : public testing::Test {
protected:
    MagickTest() {
        std::string folder = testing::TempDir() + "pictures_XXXXXX";
        folder_ = mkdtemp(folder.data());
    }
    ~MagickTest() override { std::filesystem::remove_all(folder_); }

    [[nodiscard]] std::string PathOf(const std::string& name) const { return folder_ + "/" + name; }

    // "convert <arguments> <folder>/<name>", and gives the path.
    std::string Make(const std::string& arguments, const std::string& name) const {
        const std::string path = PathOf(name);
        Run("convert " + arguments + " " + path);
        return path;
    }

    // The same picture as ImageMagick sees it: red, green, blue and alpha.
    [[nodiscard]] std::vector<std::uint8_t> Reference(const std::string& path) const {
        const std::string raw = PathOf("reference.rgba");
        Run("convert " + path + " -alpha set -depth 8 " + raw);
        return FileReadAll(raw).value();
    }

    // The largest difference of any level; a picture of another size counts as all different.
    static int Difference(const CRV_Image& image, const std::vector<std::uint8_t>& reference) {
        const auto step = static_cast<std::size_t>(image.BytesPerPixel());
        if (step == 0 || image.pixels.size() / step * 4 != reference.size()) return 256;
        int largest = 0;
        for (std::size_t i = 0; i < reference.size() / 4; ++i) {
            const std::uint8_t* wanted = &reference[i * 4];
            const std::uint8_t* found = &image.pixels[i * step];
            const int alpha = step == 4 ? found[3] : 255;
            largest = std::max(largest, std::abs(alpha - wanted[3]));
            for (int c = 0; c < 3 && wanted[3] != 0; ++c) {
                largest = std::max(largest, std::abs(found[c] - wanted[c]));
            }
        }
        return largest;
    }

private:
    static void Run(const std::string& command) {
        ASSERT_EQ(std::system(("OMP_NUM_THREADS=1 " + command).c_str()), 0) << command;
    }

    std::string folder_;
};
