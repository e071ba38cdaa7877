#include "objects/text/text_style.h"

#include "objects/text/glyph.h"

void CRV_VexoTextStyle::Gather(std::span<const CRV_VexoObjectGlyph* const> letters) {
    mixed = {};
    if (letters.empty()) return;
    font = letters.front()->GetFont();
    settings = letters.front()->GetSettings();
    for (const CRV_VexoObjectGlyph* const letter : letters) {
        const CRV_VexoFont& other = letter->GetFont();
        mixed.font |= !FontEquals(other, font);
        mixed.bold |= other.bold != font.bold;
        mixed.italic |= other.italic != font.italic;
        const CRV_VexoGlyphSettings& own = letter->GetSettings();
        mixed.size |= own.size != settings.size;
        mixed.tracking |= own.tracking != settings.tracking;
        mixed.vertical_offset |= own.vertical_offset != settings.vertical_offset;
        mixed.width |= own.width != settings.width;
        mixed.rotation |= own.rotation != settings.rotation;
        mixed.skew |= own.skew != settings.skew;
        mixed.rotate_type |= own.rotate_type != settings.rotate_type;
    }
}
