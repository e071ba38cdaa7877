#include "workspace/importing/importers.h"

#include <utility>

#include "document/object/object.h"
#include "document/project/project_file.h"
#include "fileio/packages/digi_file.h"
#include "fileio/pdf/pdf_importer.h"
#include "fileio/pelmo/wpc_importer.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/memory_limit.h"
#include "foundation/paths.h"
#include "objects/pictures/print_and_cut.h"
#include "postscript/postscript_importer.h"

namespace {

template <class Importer>
ImportedDrawing ImportWith(const std::string& path, unsigned flags) {
    Importer importer;
    auto object = importer.Import(path, flags);
    return {std::move(object), importer.GetNotes(), importer.GetPageCount()};
}

ImportedDrawing ImportPng(const std::string& path, unsigned /*flags*/) {
    return {ImportPngForPrintAndCut(path)};
}

ImportedDrawing ImportPackage(const std::string& path, unsigned /*flags*/) {
    return {ImportDigiContents(path)};
}

// None for an extension that nothing reads.
std::vector<FileImporter> ImportersFor(const ImporterTable& formats, const std::string& path) {
    for (const ImportFormat& format : formats)
        for (const std::string& extension : format.extensions)
            if (PathHasExtension(path, extension)) return format.importers;
    return {};
}

}  // namespace

ImporterTable AllImporters() {
    return {
        {"Scalable Vector Files (*.svg,*.svgz)",
         {"svg", "svgz"},
         {ImportWith<CRV_VexoObjectImporterSvg>}},
        // They join the open project as a whole, without an importer.
        {"Vexora Projects (*.vexd, *.vexd2, *.vexd3)", kProjectExtensions, {}},
        {"Vexora Design (*.vexo)", {"vexo"}, {ImportPackage}},
        {"PDF Files (*.pdf)", {"pdf"}, {ImportWith<CRV_VexoObjectImporterPdf>}},
        {"Adobe Illustrator Files (*.ai)",
         {"ai"},
         {ImportWith<CRV_VexoObjectImporterPs>, ImportWith<CRV_VexoObjectImporterPdf>}},
        {"EPS (*.eps)", {"eps"}, {ImportWith<CRV_VexoObjectImporterPs>}},
        {"PNG Files (*.png)", {"png"}, {ImportPng}},
        {"Pelmo Drawings (*.wpc)", {"wpc"}, {ImportWith<CRV_VexoObjectImporterWpc>}},
    };
}

bool CanImport(const ImporterTable& importers, const std::string& path) {
    return !ImportersFor(importers, path).empty();
}

ImportedDrawing ImportObject(const ImporterTable& importers, const std::string& path,
                             unsigned flags) {
    return ReadWithinMemory([&]() -> ImportedDrawing {
        ImportedDrawing drawing;
        for (const FileImporter importer : ImportersFor(importers, path)) {
            drawing = importer(path, flags);
            if (drawing.object) break;
        }
        return drawing;
    });
}
