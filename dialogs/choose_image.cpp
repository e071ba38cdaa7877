#include "dialogs/choose_image.h"

#include "toolkit/desktop/file_dialogs.h"

std::string ChooseImageFile(WindowRef owner) {
    const CRV_FileFilterList filters = ImageFileFilters();
    FileDialogRequest request;
    request.title = "Choose an image";
    request.filters = &filters;
    FileDialogResult chosen;
    const bool is_chosen = ShowFileDialog(owner, request, FileDialogKind::Open, chosen);
    return is_chosen ? chosen.path : std::string();
}
