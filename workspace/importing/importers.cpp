#include "workspace/importing/importers.h"

#include "document/object/object.h"
#include "fileio/packages/digi_file.h"
#include "fileio/pdf/pdf_importer.h"
#include "fileio/pelmo/wpc_importer.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/memory_limit.h"
#include "foundation/paths.h"
#include "objects/pictures/print_and_cut.h"
#include "platform/system/ascii.h"
#include "postscript/postscript_importer.h"

namespace {

template <class Importer>
std::unique_ptr<CRV_VexoObject> ImportWith(const std::string& path, unsigned flags) {
    return Importer().Import(path, flags);
}

std::unique_ptr<CRV_VexoObject> ImportPng(const std::string& path, unsigned /*flags*/) {
    return ImportPngForPrintAndCut(path);
}

std::unique_ptr<CRV_VexoObject> ImportPackage(const std::string& path, unsigned /*flags*/) {
    return ImportDigiContents(path);
}

}  // namespace

// Each format gives its extensions here: add the lines of yours.
ImporterTable AllImporters() {
    return {
        {"ai", {ImportWith<CRV_VexoObjectImporterPs>, ImportWith<CRV_VexoObjectImporterPdf>}},
        {"eps", {ImportWith<CRV_VexoObjectImporterPs>}},
        {"pdf", {ImportWith<CRV_VexoObjectImporterPdf>}},
        {"png", {ImportPng}},
        {"svg", {ImportWith<CRV_VexoObjectImporterSvg>}},
        {"svgz", {ImportWith<CRV_VexoObjectImporterSvg>}},
        {"vexo", {ImportPackage}},
        {"wpc", {ImportWith<CRV_VexoObjectImporterWpc>}},
    };
}

bool CanImport(const ImporterTable& importers, const std::string& path) {
    return importers.contains(AsciiLower(PathGetExtension(path)));
}

std::unique_ptr<CRV_VexoObject> ImportObject(const ImporterTable& importers,
                                             const std::string& path, unsigned flags) {
    const auto format = importers.find(AsciiLower(PathGetExtension(path)));
    if (format == importers.end()) return nullptr;
    return ReadWithinMemory([&]() -> std::unique_ptr<CRV_VexoObject> {
        for (const FileImporter importer : format->second)
            if (auto object = importer(path, flags)) return object;
        return nullptr;
    });
}
