#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "document/object/object_settings.h"

class CRV_VexoFont;
class CRV_VexoObjectPath;

enum class TextSubtype : std::int32_t { Plain = 0, Vertical = 1, OnPath = 2, OnCircle = 3 };

// What the document asks of a text. The texts themselves, with their glyphs and fonts, live in a
// higher room; CRV_VexoObject::AsText gives this side of them.
class CRV_VexoTextInterface {
public:
    virtual ~CRV_VexoTextInterface() = default;

    [[nodiscard]] virtual TextSubtype GetSubtype() const = 0;
    virtual void EndTextEdit() = 0;

    // Lays the glyphs out again along the path.
    virtual void AttachToPath() = 0;
    virtual void SetPathObject(CRV_VexoObjectPath* path) = 0;
    // Takes in the glyphs collected while the text was read.
    virtual void FlushPendingChildren() = 0;
    [[nodiscard]] virtual double GetStartLength() const = 0;
    virtual bool SetStartLength(double length) = 0;

    // For the selected letters, or for all. The first changes something of each letter's own font.
    virtual void ChangeFontsForRange(const std::function<void(CRV_VexoFont&)>& change,
                                     bool all) = 0;
    virtual void SetFontSizeForRange(double size, bool all) = 0;
    virtual void SetFontWidthForRange(double width, bool all) = 0;
    virtual void SetTrackingForRange(double tracking, bool all) = 0;
    virtual void SetVerticalOffsetForRange(double offset, bool all) = 0;
    virtual void SetRotateForRange(double degrees, bool all) = 0;
    virtual void SetSkewForRange(double degrees, bool all) = 0;
    virtual void SetRotateTypeForRange(RotateType type, bool all) = 0;
    // Where the text was started, inches.
    virtual void SetAnchor(double x, double y) = 0;

    // Whether the place (inches) lies among letters that stand close together: between two of them
    // or within one. A single letter is a shape like others, with what lies beside its lines.
    [[nodiscard]] virtual bool HasLettersAround(double x, double y) const = 0;
    // Whether a click there is meant to put a caret in: also above low letters, on blanks and right
    // behind the last letter.
    [[nodiscard]] virtual bool TakesCaretAt(double x, double y, double reach) const = 0;

    // The first letters of the text, fit for a layer's name.
    [[nodiscard]] virtual std::string MakeNameFromText() const = 0;
    // One new shape for each glyph that has an outline.
    [[nodiscard]] virtual std::vector<std::unique_ptr<CRV_VexoObject>> CollectGlyphShapes()
        const = 0;
    // One new text for each glyph, which stays in its place. This text keeps none.
    [[nodiscard]] virtual std::vector<std::unique_ptr<CRV_VexoObject>> SplitIntoGlyphTexts() = 0;
};

// A character as it stands in names; an underscore for what can't be seen.
[[nodiscard]] std::string LetterForName(char32_t character);

// What the document asks of a single character.
class CRV_VexoGlyphInterface {
public:
    virtual ~CRV_VexoGlyphInterface() = default;

    [[nodiscard]] virtual char32_t GetCharacter() const = 0;
    // The typeface that it is set in, for the list of fonts that a project needs.
    [[nodiscard]] virtual const CRV_VexoFont& GetFont() const = 0;
    // The kind of text that it starts when it is typed where no text is.
    [[nodiscard]] virtual TextSubtype GetTextOrientation() const = 0;
};
