/*
 * Connects the decoders for still pictures to the importer registry. Each Load goes through
 * LoadWith, which empties the picture, reads the whole file and runs the decoder on its bytes; the
 * decoder's answer is the result. Where a format gives a density, it is reset first and filled
 * during decoding. CanRead only probes, and leaves picture and density alone.
 */
#include "raster/still_importers.h"

#include <algorithm>

#include "foundation/files.h"
#include "raster/bmp_codec.h"
#include "raster/gif_decoder.h"
#include "raster/jpeg_codec.h"
#include "raster/png_codec.h"
#include "raster/tiff_codec.h"

namespace {

constexpr double kPrintResolution = 300;
constexpr int kWidestForScreen = 2000;

// Reads the file and hands its bytes to the decoder; the picture is empty unless all went well.
template <class Decode>
bool LoadWith(const std::string& path, CRV_Image& picture, const Decode& decode) {
    picture.Clear();
    const auto bytes = FileReadAll(path);
    return bytes && decode(std::span<const std::uint8_t>(*bytes));
}

template <class Importer>
void Register(CRV_MediaImporterRegistry& registry, std::vector<std::string> extensions) {
    // The registry gets an importer of its own together with the file extensions it answers to.
    registry.Add({.name = {}, .extensions = std::move(extensions)}, std::make_unique<Importer>());
}

}  // namespace

// The order of these calls matters, since unknown files are tried in it.
void RegisterStillImporters(CRV_MediaImporterRegistry& registry) {
    Register<CRV_MediaImporterBmp>(registry, {"bmp"});
    Register<CRV_MediaImporterGif>(registry, {"gif"});
    Register<CRV_MediaImporterPng>(registry, {"png"});
    Register<CRV_MediaImporterJpg>(registry, {"jpg", "jpeg"});
    Register<CRV_MediaImporterTiff>(registry, {"tiff"});
}

std::unique_ptr<CRV_MediaImporter> CRV_MediaImporterBmp::CreateNew() const {
    return std::make_unique<CRV_MediaImporterBmp>();
}

bool CRV_MediaImporterBmp::CanRead(const std::string& path) const {
    const auto bytes = FileReadAll(path);
    return bytes && ProbeBmpMemory(*bytes);
}

bool CRV_MediaImporterBmp::Load(const std::string& path) {
    // Reset first, so that a file that can't be read doesn't keep the density of the one before.
    density_ = {};
    return LoadWith(path, picture_, [&](auto bytes) {
        density_ = GetBmpDensity(bytes);
        return DecodeBmpMemory(bytes, picture_);
    });
}

std::unique_ptr<CRV_MediaImporter> CRV_MediaImporterGif::CreateNew() const {
    return std::make_unique<CRV_MediaImporterGif>();
}

bool CRV_MediaImporterGif::CanRead(const std::string& path) const {
    return GifProbeFile(path);
}

bool CRV_MediaImporterGif::Load(const std::string& path) {
    return LoadWith(path, picture_, [&](auto bytes) { return GifDecodeMemory(bytes, picture_); });
}

std::unique_ptr<CRV_MediaImporter> CRV_MediaImporterJpg::CreateNew() const {
    return std::make_unique<CRV_MediaImporterJpg>();
}

bool CRV_MediaImporterJpg::CanRead(const std::string& path) const {
    const auto bytes = FileReadAll(path);
    return bytes && ProbeJpegMemory(*bytes);
}

bool CRV_MediaImporterJpg::Load(const std::string& path) {
    density_ = {};
    const bool done = LoadWith(
        path, picture_, [&](auto bytes) { return DecodeJpegMemory(bytes, picture_, &density_); });
    // Replaces whatever density the file gave: at 2000 pixels wide that one still stands, at 2001
    // it becomes 300 by 300.
    if (done && picture_.width > kWidestForScreen) {
        density_ = {kPrintResolution, kPrintResolution};
    }
    return done;
}

std::unique_ptr<CRV_MediaImporter> CRV_MediaImporterPng::CreateNew() const {
    return std::make_unique<CRV_MediaImporterPng>();
}

bool CRV_MediaImporterPng::CanRead(const std::string& path) const {
    static constexpr std::uint8_t kSignature[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    std::uint8_t start[sizeof kSignature] = {};
    const FileStream file = FileOpen(path, "rb");
    // A file shorter than the signature fails on the count, before anything is compared. Nothing
    // past these bytes is read.
    return file && std::fread(start, 1, sizeof start, file.get()) == sizeof start &&
           std::ranges::equal(start, kSignature);
}

bool CRV_MediaImporterPng::Load(const std::string& path) {
    density_ = {};
    const bool done = LoadWith(path, picture_, [&](auto bytes) {
        // The decoder wants a CRV_ImagePng, so it fills a local one; if it fails, picture_ stays
        // as LoadWith cleared it.
        CRV_ImagePng decoded;
        // Must be set before decoding. Otherwise a background named in the file would be painted
        // in, and the alpha that the loop below looks at would be lost.
        decoded.stay_transparent = true;
        if (!DecodePngMemory(bytes, decoded)) return false;
        density_ = decoded.density;
        picture_ = std::move(decoded);
        return true;
    });
    // On the mat, what can't be seen is white.
    for (std::size_t i = 0; picture_.bits_per_pixel == 32 && i < picture_.pixels.size(); i += 4) {
        // Only the colour changes, alpha stays 0: 10, 20, 30, 0 becomes 255, 255, 255, 0. Pixels
        // that can be seen even faintly keep their colour. The check for 32 bits keeps out
        // pictures that have no fourth byte.
        if (picture_.pixels[i + 3] == 0) std::fill_n(&picture_.pixels[i], 3, std::uint8_t{255});
    }
    return done;
}

std::unique_ptr<CRV_MediaImporter> CRV_MediaImporterTiff::CreateNew() const {
    return std::make_unique<CRV_MediaImporterTiff>();
}

bool CRV_MediaImporterTiff::CanRead(const std::string& path) const {
    const auto bytes = FileReadAll(path);
    return bytes && ProbeTiffMemory(*bytes);
}

bool CRV_MediaImporterTiff::Load(const std::string& path) {
    density_ = {};
    return LoadWith(path, picture_,
                    [&](auto bytes) { return DecodeTiffMemory(bytes, picture_, density_); });
}
