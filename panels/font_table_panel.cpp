#include "panels/font_table_panel.h"

#include <algorithm>

#include "fileio/packages/digi_file.h"
#include "objects/text/text_style.h"
#include "platform/system/text_encoding.h"
#include "toolkit/resources/command_ids.h"
#include "workspace/text/text_settings.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kTitle = 3211, kTable = 3212, kBar = 3213, kSample = 3214;

// Those of the old code page that the font has.
std::vector<std::unique_ptr<CRV_VexoObjectGlyph>> LettersOf(const CRV_VexoFont& font) {
    constexpr int kFirstCode = 32, kLastCode = 254;
    const auto face = FontGetFace(font).face;
    std::vector<std::unique_ptr<CRV_VexoObjectGlyph>> letters;
    for (int code = kFirstCode; code <= kLastCode; ++code) {
        const char32_t character = CodePage1252Character(static_cast<unsigned char>(code));
        if (!face || !face->HasCharacter(character)) continue;
        auto letter = std::make_unique<CRV_VexoObjectGlyph>();
        if (letter->Build({character, font, TextSubtype::Plain, {}}) && !letter->sub_paths.empty())
            letters.push_back(std::move(letter));
    }
    return letters;
}

// All in the same size, standing on the same line.
void DrawLetter(CRV_VexoObjectGlyph& letter, const CRV_DrawSurface& surface,
                const CRV_IntRect& cell) {
    constexpr double kSize = 0.62, kBaseline = 0.72;
    const double scale = cell.Width() * kSize / InternalUnitsPerInch;
    cairo_t* const cairo = surface.Cairo();
    cairo_translate(cairo, cell.left + cell.Width() / 2.0, cell.top + cell.Height() * kBaseline);
    cairo_scale(cairo, scale, scale);
    cairo_translate(cairo, -(letter.bounds.min_x + letter.bounds.max_x) / 2, 0);
    cairo_new_path(cairo);
    for (const auto& sub_path : letter.sub_paths) {
        SubPathWalk(
            *sub_path, [&](const CRV_VexoPathNode& node) { cairo_move_to(cairo, node.x, node.y); },
            [&](const CRV_VexoPathNode& node) { cairo_line_to(cairo, node.x, node.y); },
            [&](const CRV_VexoPathNode& a, const CRV_VexoPathNode& b,
                const CRV_VexoPathNode& node) {
                cairo_curve_to(cairo, a.x, a.y, b.x, b.y, node.x, node.y);
            });
    }
    DrawSurfaceSetColor(surface, 0);
    letter.Refuses(Refusal::Fill) ? cairo_stroke(cairo) : cairo_fill(cairo);
}

}  // namespace

CRV_VexoKeyboardDialog::CRV_VexoKeyboardDialog(CRV_VexoWorkspaceUI& workspace)
    : ClosablePanel(kTemplate, CommandId::FontTable, workspace) {}

bool CRV_VexoKeyboardDialog::OnInitDialog() {
    Bind(table_, kTable, [this] { TypeChosen(); });
    Bind(bar_, kBar);
    Bind(sample_, kSample);
    sample_.SetBackground(0xFFFFFF);
    table_.ScrollWith(bar_);
    Anchor(table_, Follow::Width | Follow::Height);
    Anchor(bar_, Follow::Right | Follow::Height);
    return true;
}

void CRV_VexoKeyboardDialog::OnResized() {
    FitScrollBar();
}

void CRV_VexoKeyboardDialog::FitScrollBar() {
    const int most = std::max(table_.GetContentHeight() - table_.GetHeight(), 0);
    const int position = std::min(bar_.GetPosition(), most);
    bar_.SetRange(most);
    bar_.SetPosition(position);
    table_.SetScrollOffset(position);
}

// Fonts are read only while the table shows.
void CRV_VexoKeyboardDialog::Refresh(unsigned parts) {
    constexpr unsigned kShownHere = WorkspacePart::Fonts | WorkspacePart::Properties;
    if (parts & WorkspacePart::Fonts) shown_.reset();
    if (window_ != nullptr && IsShown() && parts & kShownHere) ShowFont();
}

void CRV_VexoKeyboardDialog::ShowFont() {
    const CRV_VexoFont font = GetShownTextStyle(workspace_).font;
    if (shown_ && FontEquals(*shown_, font) && shown_->bold == font.bold &&
        shown_->italic == font.italic)
        return;
    shown_ = font;
    letters_ = LettersOf(font);
    SetItemText(kTitle, FontShownName(font));
    ShowSample();
    table_.SetCells(static_cast<int>(letters_.size()),
                    [this](CRV_DrawSurface& surface, int index, const CRV_IntRect& cell) {
                        DrawLetter(*letters_[static_cast<std::size_t>(index)], surface, cell);
                    });
    table_.Choose(-1);
    FitScrollBar();
}

// Fonts from the shop bring a picture that shows them at their best.
void CRV_VexoKeyboardDialog::ShowSample() {
    const auto sample =
        shown_->source == FontSource::Package ? LoadDigiFontSample(shown_->path) : std::nullopt;
    const bool has_picture = sample && !sample->picture.IsEmpty();
    if (has_picture) sample_.SetImage(sample->picture);
    sample_.Show(has_picture);
}

void CRV_VexoKeyboardDialog::TypeChosen() {
    const auto index = static_cast<std::size_t>(table_.GetChosen());
    if (index >= letters_.size()) return;
    WorkspaceTypeCharacter(workspace_, letters_[index]->GetCharacter());
    WorkspaceUpdateForSelection(workspace_);
}
