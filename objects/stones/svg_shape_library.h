#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CRV_VexoObject;

// The shapes that stones can have, each named after its file.
struct CRV_VexoSvgShapeLibrary {
    std::vector<std::unique_ptr<CRV_VexoObject>> entries;
};

// Null when the program has its library already.
CRV_VexoSvgShapeLibrary* CreateSvgShapeLibrary();
[[nodiscard]] CRV_VexoSvgShapeLibrary* GetSvgShapeLibrary();

// Makes an object of a drawing, as the room above does that reads them.
using ShapeReader = std::function<std::unique_ptr<CRV_VexoObject>(const std::string& path)>;
// Adds the SVG files of the folder in the order of their names. Files that can't be read are passed
// over.
void SvgShapeLibraryLoadFolder(CRV_VexoSvgShapeLibrary& library, const std::string& folder,
                               const ShapeReader& read);
// Null when no entry has exactly this name.
[[nodiscard]] const CRV_VexoObject* SvgShapeLibraryFindByName(
    const CRV_VexoSvgShapeLibrary& library, std::string_view name);
