#include "objects/pictures/printed_pixels.h"

#include <malloc.h>

#include <algorithm>
#include <new>
#include <ranges>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "document/page/page_drawing.h"
#include "foundation/memory_limit.h"
#include "foundation/side_by_side.h"
#include "objects/pictures/image_object.h"
#include "objects/pictures/picture_painting.h"
#include "objects/pictures/shown_pixels.h"
#include "objects/pictures/side_picture_store.h"

namespace {

struct PrintedSize {
    std::string path;  // of the working copy
    int longer_side;

    friend auto operator<=>(const PrintedSize&, const PrintedSize&) = default;
};

SharedPixels<PrintedSize>& PrintedPixels() {
    static SharedPixels<PrintedSize> pixels;
    return pixels;
}

struct Reading {
    const SidePicture* picture;
    CRV_Point dots;
    PrintedSize size{picture->working_copy_path,
                     ReducedPictureSide({picture->width, picture->height}, dots)};
    std::shared_ptr<CRV_DrawSurface> pixels = nullptr;
    bool has_room = false;

    [[nodiscard]] double PixelCount() const {
        const double share = size.longer_side / std::max(picture->width, picture->height);
        return share * share * picture->width * picture->height;
    }
};

void Read(Reading& reading) {
    try {
        CRV_Image image;
        const bool loaded = SidePictureLoad(*reading.picture, image, reading.dots);
        reading.pixels = PictureReduceSurface(PictureMakeSurface(image), reading.size.longer_side);
        reading.has_room = !loaded || reading.pixels;
    } catch (const std::bad_alloc&) {
    }
}

void ReadAll(std::span<Reading> readings) {
    const MemoryLimit limit;
    RunSideBySide(static_cast<int>(readings.size()),
                  [&](int i) { Read(readings[static_cast<std::size_t>(i)]); });
    malloc_trim(0);  // each thread would keep what it has freed
}

// The first one, and as many of those that the page shows after it as stay until then.
std::vector<Reading> ListNext(const CRV_VexoObjectImage& first, const CRV_DrawSurface& surface,
                              CRV_Point dots) {
    std::vector<Reading> next{{&first.Picture(), dots}};
    double room = std::min(GetRoomForPixels() / 4, double{PageDrawing::kMostPixels}) -
                  next.front().PixelCount();
    const auto objects = PageDrawing::Objects();
    for (auto at = std::ranges::find(objects, &first); at != objects.end(); ++at) {
        const auto* const image = dynamic_cast<const CRV_VexoObjectImage*>(*at);
        if (!image || !image->Picture().files) continue;
        Reading reading{&image->Picture(), image->DotsOn(surface)};
        if (PrintedPixels().Find(reading.size) ||
            std::ranges::find(next, reading.size, &Reading::size) != next.end())
            continue;
        room -= reading.PixelCount();
        if (room < 0) break;
        next.push_back(std::move(reading));
    }
    return next;
}

}  // namespace

std::shared_ptr<CRV_DrawSurface> GetPrintedPixels(const CRV_VexoObjectImage& image,
                                                  const CRV_DrawSurface& surface, CRV_Point dots) {
    return PrintedPixels().Get(Reading{&image.Picture(), dots}.size, [&] {
        std::vector<Reading> next = ListNext(image, surface, dots);
        ReadAll(next);
        if (!next.front().has_room) {
            next.erase(next.begin() + 1, next.end());
            ReadAll(next);
        }
        if (!next.front().has_room) PageDrawing::NoteMissingPicture();
        for (const Reading& read : next | std::views::drop(1))
            (void)PrintedPixels().Get(read.size, [&] { return read.pixels; });
        return next.front().pixels;
    });
}
