/*
 * Fills fonts from font files or content packages, compares them, finds the face that draws them
 * and carries them through project XML. A CRV_VexoFont holds just a name, a path and style flags;
 * FontGetFace looks for the face in the font's own file or package first and then among the
 * installed fonts. Packages go through a reader that SetFontPackageReader has to enter beforehand.
 * Names are looked up in CurrentFontManager, and the code also works while there is none.
 */
#include "objects/text/font.h"

#include <array>
#include <utility>

#include "foundation/memory_limit.h"
#include "foundation/paths.h"
#include "foundation/stored_words.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "objects/text/font_manager.h"
#include "platform/system/text_encoding.h"

namespace {

using namespace std::string_view_literals;

// The order must follow the values of FontSource: File is 2 and takes the word at index 2.
constexpr std::array kSources{""sv, "sys"sv, "file"sv, "digi"sv};

// Made at the first call, so a reader can be entered even while other statics are still being set
// up.
FontPackageReader& Packages() {
    static FontPackageReader reader;
    return reader;
}

std::optional<FontPackage> ReadPackage(const std::string& path) {
    if (!Packages()) return std::nullopt;
    return ReadWithinMemory([&path] { return Packages()(path); });
}

// The face in the font's own file or package; none when it can't be read.
std::shared_ptr<const FontFace> OwnFace(const CRV_VexoFont& font) {
    if (font.path.empty()) return nullptr;
    if (font.source == FontSource::File)
        return OpenFontFace(CurrentFontManager ? CurrentFontManager->FindFile(font)
                                               : FontFile{font.path, 0, font.bold, font.italic});
    if (font.source != FontSource::Package) return nullptr;
    // The path is tried as a plain font file first; the package is read into memory only when that
    // fails.
    if (auto face = OpenFontFace(FontFile{font.path})) return face;
    auto package = ReadPackage(font.path);
    return package ? OpenFontFace(font.path, std::move(package->data)) : nullptr;
}

}  // namespace

bool FontLoadFile(CRV_VexoFont& font, const std::string& path) {
    const auto face = OpenFontFace(FontFile{path});
    if (!face || face->Measures().family.empty()) return false;
    font = CRV_VexoFont(face->Measures().family);
    font.source = FontSource::File;
    font.path = path;
    font.open_path = PathHasExtension(path, "opf");
    return true;
}

bool FontEquals(const CRV_VexoFont& a, const CRV_VexoFont& b) {
    if (a.source != b.source) return false;
    const bool by_path = a.source == FontSource::File || a.source == FontSource::Package;
    // Two fonts without a path fall through to their names; when just one path is empty, the paths
    // still decide.
    if (by_path && !(a.path.empty() && b.path.empty())) return PathsEqual(a.path, b.path);
    return CompareIgnoringCase(a.face_name, b.face_name) == 0;
}

bool FontIsMissing(const CRV_VexoFont& font) {
    return CurrentFontManager && !CurrentFontManager->FindByName(font.face_name);
}

std::string FontShownName(const CRV_VexoFont& font) {
    return font.face_name + (FontIsMissing(font) ? " (not on this computer)" : "");
}

ShownFontFace FontGetFace(const CRV_VexoFont& font) {
    if (auto own = OwnFace(font)) return {std::move(own), false};
    return {OpenFontFace(FindInstalledFont(font.face_name, font.bold, font.italic)), true};
}

void SetFontPackageReader(FontPackageReader reader) {
    Packages() = std::move(reader);
}

bool FontLoadPackage(CRV_VexoFont& font, const std::string& path) {
    const auto package = ReadPackage(path);
    // The data is opened here as a test, so the font stays untouched when no face comes out of it.
    if (!package || !OpenFontFace(path, package->data)) return false;
    font = CRV_VexoFont(package->face_name);
    font.source = FontSource::Package;
    font.path = path;
    font.package_id = package->id;
    return true;
}

void FontWriteXml(CRV_XmlWriter& writer, const CRV_VexoFont& font) {
    // Neither the path nor the package id is written; FontReadXml gets them back by name from the
    // manager's list.
    writer.WriteText("<font")
        .WriteAttribute("src", WordOf(kSources, font.source))
        .WriteAttribute("name", font.face_name)
        .WriteAttribute("bold", font.bold)
        .WriteAttribute("italic", font.italic)
        .WriteText(" >\n</font>\n");
}

void FontReadXml(const CRV_XmlNodeHandle& element, CRV_VexoFont& font) {
    TakeWord(kSources, XmlNodeGetValue(XmlAttributesFind(element, "src")), font.source);
    if (XmlReadAttribute(element, "name", font.face_name) && CurrentFontManager) {
        // The listed font replaces the whole value, the source just read included, so bold and
        // italic must be read after it.
        if (const CRV_VexoFont* const listed = CurrentFontManager->FindByName(font.face_name))
            font = *listed;
    }
    XmlReadAttribute(element, "bold", font.bold);
    XmlReadAttribute(element, "italic", font.italic);
}
