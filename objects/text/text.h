#pragma once

#include <functional>

#include "document/object/group.h"
#include "document/object/text_object.h"
#include "objects/text/glyph.h"

// A line of letters that stays editable: they stand side by side on a baseline, under each other or
// along the outline of a shape. It has a caret among them, or a range of letters that is selected.
class CRV_VexoObjectGroupText : public CRV_VexoObjectGroup, public CRV_VexoTextInterface {
public:
    explicit CRV_VexoObjectGroupText(TextSubtype subtype = TextSubtype::Plain);

    [[nodiscard]] CRV_VexoTextInterface* AsText() override { return this; }
    [[nodiscard]] TextSubtype GetSubtype() const override { return subtype_; }
    [[nodiscard]] bool AnswersForMembers() const override { return false; }
    [[nodiscard]] int CountLetters() const { return children.size(); }
    [[nodiscard]] CRV_VexoObjectGlyph& GetLetter(int index) const;

    // ---- typing

    // The letter takes the place of the selected ones, or comes in at the caret.
    bool AddChild(std::unique_ptr<CRV_VexoObject> letter) override;
    // Deletes the selected letters, or the one before or behind the caret; false without any.
    bool DeleteAtCursor(bool backspace);

    struct Range {
        int from = 0, to = 0;
        [[nodiscard]] bool empty() const { return from == to; }
    };
    [[nodiscard]] Range GetSelectionRange() const;
    [[nodiscard]] int GetCursor() const;
    // The fixed end and the moving one.
    [[nodiscard]] Range GetCursorEnds() const { return {cursor_, selection_end_}; }
    // The fixed end and the moving one; equal for a caret.
    void SetCursor(int cursor, int selection_end);
    void SetCursor(int cursor) { SetCursor(cursor, cursor); }
    void MoveCursorByGlyph(int direction);
    // To the place among the letters that is nearest to a point in inches.
    void PlaceCursorAtPoint(double x, double y);
    void ExtendSelectionToPoint(double x, double y);
    [[nodiscard]] bool HasLettersAround(double x, double y) const override;
    [[nodiscard]] bool TakesCaretAt(double x, double y, double reach) const override;
    // All letters are selected.
    void BeginEditing();
    // With the caret or the selection where it is.
    void ResumeEditing() { editing_ = true; }
    [[nodiscard]] bool IsEditing() const { return editing_; }
    void EndTextEdit() override;
    [[nodiscard]] CaretLine GetCaretLine() const;
    // Where its line begins on the mat, inches.
    [[nodiscard]] virtual CRV_Point GetStart() const;
    void DrawSelectedGlyphs(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a,
                            ObjectColor color_b) const;
    // The selected letters, else the one that the caret stands behind; of all that one's settings
    // count for what is typed next.
    [[nodiscard]] std::vector<const CRV_VexoObjectGlyph*> GetStyledLetters() const;

    // ---- settings of letters; sizes and offsets are those on the mat

    // How much larger these are there than the letters' own, since the text was pulled.
    struct Enlargement {
        double size = 1, offset = 1;
    };
    [[nodiscard]] Enlargement GetEnlargement() const;
    void ChangeFontsForRange(const std::function<void(CRV_VexoFont&)>& change, bool all) override;
    void SetFontSizeForRange(double size, bool all) override;
    void SetFontWidthForRange(double width, bool all) override;
    void SetTrackingForRange(double tracking, bool all) override;
    void SetVerticalOffsetForRange(double offset, bool all) override;
    void SetRotateForRange(double degrees, bool all) override;
    void SetSkewForRange(double degrees, bool all) override;
    void SetRotateTypeForRange(RotateType type, bool all) override;
    void SetAnchor(double x, double y) override { anchor_ = {x, y}; }

    void AttachToPath() override {}
    void SetPathObject(CRV_VexoObjectPath*) override {}
    void FlushPendingChildren() override {}
    [[nodiscard]] double GetStartLength() const override { return 0; }
    bool SetStartLength(double) override { return true; }

    // ---- as an object

    [[nodiscard]] std::string MakeNameFromText() const override;
    [[nodiscard]] std::vector<std::unique_ptr<CRV_VexoObject>> CollectGlyphShapes() const override;
    [[nodiscard]] std::vector<std::unique_ptr<CRV_VexoObject>> SplitIntoGlyphTexts() override;
    void SetSelected(bool value) override;
    bool SetRhinestoneSettings(const CRV_VexoRhinestoneSettings* settings, bool build) override;
    [[nodiscard]] const CRV_VexoRhinestoneSettings* GetRhinestoneSettings() const override;
    void RecomputeBounds() override;
    void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
              ObjectColor color_b = 0) override;
    // Letters keep their own outlines: the text goes on carrying the transform.
    void BakeTransform() override { UpdateGeometry(); }
    void BakeTransformTree() override { UpdateGeometry(); }
    void TransformNodesRecursive(const CRV_Matrix3& matrix, int outlines) override;
    void PushComposedTransformToChildren(const CRV_Matrix3& matrix) override;

    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CloneGeometry(bool apply) const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Clone(bool apply) const override;
    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;

protected:
    // Places the letters from this one on behind those before them.
    void PlaceLetters(int from);
    void PlaceLastLetter();
    // Works out the ways of the letters from this one on.
    void MeasureWays(int from);
    virtual void LayOut(int from);
    // Letters that came from a file or another text stay where they are.
    virtual void KeepLetters();

private:
    void TakeAppearance(CRV_VexoObjectGlyph& letter, const CRV_VexoObjectGlyph* model) const;
    // All that a text has besides its letters and its place.
    void TakeSettings(const CRV_VexoObjectGroupText& other);
    void RemoveLetters(Range range);
    void ChangeLetters(bool all, const std::function<void(CRV_VexoObjectGlyph&)>& change);
    void ChangeSettings(bool all, const std::function<void(CRV_VexoGlyphSettings&)>& change);

    TextSubtype subtype_;
    CRV_Point anchor_;
    double start_offset_ = 0;  // of the first letter, inches along the text
    int cursor_ = 0, selection_end_ = 0;
    bool editing_ = false;
    CaretLine start_line_;  // where the caret stands once all letters are gone
};

// Letters along the outline of the shape that shares a group with the text. They follow it.
class CRV_VexoObjectGroupTextPath : public CRV_VexoObjectGroupText {
public:
    CRV_VexoObjectGroupTextPath() : CRV_VexoObjectGroupText(TextSubtype::OnPath) {}

    void AttachToPath() override;
    void SetPathObject(CRV_VexoObjectPath* path) override;
    void FlushPendingChildren() override { AttachToPath(); }
    [[nodiscard]] double GetStartLength() const override;
    bool SetStartLength(double length) override;
    [[nodiscard]] CRV_Point GetStart() const override;
    void ApplyMatrix(const CRV_Matrix3& matrix, bool store) override;

protected:
    void LayOut(int from) override;
    void KeepLetters() override {}

private:
    CRV_VexoObjectPath* path_ = nullptr;
};

// The text behind an object of the page: itself, or the one in a group with its path.
[[nodiscard]] CRV_VexoObjectGroupText* TextBehind(CRV_VexoObject* object);

// Lets the document make texts and letters.
void EnterTexts();
