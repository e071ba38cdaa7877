#include "objects/stones/svg_shape_library.h"

#include <algorithm>

#include "document/object/object.h"
#include "foundation/files.h"

namespace {

std::unique_ptr<CRV_VexoSvgShapeLibrary>& Library() {
    static std::unique_ptr<CRV_VexoSvgShapeLibrary> library;
    return library;
}

// A drawing of one shape is that shape.
std::unique_ptr<CRV_VexoObject> TakeOnlyMember(std::unique_ptr<CRV_VexoObject> drawing) {
    if (drawing->children.size() != 1) return drawing;
    std::unique_ptr<CRV_VexoObject> member;
    drawing->DetachChild(drawing->children.front(), &member);
    return member ? std::move(member) : std::move(drawing);
}

}  // namespace

CRV_VexoSvgShapeLibrary* CreateSvgShapeLibrary() {
    if (Library()) return nullptr;
    Library() = std::make_unique<CRV_VexoSvgShapeLibrary>();
    return Library().get();
}

CRV_VexoSvgShapeLibrary* GetSvgShapeLibrary() {
    return Library().get();
}

void SvgShapeLibraryLoadFolder(CRV_VexoSvgShapeLibrary& library, const std::string& folder,
                               const ShapeReader& read) {
    for (const std::string& path : FolderListEntries(folder)) {
        if (!PathHasExtension(path, "svg")) continue;
        std::unique_ptr<CRV_VexoObject> drawing = read(path);
        if (!drawing) continue;
        drawing = TakeOnlyMember(std::move(drawing));
        drawing->name = PathGetFileName(path);
        library.entries.push_back(std::move(drawing));
    }
}

const CRV_VexoObject* SvgShapeLibraryFindByName(const CRV_VexoSvgShapeLibrary& library,
                                                std::string_view name) {
    const auto found = std::ranges::find_if(library.entries,
                                            [&](const auto& entry) { return entry->name == name; });
    return found == library.entries.end() ? nullptr : found->get();
}
