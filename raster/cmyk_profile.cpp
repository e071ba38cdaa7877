/*
 * Gathers the ICC profile that a JPEG spreads over its APP2 markers, and turns rows of four-byte
 * ink pixels into three-byte RGB. A context builds one Little CMS transform when it is made and
 * reuses it for each row. Where no transform came about, rows go through plain arithmetic, so an
 * unusable profile costs accuracy but not the picture.
 */
#include "raster/cmyk_profile.h"

#include <lcms2.h>

#include <algorithm>
#include <array>
#include <cstring>

namespace {

constexpr char kIdentifier[12] = "ICC_PROFILE";  // with its zero byte
constexpr std::size_t kMarkerHead = sizeof kIdentifier + 2;

using Profile = std::unique_ptr<void, decltype([](void* profile) { cmsCloseProfile(profile); })>;

// APP2 can carry other data too, hence the identifier; the length is tested first so that the
// comparison and the two numbers behind it stay within the marker.
bool HoldsProfilePart(const jpeg_marker_struct& marker) {
    return marker.marker == JPEG_APP0 + 2 && marker.data_length >= kMarkerHead &&
           std::memcmp(marker.data, kIdentifier, sizeof kIdentifier) == 0;
}

}  // namespace

std::vector<std::uint8_t> ReadJpegIccProfile(const jpeg_decompress_struct& decoder) {
    // Indexed by part number, a byte that counts from 1, so slot 0 stays empty and markers may
    // come in any order.
    std::array<const jpeg_marker_struct*, 256> parts{};
    std::size_t count = 0;
    for (const jpeg_marker_struct* marker = decoder.marker_list; marker != nullptr;
         marker = marker->next) {
        if (!HoldsProfilePart(*marker)) continue;
        const std::size_t number = marker->data[sizeof kIdentifier];
        const std::size_t total = marker->data[sizeof kIdentifier + 1];
        if (count == 0) count = total;
        // A differing total, a number out of range or a part given twice discards the whole
        // profile. A total of 0 fails here too, as no number fits it.
        if (total != count || number == 0 || number > count || parts[number] != nullptr) return {};
        parts[number] = marker;
    }

    std::vector<std::uint8_t> profile;
    for (std::size_t number = 1; number <= count; ++number) {
        if (parts[number] == nullptr) return {};
        profile.insert(profile.end(), parts[number]->data + kMarkerHead,
                       parts[number]->data + parts[number]->data_length);
    }
    return profile;
}

void CmykToRgbFallback(const std::uint8_t* cmyk, std::uint8_t* rgb) {
    // Black takes from all three colours alike, and 0 means no ink: black 50 and cyan 100 give red
    // 255 - 50 - 100 = 105, while black 200 and cyan 100 would give -45 and are held at 0.
    const int light = 255 - cmyk[3];
    for (int c = 0; c < 3; ++c) rgb[c] = static_cast<std::uint8_t>(std::max(0, light - cmyk[c]));
}

void CRV_CmykContext::TransformRelease::operator()(void* transform) const {
    cmsDeleteTransform(transform);
}

CRV_CmykContext::CRV_CmykContext(std::span<const std::uint8_t> icc_profile) {
    if (icc_profile.empty()) return;
    const Profile input(cmsOpenProfileFromMem(icc_profile.data(),
                                              static_cast<cmsUInt32Number>(icc_profile.size())));
    const Profile output(cmsCreate_sRGBProfile());
    // The transform reads four ink channels, so a profile for another colour space is passed over.
    // Both profiles may close on return, since the finished transform doesn't need them.
    if (!input || !output || cmsGetColorSpace(input.get()) != cmsSigCmykData) return;
    transform_.reset(cmsCreateTransform(input.get(), TYPE_CMYK_8, output.get(), TYPE_RGB_8,
                                        INTENT_PERCEPTUAL, 0));
}

void CRV_CmykContext::ConvertRow(const std::uint8_t* cmyk, std::uint8_t* rgb,
                                 std::size_t pixels) const {
    if (transform_) {
        cmsDoTransform(transform_.get(), cmyk, rgb, static_cast<cmsUInt32Number>(pixels));
        return;
    }
    for (std::size_t i = 0; i < pixels; ++i) CmykToRgbFallback(cmyk + i * 4, rgb + i * 3);
}
