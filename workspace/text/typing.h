#pragma once

#include "document/object/text_object.h"
#include "foundation/point.h"

class CRV_VexoObjectGroupText;
class CRV_VexoTextStyle;
class CRV_VexoWorkspaceUI;

// Where the next letter goes. A text that is selected gets it at its own caret; the place on the
// mat is the page's text_insertion_point.
struct TextCaret {
    bool on_mat = false;  // waits there for the first letter of a new text
    // Where that text will start on the selected shape, internal units.
    double start_length = 0;
    // The caret among the letters, which undo replaces.
    int text_id = 0;
    int cursor = 0, selection_end = 0;
};

// What the next letter gets, and what a new text starts with.
[[nodiscard]] CRV_VexoTextStyle& CurrentTextStyle(CRV_VexoWorkspaceUI& workspace);
[[nodiscard]] CRV_VexoTextStyle& StyleOfNewTexts(CRV_VexoWorkspaceUI& workspace);

// The text that typing goes into; none when none is selected, or several objects are.
[[nodiscard]] CRV_VexoObjectGroupText* GetEditedText(const CRV_VexoWorkspaceUI& workspace);
// The style of the next letter follows the selected letters, or the one before the caret.
void FollowTextStyle(CRV_VexoWorkspaceUI& workspace);

void KeepTextCaret(CRV_VexoWorkspaceUI& workspace);
// Back among the letters, which may be others now.
void RestoreTextCaret(CRV_VexoWorkspaceUI& workspace);

// One undo step for each letter. Signs that the font lacks, and keys that write none, are passed
// over.
void WorkspaceTypeCharacter(CRV_VexoWorkspaceUI& workspace, char32_t character);
// Deletes the selected letters, or the one before the caret or behind it.
void WorkspaceDeleteText(CRV_VexoWorkspaceUI& workspace, bool backspace);
