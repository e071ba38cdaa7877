#pragma once

#include <memory>
#include <string>
#include <vector>

class CRV_VexoObject;

// What comes of a file: one object, or none.
struct ImportedDrawing {
    std::unique_ptr<CRV_VexoObject> object;
    unsigned notes = 0;  // ImportNotes
    int pages = 1;       // of the file
};
// Flags are ImportFlags.
using FileImporter = ImportedDrawing (*)(const std::string& path, unsigned flags);

// A kind of file that the Import dialog offers: its words there, its extensions, and what reads it,
// one importer after the other until an object comes.
struct ImportFormat {
    std::string description;
    std::vector<std::string> extensions;
    std::vector<FileImporter> importers;
};
using ImporterTable = std::vector<ImportFormat>;

// All formats of the program, in the order of the dialog. A new one gets its row in importers.cpp.
[[nodiscard]] ImporterTable AllImporters();

// Whether an importer reads files with this extension, in any letter case.
[[nodiscard]] bool CanImport(const ImporterTable& importers, const std::string& path);
// The first object that comes of the file.
[[nodiscard]] ImportedDrawing ImportObject(const ImporterTable& importers, const std::string& path,
                                           unsigned flags = 0);
