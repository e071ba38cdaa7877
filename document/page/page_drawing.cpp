#include "document/page/page_drawing.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <utility>

namespace {

int pages = 0;  // that are being drawn
std::atomic<bool> lacks_picture = false;
unsigned last_number = 0;
std::vector<CRV_VexoObject*> drawn;
std::deque<std::shared_ptr<const CRV_DrawSurface>> kept;

std::int64_t PixelCount(const std::shared_ptr<const CRV_DrawSurface>& surface) {
    return std::int64_t{surface->Width()} * surface->Height();
}

}  // namespace

PageDrawing::PageDrawing(std::vector<CRV_VexoObject*> objects) {
    if (pages++ > 0) return;
    lacks_picture = false;
    ++last_number;
    drawn = std::move(objects);
}

PageDrawing::~PageDrawing() {
    if (--pages > 0) return;
    drawn.clear();
    kept.clear();
}

unsigned PageDrawing::Number() {
    return pages > 0 ? last_number : 0;
}

std::span<CRV_VexoObject* const> PageDrawing::Objects() {
    return drawn;
}

void PageDrawing::KeepPixels(const std::shared_ptr<const CRV_DrawSurface>& pixels) {
    if (pages == 0 || !pixels || std::ranges::find(kept, pixels) != kept.end()) return;
    std::int64_t count = PixelCount(pixels);
    if (count > kMostPixels) return;
    for (const auto& each : kept) count += PixelCount(each);
    for (; !kept.empty() && count > kMostPixels; kept.pop_front())
        count -= PixelCount(kept.front());
    kept.push_back(pixels);
}

void PageDrawing::NoteMissingPicture() {
    lacks_picture = true;
}

bool PageDrawing::LacksPicture() {
    return lacks_picture;
}
