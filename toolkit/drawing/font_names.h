#pragma once

#include <functional>
#include <vector>

#include "objects/text/font.h"
#include "toolkit/controls/menu.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/drawing/self_drawn_control.h"

// Writes the font's name in its own letters. A font that lacks some of them has its name in the
// plain face, with a sample beside it, and one that isn't on this computer says so.
void DrawFontName(const CRV_DrawSurface& surface, const CRV_VexoFont& font, const CRV_IntRect& row,
                  std::uint32_t color);

// A menu that shows each font by its look. Only the names on the screen are drawn, so that it opens
// at once however many there are.
class CRV_VexoFontMenu : public CRV_Menu {
public:
    // The commands are numbered from the first one on.
    void SetFonts(const std::vector<CRV_VexoFont>& fonts, int first_command, int last_command);
};

// The same as an open list, which moves with a scroll bar beside it.
class FontList : public SelfDrawnControl {
public:
    FontList();

    void SetScrollBar(CRV_ControlScrollBar& bar);
    void SetFonts(std::vector<CRV_VexoFont> fonts);
    // The font heads the list though this computer doesn't have it; none for no such font.
    void ShowMissing(const CRV_VexoFont* font);
    // Marks the font and moves the list so that it shows; none for a font that isn't in it.
    void Choose(const CRV_VexoFont* font);
    // Null when none is chosen.
    [[nodiscard]] const CRV_VexoFont* GetChosen() const;

protected:
    void Paint(CRV_DrawSurface& picture) override;
    void OnClick(const MouseAt& mouse) override { Pick(IndexAt(mouse)); }
    [[nodiscard]] int IndexAt(const MouseAt& mouse) const override;
    bool OnWheel(int delta) override;
    void OnKey(int key) override;

private:
    void Pick(int index);
    void ShowRow(int index);
    void FitScrollBar(int position);
    [[nodiscard]] int GetOffset() const { return bar_ ? bar_->GetPosition() : 0; }

    CRV_ControlScrollBar* bar_ = nullptr;
    std::vector<CRV_VexoFont> fonts_;
    bool shows_missing_ = false;  // as the first of them
    int chosen_ = -1;
};
