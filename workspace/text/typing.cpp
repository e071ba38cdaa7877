#include "workspace/text/typing.h"

#include <algorithm>
#include <utility>

#include "document/object/group.h"
#include "document/object/path_object.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "document/page/selection_style.h"
#include "document/page/selection_text.h"
#include "objects/text/text.h"
#include "objects/text/text_style.h"
#include "platform/system/text_encoding.h"
#include "workspace/text/text_settings.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

// How a text looked that has lost its last letter, and what new objects got then.
struct EmptiedText {
    CRV_VexoObjectShape look;
    AppearanceHolder next_look;
};

namespace {

CRV_VexoTextStyle& StyleIn(std::unique_ptr<DocumentTextStyle>& style) {
    if (!style) style = std::make_unique<CRV_VexoTextStyle>();
    return static_cast<CRV_VexoTextStyle&>(*style);
}

// The status line tells why a letter doesn't come.
bool CheckFontHas(CRV_VexoWorkspaceUI& workspace, const CRV_VexoFont& font, char32_t character) {
    const auto face = FontGetFace(font).face;
    const bool has = face && face->HasCharacter(character);
    if (!has) workspace.text_caret.refused += character;
    const MatToolRow* const tool = FindMatTool(workspace.tool);
    workspace.status_text = tool ? tool->name : "";
    workspace.Refresh(WorkspacePart::Status | (has ? 0U : WorkspacePart::Properties));
    return has;
}

// Those of another text are forgotten.
std::u32string RefusedIn(const CRV_VexoObjectGroupText* text, const TextCaret& caret) {
    return !text || caret.text_id == 0 || caret.text_id == text->id ? caret.refused : U"";
}

// One line is selected, no photo or stone, and no text runs along it yet.
bool HasLineToWriteOn(const CRV_VexoSelection& selection) {
    const CRV_VexoObject* const line = SelectionGetSinglePathObject(selection);
    return line && line->kind == ObjectKind::Shape &&
           !(line->decorations.path_object && line->decorations.path_object->text);
}

void TakeFill(CRV_VexoObjectGroupText& text, const AppearanceHolder& appearance) {
    text.SetFillColor(appearance.fill_color);
    if (appearance.fill_type == FillType::Pattern && appearance.pattern_fill)
        text.SetPatternFill(&*appearance.pattern_fill);
    text.SetFillType(appearance.fill_type);
}

void TakeStroke(CRV_VexoObjectGroupText& text, const AppearanceHolder& appearance) {
    text.SetStrokeColor(appearance.stroke_color);
    text.SetStrokeType(appearance.stroke_type);  // it brings a pen of its own
    if (appearance.stroke_type == StrokeType::Pen && appearance.stroke_pen)
        text.SetStrokePen(&*appearance.stroke_pen);
}

// What was chosen for new objects while the text had no letters is meant for it.
void TakeChanges(CRV_VexoObjectGroupText& text, const AppearanceHolder& before,
                 const AppearanceHolder& now) {
    const auto pen = [](const AppearanceHolder& look) {
        return look.stroke_pen ? look.stroke_pen->id : 0;
    };
    if (before.fill_type != now.fill_type || before.fill_color != now.fill_color)
        TakeFill(text, now);
    if (before.stroke_type != now.stroke_type || before.stroke_color != now.stroke_color ||
        pen(before) != pen(now))
        TakeStroke(text, now);
}

// Mostly one shape got no fill, and another one no stroke.
void MakeSeen(CRV_VexoObjectGroupText& text) {
    FillType fill = FillType::None;
    StrokeType stroke = StrokeType::None;
    text.GetFillType(fill);
    text.GetStrokeType(stroke);
    if (fill == FillType::None && stroke == StrokeType::None) text.SetFillType(FillType::Color);
}

std::shared_ptr<const EmptiedText> KeepLook(const CRV_VexoWorkspaceUI& workspace,
                                            const CRV_VexoObjectGroupText& text) {
    const UncountedEdits keeping;
    auto kept = std::make_shared<EmptiedText>();
    ObjectCopyStyle(kept->look, text, StyleParts::All);
    kept->next_look = workspace.document.appearance;
    return kept;
}

// Once all letters are gone.
void WaitWhereTextBegan(CRV_VexoWorkspaceUI& workspace, CRV_VexoPage& page) {
    workspace.text_caret.on_mat = true;
    page.text_insertion_point = workspace.text_caret.text_start;
}

// Without its last letter a text is gone; the next one starts in its place.
void DeleteEmptyText(CRV_VexoWorkspaceUI& workspace, CRV_VexoPage& page,
                     CRV_VexoObjectGroupText& text, std::shared_ptr<const EmptiedText> emptied) {
    KeepTextCaret(workspace);
    WaitWhereTextBegan(workspace, page);
    workspace.text_caret.emptied = std::move(emptied);
    CRV_VexoObject* const group = text.parent;
    CRV_VexoObject* const shape = group ? GroupFindTextOnPathPair(*group).companion : nullptr;
    SelectionClear(page.selection);
    PageDeleteObject(page, text);
    if (!shape) return;
    PageDissolveGroup(page, *group, false);
    SelectionAddMarked(page.selection, *shape);
}

TextSubtype DirectionOf(MatToolId tool) {
    return tool == MatToolId::VerticalType ? TextSubtype::Vertical
           : tool == MatToolId::TextOnPath ? TextSubtype::OnPath
                                           : TextSubtype::Plain;
}

// A text that has just lost its last letter is still the same: it comes back with what it had, all
// selected, so that the next letter takes that place.
void BringBackEmptiedText(CRV_VexoWorkspaceUI& workspace) {
    const TextCaret& caret = workspace.text_caret;
    const CRV_UndoAction_Vexo* const last = workspace.undo.GetLastTyping();
    const bool emptied = last && last->caret_after.on_mat && caret.on_mat && caret.text_id != 0 &&
                         last->caret_after.text_id == caret.text_id &&
                         caret.direction == DirectionOf(workspace.tool);
    if (!emptied) return;
    // Another font may have been chosen since.
    const CRV_VexoTextStyle next = CurrentTextStyle(workspace);
    const auto layers = ProjectGoToState(workspace.document, *last->before);
    workspace.LayersExchanged(layers.value_or(ExchangedLayers{}));
    CurrentTextStyle(workspace) = next;
    if (CRV_VexoObjectGroupText* const text = GetEditedText(workspace)) text->BeginEditing();
}

}  // namespace

CRV_VexoTextStyle& CurrentTextStyle(CRV_VexoWorkspaceUI& workspace) {
    return StyleIn(workspace.document.text_style);
}

CRV_VexoTextStyle& StyleOfNewTexts(CRV_VexoWorkspaceUI& workspace) {
    return StyleIn(workspace.document.second_text_style);
}

CRV_VexoObjectGroupText* GetEditedText(const CRV_VexoWorkspaceUI& workspace) {
    const CRV_VexoPage* const page = workspace.GetPage();
    return page ? TextBehind(PageGetSelectedText(*page)) : nullptr;
}

void GatherTextStyle(CRV_VexoWorkspaceUI& workspace) {
    if (const CRV_VexoObjectGroupText* const text = GetEditedText(workspace))
        CurrentTextStyle(workspace).Gather(text->GetStyledLetters());
}

void FollowTextStyle(CRV_VexoWorkspaceUI& workspace) {
    if (!GetEditedText(workspace)) return;
    GatherTextStyle(workspace);
    workspace.Refresh(WorkspacePart::Properties);
}

void FollowChosenText(CRV_VexoWorkspaceUI& workspace) {
    const CRV_VexoObjectGroupText* const text = GetEditedText(workspace);
    if (!text || text->id == workspace.text_caret.text_id || !IsTyping(workspace)) return;
    KeepTextCaret(workspace);
    GatherTextStyle(workspace);
}

void KeepTextCaret(CRV_VexoWorkspaceUI& workspace) {
    const CRV_VexoObjectGroupText* const text = GetEditedText(workspace);
    if (!text) return;
    const auto [cursor, selection_end] = text->GetCursorEnds();
    workspace.text_caret = {.start_length = text->GetStartLength(),
                            .text_id = text->id,
                            .text_start = text->GetStart(),
                            .direction = text->GetSubtype(),
                            .behind_cursor = text->CountLetters() - cursor,
                            .behind_selection_end = text->CountLetters() - selection_end,
                            .refused = RefusedIn(text, workspace.text_caret)};
}

void RestoreTextCaret(CRV_VexoWorkspaceUI& workspace) {
    TextCaret& caret = workspace.text_caret;
    if (CRV_VexoObjectGroupText* const text = GetEditedText(workspace)) {
        const int count = text->CountLetters();
        if (text->id == caret.text_id)
            text->SetCursor(count - caret.behind_cursor, count - caret.behind_selection_end);
        text->ResumeEditing();
        KeepTextCaret(workspace);
        return;
    }
    const bool is_gone =
        caret.text_id != 0 && std::ranges::none_of(workspace.document.pages, [&](const auto& page) {
            return page->FindObject(caret.text_id);
        });
    CRV_VexoPage* const page = workspace.GetPage();
    if (!is_gone || !page) {
        caret.text_id = 0;
        return;
    }
    if (workspace.tool != MatToolId::TextOnPath) SelectionClear(page->selection);
    WaitWhereTextBegan(workspace, *page);
}

std::string GetMissingLetters(CRV_VexoWorkspaceUI& workspace) {
    const CRV_VexoPage* const page = workspace.GetPage();
    if (!page) return "";
    std::u32string missing;
    const auto check = [&](const FontFace* face, char32_t character) {
        if (face && !face->HasCharacter(character) && missing.find(character) == missing.npos)
            missing += character;
    };
    const CRV_VexoFont* font = nullptr;
    std::shared_ptr<const FontFace> face;
    for (const CRV_VexoObject* const object : SelectionGatherTextStyle(page->selection)) {
        const auto* const letter = dynamic_cast<const CRV_VexoObjectGlyph*>(object);
        if (!letter) continue;
        if (!font || !FontEquals(letter->GetFont(), *font)) {
            font = &letter->GetFont();
            // Letters keep their look while their font isn't here.
            face = FontIsMissing(*font) ? nullptr : FontGetFace(*font).face;
        }
        check(face.get(), letter->GetCharacter());
    }
    const std::u32string refused = RefusedIn(GetEditedText(workspace), workspace.text_caret);
    if (!refused.empty()) face = FontGetFace(CurrentTextStyle(workspace).font).face;
    for (const char32_t character : refused) check(face.get(), character);
    std::string told;
    for (const char32_t character : missing) {
        if (!told.empty()) told += ", ";
        AppendUtf8(told, character);
    }
    return told;
}

void WorkspaceTypeCharacter(CRV_VexoWorkspaceUI& workspace, char32_t character) {
    CRV_VexoPage* const page = workspace.GetPage();
    CRV_VexoTextStyle& style = CurrentTextStyle(workspace);
    style = GetShownTextStyle(workspace);
    if (!page || !CheckFontHas(workspace, style.font, character)) return;
    CRV_VexoObjectGroupText* const joined = GetEditedText(workspace);
    const TextSubtype direction = joined ? joined->GetSubtype() : DirectionOf(workspace.tool);
    if (!joined && direction == TextSubtype::OnPath && !HasLineToWriteOn(page->selection))
        return workspace.SetStatusText("Click a line for the text");
    auto letter = std::make_unique<CRV_VexoObjectGlyph>();
    if (!letter->Build({character, style.font, direction, style.settings})) return;

    if (!joined && !workspace.text_caret.on_mat) {
        page->text_insertion_point = workspace.mat_view.GetInsertionPoint();
        page->text_insertion_point.y += style.settings.size;
    }
    const double start_length = workspace.text_caret.on_mat ? workspace.text_caret.start_length : 0;
    workspace.fonts.AddDocumentFont(style.font);
    style.mixed = {};
    WorkspaceCommandStep(
        workspace, "Add Text",
        [&](CRV_VexoPage&) {
            const auto emptied = workspace.text_caret.emptied;
            if (!joined) BringBackEmptiedText(workspace);
            const bool starts = !GetEditedText(workspace);
            if (!PageAddObjectToCurrent(*page, std::move(letter), PageAddToFolder)) return;
            CRV_VexoObjectGroupText* const text = GetEditedText(workspace);
            if (!text) return;
            const AppearanceHolder& look = workspace.document.appearance;
            if (starts && start_length > 0) text->SetStartLength(start_length);
            if (starts && emptied) {
                // Another step came between, and the text can't come back as a whole.
                ObjectCopyStyle(*text, emptied->look, StyleParts::All);
            } else if (starts) {
                // As the user chose it for new objects.
                TakeFill(*text, look);
                TakeStroke(*text, look);
                // Or the blade would cut the second line of what a pen shall write.
                if (look.text_is_drawn) text->SetCutDrawType(CutDrawType::Draw);
            }
            if (!joined && emptied) TakeChanges(*text, emptied->next_look, look);
            if (!joined) MakeSeen(*text);
            text->ResumeEditing();
            KeepTextCaret(workspace);
        },
        UndoFlags::Typing);
}

void WorkspaceDeleteText(CRV_VexoWorkspaceUI& workspace, bool backspace) {
    CurrentTextStyle(workspace).mixed = {};  // the next letter is like the first of those selected
    WorkspaceCommandStep(
        workspace, "Delete text",
        [&](CRV_VexoPage& page) {
            CRV_VexoObjectGroupText* const text = GetEditedText(workspace);
            if (!text) return;
            auto look = KeepLook(workspace, *text);
            if (!text->DeleteAtCursor(backspace)) return;
            if (text->CountLetters() == 0)
                DeleteEmptyText(workspace, page, *text, std::move(look));
            else if (text->layer)
                LayerSetName(*text->layer, text->MakeNameFromText() + " <text>");
            KeepTextCaret(workspace);
        },
        UndoFlags::Typing);
}
