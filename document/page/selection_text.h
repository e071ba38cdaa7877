#pragma once

#include <vector>

class CRV_VexoFont;
class CRV_VexoObject;
class CRV_VexoPage;
class CRV_VexoSelection;

// What the text tools change in all selected texts, those on a path included. Other objects are
// passed over.

void SelectionSetTextFont(CRV_VexoSelection& selection, const CRV_VexoFont& font, int flags,
                          int more_flags);
void SelectionSetTextFontSize(CRV_VexoSelection& selection, double size, int flags);
void SelectionSetTextFontWidth(CRV_VexoSelection& selection, double width, int flags);
void SelectionSetTextTracking(CRV_VexoSelection& selection, double tracking, int flags);
void SelectionSetTextVerticalOffset(CRV_VexoSelection& selection, double offset, int flags);
void SelectionSetTextRotate(CRV_VexoSelection& selection, double degrees, int flags);
void SelectionSetTextSkew(CRV_VexoSelection& selection, double degrees, int flags);
void SelectionSetTextGlyphStyle(CRV_VexoSelection& selection, int style, int flags);

// Of the first text on a path.
[[nodiscard]] double SelectionGetTextStartLength(const CRV_VexoSelection& selection);
bool SelectionSetTextStartLength(CRV_VexoSelection& selection, double length);

void SelectionEndTextEdit(CRV_VexoSelection& selection);
// Removes texts without characters from the page; the selection is empty then.
bool SelectionDeleteEmptyTexts(CRV_VexoSelection& selection, CRV_VexoPage& page);
// The characters of all selected texts, for the text style record.
[[nodiscard]] std::vector<CRV_VexoObject*> SelectionGatherTextStyle(
    const CRV_VexoSelection& selection);
