#include "document/style/line_style_library.h"

#include <algorithm>
#include <cmath>

#include "foundation/number_text.h"

namespace {

std::unique_ptr<CRV_VexoLineStyleLibrary>& Registered() {
    static std::unique_ptr<CRV_VexoLineStyleLibrary> library;
    return library;
}

}  // namespace

CRV_VexoLineStyle::CRV_VexoLineStyle(std::span<const double> first_lengths, bool is_custom)
    : custom(is_custom) {
    std::copy_n(first_lengths.begin(), std::min(first_lengths.size(), lengths.size()),
                lengths.begin());
    LineStyleCountDashes(*this);
}

void LineStyleCountDashes(CRV_VexoLineStyle& style) {
    // A length that isn't above zero can't be walked along, so it ends the pattern like a zero.
    const auto is_length = [](double length) { return std::isfinite(length) && length > 0; };
    style.count = 0;
    while (style.count < CRV_VexoLineStyle::kCountedLengths &&
           is_length(style.lengths[style.count]))
        ++style.count;
    if (style.count % 2 == 0) return;
    style.lengths[style.count] = style.lengths[style.count - 1];
    ++style.count;
    style.lengths[style.count] = 0;  // a file stores them all, and they are counted again
}

void LineStyleCopy(CRV_VexoLineStyle& destination, const CRV_VexoLineStyle& source) {
    destination.custom = source.custom;
    destination.count = source.count;
    std::copy_n(source.lengths.begin(), CRV_VexoLineStyle::kCountedLengths,
                destination.lengths.begin());
}

bool LineStyleEquals(const CRV_VexoLineStyle& a, const CRV_VexoLineStyle& b) {
    return a.custom == b.custom && a.count == b.count &&
           std::equal(a.lengths.begin(), a.lengths.begin() + a.count, b.lengths.begin(),
                      [](double one, double other) { return AsStored(one) == AsStored(other); });
}

std::vector<LineStyleSampleDash> LineStyleSample(const CRV_VexoLineStyle& style, int left, int top,
                                                 int right, int bottom) {
    const int y = top + (bottom - top) / 2;
    const int end = right - 4;
    int x = left + 4;
    if (style.count <= 0) return {{x, end, y}};
    std::vector<LineStyleSampleDash> dashes;
    for (int index = 0; x < end; index = (index + 1) % style.count) {
        // At least one pixel on, so that a pattern of very short dashes ends as well.
        const double reached = std::min(x + style.lengths[index], end + 1e6);
        const int next = std::max(x + 1, static_cast<int>(reached));
        if (index % 2 == 0) dashes.push_back({x, next, y});
        x = next;
    }
    return dashes;
}

CRV_VexoLineStyleLibrary* CreateLineStyleLibrary() {
    if (Registered()) return nullptr;
    Registered() = std::make_unique<CRV_VexoLineStyleLibrary>();
    return Registered().get();
}

CRV_VexoLineStyleLibrary* GetLineStyleLibrary() {
    return Registered().get();
}

void LineStyleLibraryDestroyAll() {
    Registered().reset();
}

void LineStyleLibraryLoadDefaults(CRV_VexoLineStyleLibrary& library) {
    constexpr double kBuiltIn[][2] = {{0, 0}, {6, 6}, {6, 3}, {5, 2}, {4, 4}, {2, 2}};
    LineStyleLibraryClear(library);
    for (const auto& lengths : kBuiltIn)
        library.styles.push_back(std::make_unique<CRV_VexoLineStyle>(lengths));
}

void LineStyleLibraryClear(CRV_VexoLineStyleLibrary& library) {
    library.styles.clear();
}

CRV_VexoLineStyle* LineStyleLibraryFind(const CRV_VexoLineStyleLibrary& library,
                                        const CRV_VexoLineStyle& style) {
    for (const auto& candidate : library.styles)
        if (LineStyleEquals(*candidate, style)) return candidate.get();
    return nullptr;
}

int LineStyleLibraryIndexOf(const CRV_VexoLineStyleLibrary& library,
                            const CRV_VexoLineStyle* style) {
    for (std::size_t i = 0; i < library.styles.size(); ++i)
        if (library.styles[i].get() == style) return static_cast<int>(i);
    return -1;
}

CRV_VexoLineStyle* LineStyleLibraryAdd(CRV_VexoLineStyleLibrary& library,
                                       std::unique_ptr<CRV_VexoLineStyle> style) {
    if (!style) return nullptr;
    library.styles.push_back(std::move(style));
    return library.styles.back().get();
}

CRV_VexoLineStyle* LineStyleLibraryShare(const CRV_VexoLineStyle& style) {
    CRV_VexoLineStyleLibrary* const library = GetLineStyleLibrary();
    if (!library) return nullptr;
    if (CRV_VexoLineStyle* const found = LineStyleLibraryFind(*library, style)) return found;
    if (!style.custom) return nullptr;
    return LineStyleLibraryAdd(*library, std::make_unique<CRV_VexoLineStyle>(style));
}

CRV_VexoLineStyle* LineStyleForScore() {
    const CRV_VexoLineStyleLibrary* const library = GetLineStyleLibrary();
    if (!library || library->styles.size() < 2) return nullptr;
    return library->styles[1].get();
}
