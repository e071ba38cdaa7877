#include "workspace/tools/type_tool.h"

#include <algorithm>
#include <array>

#include "document/object/path_object.h"
#include "document/page/page.h"
#include "document/page/selection_text.h"
#include "objects/text/text.h"
#include "objects/text/text_style.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "toolkit/windows/keys.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace_ui.h"

namespace {

MatToolId ToolOf(TextSubtype direction) {
    return direction == TextSubtype::Vertical ? MatToolId::VerticalType
           : direction == TextSubtype::OnPath ? MatToolId::TextOnPath
                                              : MatToolId::Type;
}

// As high as the letters to come, or as wide as those of a column.
CaretLine CaretOnMat(CRV_Point place, double size, bool vertical) {
    const CRV_Point at = place * InternalUnitsPerInch;
    const double length = size * InternalUnitsPerInch;
    if (vertical) return {at - CRV_Point{length / 2, 0}, at + CRV_Point{length / 2, 0}};
    return {at, at - CRV_Point{0, length}};
}

// Control characters come with keys like Tab, and with Ctrl and a letter. Those that join, turn and
// tint others come with emoji and foreign scripts; some fonts have a mark for them.
bool WritesNothing(char32_t character) {
    struct Range {
        char32_t first, last;
    };
    constexpr std::array<Range, 12> kSilent{{{0, 0x1F},
                                             {0x7F, 0x9F},
                                             {0x034F, 0x034F},
                                             {0x061C, 0x061C},
                                             {0x180B, 0x180F},
                                             {0x200B, 0x200F},
                                             {0x2028, 0x202E},
                                             {0x2060, 0x206F},
                                             {0xFE00, 0xFE0F},
                                             {0xFEFF, 0xFEFF},
                                             {0x1F3FB, 0x1F3FF},
                                             {0xE0000, 0xE0FFF}}};
    return std::ranges::any_of(kSilent, [=](const Range& range) {
        return character >= range.first && character <= range.last;
    });
}

// Alone, among others or in a group.
bool IsTextSelected(const CRV_VexoWorkspaceUI& workspace) {
    std::vector<CRV_VexoObject*> leaves;
    if (const CRV_VexoPage* const page = workspace.GetPage()) {
        for (CRV_VexoObject* const object : page->selection.Objects())
            ObjectCollectLeaves(*object, leaves);
    }
    return std::ranges::any_of(leaves,
                               [](CRV_VexoObject* leaf) { return leaf->AsGlyph() != nullptr; });
}

}  // namespace

TypeTool::TypeTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag, MatToolId id)
    : MatTool(workspace, drag), id_(id) {}

MatToolAnswer TypeTool::Shown() {
    FollowPage();
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    return answer;
}

// What was chosen for the next letter stays while a key lends another tool, and so does what was
// selected with that one.
MatToolAnswer TypeTool::Start() {
    const int before = workspace_.text_caret.text_id;
    const CRV_VexoPage* const page = workspace_.GetPage();
    if (GetEditedText(workspace_) || !page || page->selection.Objects().empty())
        RestoreTextCaret(workspace_);
    if (workspace_.text_caret.text_id != before) FollowTextStyle(workspace_);
    return Shown();
}

// While one of these tools is the chosen one, commands and lent tools leave the caret where it is.
MatToolAnswer TypeTool::Finish() {
    const MatToolRow* const next = FindMatTool(workspace_.tool);
    if (next && next->types) return {};
    workspace_.text_caret = {};
    if (CRV_VexoPage* const page = workspace_.GetPage()) {
        SelectionEndTextEdit(page->selection);
        if (GetEditedText(workspace_))
            PageMakeLayerCurrent(*page, page->selection.Objects().front()->layer);
    }
    overlay_.edited_text = nullptr;
    overlay_.caret.reset();
    MatToolAnswer answer;
    answer.overlay.AddAll();
    return answer;
}

void TypeTool::DocumentReplaced() {
    MatTool::DocumentReplaced();
    if (workspace_.tool != id_) return;
    RestoreTextCaret(workspace_);
    GatherTextStyle(workspace_);
    FollowPage();
}

void TypeTool::FollowPage() {
    const CRV_VexoPage* const page = workspace_.GetPage();
    const CRV_VexoObjectGroupText* const text = GetEditedText(workspace_);
    overlay_.edited_text = text && text->IsEditing() ? text : nullptr;
    overlay_.caret.reset();
    if (overlay_.edited_text)
        overlay_.caret = text->GetCaretLine();
    else if (page && workspace_.text_caret.on_mat)
        overlay_.caret =
            CaretOnMat(page->text_insertion_point, CurrentTextStyle(workspace_).settings.size,
                       id_ == MatToolId::VerticalType);
}

// ---- the mouse

MatToolId TypeTool::ToolForNewTexts() const {
    return workspace_.tool == MatToolId::TextOnPath ? workspace_.lent_by : workspace_.tool;
}

CRV_VexoObject* TypeTool::TextAt(CRV_Point place) const {
    const CRV_VexoPage& page = *workspace_.GetPage();
    const double reach = workspace_.mat_view.GetReach();
    CRV_VexoObject* const text = PageFindText(page, place.x, place.y, reach);
    if (!text || ToolForNewTexts() != MatToolId::TextOnPath) return text;
    // A line is meant to be written along, unless it has its text or a letter lies on it.
    CRV_VexoObject* const line = PageFindLine(page, place.x, place.y, reach);
    if (!line || GroupFindTextOnPathPair(*line)) return text;
    const bool on_letter = TextBehind(text)->HitTestOutline(place.x, place.y, 0);
    return on_letter && PageFirstInStackOrder(*line, *text) == line ? text : nullptr;
}

CRV_VexoObjectGroupText& TypeTool::BeginEditing(CRV_VexoObject& object) {
    CRV_VexoObjectGroupText& text = *TextBehind(&object);
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    workspace_.text_caret.on_mat = false;
    if (selection.Objects().size() != 1 || selection.Objects().front() != &object) {
        workspace_.text_caret.refused.clear();
        SelectionClear(selection);
        SelectionAddMarked(selection, object);
    }
    PageMakeLayerCurrent(*workspace_.GetPage(), object.layer);
    const MatToolId tool = ToolOf(text.GetSubtype());
    if (const MatToolId before = workspace_.tool; before != tool) {
        WorkspaceSelectTool(workspace_, tool);
        if (tool == MatToolId::TextOnPath) workspace_.lent_by = before;
    }
    text.ResumeEditing();
    return text;
}

MatToolAnswer TypeTool::Press(const MatMouse& mouse) {
    if (!workspace_.GetPage()) return {};
    const CRV_Point place = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    if (CRV_VexoObject* const text = TextAt(place)) {
        BeginEditing(*text).PlaceCursorAtPoint(place.x, place.y);
        MatDragBegin(drag_, MatDragMode::Text, place);
        KeepTextCaret(workspace_);
    } else if (workspace_.tool == MatToolId::TextOnPath) {
        const CRV_VexoPage& page = *workspace_.GetPage();
        const double reach = workspace_.mat_view.GetReach();
        CRV_VexoObject* const line = PageFindLine(page, place.x, place.y, reach);
        if (line || ToolForNewTexts() == MatToolId::TextOnPath) {
            PlaceOnShape(line ? line : PageHitTestObject(page, place.x, place.y, reach, reach),
                         place);
        } else {
            WorkspaceSelectTool(workspace_, ToolForNewTexts());
            PlaceOnMat(place);
        }
    } else {
        PlaceOnMat(place);
    }
    workspace_.Refresh(WorkspacePart::Properties | WorkspacePart::Commands | WorkspacePart::Layers);
    return Shown();
}

void TypeTool::PlaceOnMat(CRV_Point place) {
    CRV_VexoPage& page = *workspace_.GetPage();
    SelectionClear(page.selection);
    page.text_insertion_point = place;
    workspace_.text_caret = {.on_mat = true};
    CurrentTextStyle(workspace_) = StyleOfNewTexts(workspace_);
}

void TypeTool::PlaceOnShape(CRV_VexoObject* shape, CRV_Point place) {
    if (!shape) {
        ErrorBoxFromResources(workspace_.window, TextId::TextOnPath, TextId::ChooseLineForText);
        return;
    }
    const MeasuredLine line(*shape);
    if (shape->kind != ObjectKind::Shape || line.empty()) {
        ErrorBoxFromResources(workspace_.window, TextId::TextOnPath, TextId::NoTextOnThisLine);
        return;
    }
    const double start = line.NearestTo(place * InternalUnitsPerInch);
    PlaceOnMat(line.At(start).point * (1 / InternalUnitsPerInch));
    workspace_.text_caret.start_length = start;
    SelectionAddMarked(workspace_.GetPage()->selection, *shape);
}

MatToolAnswer TypeTool::Move(const MatMouse& mouse) {
    if (!workspace_.GetPage()) return {};
    const CRV_Point place = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    if (drag_.mode == MatDragMode::Text) {
        CRV_VexoObjectGroupText* const text = GetEditedText(workspace_);
        if (!text) return {};
        text->ExtendSelectionToPoint(place.x, place.y);
        KeepTextCaret(workspace_);
        return Shown();
    }
    MatToolAnswer answer;
    answer.cursor = TextAt(place) ? MatCursor::Caret : FindMatTool(ToolForNewTexts())->cursor;
    return answer;
}

MatToolAnswer TypeTool::Release(const MatMouse&) {
    if (drag_.mode != MatDragMode::Text) return {};
    FollowTextStyle(workspace_);
    return Shown();
}

MatToolAnswer TypeTool::DoubleClick(const MatMouse& mouse) {
    if (!workspace_.GetPage()) return {};
    CRV_VexoObject* const text = TextAt(workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y));
    if (!text) return {};
    BeginEditing(*text).BeginEditing();
    KeepTextCaret(workspace_);
    FollowTextStyle(workspace_);
    return Shown();
}

// ---- the keyboard

MatToolAnswer TypeTool::Type(char32_t character) {
    if (!WritesNothing(character)) WorkspaceTypeCharacter(workspace_, character);
    return Shown();
}

MatToolAnswer TypeTool::Key(int key) {
    CRV_VexoObjectGroupText* const text = GetEditedText(workspace_);
    if (key == Keys::Backspace || key == Keys::Delete) {
        // Where nothing is typed, the key is for the selected shapes, but never for whole texts.
        const bool waits_on_shape = id_ == MatToolId::TextOnPath && workspace_.text_caret.on_mat;
        if (!text && !waits_on_shape && !IsTextSelected(workspace_)) return {};
        if (text) WorkspaceDeleteText(workspace_, key == Keys::Backspace);
        return Shown();
    }
    if (!text) return {};
    if (key == Keys::Left || key == Keys::Right)
        text->MoveCursorByGlyph(key == Keys::Left ? -1 : 1);
    else if (key == Keys::Up || key == Keys::Down)
        text->SetCursor(key == Keys::Up ? 0 : text->CountLetters());
    else
        return {};
    KeepTextCaret(workspace_);
    FollowTextStyle(workspace_);
    return Shown();
}
