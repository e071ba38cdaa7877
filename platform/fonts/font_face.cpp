#include "platform/fonts/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MULTIPLE_MASTERS_H
#include FT_OUTLINE_H
#include FT_SFNT_NAMES_H
#include FT_TRUETYPE_IDS_H
#include FT_TRUETYPE_TABLES_H

#include <QChar>
#include <algorithm>
#include <array>
#include <cmath>
#include <list>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

#include "platform/fonts/embolden.h"
#include "platform/system/text_encoding.h"

namespace {

constexpr FT_ULong kSymbols = 0xF000;

FT_Library Library() {
    struct Holder {
        Holder() {
            if (FT_Init_FreeType(&library) != 0) library = nullptr;
        }
        ~Holder() { FT_Done_FreeType(library); }
        FT_Library library = nullptr;
    };
    static const Holder holder;
    return holder.library;
}

FontPoint PointOf(const FT_Vector* vector) {
    return {static_cast<double>(vector->x), static_cast<double>(vector->y)};
}

FontOutline& Target(void* user) {
    return *static_cast<FontOutline*>(user);
}

int AddStep(void* user, const FontOutline::Step& step) {
    if (Target(user).contours.empty()) return 1;
    Target(user).contours.back().steps.push_back(step);
    return 0;
}

int MoveTo(const FT_Vector* to, void* user) {
    Target(user).contours.push_back({PointOf(to), {}, false});
    return 0;
}
int LineTo(const FT_Vector* to, void* user) {
    return AddStep(user, {1, {PointOf(to)}});
}
int ConicTo(const FT_Vector* control, const FT_Vector* to, void* user) {
    return AddStep(user, {2, {PointOf(control), PointOf(to)}});
}
int CubicTo(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* user) {
    return AddStep(user, {3, {PointOf(first), PointOf(second), PointOf(to)}});
}

constexpr FT_Outline_Funcs kSteps{MoveTo, LineTo, ConicTo, CubicTo, 0, 0};

// A sign has a name of its own, "Sigma" or "a17", where a letter is called by itself or by a
// number.
bool HasSignsForLetters(FT_Face face) {
    if (!face->charmap || face->charmap->encoding != FT_ENCODING_UNICODE) return true;
    constexpr FT_Byte kPictures = 5;
    const auto* const os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    if (os2 && os2->panose[0] == kPictures) return true;
    const FT_UInt index = FT_Get_Char_Index(face, 'S');
    std::array<char, 64> name{};
    if (index == 0 || !FT_HAS_GLYPH_NAMES(face) ||
        FT_Get_Glyph_Name(face, index, name.data(), static_cast<FT_UInt>(name.size())) != 0)
        return false;
    const std::string_view told = name.data();
    constexpr std::array<std::string_view, 6> kLetters{"S.",    "uni0053", "u0053",
                                                       "glyph", "gid",     "cid"};
    return !told.empty() && told != "S" &&
           std::ranges::none_of(kLetters,
                                [&](std::string_view letter) { return told.starts_with(letter); });
}

// FreeType tells only the ASCII letters of a name, with question marks for all others.
std::string FamilyOf(FT_Face face) {
    std::string family = face->family_name ? face->family_name : "";
    if (family.find('?') == std::string::npos) return family;
    int best = 0;
    for (FT_UInt i = 0; i < FT_Get_Sfnt_Name_Count(face); ++i) {
        FT_SfntName name;
        if (FT_Get_Sfnt_Name(face, i, &name) != 0 || name.platform_id != TT_PLATFORM_MICROSOFT ||
            name.encoding_id == TT_MS_ID_SYMBOL_CS)
            continue;
        const bool whole_family = name.name_id == TT_NAME_ID_TYPOGRAPHIC_FAMILY;
        if (!whole_family && name.name_id != TT_NAME_ID_FONT_FAMILY) continue;
        constexpr int kLanguage = 0x3FF, kEnglish = 0x009;
        const int rank =
            1 + (whole_family ? 1 : 0) + ((name.language_id & kLanguage) == kEnglish ? 2 : 0);
        if (rank <= best) continue;
        const std::string_view bytes(reinterpret_cast<const char*>(name.string), name.string_len);
        const auto text = TextFromEncoding(bytes, "utf-16be");
        if (!text || text->empty()) continue;
        family = *text;
        best = rank;
    }
    return family;
}

constexpr double kRegular = 400, kDemiBold = 600, kBold = 700;

double WeightOf(FT_Face face) {
    constexpr double kLightest = 100;
    const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    const double weight = os2 && os2->usWeightClass >= kLightest ? os2->usWeightClass : kRegular;
    return (face->style_flags & FT_STYLE_FLAG_BOLD) ? std::max(weight, kBold) : weight;
}

FontMeasures MeasuresOf(FT_Face face) {
    FontMeasures measures;
    measures.family = FamilyOf(face);
    measures.units_per_em = face->units_per_EM;
    measures.symbols = HasSignsForLetters(face);
    measures.ascender = face->ascender;
    measures.descender = std::abs(face->descender);
    measures.line_height = face->height;
    measures.weight = WeightOf(face);
    measures.slanted = (face->style_flags & FT_STYLE_FLAG_ITALIC) != 0;
    measures.highest = measures.ascender;
    measures.lowest = measures.descender;
    if (const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
        os2 && os2->version != 0xFFFF && os2->usWinAscent + os2->usWinDescent > 0) {
        measures.highest = os2->usWinAscent;
        measures.lowest = os2->usWinDescent;
    }
    if (const auto* lines =
            static_cast<const TT_HoriHeader*>(FT_Get_Sfnt_Table(face, FT_SFNT_HHEA)))
        measures.external_leading = std::max(
            0.0, lines->Line_Gap -
                     (measures.highest + measures.lowest - (lines->Ascender - lines->Descender)));
    return measures;
}

// A variable font opens as its default instance, often the thinnest. This sets its weight axis, and
// answers with the weight that it has now; none for all other fonts.
std::optional<double> TakeWeight(FT_Face face, double weight) {
    constexpr FT_Fixed kOne = 0x10000;
    constexpr double kThinnest = 100;
    FT_MM_Var* design = nullptr;
    if (!FT_HAS_MULTIPLE_MASTERS(face) || FT_Get_MM_Var(face, &design) != 0) return std::nullopt;
    std::optional<double> taken;
    std::vector<FT_Fixed> place;
    for (const FT_Var_Axis& axis : std::span(design->axis, design->num_axis)) {
        place.push_back(axis.def);
        // Some old fonts count their weights from 1.
        if (axis.tag != FT_MAKE_TAG('w', 'g', 'h', 't') || axis.maximum < kThinnest * kOne)
            continue;
        place.back() = std::clamp(static_cast<FT_Fixed>(weight * kOne), axis.minimum, axis.maximum);
        taken = static_cast<double>(place.back()) / kOne;
    }
    FT_Done_MM_Var(Library(), design);
    const bool follows = taken && FT_Set_Var_Design_Coordinates(
                                      face, static_cast<FT_UInt>(place.size()), place.data()) == 0;
    return follows ? taken : std::nullopt;
}

class OpenedFace : public FontFace {
public:
    OpenedFace(FontFile file, std::vector<std::uint8_t> bytes)
        : file_(std::move(file)), bytes_(std::move(bytes)) {
        FT_Face face = nullptr;
        const FT_Error error =
            bytes_.empty()
                ? FT_New_Face(Library(), file_.path.c_str(), file_.index, &face)
                : FT_New_Memory_Face(Library(), bytes_.data(), static_cast<FT_Long>(bytes_.size()),
                                     file_.index, &face);
        if (error != 0) return;
        if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0) {
            FT_Done_Face(face);
            return;
        }
        if (!face->charmap && FT_Select_Charmap(face, FT_ENCODING_MS_SYMBOL) != 0 &&
            face->num_charmaps > 0)
            FT_Set_Charmap(face, face->charmaps[0]);
        constexpr int kFirstNamedStyle = 0x10000;
        std::optional<double> weight;
        if (file_.index < kFirstNamedStyle)
            weight = TakeWeight(face, file_.embolden ? kBold : kRegular);
        embolden_ = file_.embolden && !(weight >= kDemiBold);
        face_ = face;
        measures_ = MeasuresOf(face);
        measures_.weight = weight.value_or(measures_.weight);
        has_inner_lines_ = embolden_ && (measures_.symbols || HasLinesInStrokes());
    }
    ~OpenedFace() override {
        if (face_) FT_Done_Face(face_);
    }
    OpenedFace(const OpenedFace&) = delete;
    OpenedFace& operator=(const OpenedFace&) = delete;

    [[nodiscard]] bool IsOpen() const { return face_ != nullptr; }
    [[nodiscard]] const FontFile& File() const { return file_; }
    [[nodiscard]] const FontMeasures& Measures() const override { return measures_; }

    [[nodiscard]] bool HasCharacter(char32_t character) const override {
        return IndexOf(character) != 0;
    }

    [[nodiscard]] bool ReadOutline(char32_t character, FontOutline& outline) const override {
        outline = {};
        if (!LoadGlyph(character)) return false;
        FT_Outline& points = face_->glyph->outline;
        outline.advance = static_cast<double>(face_->glyph->metrics.horiAdvance);
        std::vector<std::size_t> gone;
        if (embolden_ && points.n_points > 0) {
            constexpr int kShareOfEm = 24;
            const FT_Pos strength = face_->units_per_EM / kShareOfEm;
            if (has_inner_lines_)
                EmboldenAround(points, strength);
            else
                gone = Embolden(points, strength);
            outline.advance += static_cast<double>(strength);
        }
        if (file_.slant) {
            constexpr FT_Matrix kSlant{0x10000, 0x366A, 0, 0x10000};
            FT_Outline_Transform(&points, &kSlant);
        }
        const bool whole = FT_Outline_Decompose(&points, &kSteps, &outline) == 0;
        for (const std::size_t contour : gone)
            if (whole) outline.contours[contour].steps.clear();
        MarkClosingLines(outline);
        return whole;
    }

    [[nodiscard]] std::string GetSample() const override {
        std::string sample = FirstCharacters([](char32_t each) { return QChar::isLetter(each); });
        return sample.empty() ? FirstCharacters([](char32_t) { return true; }) : sample;
    }

private:
    // As inline fonts have them: also in signs that no hand writes with a loop.
    [[nodiscard]] bool HasLinesInStrokes() const {
        return std::ranges::all_of(std::string_view("1i!/"), [this](char sign) {
            const auto character = static_cast<unsigned char>(sign);
            return HasCharacter(character) && LoadGlyph(character) &&
                   HasHole(face_->glyph->outline);
        });
    }

    [[nodiscard]] bool LoadGlyph(char32_t character) const {
        return FT_Load_Glyph(face_, IndexOf(character), FT_LOAD_NO_SCALE | FT_LOAD_NO_HINTING) ==
                   0 &&
               face_->glyph->format == FT_GLYPH_FORMAT_OUTLINE;
    }

    template <class Takes>
    [[nodiscard]] std::string FirstCharacters(Takes&& takes) const {
        constexpr int kMost = 4;
        std::string found;
        FontOutline outline;
        FT_UInt index = 0;
        FT_ULong character = FT_Get_First_Char(face_, &index);
        for (int count = 0; index != 0 && count < kMost;
             character = FT_Get_Next_Char(face_, character, &index)) {
            const auto code = static_cast<char32_t>(character);
            if (!takes(code) || !ReadOutline(code, outline) || outline.contours.empty()) continue;
            AppendUtf8(found, code);
            ++count;
        }
        return found;
    }

    [[nodiscard]] FT_UInt IndexOf(char32_t character) const {
        const FT_UInt index = FT_Get_Char_Index(face_, character);
        const auto byte = index == 0 ? CodePage1252Byte(character) : std::nullopt;
        return byte ? FT_Get_Char_Index(face_, kSymbols + *byte) : index;
    }

    // Behind a last point that lies on the line itself comes a line back to the start.
    static void MarkClosingLines(FontOutline& outline) {
        for (FontOutline::Contour& contour : outline.contours)
            contour.closing_line = !contour.steps.empty() && contour.steps.back().points == 1;
        std::erase_if(outline.contours, [](const FontOutline::Contour& contour) {
            return contour.steps.size() < 2 && (contour.closing_line || contour.steps.empty());
        });
    }

    FontFile file_;
    std::vector<std::uint8_t> bytes_;
    FT_Face face_ = nullptr;
    FontMeasures measures_;
    bool embolden_ = false;         // unless the font can do it
    bool has_inner_lines_ = false;  // that are thin and meant
};

// The face that was used last stands first.
std::list<std::shared_ptr<const OpenedFace>>& OpenFaces() {
    static_cast<void>(Library());  // outlives the faces
    static std::list<std::shared_ptr<const OpenedFace>> faces;
    return faces;
}

std::shared_ptr<const FontFace> FindOpen(const FontFile& file) {
    auto& faces = OpenFaces();
    const auto found =
        std::ranges::find_if(faces, [&](const auto& face) { return face->File() == file; });
    if (found == faces.end()) return nullptr;
    faces.splice(faces.begin(), faces, found);
    return faces.front();
}

std::shared_ptr<const FontFace> Open(const FontFile& file, std::vector<std::uint8_t> bytes) {
    constexpr std::size_t kMostOpen = 20;
    const auto face = std::make_shared<const OpenedFace>(file, std::move(bytes));
    if (!face->IsOpen()) return nullptr;
    auto& faces = OpenFaces();
    faces.push_front(face);
    if (faces.size() > kMostOpen) faces.pop_back();
    return face;
}

}  // namespace

std::shared_ptr<const FontFace> OpenFontFace(const FontFile& file) {
    if (file.path.empty()) return nullptr;
    auto face = FindOpen(file);
    return face ? face : Open(file, {});
}

std::shared_ptr<const FontFace> OpenFontFace(const std::string& name,
                                             std::vector<std::uint8_t> bytes) {
    if (bytes.empty()) return nullptr;
    const FontFile file{name, 0, false, false};
    auto face = FindOpen(file);
    return face ? face : Open(file, std::move(bytes));
}

void CloseFontFaces() {
    OpenFaces().clear();
}
