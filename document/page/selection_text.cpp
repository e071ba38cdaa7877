#include "document/page/selection_text.h"

#include "document/object/object.h"
#include "document/object/text_object.h"
#include "document/page/page.h"
#include "document/page/selection.h"

namespace {

// The text itself, or the one that runs along a path in a group of both.
CRV_VexoObject* TextOf(CRV_VexoObject& object) {
    return object.AsText() ? &object : GroupFindTextOnPathPair(object).text;
}

template <class Change>
void ChangeTexts(const CRV_VexoSelection& selection, Change&& change) {
    for (CRV_VexoObject* object : selection.Objects()) {
        if (CRV_VexoObject* text = TextOf(*object)) change(*text->AsText());
    }
}

CRV_VexoObject* FirstTextOnPath(const CRV_VexoSelection& selection) {
    for (const CRV_VexoObject* object : selection.Objects()) {
        if (const TextOnPathPair pair = GroupFindTextOnPathPair(*object)) return pair.text;
    }
    return nullptr;
}

// Texts count along the line as it was before they were pulled.
double EnlargementOf(const CRV_VexoObject& text) {
    const double enlargement = MatrixEnlargement(ObjectGetWorldMatrix(text));
    return enlargement > 0 ? enlargement : 1;
}

}  // namespace

void SelectionChangeTextFonts(CRV_VexoSelection& selection,
                              const std::function<void(CRV_VexoFont&)>& change, bool all) {
    ChangeTexts(selection,
                [&](CRV_VexoTextInterface& text) { text.ChangeFontsForRange(change, all); });
}

void SelectionSetTextFontSize(CRV_VexoSelection& selection, double size, bool all) {
    ChangeTexts(selection,
                [=](CRV_VexoTextInterface& text) { text.SetFontSizeForRange(size, all); });
}

void SelectionSetTextFontWidth(CRV_VexoSelection& selection, double width, bool all) {
    ChangeTexts(selection,
                [=](CRV_VexoTextInterface& text) { text.SetFontWidthForRange(width, all); });
}

void SelectionSetTextTracking(CRV_VexoSelection& selection, double tracking, bool all) {
    ChangeTexts(selection,
                [=](CRV_VexoTextInterface& text) { text.SetTrackingForRange(tracking, all); });
}

void SelectionSetTextVerticalOffset(CRV_VexoSelection& selection, double offset, bool all) {
    ChangeTexts(selection,
                [=](CRV_VexoTextInterface& text) { text.SetVerticalOffsetForRange(offset, all); });
}

void SelectionSetTextRotate(CRV_VexoSelection& selection, double degrees, bool all) {
    ChangeTexts(selection,
                [=](CRV_VexoTextInterface& text) { text.SetRotateForRange(degrees, all); });
}

void SelectionSetTextSkew(CRV_VexoSelection& selection, double degrees, bool all) {
    ChangeTexts(selection,
                [=](CRV_VexoTextInterface& text) { text.SetSkewForRange(degrees, all); });
}

void SelectionSetTextRotateType(CRV_VexoSelection& selection, RotateType type, bool all) {
    ChangeTexts(selection,
                [=](CRV_VexoTextInterface& text) { text.SetRotateTypeForRange(type, all); });
}

double SelectionGetTextStartLength(const CRV_VexoSelection& selection) {
    CRV_VexoObject* const text = FirstTextOnPath(selection);
    return text ? text->AsText()->GetStartLength() * EnlargementOf(*text) : 0.0;
}

bool SelectionSetTextStartLength(CRV_VexoSelection& selection, double length) {
    CRV_VexoObject* const text = FirstTextOnPath(selection);
    return text && text->AsText()->SetStartLength(length / EnlargementOf(*text));
}

void SelectionEndTextEdit(CRV_VexoSelection& selection) {
    ChangeTexts(selection, [](CRV_VexoTextInterface& text) { text.EndTextEdit(); });
}

bool SelectionDeleteEmptyTexts(CRV_VexoSelection& selection, CRV_VexoPage& page) {
    ObjectList empty;
    for (CRV_VexoObject* object : selection.Objects()) {
        if (object->kind == ObjectKind::Text && object->children.empty()) empty.push_back(object);
    }
    if (empty.empty()) return false;
    SelectionClear(selection);
    for (auto text = empty.rbegin(); text != empty.rend(); ++text) PageDeleteObject(page, **text);
    return true;
}

std::vector<CRV_VexoObject*> SelectionGatherTextStyle(const CRV_VexoSelection& selection) {
    std::vector<CRV_VexoObject*> glyphs;
    for (CRV_VexoObject* object : selection.Objects()) {
        if (const CRV_VexoObject* text = TextOf(*object)) {
            glyphs.insert(glyphs.end(), text->children.begin(), text->children.end());
        }
    }
    return glyphs;
}
