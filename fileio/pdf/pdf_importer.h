#pragma once

#include "fileio/object_importer.h"

// The first page of a PDF file: a shape for each path that it paints, and for each outline that it
// shows a gradient in. Texts, pictures and layers that are off are left out, and transparent groups
// unless the page has nothing else but gradients.
class CRV_VexoObjectImporterPdf : public CRV_VexoObjectImporter {
public:
    // The object is named after the file.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Import(const std::string& path,
                                                         unsigned flags = 0) override;
};
