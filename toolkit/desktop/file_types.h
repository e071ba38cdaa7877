#pragma once

#include <span>
#include <string>
#include <vector>

// The types that a file dialog offers, built entry by entry.

// Patterns that belong together ("*.svg;*.svgz"), and their text as it was given.
struct FileFilterPatternGroup {
    std::string text;
    std::vector<std::string> patterns;
};

// One row of the dialog's type list.
struct FileFilterEntry {
    std::string description;
    std::vector<FileFilterPatternGroup> groups;
};

struct CRV_FileFilterList {
    std::vector<FileFilterEntry> entries;
    std::string text;
};

void FileFilterListAddAllFiles(CRV_FileFilterList& list);
// The description comes from the table of file types; without a row there it is empty.
void FileFilterListAddPattern(CRV_FileFilterList& list, const std::string& pattern);
void FileFilterListAddGroup(CRV_FileFilterList& list, const std::string& description,
                            std::span<const std::string> patterns);

// "*.png" for "png".
[[nodiscard]] std::vector<std::string> PatternsOf(std::span<const std::string> extensions);

// "PNG (*.png)" for "*.png"; letter case counts. False, and no change, for an unknown pattern.
[[nodiscard]] bool FileTypeDescribe(const std::string& pattern, std::string& description);

// All kinds of pictures that can be placed, together and one by one.
[[nodiscard]] CRV_FileFilterList ImageFileFilters();
