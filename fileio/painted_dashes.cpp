#include "fileio/painted_dashes.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "document/object/object.h"
#include "document/style/line_style_library.h"
#include "foundation/curve.h"
#include "foundation/number_text.h"

namespace {

// Nobody sees a shorter dash or gap.
constexpr double kShortest = 0.1;

// Dashes without a gap between them are one; so are the last and the first. Empty for a whole line.
std::vector<double> JoinDashes(std::span<const double> lengths) {
    std::vector<double> joined;
    for (std::size_t i = 0; i < lengths.size(); i += 2) {
        const double dash = lengths[i], gap = lengths[i + 1];
        if (!joined.empty() && joined.back() < kShortest) {
            joined[joined.size() - 2] += joined.back() + dash;
            joined.back() = gap;
        } else {
            joined.insert(joined.end(), {dash, gap});
        }
    }
    if (joined.empty() || joined.back() >= kShortest) return joined;
    joined.front() += joined[joined.size() - 2];
    joined.resize(joined.size() - 2);
    return joined;
}

// Round ends make dots of dashes without a length, as long as the line is wide.
void LengthenDots(std::vector<double>& lengths, double line_width) {
    constexpr double kShortestDot = 1, kMostOfGap = 1.0 / 3;
    for (std::size_t i = 0; i < lengths.size(); i += 2) {
        double &dash = lengths[i], &gap = lengths[i + 1];
        if (dash >= kShortest) continue;
        dash = std::min(std::max(kShortestDot, line_width), gap * kMostOfGap);
        gap -= dash;
    }
}

}  // namespace

const CRV_VexoLineStyle* PaintedDashes::ShareStyle(double line_width) const {
    const std::span<const double> told = Lengths();
    std::vector<double> lengths(told.begin(), told.end());
    const auto is_length = [](double length) {
        return length >= 0 && length <= kLargestStoredNumber;
    };
    if (!std::ranges::all_of(lengths, is_length)) return nullptr;
    // A dash follows a dash where their number is odd.
    if (told.size() % 2 != 0) lengths.insert(lengths.end(), told.begin(), told.end());
    lengths.resize(std::min(lengths.size(), lengths_.size()));
    lengths = JoinDashes(lengths);
    if (lengths.empty()) return nullptr;
    LengthenDots(lengths, line_width);
    // Without the traces of other units the same dashes are equal.
    for (double& length : lengths) length = std::round(length * 1000) / 1000;
    const CRV_VexoLineStyle* const built_in = LineStyleLibraryShare(CRV_VexoLineStyle(lengths));
    // The user finds them all in a list.
    constexpr std::size_t kMostStyles = 1000;
    const CRV_VexoLineStyleLibrary* const library = GetLineStyleLibrary();
    if (built_in || !library || library->styles.size() >= kMostStyles) return built_in;
    return LineStyleLibraryShare(CRV_VexoLineStyle(lengths, true));
}

bool IsCutInDashes(const CRV_VexoObject& shape) {
    if (!shape.HasDashPattern()) return false;
    const auto is_longer = [&](const std::unique_ptr<CRV_VexoSubPath>& line) {
        double length = 0;  // of a curve along its handles, which is no shorter
        for (std::size_t i = 1; i < line->nodes.size(); ++i)
            length += VectorLength(line->nodes[i].Position() - line->nodes[i - 1].Position());
        return length > shape.GetDashPattern()->lengths[0];
    };
    return std::ranges::any_of(shape.sub_paths, is_longer);
}
