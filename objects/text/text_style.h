#pragma once

#include <span>

#include "document/project/document_links.h"
#include "objects/text/font.h"
#include "objects/text/glyph_settings.h"

class CRV_VexoObjectGlyph;

// A font with the settings of letters: what the next letter gets, or what several letters have.
// Sizes and offsets are those on the mat.
class CRV_VexoTextStyle : public DocumentTextStyle {
public:
    CRV_VexoFont font;
    CRV_VexoGlyphSettings settings;

    // What differs among the letters; the style tells that of the first.
    struct Mixed {
        bool font = false, bold = false, italic = false;
        bool size = false, tracking = false, vertical_offset = false, width = false;
        bool rotation = false, skew = false, rotate_type = false;
    } mixed;

    void Reset() override { *this = {}; }
    // Without letters it stays as it is.
    void Gather(std::span<const CRV_VexoObjectGlyph* const> letters);
};
