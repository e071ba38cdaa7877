#include "panels/properties/image_section.h"

#include <cmath>
#include <utility>

#include "document/page/page.h"
#include "foundation/string_buffer.h"
#include "objects/pictures/image_object.h"
#include "raster/image_turn.h"

namespace {

constexpr int kTemplate = 256;
constexpr int kPixels = 3821, kResolution = 3822;

// What its two sides have, the one that lies across on the mat first.
std::string SidesOf(const CRV_VexoObjectImage& image, double across, double down) {
    if (ImageTurnNearest(image.GetImageMatrix()).swaps_sides) std::swap(across, down);
    return FormatText("%.0f x %.0f", across, down);
}

std::string PixelsOf(const CRV_VexoObjectImage& image) {
    return SidesOf(image, image.Picture().width, image.Picture().height);
}

std::string ResolutionOf(const CRV_VexoObjectImage& image) {
    const CRV_Matrix3& m = image.GetImageMatrix();
    const double across = std::round(InternalUnitsPerInch / std::hypot(m[0], m[1]));
    const double down = std::round(InternalUnitsPerInch / std::hypot(m[3], m[4]));
    return across == down ? FormatText("%.0f", across) : SidesOf(image, across, down);
}

// Empty where the pictures differ.
std::string Common(const CRV_VexoSelection& selection,
                   std::string (*text_of)(const CRV_VexoObjectImage&)) {
    std::string common;
    for (const CRV_VexoObject* const object : selection.Objects()) {
        const auto* const image = dynamic_cast<const CRV_VexoObjectImage*>(object);
        const std::string text = image ? text_of(*image) : std::string();
        if (!common.empty() && text != common) return {};
        common = text;
    }
    return common;
}

}  // namespace

ImageSection::ImageSection(CRV_VexoWorkspaceUI& workspace)
    : PropertySection(kTemplate, workspace) {}

void ImageSection::ShowValues() {
    SetItemText(kPixels, Common(GetSelection(), PixelsOf));
    SetItemText(kResolution, Common(GetSelection(), ResolutionOf));
}
