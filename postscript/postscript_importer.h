#pragma once

#include <string_view>

#include "fileio/object_importer.h"

// Brings in PostScript, EPS and Illustrator files: every outline that they paint, with the colours
// of its fill and its stroke. Text and pictures aren't imported.
class CRV_VexoObjectImporterPs : public CRV_VexoObjectImporter {
public:
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Import(const std::string& path,
                                                         unsigned flags = 0) override;
    // What a broken program has painted before it failed counts. One without end gives nothing, but
    // for a preview.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> ImportProgram(std::string_view program,
                                                                unsigned flags = 0);
};
