#include <array>
#include <cmath>

#include "document/project/xml_words.h"
#include "foundation/xml_writer.h"
#include "objects/text/glyph.h"
#include "platform/system/text_encoding.h"

namespace {

using namespace std::string_view_literals;

constexpr std::array kTypes{"h"sv, "v"sv, "p"sv};

// Files have the letters of the old code page at its numbers, and all others at their own.
constexpr char32_t kFirstOld = 0x80, kLastOld = 0x9F;

char32_t CharacterOf(std::int32_t stored) {
    const auto code = static_cast<char32_t>(stored);
    return code >= kFirstOld && code <= kLastOld
               ? CodePage1252Character(static_cast<unsigned char>(code))
               : code;
}

std::uint32_t StoredCode(char32_t character) {
    const auto old = CodePage1252Byte(character);
    return old && *old >= kFirstOld && *old <= kLastOld ? *old : character;
}

// Whoever wrote the file, lengths and factors that no letter can have keep the usual value.
CRV_VexoGlyphSettings ReadSettings(const CRV_XmlNodeHandle& element) {
    CRV_VexoGlyphSettings settings;
    const auto read = [&](std::string_view name, double CRV_VexoGlyphSettings::*field) {
        CRV_VexoGlyphSettings changed = settings;
        if (XmlReadAttribute(element, name, changed.*field) && AreGlyphSettingsValid(changed))
            settings = changed;
    };
    read("font_size", &CRV_VexoGlyphSettings::size);
    read("font_tracking", &CRV_VexoGlyphSettings::tracking);
    read("font_voffset", &CRV_VexoGlyphSettings::vertical_offset);
    read("font_width", &CRV_VexoGlyphSettings::width);
    read("font_rotate", &CRV_VexoGlyphSettings::rotation);
    read("font_skew", &CRV_VexoGlyphSettings::skew);
    return settings;
}

void ReadMatrix(const CRV_XmlNodeHandle& element, CRV_Matrix3& matrix) {
    for (std::size_t i = 0; i < 9; ++i)
        XmlReadAttribute(element, "abcdefghi"sv.substr(i, 1), matrix[i]);
}

}  // namespace

void CRV_VexoObjectGlyph::ReadMeasuresXml(const CRV_XmlNodeHandle& element) {
    constexpr double kOldEm = 1024;
    std::int32_t code = 0;
    if (XmlReadAttribute(element, "glyph_id", code)) character_ = CharacterOf(code);
    settings_ = ReadSettings(element);
    XmlReadAttribute(element, "ascent", measures_.ascent);
    XmlReadAttribute(element, "descent", measures_.descent);
    XmlReadAttribute(element, "leading", measures_.leading);
    XmlReadAttribute(element, "left_bearing", measures_.left_bearing);
    XmlReadAttribute(element, "right_bearing", measures_.right_bearing);
    XmlReadAttribute(element, "advance_width", advance_width_);
    em_ = kOldEm;
    constexpr double kSmallestEm = 1, kLargestEm = 1e6;
    double em = 0;
    if (XmlReadAttribute(element, "em", em) && em >= kSmallestEm && em <= kLargestEm) em_ = em;
    ResetUnitScale();
    XmlReadAttribute(element, "em_xmin", em_box_.min_x);
    XmlReadAttribute(element, "em_xmax", em_box_.max_x);
    XmlReadAttribute(element, "em_ymin", em_box_.min_y);
    XmlReadAttribute(element, "em_ymax", em_box_.max_y);
    XmlReadWord(element, "glyph_type", kTypes, type_);
}

// Older projects have letters out of font files above or below their line. They stay there, and so
// does what is typed behind them: it is their vertical offset now.
void CRV_VexoObjectGlyph::CorrectAscent() {
    constexpr double kFar = 1e-3;
    const double ascent = (em_ - measures_.descent) / em_ * settings_.size;
    CRV_VexoGlyphSettings raised = settings_;
    if (type_ != TextSubtype::Vertical) raised.vertical_offset += measures_.ascent - ascent;
    if (std::abs(measures_.ascent - ascent) <= kFar || !AreGlyphSettingsValid(raised)) return;
    measures_.ascent = ascent;
    settings_ = raised;
}

bool CRV_VexoObjectGlyph::ReadXml(const CRV_XmlNodeHandle& element,
                                  CRV_VexoProjectXmlContext& context) {
    ReadMeasuresXml(element);
    glyph_matrix_ = {{OutlineToUnits(), 0, 0, 0, OutlineToUnits(), 0, 0, 0, 1}};
    ReadMatrix(XmlNodeFindChild(element, "transform_glypho"), glyph_matrix_);
    // Glyphs of the first versions name only their library.
    XmlReadAttribute(element, "library", font_.face_name);
    if (const CRV_XmlNodeHandle font = XmlNodeFindChild(element, "font")) {
        FontReadXml(font, font_);
        const std::string_view source = XmlNodeGetValue(XmlAttributesFind(font, "src"));
        if (source == "file" || source == "digi") CorrectAscent();
    }
    open_outline_ = font_.open_path;
    if (const CRV_XmlNodeHandle box = XmlNodeFindChild(element, "hilite_box")) {
        box_ = std::make_unique<CRV_VexoObjectHiliteBox>();
        box_->ReadXml(box, context);
        cell_ = box_->GetCell();
    }
    TurnLetter();
    ReadElementXml(element, context);
    settings_.rotate_type = rotate_type;
    return true;
}

bool CRV_VexoObjectGlyph::WriteXml(CRV_XmlWriter& writer,
                                   CRV_VexoProjectXmlContext& context) const {
    writer.WriteText("<glyph ");
    WriteAttributesXml(writer);
    writer.WriteText("\"")
        .WriteAttribute("glyph_id", StoredCode(character_))
        .WriteAttribute("ascent", measures_.ascent)
        .WriteAttribute("descent", font_.source == FontSource::Installed
                                       ? measures_.descent
                                       : em_ * (1 - measures_.ascent / settings_.size))
        .WriteAttribute("leading", measures_.leading)
        .WriteAttribute("left_bearing", measures_.left_bearing)
        .WriteAttribute("right_bearing", measures_.right_bearing)
        .WriteAttribute("advance_width", advance_width_)
        .WriteAttribute("font_size", settings_.size)
        .WriteAttribute("font_tracking", settings_.tracking)
        .WriteAttribute("font_voffset", settings_.vertical_offset)
        .WriteAttribute("font_width", settings_.width)
        .WriteAttribute("font_rotate", settings_.rotation)
        .WriteAttribute("font_skew", settings_.skew)
        .WriteAttribute("em", em_)
        .WriteAttribute("em_xmin", em_box_.min_x)
        .WriteAttribute("em_xmax", em_box_.max_x)
        .WriteAttribute("em_ymin", em_box_.min_y)
        .WriteAttribute("em_ymax", em_box_.max_y)
        .WriteAttribute("glyph_type", WordOf(kTypes, type_))
        .WriteText(" >\n");
    FontWriteXml(writer, font_);
    writer.WriteText("<transform_glypho");
    for (std::size_t i = 0; i < 9; ++i)
        writer.WriteAttribute("abcdefghi"sv.substr(i, 1), glyph_matrix_[i]);
    writer.WriteText(" />\n");
    WriteTransformXml(writer);
    WriteOutlinesXml(writer);
    WriteRhinestoneXml(writer);
    WriteLatticeXml(writer);
    WritePatternFillXml(writer, context);
    if (!box_) box_ = std::make_unique<CRV_VexoObjectHiliteBox>();
    if (cell_) box_->SetBoxSize(cell_->max_x, cell_->max_y);
    box_->transform = transform;
    box_->WriteXml(writer, context);
    writer.WriteText("</glyph>\n");
    return true;
}
