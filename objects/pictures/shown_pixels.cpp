#include "objects/pictures/shown_pixels.h"

#include <malloc.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <new>
#include <vector>

#include "foundation/side_by_side.h"
#include "objects/pictures/picture_painting.h"
#include "objects/pictures/side_picture_files.h"
#include "objects/pictures/side_picture_store.h"
#include "platform/system/machine.h"

namespace {

constexpr int kMostHalvings = 3;      // that a picture is read with
constexpr double kLeastSide = 500;    // pixels that stay, however small a picture is shown
constexpr double kSharp = 1.5;        // pixels for a dot
constexpr double kMostBytes = 200e6;  // of all pixels
constexpr double kMostAtOnce = 64e6;  // bytes of pixels that are being read

double LongerSide(const SidePictureFiles& files) {
    return std::max(files.record.width, files.record.height);
}

// With the coarser levels of the mipmap, which add a third.
double BytesOf(const SidePictureFiles& files, int halvings) {
    return std::ldexp(16.0 / 3 * files.record.width * files.record.height, -2 * halvings);
}

int HalvingsTo(const SidePictureFiles& files, double side, int most) {
    int halvings = 0;
    while (halvings < most && std::ldexp(LongerSide(files), -halvings - 1) >= side) ++halvings;
    return halvings;
}

int HalvingsFor(const SidePictureFiles& files, CRV_Point dots) {
    const double share = std::max(dots.x / files.record.width, dots.y / files.record.height);
    return HalvingsTo(files, kSharp * share * LongerSide(files),
                      static_cast<int>(files.shown.size()) - 1);
}

// The level that is kept as long as there is any room.
int CoarseHalvings(const SidePictureFiles& files) {
    return HalvingsTo(files, kLeastSide, kMostHalvings);
}

// The finest level there is; past the end without any.
int FinestOf(const SidePictureFiles& files) {
    const auto finest =
        std::ranges::find_if(files.shown, [](const auto& pixels) { return pixels != nullptr; });
    return static_cast<int>(finest - files.shown.begin());
}

bool HasPixels(const SidePictureFiles& files) {
    return FinestOf(files) < std::ssize(files.shown);
}

// That level, made of a finer one if need be. Without a finer one, the finest there is.
std::shared_ptr<CRV_DrawSurface> ReducePixels(SidePictureFiles& files, int halvings) {
    halvings = std::max(halvings, FinestOf(files));
    auto& pixels = files.shown[static_cast<std::size_t>(halvings)];
    for (int finer = halvings; !pixels; --finer)
        if (const auto& from = files.shown[static_cast<std::size_t>(finer)])
            pixels = PictureReduceSurface(
                from, static_cast<int>(std::ldexp(LongerSide(files), -halvings)));
    return pixels;
}

void ForgetFinerPixels(SidePictureFiles& files, int halvings) {
    if (!HasPixels(files) || FinestOf(files) >= halvings) return;
    (void)ReducePixels(files, halvings);
    std::fill_n(files.shown.begin(), halvings, nullptr);
}

double CountBytes() {
    double bytes = 0;
    for (const auto& files : OpenSidePictures())
        if (HasPixels(*files)) bytes += BytesOf(*files, FinestOf(*files));
    return bytes;
}

struct Reading {
    SidePictureFiles* files;
    const SidePicture* picture;
    int halvings;
    std::shared_ptr<CRV_DrawSurface> pixels;
    bool is_unreadable = false;
};

// With too little memory they come smaller.
void Read(Reading& reading) {
    for (;; ++reading.halvings) {
        try {
            const auto bytes = SidePictureReadBytes(*reading.picture);
            if (!bytes) return;
            CRV_Image image;
            const double side = std::ldexp(LongerSide(*reading.files), -reading.halvings);
            reading.is_unreadable =
                !SidePictureDecode(*bytes, reading.picture->format, static_cast<int>(side), image);
            reading.pixels = PictureMakeSurface(image);
        } catch (const std::bad_alloc&) {
        }
        if (reading.pixels || reading.is_unreadable || reading.halvings >= kMostHalvings) return;
    }
}

// In parallel: each thread changes only the readings that it works on.
void ReadAll(std::vector<Reading>& readings) {
    double largest = 1;
    for (const Reading& reading : readings)
        largest = std::max(largest, BytesOf(*reading.files, reading.halvings));
    RunSideBySide(
        static_cast<int>(readings.size()),
        [&](int i) { Read(readings[static_cast<std::size_t>(i)]); },
        static_cast<int>(kMostAtOnce / largest));
}

unsigned reading_round = 1;

// Each picture once, as fine as the finest view of it.
std::vector<Reading> ListWanted(std::span<const ShownPicture> pictures) {
    std::vector<Reading> wanted;
    for (const auto& [picture, dots] : pictures) {
        SidePictureFiles* const files = picture->files.get();
        if (!files || files->is_unreadable || files->record.thumbnail_width == 0) continue;
        const int halvings = std::min(HalvingsFor(*files, dots), CoarseHalvings(*files));
        const auto known = std::ranges::find(wanted, files, &Reading::files);
        if (known == wanted.end())
            wanted.push_back({files, picture, halvings, nullptr});
        else
            known->halvings = std::min(known->halvings, halvings);
    }
    for (const Reading& each : wanted) each.files->asked = {reading_round, each.halvings};
    return wanted;
}

bool IsThere(const Reading& reading) {
    return FinestOf(*reading.files) <= reading.halvings;
}

// What isn't shown now gives its room to what is.
void MakeRoom(const std::vector<Reading>& wanted, double bytes, double most_bytes) {
    for (const bool forget_all : {false, true}) {
        if (CountBytes() + bytes <= most_bytes) return;
        for (const auto& files : OpenSidePictures()) {
            const auto shown = std::ranges::find(wanted, files.get(), &Reading::files);
            if (shown != wanted.end())
                ForgetFinerPixels(*files, shown->halvings);
            else if (forget_all)
                files->shown = {};
            else
                ForgetFinerPixels(*files, CoarseHalvings(*files));
        }
    }
}

}  // namespace

double GetRoomForPixels() {
    const auto available = static_cast<double>(GetMemoryState().with_swap.available);
    return available > 0 ? std::min(kMostBytes, available / 4) : kMostBytes;
}

void ReadShownPixels(std::span<const ShownPicture> pictures) {
    ++reading_round;
    std::vector<Reading> wanted = ListWanted(pictures);
    if (std::ranges::all_of(wanted, IsThere)) return;

    const double most_bytes = std::min(kMostBytes, CountBytes() + GetRoomForPixels());
    double more = 0;
    for (const Reading& each : wanted)
        if (!IsThere(each)) more += BytesOf(*each.files, each.halvings);
    MakeRoom(wanted, more, most_bytes);
    std::erase_if(wanted, IsThere);
    double bytes = CountBytes();
    for (const Reading& each : wanted) bytes += BytesOf(*each.files, CoarseHalvings(*each.files));
    for (Reading& each : wanted) {
        const int coarse = CoarseHalvings(*each.files);
        const auto finer = [&] {
            return BytesOf(*each.files, each.halvings) - BytesOf(*each.files, coarse);
        };
        while (each.halvings < coarse && bytes + finer() > most_bytes) ++each.halvings;
        bytes += finer();
    }
    std::erase_if(wanted, IsThere);
    ReadAll(wanted);
    malloc_trim(0);  // each thread would keep what it has freed
    for (Reading& each : wanted) {
        each.files->is_unreadable = each.is_unreadable;
        if (each.pixels)
            each.files->shown[static_cast<std::size_t>(each.halvings)] = std::move(each.pixels);
    }
}

std::shared_ptr<CRV_DrawSurface> GetShownPixels(const SidePicture& picture, CRV_Point dots) {
    SidePictureFiles* const files = picture.files.get();
    if (!files) return nullptr;
    const int halvings = HalvingsFor(*files, dots);
    // What was asked for together with others is as sharp as there is room for.
    const auto [round, asked] = files->asked;
    if (FinestOf(*files) > halvings && (round != reading_round || asked > halvings))
        ReadShownPixels(std::array{ShownPicture{&picture, dots}});
    return HasPixels(*files) ? ReducePixels(*files, halvings) : nullptr;
}

bool HasShownPixels(const SidePicture& picture) {
    return picture.files && HasPixels(*picture.files);
}
