#pragma once

#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "objects/text/font.h"

// The fonts that the user can choose from: all that this computer has and those of his own files,
// his favourites, and the ones that the open project uses. All lists are in the order of the names.
class CRV_VexoFontManager {
public:
    using FontList = std::vector<CRV_VexoFont>;

    CRV_VexoFontManager() = default;
    ~CRV_VexoFontManager();
    CRV_VexoFontManager(const CRV_VexoFontManager&) = delete;
    CRV_VexoFontManager& operator=(const CRV_VexoFontManager&) = delete;

    [[nodiscard]] const FontList& AllFonts() const { return all_; }
    [[nodiscard]] const FontList& Favorites() const { return favorites_; }
    [[nodiscard]] const FontList& DocumentFonts() const { return document_fonts_; }
    [[nodiscard]] const CRV_VexoFont* FindByName(std::string_view face_name) const;

    void AddInstalledFonts();
    // Replaces all fonts by those in the folder's font files and packages.
    void ScanFolder(const std::string& folder);
    // Files that are no fonts are passed over.
    void AddFontFiles(std::span<const std::string> paths);

    // Of the user's files of that family the one that comes nearest to the font's style, which is
    // made from it where they lack it.
    [[nodiscard]] FontFile FindFile(const CRV_VexoFont& font) const;

    // False for a font that stands there already, or doesn't.
    bool AddFavorite(const CRV_VexoFont& font);
    bool RemoveFavorite(const CRV_VexoFont& font);
    bool AddDocumentFont(const CRV_VexoFont& font);
    void ClearDocumentFonts() { document_fonts_.clear(); }

private:
    void SortAll();

    struct StyledFile {
        std::string path;
        double weight;
        bool slanted;
    };

    FontList all_, favorites_, document_fonts_;
    std::multimap<std::string, StyledFile, std::less<>> files_;  // by their family
    std::set<std::string> shown_files_;                          // lists can write in these fonts
};

// What font elements of files are looked up in; none before the program has one.
inline CRV_VexoFontManager* CurrentFontManager = nullptr;
