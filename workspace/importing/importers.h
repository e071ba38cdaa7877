#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

class CRV_VexoObject;

// Makes one object of a file; none when nothing comes of it. Flags are ImportFlags.
using FileImporter = std::unique_ptr<CRV_VexoObject> (*)(const std::string& path, unsigned flags);

// What reads the files of other programs: for each extension, in small letters, one importer after
// the other until an object comes.
using ImporterTable = std::map<std::string, std::vector<FileImporter>>;

// All formats of the program. A new one gets its lines in importers.cpp.
[[nodiscard]] ImporterTable AllImporters();

// Whether anything reads files with this extension, in any letter case.
[[nodiscard]] bool CanImport(const ImporterTable& importers, const std::string& path);
// The first object that comes of the file.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ImportObject(const ImporterTable& importers,
                                                           const std::string& path,
                                                           unsigned flags = 0);
