#pragma once

#include <string>

#include "foundation/draw_surface.h"
#include "platform/drawing/font.h"

// The font of a control that draws its own texts; Arial of 12 points at first.
class CRV_GdiFont {
public:
    CRV_GdiFont();
    ~CRV_GdiFont();
    CRV_GdiFont(const CRV_GdiFont& other);
    CRV_GdiFont& operator=(const CRV_GdiFont& other);

    [[nodiscard]] HFONT GetHandle() const { return font_; }
    [[nodiscard]] const LOGFONT& GetDescription() const { return description_; }
    [[nodiscard]] int GetPointSize() const;
    [[nodiscard]] SIZE GetTextSize(const std::string& text) const;

    // Each is false, and changes nothing, when there is no such font.
    bool SetPointSize(int size);
    bool SetBold(bool bold);
    bool SetItalic(bool italic);
    bool SetFace(const std::string& face);
    bool SetLogFont(const LOGFONT& description);

private:
    LOGFONT description_;
    HFONT font_ = nullptr;
};

// Texts drawn on the surface take the font's face and size.
void DrawSurfaceSelectGdiFont(const CRV_DrawSurface& surface, const CRV_GdiFont& font);
