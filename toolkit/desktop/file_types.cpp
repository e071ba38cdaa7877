#include "toolkit/desktop/file_types.h"

#include <algorithm>
#include <iterator>

namespace {

struct FileType {
    const char* pattern;
    const char* description;
};

constexpr FileType kFileTypes[] = {
    {"*.ai", "Adobe Illustrator (*.ai)"},
    {"*.bmp", "Bitmap (*.bmp)"},
    {"*.eps", "EPS (*.eps)"},
    {"*.gif", "GIF (*.gif)"},
    {"*.jpg", "JPEG (*.jpg)"},
    {"*.pdf", "PDF (*.pdf)"},
    {"*.png", "PNG (*.png)"},
    {"*.vexd", "Vexora (*.vexd)"},
    {"*.vexd2", "Vexora 2 (*.vexd2)"},
    {"*.vexd3", "Vexora 3 (*.vexd3)"},
    {"*.vexl2", "Vexora 2 Lib (*.vexl2)"},
    {"*.svg", "SVG (*.svg)"},
    {"*.svgz", "SVG Compressed (*.svgz)"},
    {"*.tiff", "TIFF (*.tiff)"},
    {"*.ttf", "True Type Font (*.ttf)"},
    {"*.wpc", "Pelmo (*.wpc)"},
    {"*.otf", "Open Type Font (*.otf)"},
    {"*.opf", "Single Line Font (*.opf)"},
};

FileFilterPatternGroup SplitPatterns(const std::string& text) {
    FileFilterPatternGroup group{text, {}};
    std::size_t start = 0;
    while (start <= text.size()) {
        const std::size_t end = std::min(text.find(';', start), text.size());
        if (end > start) group.patterns.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return group;
}

}  // namespace

void FileFilterListAddAllFiles(CRV_FileFilterList& list) {
    list.entries.push_back({"All Files (*.*)", {{"*.*", {"*"}}}});
}

void FileFilterListAddPattern(CRV_FileFilterList& list, const std::string& pattern) {
    FileFilterEntry entry;
    if (!FileTypeDescribe(pattern, entry.description)) entry.description.clear();
    entry.groups.push_back(SplitPatterns(pattern));
    list.entries.push_back(std::move(entry));
}

void FileFilterListAddGroup(CRV_FileFilterList& list, const std::string& description,
                            std::span<const std::string> patterns) {
    FileFilterEntry entry{description, {}};
    for (const std::string& pattern : patterns) entry.groups.push_back(SplitPatterns(pattern));
    list.entries.push_back(std::move(entry));
}

std::vector<std::string> PatternsOf(std::span<const std::string> extensions) {
    std::vector<std::string> patterns;
    for (const std::string& extension : extensions) patterns.push_back("*." + extension);
    return patterns;
}

bool FileTypeDescribe(const std::string& pattern, std::string& description) {
    const auto* type = std::ranges::find_if(
        kFileTypes, [&](const FileType& known) { return pattern == known.pattern; });
    if (type == std::end(kFileTypes)) return false;
    description = type->description;
    return true;
}

CRV_FileFilterList ImageFileFilters() {
    static const std::string kPatterns[] = {"*.bmp", "*.gif",  "*.jpg", "*.jpeg",
                                            "*.png", "*.tiff", "*.tif"};
    CRV_FileFilterList filters;
    FileFilterListAddGroup(filters, "All Images", kPatterns);
    for (const char* const pattern : {"*.bmp", "*.gif", "*.jpg", "*.png", "*.tiff"})
        FileFilterListAddPattern(filters, pattern);
    FileFilterListAddAllFiles(filters);
    return filters;
}
