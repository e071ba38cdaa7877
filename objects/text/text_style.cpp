#include "objects/text/text_style.h"

#include <cmath>

#include "objects/text/text.h"

namespace {

CRV_VexoGlyphSettings SettingsOnMat(const CRV_VexoObjectGlyph& letter) {
    CRV_VexoGlyphSettings settings = letter.GetSettings();
    if (const auto* const text = dynamic_cast<const CRV_VexoObjectGroupText*>(letter.parent)) {
        const auto enlarged = text->GetEnlargement();
        settings.size *= enlarged.size;
        settings.vertical_offset *= enlarged.offset;
    }
    return settings;
}

// Texts of one size that were pulled apart differ by the digits that files keep.
bool Differ(double a, double b) {
    constexpr double kNear = 1e-4;
    return std::abs(a - b) > kNear;
}

}  // namespace

void CRV_VexoTextStyle::Gather(std::span<const CRV_VexoObjectGlyph* const> letters) {
    mixed = {};
    if (letters.empty()) return;
    font = letters.front()->GetFont();
    settings = SettingsOnMat(*letters.front());
    for (const CRV_VexoObjectGlyph* const letter : letters) {
        const CRV_VexoFont& other = letter->GetFont();
        mixed.font |= !FontEquals(other, font);
        mixed.bold |= other.bold != font.bold;
        mixed.italic |= other.italic != font.italic;
        const CRV_VexoGlyphSettings own = SettingsOnMat(*letter);
        mixed.size |= Differ(own.size, settings.size);
        mixed.tracking |= own.tracking != settings.tracking;
        mixed.vertical_offset |= Differ(own.vertical_offset, settings.vertical_offset);
        mixed.width |= own.width != settings.width;
        mixed.rotation |= own.rotation != settings.rotation;
        mixed.skew |= own.skew != settings.skew;
        mixed.rotate_type |= own.rotate_type != settings.rotate_type;
    }
}
