/*
 * Keeps the program's one list of patterns to choose from, fills it from folders and paints a
 * swatch for each entry. A scan tests files without keeping their pictures; a picture is loaded
 * when its swatch is first painted. The package reader and the importer registry must be in place
 * before a scan, or the files that depend on them are passed over.
 */
#include "objects/patterns/pattern_library.h"

#include <algorithm>
#include <utility>

#include "foundation/files.h"
#include "foundation/memory_limit.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/pictures/picture_painting.h"
#include "objects/pictures/side_picture_store.h"
#include "raster/media_importer.h"

namespace {

// Owns the library; the pointers that the functions below hand out are only borrowed.
std::unique_ptr<CRV_VexoPatternLibrary>& Library() {
    static std::unique_ptr<CRV_VexoPatternLibrary> library;
    return library;
}

// Whatever its extension says.
bool IsPicture(const std::string& path) {
    const CRV_MediaImporterRegistry* const registry = GetMediaImporterRegistry();
    return registry && ReadWithinMemory([&] {
               const auto importer = FindMediaImporter(*registry, path);
               return importer && importer->CanRead(path);
           });
}

}  // namespace

bool CRV_VexoFillPattern::LoadPicture(CRV_Image& picture) const {
    if (!PictureReadFile(path_, picture)) return false;
    picture.TurnUpright();
    return true;
}

bool CRV_VexoFillPattern_Digi::LoadPicture(CRV_Image& picture) const {
    auto package = ReadPatternPackage(GetPath());
    // Only the member is moved from, so the optional still has a value for the return below.
    if (package) picture = std::move(package->picture);
    return package.has_value();
}

void CRV_VexoFillPattern::PaintSwatch(const CRV_DrawSurface& surface, const CRV_IntRect& cell) {
    constexpr int kFrame = 2;
    const int width = cell.Width() - 2 * kFrame, height = cell.Height() - 2 * kFrame;
    if (width < 1 || height < 1) return;
    // Made once, for the size of the first cell; later cells show the same swatch centred. A
    // failed load isn't remembered and is tried again at the next painting.
    if (!swatch_) {
        CRV_Image picture;
        if (!LoadPicture(picture)) return;
        picture.Resize(width, height, true);
        swatch_ = PictureMakeSurface(picture);
    }
    if (!swatch_) return;
    // A cell of 64 by 64 leaves 60 by 60 inside the frame. A swatch of 60 by 30 then starts 2 + 15
    // = 17 below the cell's top.
    DrawSurfacePaintOnto(*swatch_, surface, cell.left + kFrame + (width - swatch_->Width()) / 2,
                         cell.top + kFrame + (height - swatch_->Height()) / 2);
}

CRV_VexoPatternLibrary* CreatePatternLibrary() {
    if (Library()) return nullptr;
    Library() = std::make_unique<CRV_VexoPatternLibrary>();
    return Library().get();
}

CRV_VexoPatternLibrary* GetPatternLibrary() {
    return Library().get();
}

void ScanPatternFolder(CRV_VexoPatternLibrary& library, const std::string& folder) {
    const std::vector<std::string> files = FolderListEntries(folder);
    for (const std::string& path : files) {
        // The extension is compared first, so other files needn't be opened. Entries are appended
        // without a look at those present: scanning a folder twice lists it twice.
        if (PathHasExtension(path, "vexopat") && IsPatternPackage(path))
            library.entries.push_back(std::make_unique<CRV_VexoFillPattern_Digi>(path));
    }
    for (const std::string& path : files) {
        if (!PathHasExtension(path, "jpg")) continue;
        if (IsPicture(path)) library.entries.push_back(std::make_unique<CRV_VexoFillPattern>(path));
    }
}
