/*
 * Keeps decoded picture surfaces for reuse for as long as at least one PagePixels lives, through a
 * count, a page number and a queue that all instances share.
 */
#include "document/page/page_pixels.h"

#include <algorithm>
#include <cstdint>
#include <deque>

namespace {

constexpr std::int64_t kMostPixels = std::int64_t{1} << 25;  // 128 MB

int pages = 0;  // that are being drawn
bool lacks_picture = false;
unsigned last_number = 0;
std::deque<std::shared_ptr<const CRV_DrawSurface>> kept;

std::int64_t PixelCount(const std::shared_ptr<const CRV_DrawSurface>& surface) {
    return std::int64_t{surface->Width()} * surface->Height();
}

}  // namespace

PagePixels::PagePixels() {
    // Only the outermost instance starts a new page; nested ones share its number and its note of
    // missing pictures.
    if (pages++ > 0) return;
    lacks_picture = false;
    ++last_number;
}

PagePixels::~PagePixels() {
    if (--pages == 0) kept.clear();
}

void PagePixels::MissPicture() {
    lacks_picture = true;
}

bool PagePixels::LacksPicture() {
    return lacks_picture;
}

unsigned PagePixels::PageNumber() {
    return pages > 0 ? last_number : 0;
}

void PagePixels::Keep(const std::shared_ptr<const CRV_DrawSurface>& pixels) {
    if (pages == 0 || !pixels || std::ranges::find(kept, pixels) != kept.end()) return;
    std::int64_t count = PixelCount(pixels);
    if (count > kMostPixels) return;
    for (const auto& each : kept) count += PixelCount(each);
    // The total already includes the newcomer, so the oldest go until it fits: 20 million pixels
    // kept and 15 million new exceed 33,554,432, and the front is dropped.
    for (; !kept.empty() && count > kMostPixels; kept.pop_front())
        count -= PixelCount(kept.front());
    kept.push_back(pixels);
}
