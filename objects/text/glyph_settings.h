#pragma once

#include "document/object/object_settings.h"

// How a letter is set, beside its font. Lengths in inches, angles in degrees.
struct CRV_VexoGlyphSettings {
    double size = 1;             // of the em
    double tracking = 1;         // stretches the way to the next letter
    double vertical_offset = 0;  // upwards; of vertical texts to the right
    double width = 1;            // stretches the letter itself
    double rotation = 0;
    double skew = 0;
    RotateType rotate_type = RotateType::Angle;  // whether the skew goes along with the rotation

    friend bool operator==(const CRV_VexoGlyphSettings&, const CRV_VexoGlyphSettings&) = default;
};

// With the digits that files keep: a letter is drawn alike now and when it is read again.
[[nodiscard]] CRV_VexoGlyphSettings AsStored(CRV_VexoGlyphSettings settings);

// Letters can have such settings: sizes and factors above 0, everything within reason.
[[nodiscard]] bool AreGlyphSettingsValid(const CRV_VexoGlyphSettings& settings);
