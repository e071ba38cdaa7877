#pragma once

#include <memory>
#include <string>

#include "document/object/text_object.h"
#include "foundation/point.h"

class CRV_VexoObjectGroupText;
class CRV_VexoTextStyle;
class CRV_VexoWorkspaceUI;
struct EmptiedText;

// Where the next letter goes. A text that is selected gets it at its own caret; the place on the
// mat is the page's text_insertion_point.
struct TextCaret {
    bool on_mat = false;  // waits there for the first letter of a new text
    // Where that text will start on the selected shape, internal units.
    double start_length = 0;
    // The text that it stands in, and where that begins on the mat; undo may take all of it away.
    int text_id = 0;
    CRV_Point text_start{};  // inches
    TextSubtype direction = TextSubtype::Plain;
    // Left by the text that stood there until its last letter was deleted.
    std::shared_ptr<const EmptiedText> emptied = nullptr;
    // The letters behind both of its ends: what undo takes away or brings back stands before them.
    int behind_cursor = 0, behind_selection_end = 0;
    std::u32string refused{};  // what was typed there in vain
};

// What the next letter gets, and what a new text starts with.
[[nodiscard]] CRV_VexoTextStyle& CurrentTextStyle(CRV_VexoWorkspaceUI& workspace);
[[nodiscard]] CRV_VexoTextStyle& StyleOfNewTexts(CRV_VexoWorkspaceUI& workspace);

// The text that typing goes into; none when none is selected, or several objects are.
[[nodiscard]] CRV_VexoObjectGroupText* GetEditedText(const CRV_VexoWorkspaceUI& workspace);
// The style of the next letter becomes that of the selected letters, or the one before the caret.
void GatherTextStyle(CRV_VexoWorkspaceUI& workspace);
// The same, and the panels show it.
void FollowTextStyle(CRV_VexoWorkspaceUI& workspace);
// The same for a text that was chosen elsewhere, as in the list of layers, to type in it.
void FollowChosenText(CRV_VexoWorkspaceUI& workspace);

void KeepTextCaret(CRV_VexoWorkspaceUI& workspace);
// Back among the letters, which may be others now, or to where they were.
void RestoreTextCaret(CRV_VexoWorkspaceUI& workspace);

// The letters that the fonts of the selected texts lack, whether they couldn't be typed or another
// font was chosen; empty without any.
[[nodiscard]] std::string GetMissingLetters(CRV_VexoWorkspaceUI& workspace);

// One undo step for each letter. Signs that the font lacks are passed over.
void WorkspaceTypeCharacter(CRV_VexoWorkspaceUI& workspace, char32_t character);
// Deletes the selected letters, or the one before the caret or behind it.
void WorkspaceDeleteText(CRV_VexoWorkspaceUI& workspace, bool backspace);
