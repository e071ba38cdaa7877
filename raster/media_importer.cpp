/*
 * Keeps one program-wide registry of importers, picks one for a path and hands out the pixels it
 * has loaded. FindMediaImporter tries the importer named by the extension first and then asks the
 * others in the order they were added. It returns a new object from CreateNew, not the registered
 * one. That object's Load has to fill picture_ before CopyPixels or TakePicture can succeed.
 */
#include "raster/media_importer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

std::unique_ptr<CRV_MediaImporterRegistry>& Registry() {
    static std::unique_ptr<CRV_MediaImporterRegistry> registry;
    return registry;
}

}  // namespace

bool CRV_MediaImporter::GetResolution(int& horizontal, int& vertical) const {
    // What lies beyond would make pictures as large as a house, or too small to be seen.
    constexpr double kLeast = 10, kMost = 20'000;
    constexpr int kUsual = 72;
    const auto is_likely = [](double density) { return density >= kLeast && density <= kMost; };
    // Both directions have to be likely, or neither is used: 300 by 0 gives 72 by 72 and false.
    const bool says = is_likely(density_.horizontal) && is_likely(density_.vertical);
    horizontal = says ? static_cast<int>(std::lround(density_.horizontal)) : kUsual;
    vertical = says ? static_cast<int>(std::lround(density_.vertical)) : kUsual;
    return says;
}

void CRV_MediaImporter::GetSize(int& width, int& height) const {
    width = picture_.width;
    height = picture_.height;
}

bool CRV_MediaImporter::CopyPixels(int /*time*/, CRV_Image& target, const CRV_IntRect* rect,
                                   int bits_per_pixel) const {
    CRV_IntRect part{0, 0, picture_.width, picture_.height};
    if (rect != nullptr) {
        part = {std::max(part.left, rect->left), std::max(part.top, rect->top),
                std::min(part.right, rect->right), std::min(part.bottom, rect->bottom)};
    }
    // The rectangle is cut to the picture first: {-10, 20, 30, 80} on 100 by 50 pixels becomes {0,
    // 20, 30, 50}, so the target is 30 by 30. An empty overlap returns before SetPixels and leaves
    // the target as it was.
    if (picture_.IsEmpty() || part.left >= part.right || part.top >= part.bottom ||
        !target.SetPixels(bits_per_pixel, part.Width(), part.Height())) {
        return false;
    }
    const int step = picture_.BytesPerPixel();
    const int target_step = target.BytesPerPixel();
    for (int y = 0; y < target.height; ++y) {
        const std::uint8_t* from = picture_.Row(part.top + y) + part.left * step;
        std::uint8_t* to = target.Row(y);
        for (int x = 0; x < target.width; ++x, from += step, to += target_step) {
            std::copy_n(from, 3, to);
            // Pixels without alpha become opaque in a 32-bit target.
            if (target_step == 4) to[3] = step == 4 ? from[3] : 255;
        }
    }
    (void)GetResolution(target.horizontal_resolution, target.vertical_resolution);
    return true;
}

bool CRV_MediaImporter::TakePicture(CRV_Image& target) {
    if (picture_.IsEmpty()) return false;
    (void)GetResolution(picture_.horizontal_resolution, picture_.vertical_resolution);
    // density_ stays, so GetResolution answers as before.
    target = std::exchange(picture_, {});
    return true;
}

void CRV_MediaImporterRegistry::Add(CRV_ExtensionList extensions,
                                    std::unique_ptr<CRV_MediaImporter> importer) {
    entries_.push_back({std::move(extensions), std::move(importer)});
}

CRV_MediaImporterRegistry* RegisterMediaImporter() {
    if (Registry()) return nullptr;
    Registry() = std::make_unique<CRV_MediaImporterRegistry>();
    return Registry().get();
}

CRV_MediaImporterRegistry* GetMediaImporterRegistry() {
    return Registry().get();
}

void ReleaseMediaImporterRegistry() {
    // Pointers got from the registry functions dangle after this.
    Registry().reset();
}

std::unique_ptr<CRV_MediaImporter> FindMediaImporter(const CRV_MediaImporterRegistry& registry,
                                                     const std::string& path) {
    CRV_ExtensionList wanted;
    ExtensionListSetFromPath(wanted, path);
    const CRV_MediaImporter* named = nullptr;
    for (const auto& [extensions, importer] : registry.Entries()) {
        if (!named && ExtensionListMatchesAny(extensions, wanted)) named = importer.get();
    }
    if (named && named->CanRead(path)) return named->CreateNew();
    for (const auto& [extensions, importer] : registry.Entries()) {
        if (importer->CanRead(path)) return importer->CreateNew();
    }
    // No importer can read the file, so the one named by its extension is the last resort.
    return named ? named->CreateNew() : nullptr;
}
