/*
 * Shows the font and letter settings of the current text style in form controls and carries edits
 * back. OnInitDialog binds the handlers; an edited number or the rotate choice goes first to the
 * style of the letters typed next, then through ChangeLetters to the selection. ShowValues runs
 * the other way and fills the controls from one style. The number fields are driven by a table
 * whose rows pair by index with numbers_, so both must keep the same length and order.
 */
#include "panels/properties/text_section.h"

#include "document/page/page.h"
#include "document/page/selection_text.h"
#include "foundation/number_text.h"
#include "objects/text/glyph.h"
#include "workspace/app_settings.h"
#include "workspace/text/text_settings.h"

namespace {

constexpr int kTemplate = 257;
constexpr int kView = 3701, kFonts = 3702, kBar = 3703;
constexpr int kAddFavorite = 3704, kRemoveFavorite = 3705, kReload = 3706;
constexpr int kBold = 3707, kItalic = 3708, kApart = 3709, kStart = 3710;
constexpr int kUnits[] = {3731, 3734, 3737};

// The values double as places in the drop list, so OnInitDialog has to add its items in this
// order.
enum View { AllFonts, Favorites, ThisProject };

// How a setting is shown and what it changes.
struct Setting {
    int item;
    const char* label;
    // Pointers to members let one loop read and write every setting, and its flag for differing
    // values, without a case for each field.
    double CRV_VexoGlyphSettings::*value;
    bool CRV_VexoTextStyle::Mixed::*mixed;
    void (*change)(CRV_VexoSelection& selection, double value, bool all);
    // The limits are in the units of the field, before shown_as is divided out: a width of 1 to
    // 10000 is stored as 0.01 to 100.
    double least, most;
    bool is_length = false;
    double shown_as = 1;  // a whole is 100 percent
};
using S = CRV_VexoGlyphSettings;
using M = CRV_VexoTextStyle::Mixed;
constexpr double kPercent = 100;
constexpr Setting kSettings[] = {
    {3711, "Font Size", &S::size, &M::size, SelectionSetTextFontSize, 0.01, 100, true},
    {3712, "Font Width", &S::width, &M::width, SelectionSetTextFontWidth, 1, 10000, false,
     kPercent},
    {3713, "Tracking", &S::tracking, &M::tracking, SelectionSetTextTracking, 1, 10000, false,
     kPercent},
    {3714, "Vertical Offset", &S::vertical_offset, &M::vertical_offset,
     SelectionSetTextVerticalOffset, -100, 100, true},
    {3715, "Rotate Letters", &S::rotation, &M::rotation, SelectionSetTextRotate, -360, 360},
    {3716, "Skew Letters", &S::skew, &M::skew, SelectionSetTextSkew, -360, 360},
};

ValueAnswer AnswerOf(bool mixed) {
    return mixed ? ValueAnswer::Differs : ValueAnswer::Common;
}

}  // namespace

TextSection::TextSection(CRV_VexoWorkspaceUI& workspace) : PropertySection(kTemplate, workspace) {}

bool TextSection::OnInitDialog() {
    Bind(view_, kView, [this] { ReloadFontList(); });
    for (const char* const view : {"All", "Favorites", "This Project"}) view_.AddItem(view);
    view_.SelectItem(AllFonts);
    Bind(bar_, kBar);
    fonts_.SetScrollBar(bar_);
    Bind(fonts_, kFonts, [this] {
        // ShowFonts passes null to Choose while the letters differ in font, so there may be no
        // font to take here.
        if (!fonts_.GetChosen()) return;
        WorkspaceSelectFont(workspace_, CRV_VexoFont(*fonts_.GetChosen()));
    });
    Bind(kAddFavorite, [this] { ChangeFavorite(true); });
    Bind(kRemoveFavorite, [this] { ChangeFavorite(false); });
    Bind(kReload, [this] {
        // The manager reloads first, then the list is filled from it. ShowValues alone wouldn't
        // do, since it compares just the number of fonts.
        WorkspaceReloadFonts(workspace_);
        ReloadFontList();
    });
    Bind(bold_, kBold, [this] {
        WorkspaceChangeFont(workspace_, "Bold",
                            [bold = bold_.IsChecked()](CRV_VexoFont& font) { font.bold = bold; });
    });
    Bind(italic_, kItalic, [this] {
        WorkspaceChangeFont(
            workspace_, "Italic",
            [italic = italic_.IsChecked()](CRV_VexoFont& font) { font.italic = italic; });
    });
    Bind(apart_, kApart, [this] {
        const RotateType type = apart_.IsChecked() ? RotateType::Skew : RotateType::Angle;
        ChangeNextLetters(workspace_,
                          [=](CRV_VexoTextStyle& style) { style.settings.rotate_type = type; });
        ChangeLetters("Skew Letters", [=, this](CRV_VexoSelection& selection) {
            SelectionSetTextRotateType(selection, type, !IsTyping(workspace_));
        });
    });
    BindSettings();
    constexpr double kFarthest = 1000;
    BindLength(start_, kStart, {0, kFarthest}, [this](double inches) {
        ChangeObjects("Start on Path", [=](CRV_VexoSelection& selection) {
            // The field works in inches and the text in internal units; ShowValues divides by the
            // same factor.
            SelectionSetTextStartLength(selection, inches * InternalUnitsPerInch);
        });
    });
    return true;
}

void TextSection::BindSettings() {
    for (std::size_t i = 0; i < numbers_.size(); ++i) {
        const Setting& setting = kSettings[i];
        // The handler outlives this loop. It can hold a reference to its row because kSettings is
        // static.
        const TakeNumber take = [this, &setting](double value) {
            // 150 typed as Font Width becomes 1.5; where shown_as is 1 the number stays as typed.
            value /= setting.shown_as;
            ChangeNextLetters(workspace_, [&](CRV_VexoTextStyle& style) {
                style.settings.*setting.value = value;
                const bool follows = style.settings.rotate_type == RotateType::Angle;
                // With Angle the skew follows the rotation, so turning letters by 30 also sets a
                // skew of 30. With Skew the two are set separately.
                if (setting.value == &S::rotation && follows) style.settings.skew = value;
            });
            ChangeLetters(setting.label, [&](CRV_VexoSelection& selection) {
                setting.change(selection, value, !IsTyping(workspace_));
            });
        };
        const NumberRange range{setting.least, setting.most};
        // ShowValues makes the same choice by is_length, so a length is read and shown in the same
        // unit.
        if (setting.is_length)
            BindLength(numbers_[i], setting.item, range, take);
        else
            BindNumber(numbers_[i], setting.item,
                       setting.least < 0 ? EditKind::SignedDecimal : EditKind::Decimal, range,
                       take);
    }
}

void TextSection::ChangeLetters(const char* label,
                                const std::function<void(CRV_VexoSelection&)>& change) {
    // The selection changes first, so that FollowSelectedLetters already meets the new values.
    ChangeObjects(label, change);
    FollowSelectedLetters(workspace_);
}

void TextSection::ChangeFavorite(bool add) {
    const CRV_VexoFont font = GetShownTextStyle(workspace_).font;
    // Those that aren't here in this run stay.
    std::vector<std::string>& names = AppSettings.favorite_fonts;
    // The settings follow the manager's answer: a font it didn't add or remove leaves the saved
    // names alone.
    if (add && workspace_.fonts.AddFavorite(font)) names.push_back(font.face_name);
    if (!add && workspace_.fonts.RemoveFavorite(font)) std::erase(names, font.face_name);
    if (view_.GetSelectedItem() == Favorites) ReloadFontList();
}

// ---- what shows

void TextSection::ReloadFontList() {
    CRV_VexoFontManager& fonts = workspace_.fonts;
    if (view_.GetSelectedItem() == ThisProject) {
        std::vector<const CRV_VexoFont*> used;
        DocumentCollectFonts(workspace_.document, used);
        // Emptied before filling, else fonts that the document no longer uses would stay listed.
        fonts.ClearDocumentFonts();
        for (const CRV_VexoFont* const font : used) fonts.AddDocumentFont(*font);
    }
    const auto& shown = view_.GetSelectedItem() == Favorites     ? fonts.Favorites()
                        : view_.GetSelectedItem() == ThisProject ? fonts.DocumentFonts()
                                                                 : fonts.AllFonts();
    // Counts all fonts whichever view is chosen, since ShowValues compares the same number. It
    // starts at 0, so the first ShowValues fills the list as soon as there is a font.
    shown_count_ = fonts.AllFonts().size();
    fonts_.SetFonts(shown);
    ShowFonts(GetShownTextStyle(workspace_));
}

void TextSection::ShowFonts(const CRV_VexoTextStyle& style) {
    // Letters of several fonts give null, which stands for no missing font and no choice in the
    // list.
    const CRV_VexoFont* const font = style.mixed.font ? nullptr : &style.font;
    fonts_.ShowMissing(font && !workspace_.fonts.FindByName(font->face_name) ? font : nullptr);
    fonts_.Choose(font);
}

void TextSection::ShowValues() {
    if (shown_count_ != workspace_.fonts.AllFonts().size()) ReloadFontList();
    const CRV_VexoTextStyle style = GetShownTextStyle(workspace_);
    ShowFonts(style);
    ShowCheck(bold_, AnswerOf(style.mixed.bold), style.font.bold);
    ShowCheck(italic_, AnswerOf(style.mixed.italic), style.font.italic);
    ShowCheck(apart_, AnswerOf(style.mixed.rotate_type),
              style.settings.rotate_type == RotateType::Skew);
    for (std::size_t i = 0; i < numbers_.size(); ++i) {
        const Setting& setting = kSettings[i];
        const ValueAnswer answer = AnswerOf(style.mixed.*setting.mixed);
        // The reverse of the handler in BindSettings: a stored 1.5 with shown_as 100 is shown as
        // 150.
        const double value = style.settings.*setting.value;
        if (setting.is_length)
            ShowLength(numbers_[i], answer, value);
        else
            ShowNumber(numbers_[i], answer, FixedToText(value * setting.shown_as, 1));
    }
    const CRV_VexoSelection& selection = GetSelection();
    const bool on_path = SelectionIsAllTextOnPath(selection);
    // Unless the whole selection is text on a path, the length isn't asked for and the field gets
    // Nothing.
    ShowLength(start_, on_path ? ValueAnswer::Common : ValueAnswer::Nothing,
               on_path ? SelectionGetTextStartLength(selection) / InternalUnitsPerInch : 0);
    ShowUnits(kUnits);
}
