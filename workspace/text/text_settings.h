#pragma once

#include <functional>
#include <string>

#include "objects/text/text_style.h"

class CRV_VexoSelection;
class CRV_VexoWorkspaceUI;

// A type tool is in use: settings are for the selected letters, or else for the next one. With
// other tools, or several texts selected, they are for the selected texts.
[[nodiscard]] bool IsTyping(const CRV_VexoWorkspaceUI& workspace);
// What the panels tell of these letters, and what the next one gets.
[[nodiscard]] CRV_VexoTextStyle GetShownTextStyle(CRV_VexoWorkspaceUI& workspace);

// Sets what is typed next, and what new texts start with.
void ChangeNextLetters(CRV_VexoWorkspaceUI& workspace,
                       const std::function<void(CRV_VexoTextStyle&)>& change);

// After a change of selected letters: the next one is typed like the first of them.
void FollowSelectedLetters(CRV_VexoWorkspaceUI& workspace);

// These change the selected letters or texts, too, as one undo step.
// What else the fonts of these letters are stays: a range that differs becomes bold in each of
// them.
void WorkspaceChangeFont(CRV_VexoWorkspaceUI& workspace, const char* label,
                         const std::function<void(CRV_VexoFont&)>& change);
// They stay bold and italic.
void WorkspaceSelectFont(CRV_VexoWorkspaceUI& workspace, const CRV_VexoFont& chosen);
// Nothing for a size that no letter can have.
void WorkspaceSetTextSize(CRV_VexoWorkspaceUI& workspace, double inches);

// The computer's fonts, those in the user's font folder and the files loaded in this run, anew.
void WorkspaceReloadFonts(CRV_VexoWorkspaceUI& workspace);
