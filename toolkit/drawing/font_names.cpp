#include "toolkit/drawing/font_names.h"

#include <algorithm>
#include <utility>

#include "foundation/draw_surface_window.h"
#include "platform/drawing/device_context.h"
#include "platform/system/text_encoding.h"
#include "platform/windows/messages.h"
#include "toolkit/windows/keys.h"

namespace {

constexpr int kRowHeight = 22, kLetterHeight = 14, kBaseline = 16, kLeft = 4;
constexpr int kMenuWidth = 260;
constexpr std::uint32_t kWhite = 0xFFFFFF, kBlack = 0x000000;

// Some fonts have letters without an outline.
bool Writes(const FontFace& face, char32_t character) {
    FontOutline outline;
    return face.HasCharacter(character) &&
           (character == ' ' ||
            (face.ReadOutline(character, outline) && !outline.contours.empty()));
}

bool WritesItsName(const CRV_VexoFont& font) {
    const auto face = FontGetFace(font).face;
    if (face && face->Measures().symbols) return false;
    for (std::size_t at = 0; face && at < font.face_name.size();)
        if (!Writes(*face, NextUtf8Character(font.face_name, at))) return false;
    return face != nullptr;
}

void SelectFace(const CRV_DrawSurface& surface, const std::string& face) {
    constexpr int kDotsPerInch = 96;
    DrawSurfaceSelectFont(surface, face, -kLetterHeight, kDotsPerInch);
}

void ShowWords(const CRV_DrawSurface& surface, const std::string& face, const std::string& words) {
    SelectFace(surface, face);
    cairo_show_text(surface.Cairo(), words.c_str());
}

// All of them, in narrower letters where there is little room.
void ShowAllWords(const CRV_DrawSurface& surface, const std::string& words, double room) {
    SelectFace(surface, "Arial");
    cairo_text_extents_t size;
    cairo_text_extents(surface.Cairo(), words.c_str(), &size);
    if (size.x_advance > room) cairo_scale(surface.Cairo(), room / size.x_advance, 1);
    cairo_show_text(surface.Cairo(), words.c_str());
}

class FontItem : public CRV_Menu::MENU_ITEM_DRAW {
public:
    explicit FontItem(const CRV_VexoFont& font) : MENU_ITEM_DRAW(font.face_name), font_(font) {}

    void Measure(HWND, MEASUREITEMSTRUCT& measure) override {
        measure.itemWidth = kMenuWidth;
        measure.itemHeight = kRowHeight;
    }

    void Draw(HWND, const DRAWITEMSTRUCT& draw) override {
        const int width = draw.rcItem.right - draw.rcItem.left;
        CRV_DrawSurface row;
        if (!DrawSurfaceCreate(row, width, kRowHeight, DrawSurfaceKind::Window)) return;
        const bool marked = (draw.itemState & ODS_SELECTED) != 0;
        DrawSurfaceClear(row, GetSysColor(marked ? COLOR_HIGHLIGHT : COLOR_MENU));
        DrawFontName(row, font_, row.extent,
                     GetSysColor(marked ? COLOR_HIGHLIGHTTEXT : COLOR_MENUTEXT));
        const RECT from{0, 0, width, kRowHeight};
        DrawSurfaceStretchToDc(draw.rcItem, from, row, draw.hDC);
    }

private:
    CRV_VexoFont font_;
};

}  // namespace

void DrawFontName(const CRV_DrawSurface& surface, const CRV_VexoFont& font, const CRV_IntRect& row,
                  std::uint32_t color) {
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_rectangle(cairo, row.left, row.top, row.Width(), row.Height());
    cairo_clip(cairo);
    DrawSurfaceSetColor(surface, color);
    cairo_move_to(cairo, row.left + kLeft, row.top + kBaseline);
    if (FontIsMissing(font)) {
        ShowAllWords(surface, FontShownName(font), row.Width() - 2 * kLeft);
    } else if (WritesItsName(font)) {
        ShowWords(surface, font.face_name, font.face_name);
    } else {
        ShowWords(surface, "Arial", font.face_name + "  ");
        if (const auto face = FontGetFace(font).face)
            ShowWords(surface, font.face_name, face->GetSample());
    }
    cairo_restore(cairo);
}

void CRV_VexoFontMenu::SetFonts(const std::vector<CRV_VexoFont>& fonts, int first_command,
                                int last_command) {
    Clear();
    draw_records_.clear();
    int command = first_command;
    for (const CRV_VexoFont& font : fonts) {
        if (command > last_command) return;
        draw_records_.push_back(std::make_unique<FontItem>(font));
        MENUITEMINFO info;
        info.fMask = MIIM_ID | MIIM_TYPE | MIIM_DATA;
        info.fType = MFT_STRING | MFT_OWNERDRAW;
        info.wID = static_cast<UINT>(command++);
        info.dwTypeData = MenuTextOf(font.face_name);
        info.dwItemData = reinterpret_cast<std::uintptr_t>(draw_records_.back().get());
        InsertMenuItem(menu_, static_cast<UINT>(GetCount()), true, info);
    }
}

// ---- the open list

FontList::FontList() : SelfDrawnControl("WNDCLASS_VEXO_FONT_LIST", DialogKeys::Passes, kWhite) {}

void FontList::SetScrollBar(CRV_ControlScrollBar& bar) {
    bar_ = &bar;
    bar.SetLineStep(kRowHeight);
    bar.change_event.AddListener([this](long) { Redraw(); });
}

void FontList::SetFonts(std::vector<CRV_VexoFont> fonts) {
    fonts_ = std::move(fonts);
    shows_missing_ = false;
    chosen_ = -1;
    FitScrollBar(0);
    Redraw();
}

void FontList::FitScrollBar(int position) {
    if (!bar_) return;
    const int most = std::max(static_cast<int>(fonts_.size()) * kRowHeight - GetHeight(), 0);
    bar_->SetRange(most);
    bar_->SetPosition(std::clamp(position, 0, most));
}

void FontList::ShowMissing(const CRV_VexoFont* font) {
    if (font ? std::ranges::any_of(fonts_, [&](auto& each) { return FontEquals(each, *font); })
             : !shows_missing_)
        return;
    int added = 0;
    if (std::exchange(shows_missing_, font != nullptr)) {
        fonts_.erase(fonts_.begin());
        --added;
    }
    if (font) {
        fonts_.insert(fonts_.begin(), *font);
        ++added;
    }
    if (chosen_ >= 0) chosen_ += added;
    FitScrollBar(GetOffset() + added * kRowHeight);
    Redraw();
}

void FontList::Choose(const CRV_VexoFont* font) {
    const auto found = std::ranges::find_if(
        fonts_, [font](const CRV_VexoFont& each) { return font && FontEquals(each, *font); });
    const int index = found == fonts_.end() ? -1 : static_cast<int>(found - fonts_.begin());
    if (index == chosen_) return;
    chosen_ = index;
    ShowRow(index);
    Redraw();
}

const CRV_VexoFont* FontList::GetChosen() const {
    return chosen_ < 0 ? nullptr : &fonts_[static_cast<std::size_t>(chosen_)];
}

void FontList::ShowRow(int index) {
    if (!bar_ || index < 0) return;
    const int top = index * kRowHeight;
    const int nearest =
        std::clamp(GetOffset(), std::max(top + kRowHeight - GetHeight(), 0), std::max(top, 0));
    int least = 0, most = 0;
    if (bar_->GetRange(least, most)) bar_->SetPosition(std::clamp(nearest, least, most));
}

void FontList::Paint(CRV_DrawSurface& picture) {
    const int offset = GetOffset();
    const int first = offset / kRowHeight;
    const int count = static_cast<int>(fonts_.size());
    for (int i = first; i < count; ++i) {
        const int top = i * kRowHeight - offset;
        if (top >= picture.Height()) break;
        const CRV_IntRect row{0, top, picture.Width(), top + kRowHeight};
        if (i == chosen_) DrawSurfaceFillRect(picture, row, GetSysColor(COLOR_HIGHLIGHT));
        DrawFontName(picture, fonts_[static_cast<std::size_t>(i)], row,
                     i == chosen_ ? GetSysColor(COLOR_HIGHLIGHTTEXT) : kBlack);
    }
}

void FontList::Pick(int index) {
    if (index < 0 || index >= static_cast<int>(fonts_.size())) return;
    chosen_ = index;
    ShowRow(index);
    Redraw();
    TellListener();
}

int FontList::IndexAt(const MouseAt& mouse) const {
    const bool is_inside = mouse.x >= 0 && mouse.x < GetWidth();
    return is_inside ? (mouse.y + GetOffset()) / kRowHeight : -1;
}

bool FontList::OnWheel(int delta) {
    constexpr int kNotch = 120, kRows = 3;
    if (!bar_) return false;
    if (bar_->ScrollBy(-delta * kRows * kRowHeight / kNotch) != 0) Redraw();
    return true;
}

void FontList::OnKey(int key) {
    if (key == Keys::Up || key == Keys::Down) Pick(chosen_ + (key == Keys::Up ? -1 : 1));
}
