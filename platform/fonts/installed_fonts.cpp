#include "platform/fonts/installed_fonts.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <utility>

#include "platform/system/text_encoding.h"

namespace {

struct Destroyer {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
    void operator()(FcObjectSet* set) const { FcObjectSetDestroy(set); }
    void operator()(FcFontSet* set) const { FcFontSetDestroy(set); }
    void operator()(FcCharSet* set) const { FcCharSetDestroy(set); }
    void operator()(FcConfig* config) const { FcConfigDestroy(config); }
};
using Pattern = std::unique_ptr<FcPattern, Destroyer>;

// A face as fontconfig lists it.
struct ListedFace {
    std::vector<std::string> names;  // of its family, in all languages
    FontFile file;
    double lightest = FC_WEIGHT_REGULAR, heaviest = FC_WEIGHT_REGULAR;
    bool variable = false;  // takes any weight between them; its styles are listed as well
    double width = FC_WIDTH_NORMAL;
    bool slanted = false;
    bool type1 = false;
};

// The fonts of this process at first; after a rescan those of a configuration of its own, since
// others go on using the first.
std::unique_ptr<FcConfig, Destroyer>& Config() {
    static std::unique_ptr<FcConfig, Destroyer> config;
    return config;
}

struct FontList {
    std::vector<std::string> families;
    std::multimap<std::string, ListedFace*, std::less<>> by_name;
    std::vector<std::unique_ptr<ListedFace>> faces;
    std::map<std::tuple<std::string, bool, bool>, FontFile> found;
    std::map<std::string, std::string> with_letters;  // families, by the text that asks for them
};

std::string TextOf(const FcPattern* pattern, const char* object, int index = 0) {
    FcChar8* text = nullptr;
    return FcPatternGetString(pattern, object, index, &text) == FcResultMatch
               ? reinterpret_cast<const char*>(text)
               : "";
}

// A variable font tells a range in place of a number.
double NumberOf(const FcPattern* pattern, const char* object, double missing) {
    double number = missing;
    return FcPatternGetDouble(pattern, object, 0, &number) == FcResultMatch ? number : missing;
}

int WholeNumberOf(const FcPattern* pattern, const char* object) {
    int number = 0;
    return FcPatternGetInteger(pattern, object, 0, &number) == FcResultMatch ? number : 0;
}

FontFile FileOf(const FcPattern* pattern) {
    constexpr int kAnyVariation = 0x8000 << 16;
    int index = WholeNumberOf(pattern, FC_INDEX);
    if ((index & kAnyVariation) != 0) index &= 0xFFFF;
    return {TextOf(pattern, FC_FILE), index, false, false};
}

ListedFace FaceOf(const FcPattern* pattern) {
    ListedFace face;
    for (int i = 0;; ++i) {
        std::string name = TextOf(pattern, FC_FAMILY, i);
        if (name.empty()) break;
        face.names.push_back(std::move(name));
    }
    face.file = FileOf(pattern);
    face.lightest = face.heaviest = NumberOf(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR);
    FcRange* weights = nullptr;
    if (FcPatternGetRange(pattern, FC_WEIGHT, 0, &weights) == FcResultMatch)
        FcRangeGetDouble(weights, &face.lightest, &face.heaviest);
    FcBool variable = FcFalse;
    face.variable =
        FcPatternGetBool(pattern, FC_VARIABLE, 0, &variable) == FcResultMatch && variable == FcTrue;
    face.width = NumberOf(pattern, FC_WIDTH, FC_WIDTH_NORMAL);
    face.slanted = WholeNumberOf(pattern, FC_SLANT) != FC_SLANT_ROMAN;
    face.type1 = TextOf(pattern, FC_FONTFORMAT) == "Type 1";
    return face;
}

// Names in the languages of the fonts' makers are found too, but the list shows the English ones.
void AddShownNames(const FcPattern* pattern, const ListedFace& face,
                   std::vector<std::string>& families) {
    bool any = false;
    for (std::size_t i = 0; i < face.names.size(); ++i) {
        const std::string language = TextOf(pattern, FC_FAMILYLANG, static_cast<int>(i));
        if (!language.empty() && !language.starts_with("en")) continue;
        families.push_back(face.names[i]);
        any = true;
    }
    if (!any && !face.names.empty()) families.push_back(face.names.front());
}

FontList ReadList() {
    FontList list;
    const Pattern outlines(FcPatternBuild(nullptr, FC_OUTLINE, FcTypeBool, FcTrue, nullptr));
    const std::unique_ptr<FcObjectSet, Destroyer> wanted(
        FcObjectSetBuild(FC_FAMILY, FC_FAMILYLANG, FC_FILE, FC_INDEX, FC_WEIGHT, FC_WIDTH, FC_SLANT,
                         FC_FONTFORMAT, FC_VARIABLE, nullptr));
    const std::unique_ptr<FcFontSet, Destroyer> fonts(
        FcFontList(Config().get(), outlines.get(), wanted.get()));
    for (int i = 0; fonts && i < fonts->nfont; ++i) {
        auto face = std::make_unique<ListedFace>(FaceOf(fonts->fonts[i]));
        if (face->file.path.empty()) continue;
        AddShownNames(fonts->fonts[i], *face, list.families);
        for (const std::string& name : face->names) list.by_name.emplace(name, face.get());
        list.faces.push_back(std::move(face));
    }
    std::ranges::sort(list.families);
    const auto repeated = std::ranges::unique(list.families);
    list.families.erase(repeated.begin(), repeated.end());
    std::ranges::stable_sort(list.families, [](const std::string& a, const std::string& b) {
        return CompareIgnoringCase(a, b) < 0;
    });
    return list;
}

FontList& Fonts() {
    static FontList list = ReadList();
    return list;
}

double Distance(const ListedFace& face, bool bold, bool italic) {
    constexpr double kWrongSlant = 1000, kOldFormat = 70, kFixedStyle = 0.5;
    const double weight = bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR;
    return std::abs(std::clamp(weight, face.lightest, face.heaviest) - weight) +
           2 * std::abs(face.width - FC_WIDTH_NORMAL) + (face.slanted == italic ? 0 : kWrongSlant) +
           (face.type1 ? kOldFormat : 0) + (face.variable ? 0 : kFixedStyle);
}

FontFile Styled(const ListedFace& face, bool bold, bool italic) {
    FontFile file = face.file;
    file.embolden = bold && (face.variable || face.heaviest < FC_WEIGHT_DEMIBOLD);
    file.slant = italic && !face.slanted;
    return file;
}

FontFile Substitute(const std::string& family, bool bold, bool italic) {
    const Pattern pattern(FcPatternBuild(
        nullptr, FC_FAMILY, FcTypeString, family.c_str(), FC_WEIGHT, FcTypeInteger,
        bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, FC_SLANT, FcTypeInteger,
        italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN, FC_OUTLINE, FcTypeBool, FcTrue, nullptr));
    FcConfigSubstitute(Config().get(), pattern.get(), FcMatchPattern);
    FcDefaultSubstitute(pattern.get());
    FcResult result = FcResultNoMatch;
    const Pattern match(FcFontMatch(Config().get(), pattern.get(), &result));
    return match ? Styled(FaceOf(match.get()), bold, italic) : FontFile();
}

}  // namespace

std::vector<std::string> InstalledFontFamilies() {
    return Fonts().families;
}

FontFile FindInstalledFont(const std::string& family, bool bold, bool italic) {
    FontList& fonts = Fonts();
    const auto [entry, is_new] = fonts.found.try_emplace({family, bold, italic});
    if (!is_new) return entry->second;
    const ListedFace* nearest = nullptr;
    const auto [from, to] = fonts.by_name.equal_range(family);
    for (auto face = from; face != to; ++face) {
        if (!nearest || Distance(*face->second, bold, italic) < Distance(*nearest, bold, italic))
            nearest = face->second;
    }
    entry->second = nearest ? Styled(*nearest, bold, italic) : Substitute(family, bold, italic);
    return entry->second;
}

std::string FindFontWithLetters(std::string_view utf8_text) {
    const auto [entry, is_new] = Fonts().with_letters.try_emplace(std::string(utf8_text));
    if (!is_new) return entry->second;
    const std::unique_ptr<FcCharSet, Destroyer> letters(FcCharSetCreate());
    const auto* rest = reinterpret_cast<const FcChar8*>(utf8_text.data());
    for (auto left = static_cast<int>(utf8_text.size()); left > 0;) {
        FcChar32 letter = 0;
        const int length = FcUtf8ToUcs4(rest, &letter, left);
        if (length <= 0) break;
        FcCharSetAddChar(letters.get(), letter);
        rest += length;
        left -= length;
    }
    const Pattern wanted(FcPatternBuild(nullptr, FC_OUTLINE, FcTypeBool, FcTrue, nullptr));
    FcPatternAddCharSet(wanted.get(), FC_CHARSET, letters.get());
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result = FcResultNoMatch;
    const Pattern found(FcFontMatch(nullptr, wanted.get(), &result));
    if (found) entry->second = TextOf(found.get(), FC_FAMILY);
    return entry->second;
}

void RescanInstalledFonts() {
    Config().reset(FcInitLoadConfigAndFonts());
    const FontList before = std::exchange(Fonts(), ReadList());
    // Cairo, which writes their names, goes on using the first configuration.
    std::set<std::string_view> known;
    for (const auto& face : before.faces) known.insert(face->file.path);
    for (const auto& face : Fonts().faces)
        if (const std::string& path = face->file.path; known.insert(path).second)
            FcConfigAppFontAddFile(nullptr, reinterpret_cast<const FcChar8*>(path.c_str()));
}
