#include "dialogs/choose_image.h"

#include <array>

#include "toolkit/file_dialogs.h"

std::string ChooseImageFile(WindowRef owner) {
    static const std::array<std::string, 7> kImages{"*.bmp", "*.gif", "*.jpg", "*.jpeg",
                                                    "*.png", "*.tif", "*.tiff"};
    CRV_FileFilterList filters;
    FileFilterListAddGroup(filters, "All Images", kImages);
    for (const char* const pattern : {"*.bmp", "*.gif", "*.jpg", "*.png", "*.tiff"})
        FileFilterListAddPattern(filters, pattern);
    FileFilterListAddAllFiles(filters);
    FileDialogRequest request;
    request.title = "Choose an image";
    request.filters = &filters;
    FileDialogResult chosen;
    const bool is_chosen = ShowFileDialog(owner, request, FileDialogKind::Open, chosen);
    return is_chosen ? chosen.path : std::string();
}
