#pragma once

#include <functional>
#include <vector>

#include "document/object/object_settings.h"

class CRV_VexoFont;
class CRV_VexoObject;
class CRV_VexoPage;
class CRV_VexoSelection;

// What the text tools change in all selected texts, those on a path included. Other objects are
// passed over.

// Changes something of each letter's own font.
void SelectionChangeTextFonts(CRV_VexoSelection& selection,
                              const std::function<void(CRV_VexoFont&)>& change, bool all);
void SelectionSetTextFontSize(CRV_VexoSelection& selection, double size, bool all);
void SelectionSetTextFontWidth(CRV_VexoSelection& selection, double width, bool all);
void SelectionSetTextTracking(CRV_VexoSelection& selection, double tracking, bool all);
void SelectionSetTextVerticalOffset(CRV_VexoSelection& selection, double offset, bool all);
void SelectionSetTextRotate(CRV_VexoSelection& selection, double degrees, bool all);
void SelectionSetTextSkew(CRV_VexoSelection& selection, double degrees, bool all);
void SelectionSetTextRotateType(CRV_VexoSelection& selection, RotateType type, bool all);

// Of the first text on a path; internal units on the mat.
[[nodiscard]] double SelectionGetTextStartLength(const CRV_VexoSelection& selection);
bool SelectionSetTextStartLength(CRV_VexoSelection& selection, double length);

void SelectionEndTextEdit(CRV_VexoSelection& selection);
// Removes texts without characters from the page; the selection is empty then.
bool SelectionDeleteEmptyTexts(CRV_VexoSelection& selection, CRV_VexoPage& page);
// The characters of all selected texts, for the text style record.
[[nodiscard]] std::vector<CRV_VexoObject*> SelectionGatherTextStyle(
    const CRV_VexoSelection& selection);
