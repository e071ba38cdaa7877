/*
 * Asks for a picture file, and sorts a failed attempt into one of three texts.
 */
#include "dialogs/choose_image.h"

#include "objects/pictures/side_picture_store.h"
#include "raster/media_importer.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/resources/text_ids.h"

std::string ChooseImageFile(WindowRef owner) {
    // The request only points to this list, so it must live until ShowFileDialog has returned.
    const CRV_FileFilterList filters = ImageFileFilters();
    FileDialogRequest request;
    request.title = "Choose an image";
    request.filters = &filters;
    FileDialogResult chosen;
    const bool is_chosen = ShowFileDialog(owner, request, FileDialogKind::Open, chosen);
    return is_chosen ? chosen.path : std::string();
}

// A failure to store counts first, whatever the format. No registry, no importer or a refusal by
// CanRead all mean an unsupported file.
int ImageFailureText(const std::string& path) {
    if (SidePictureWriteError() != 0) return TextId::ImageNotStored;
    const CRV_MediaImporterRegistry* const registry = GetMediaImporterRegistry();
    const auto importer = registry ? FindMediaImporter(*registry, path) : nullptr;
    const bool is_known = importer && importer->CanRead(path);
    return is_known ? TextId::ImageNotLoaded : TextId::ImageNotSupported;
}
