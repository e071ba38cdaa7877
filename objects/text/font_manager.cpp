/*
 * Gathers fonts from the system, from font files and from packages into one sorted list with one
 * entry per exact name, and keeps the favourites and the project's fonts beside it. The styles of
 * a family share that single entry: files_ remembers every loaded file with its weight and slant,
 * and FindFile picks among them when a face is needed.
 */
#include "objects/text/font_manager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/files.h"
#include "foundation/log_file.h"
#include "foundation/paths.h"
#include "platform/drawing/font.h"
#include "platform/system/text_encoding.h"

namespace {

using FontList = CRV_VexoFontManager::FontList;

bool ComesBefore(const CRV_VexoFont& a, const CRV_VexoFont& b) {
    return CompareIgnoringCase(a.face_name, b.face_name) < 0;
}

auto FindIn(const FontList& list, std::string_view face_name) {
    return std::ranges::find(list, face_name, &CRV_VexoFont::face_name);
}

// The order ignores case but the test for repeats doesn't, so "Arial" and "ARIAL" can both stand
// in a list.
bool AddOnce(FontList& list, const CRV_VexoFont& font) {
    if (font.face_name.empty() || FindIn(list, font.face_name) != list.end()) return false;
    list.insert(std::ranges::upper_bound(list, font, ComesBefore), font);
    return true;
}

}  // namespace

CRV_VexoFontManager::~CRV_VexoFontManager() {
    // Another manager may have become the current one meanwhile, and that one must stay.
    if (CurrentFontManager == this) CurrentFontManager = nullptr;
}

// Case counts here. The pointer leads into the list and ends with its next change.
const CRV_VexoFont* CRV_VexoFontManager::FindByName(std::string_view face_name) const {
    const auto found = FindIn(all_, face_name);
    return found == all_.end() ? nullptr : &*found;
}

// Of fonts with exactly the same name the one that was added first stays.
void CRV_VexoFontManager::SortAll() {
    // Exact case breaks ties so that equal names become neighbours, which unique needs: "Arial",
    // "ARIAL", "Arial" would otherwise keep both of the first spelling.
    std::ranges::stable_sort(all_, [](const CRV_VexoFont& a, const CRV_VexoFont& b) {
        const int order = CompareIgnoringCase(a.face_name, b.face_name);
        return order != 0 ? order < 0 : a.face_name < b.face_name;
    });
    const auto repeated = std::ranges::unique(all_, {}, &CRV_VexoFont::face_name);
    all_.erase(repeated.begin(), repeated.end());
}

void CRV_VexoFontManager::AddInstalledFonts() {
    for (std::string& family : InstalledFontFamilies()) {
        LogFileWrite("TRUETYPE FONT: %s", family.c_str());
        all_.emplace_back(std::move(family));
    }
    // What new texts are set in can always be chosen, though another font may stand in for it.
    all_.emplace_back();
    LogFileWrite("start sort");
    SortAll();
    LogFileWrite("done");
}

void CRV_VexoFontManager::ScanFolder(const std::string& folder) {
    // shown_files_ is kept, so a file met again isn't handed to the system a second time.
    all_.clear();
    files_.clear();
    std::vector<std::string> files;
    for (const std::string& path : FolderListEntries(folder)) {
        if (PathHasExtension(path, "ttf") || PathHasExtension(path, "otf")) files.push_back(path);
        CRV_VexoFont font;
        if (PathHasExtension(path, "vexofont") && FontLoadPackage(font, path))
            all_.push_back(std::move(font));
    }
    AddFontFiles(files);
}

void CRV_VexoFontManager::AddFontFiles(std::span<const std::string> paths) {
    for (const std::string& path : paths) {
        CRV_VexoFont font;
        if (!FontLoadFile(font, path)) continue;
        const FontMeasures& measures = OpenFontFace(FontFile{path})->Measures();
        // Entered before SortAll drops repeated families, so the bold and italic files stay within
        // reach.
        files_.emplace(font.face_name, StyledFile{path, measures.weight, measures.slanted});
        if (shown_files_.insert(path).second) AddFontResourceEx(path);
        all_.push_back(std::move(font));
    }
    SortAll();
    // Bold and italic files are reached by those settings.
    for (CRV_VexoFont& font : all_)
        if (font.source == FontSource::File) font.path = FindFile(font).path;
}

// A wrong slant outweighs usual differences in weight: for a regular italic, an italic file of
// weight 900 is 500 away and an upright one of 400 is 1000 away. At equal distance the file added
// first wins.
FontFile CRV_VexoFontManager::FindFile(const CRV_VexoFont& font) const {
    constexpr double kRegular = 400, kDemiBold = 600, kBold = 700, kWrongSlant = 1000;
    const auto distance = [&](const StyledFile& file) {
        return std::abs(file.weight - (font.bold ? kBold : kRegular)) +
               (file.slanted == font.italic ? 0 : kWrongSlant);
    };
    const StyledFile* nearest = nullptr;
    const auto [from, to] = files_.equal_range(font.face_name);
    for (auto file = from; file != to; ++file)
        if (!nearest || distance(file->second) < distance(*nearest)) nearest = &file->second;
    if (!nearest) return {font.path, 0, font.bold, font.italic};
    // Bold is made only from files lighter than 600, and a slant only from upright ones, so no
    // style is applied twice.
    return {nearest->path, 0, font.bold && nearest->weight < kDemiBold,
            font.italic && !nearest->slanted};
}

bool CRV_VexoFontManager::AddFavorite(const CRV_VexoFont& font) {
    return AddOnce(favorites_, font);
}

bool CRV_VexoFontManager::RemoveFavorite(const CRV_VexoFont& font) {
    return std::erase_if(favorites_, [&](const CRV_VexoFont& favorite) {
               return favorite.face_name == font.face_name;
           }) > 0;
}

bool CRV_VexoFontManager::AddDocumentFont(const CRV_VexoFont& font) {
    return AddOnce(document_fonts_, font);
}
