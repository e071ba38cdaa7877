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
    {"*.aiff", "AIFF (*.aiff)"},
    {"*.script", "Apple Script (*.script)"},
    {"*.avi", "AVI (*.avi)"},
    {"*.bin", "Binary (*.bin)"},
    {"*.bmp", "Bitmap (*.bmp)"},
    {"*.css", "CSS (*.css)"},
    {"*.doc", "Microsoft Word Document (*.doc)"},
    {"*.dvc", "DVC (*.dvc)"},
    {"*.eps", "EPS (*.eps)"},
    {"*.fla", "Flash Movie (*.fla)"},
    {"*.flc", "FLC (*.flc)"},
    {"*.flv", "FLV (*.flv)"},
    {"*.gif", "GIF (*.gif)"},
    {"*.html", "HTML (*.html)"},
    {"*.ico", "Windows Icon (*.ico)"},
    {"*.icns", "Icon (*.icns)"},
    {"*.jpg", "JPEG (*.jpg)"},
    {"*.midi", "Midi (*.midi)"},
    {"*.mov", "QuickTime Movie (*.mov)"},
    {"*.mp3", "MP3 (*.mp3)"},
    {"*.mpg", "MPEG (*.mpg)"},
    {"*.mp4", "MPEG-4 (*.mp4)"},
    {"*.pdf", "PDF (*.pdf)"},
    {"*.pct", "PICT (*.pict)"},
    {"*.png", "PNG (*.png)"},
    {"*.psd", "Photoshop (*.psd)"},
    {"*.vexo", "VEXO (*.vexo)"},
    {"*.vexd", "Vexora (*.vexd)"},
    {"*.vexd2", "Vexora 2 (*.vexd2)"},
    {"*.vexd3", "Vexora 3 (*vexd3)"},
    {"*.vexl", "Vexora Lib (*.vexl)"},
    {"*.vexl2", "Vexora 2 Lib (*.vexl2)"},
    {"*.svg", "SVG (*.svg)"},
    {"*.svgz", "SVG Compressed (*.svgz)"},
    {"*.swf", "Flash Animation (*.swf)"},
    {"*.exe", "Flash Projector (*.exe)"},
    {"*.tiff", "TIFF (*.tiff)"},
    {"*.tga", "Targa (*.tga)"},
    {"*.txt", "Text (*.txt)"},
    {"*.ttf", "True Type Font (*.ttf)"},
    {"*.wav", "Wave (*.wav)"},
    {"*.wmv", "Windows Media Video (*.wmv)"},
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
