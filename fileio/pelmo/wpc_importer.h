#pragma once

#include "fileio/object_importer.h"

// Pelmo drawings ("wpc"): paths, pictures and texts, in groups as they stand there.
class CRV_VexoObjectImporterWpc : public CRV_VexoObjectImporter {
public:
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Import(const std::string& path,
                                                         unsigned flags = 0) override;
};
