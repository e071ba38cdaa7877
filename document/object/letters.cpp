#include "document/object/letters.h"

#include <algorithm>
#include <array>
#include <functional>
#include <set>
#include <string>

#include "document/object/object.h"
#include "foundation/paths.h"

namespace {

std::set<std::string, std::less<>>& ShapeLibraries() {
    static std::set<std::string, std::less<>> names;
    return names;
}

// Imported drawings and the outlines of traced pictures have the name of their file there.
bool IsFileName(std::string_view library) {
    constexpr std::array kExtensions{"svg", "svgz", "pdf", "ai",  "eps", "png",
                                     "jpg", "jpeg", "bmp", "gif", "tif", "tiff"};
    return std::ranges::any_of(
        kExtensions, [&](const char* extension) { return PathHasExtension(library, extension); });
}

// Outlines of older projects don't know their font, but the row that a command made for them does
// know the text.
bool HasRowOfText(const CRV_VexoObject* object) {
    return object && (object->name.find("<text>") != std::string::npos ||
                      object->name.find("<group>") != std::string::npos);
}

}  // namespace

bool IsLetter(const CRV_VexoObject& object) {
    if (object.kind == ObjectKind::Glyph) return true;
    if (object.library.empty()) return HasRowOfText(&object) || HasRowOfText(object.parent);
    return !IsFileName(object.library) && !ShapeLibraries().contains(object.library);
}

void EnterShapeLibrary(std::string_view name) {
    ShapeLibraries().emplace(name);
}
