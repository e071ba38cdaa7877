#pragma once

#include <memory>
#include <optional>

#include "document/object/object.h"
#include "document/object/text_object.h"
#include "objects/text/font.h"
#include "objects/text/glyph_settings.h"
#include "objects/text/hilite_box.h"

class MeasuredLine;

// What is asked for when a letter is typed.
struct CRV_VexoGlyphSpec {
    char32_t character = 0;
    CRV_VexoFont font;
    TextSubtype type = TextSubtype::Plain;
    CRV_VexoGlyphSettings settings;
};

// An edge of a letter's cell on the mat, internal units: where a caret stands.
struct CaretLine {
    CRV_Point from, to;
    friend bool operator==(const CaretLine&, const CaretLine&) = default;
};

// One letter of a text: its outline out of the font, and how it is set. The outline is kept in
// units of the em, y downwards; its text says where it stands.
class CRV_VexoObjectGlyph : public CRV_VexoObject, public CRV_VexoGlyphInterface {
public:
    CRV_VexoObjectGlyph();

    [[nodiscard]] CRV_VexoGlyphInterface* AsGlyph() override { return this; }
    [[nodiscard]] char32_t GetCharacter() const override { return character_; }
    [[nodiscard]] const CRV_VexoFont& GetFont() const override { return font_; }
    [[nodiscard]] TextSubtype GetTextOrientation() const override { return type_; }
    [[nodiscard]] const CRV_VexoGlyphSettings& GetSettings() const { return settings_; }
    // From this letter's start to that of the next one, inches.
    [[nodiscard]] double GetAdvance() const { return advance_width_; }

    // Makes the letter; false, and nothing changes, when the font has no outline for it.
    [[nodiscard]] bool Build(const CRV_VexoGlyphSpec& spec);
    // These leave the letter as it is when they fail. Its text places the letters anew.
    bool SetFont(const CRV_VexoFont& font);
    bool SetSettings(const CRV_VexoGlyphSettings& settings);

    // How far along its text it begins, inches; its text keeps this up to date.
    double way = 0;

    // Where the text's line reaches the letter, inches from the text's start.
    void PlaceAt(CRV_Point pen);
    // Turned along the line, at a distance in internal units.
    void PlaceOnLine(const MeasuredLine& line, double distance);
    // The letter lies where a file had it; this is its pen's place there.
    void KeepPlace(CRV_Point pen);
    // How far it stands from the place that a letter with its settings takes.
    [[nodiscard]] CRV_Point GetShift() const;
    // Stays turned as it is without a line.
    void LeaveLine();
    // Goes on where the other ends, turned like it.
    void PlaceBehind(const CRV_VexoObjectGlyph& other);

    [[nodiscard]] CaretLine GetCellEdge(bool at_start) const;
    // The same of the box around its outline.
    [[nodiscard]] CaretLine GetOutlineEdge(bool at_start) const;
    // Which half of its cell the point (inches) hits: -1 the first, 1 the second, 0 none.
    [[nodiscard]] int HitSide(double x, double y) const;
    void DrawHighlight(CRV_DrawSurface& surface) const;

    [[nodiscard]] unsigned Refusals() const override {
        return open_outline_ ? unsigned{Refusal::Fill} : 0;
    }
    [[nodiscard]] double GetShadowStep() const override;
    void ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) override;
    void ResetUnitScale() override { outline_scale = InternalUnitsPerInch / em_; }
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CloneGeometry(bool apply) const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Clone(bool apply) const override;
    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;

private:
    // What the font says of the letter; the outline goes along as the object's own.
    struct Measures {
        double ascent = 0;  // from the top of the em to the outline's baseline, inches
        double descent = 0, leading = 0;  // outline units
        double left_bearing = 0, right_bearing = 0;
    };

    [[nodiscard]] bool TakeOutline(const CRV_VexoFont& font);
    [[nodiscard]] double OutlineToUnits() const { return outline_scale * settings_.size; }
    [[nodiscard]] CRV_Matrix3 HomeMatrix() const;
    [[nodiscard]] CRV_Point Pivot() const;
    [[nodiscard]] CaretLine GetEdge(const CRV_Bounds& box, bool at_start) const;
    void GoHome(const CRV_Matrix3& before);
    void TurnLetter();
    void ReadMeasuresXml(const CRV_XmlNodeHandle& element);
    void CorrectAscent();

    char32_t character_ = 0;
    TextSubtype type_ = TextSubtype::Plain;
    CRV_VexoFont font_;
    CRV_VexoGlyphSettings settings_;
    Measures measures_;
    double advance_width_ = 0;
    double em_ = InternalUnitsPerInch;
    CRV_Bounds em_box_;         // around the outline with its handles
    CRV_Matrix3 glyph_matrix_;  // from the outline to the letter's size
    CRV_Matrix3 home_;          // the transform of a first letter
    bool open_outline_ = false;
    std::optional<CRV_Bounds> cell_;  // outline units; none when a file tells none
    // The cell as files keep it, made for the first one.
    mutable std::unique_ptr<CRV_VexoObjectHiliteBox> box_;
};
