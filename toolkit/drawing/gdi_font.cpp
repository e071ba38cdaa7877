#include "toolkit/drawing/gdi_font.h"

#include <cmath>

#include "platform/drawing/device_context.h"

namespace {

// Sizes are those of a device of 96 dots per inch.
LONG HeightOfSize(int size) {
    return -static_cast<LONG>(std::lround(size * GetDeviceCaps(nullptr, LOGPIXELSY) / 96.0));
}

LOGFONT StartDescription() {
    LOGFONT description;
    if (!GetObjectA(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)), description))
        description = {};
    description.lfFaceName = "Arial";
    description.lfHeight = HeightOfSize(12);
    return description;
}

}  // namespace

CRV_GdiFont::CRV_GdiFont() {
    SetLogFont(StartDescription());
}
CRV_GdiFont::~CRV_GdiFont() {
    DeleteObject(font_);
}
CRV_GdiFont::CRV_GdiFont(const CRV_GdiFont& other) {
    SetLogFont(other.description_);
}

CRV_GdiFont& CRV_GdiFont::operator=(const CRV_GdiFont& other) {
    if (this != &other) SetLogFont(other.description_);
    return *this;
}

int CRV_GdiFont::GetPointSize() const {
    return static_cast<int>(0.5 -
                            description_.lfHeight * 96.0 / GetDeviceCaps(nullptr, LOGPIXELSY));
}

SIZE CRV_GdiFont::GetTextSize(const std::string& text) const {
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, font_);
    SIZE size;
    if (!GetTextExtentPoint32A(dc, text, size)) size = {};
    DeleteDC(dc);
    return size;
}

bool CRV_GdiFont::SetPointSize(int size) {
    LOGFONT changed = description_;
    changed.lfHeight = HeightOfSize(size);
    return SetLogFont(changed);
}

bool CRV_GdiFont::SetBold(bool bold) {
    LOGFONT changed = description_;
    changed.lfWeight = bold ? FW_BOLD : FW_NORMAL;
    return SetLogFont(changed);
}

bool CRV_GdiFont::SetItalic(bool italic) {
    LOGFONT changed = description_;
    changed.lfItalic = italic;
    return SetLogFont(changed);
}

bool CRV_GdiFont::SetFace(const std::string& face) {
    LOGFONT changed = description_;
    changed.lfFaceName = face;
    return SetLogFont(changed);
}

bool CRV_GdiFont::SetLogFont(const LOGFONT& description) {
    const HFONT made = CreateFontIndirectA(description);
    if (made == nullptr) return false;
    DeleteObject(font_);
    font_ = made;
    description_ = description;
    return true;
}

void DrawSurfaceSelectGdiFont(const CRV_DrawSurface& surface, const CRV_GdiFont& font) {
    const LOGFONT& description = font.GetDescription();
    DrawSurfaceSelectFont(surface, description.lfFaceName, description.lfHeight,
                          GetDeviceCaps(nullptr, LOGPIXELSY));
}
