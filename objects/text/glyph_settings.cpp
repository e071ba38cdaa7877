#include "objects/text/glyph_settings.h"

#include <cmath>

#include "foundation/number_text.h"

CRV_VexoGlyphSettings AsStored(CRV_VexoGlyphSettings settings) {
    for (double* const value : {&settings.size, &settings.tracking, &settings.vertical_offset,
                                &settings.width, &settings.rotation, &settings.skew})
        *value = AsStored(*value);
    return settings;
}

bool AreGlyphSettingsValid(const CRV_VexoGlyphSettings& settings) {
    constexpr double kSmallest = 1e-4, kLargest = 1e5;
    const auto is_factor = [](double value) { return value >= kSmallest && value <= kLargest; };
    const auto is_number = [](double value) { return std::abs(value) <= kLargest; };
    return is_factor(settings.size) && is_factor(settings.tracking) && is_factor(settings.width) &&
           is_number(settings.vertical_offset) && is_number(settings.rotation) &&
           is_number(settings.skew) && settings.rotate_type != RotateType::Mixed;
}
