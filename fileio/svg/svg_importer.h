#pragma once

#include <string_view>

#include "fileio/object_importer.h"

// How many pixels of an SVG drawing make an inch: 72 or 90. Preferences call the second one with
// their "svg_dpi".
extern double SvgUnitsPerInch;
void SetSvgUnitsPerInch(int svg_dpi);

// Reads SVG files, compressed ones too: a group for each of theirs, and a shape for each outline
// that shows, however many elements paint it.
//
// Texts are left out.
class CRV_VexoObjectImporterSvg : public CRV_VexoObjectImporter {
public:
    // The object is named after the file.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Import(const std::string& path,
                                                         unsigned flags = 0) override;
    // The same of a text in memory.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> ImportBuffer(std::string_view text,
                                                               unsigned flags = 0);
};
