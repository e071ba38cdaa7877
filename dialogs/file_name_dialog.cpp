/*
 * Takes a new name for a file or a folder; the first dialog renames the file itself, the second
 * only hands back a name that has passed IsFileName.
 */
#include "dialogs/file_name_dialog.h"

#include "foundation/files.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kName = 1223;

// Of one that shows: what begins with a dot is hidden.
bool IsFileName(const std::string& name) {
    return !name.empty() && name.front() != '.' && name.find('/') == std::string::npos;
}

}  // namespace

// path_ is declared before name_ and so is filled first, which name_ needs, as it is cut from
// path_ and not from the moved argument.
CRV_VexoSvgRenameFileDialog::CRV_VexoSvgRenameFileDialog(std::string path)
    : CRV_OkCancelDialog(kTemplate), path_(std::move(path)), name_(PathGetFileName(path_, true)) {}

bool CRV_VexoSvgRenameFileDialog::OnInitDialog() {
    Bind(kName, name_).SelectAll();
    return true;
}

bool CRV_VexoSvgRenameFileDialog::Accept() {
    const std::string name = name_ + '.' + PathGetExtension(path_);
    // An unchanged name is accepted without touching the file, even if IsFileName would turn it
    // down.
    if (name == PathGetFileName(path_)) return true;
    if (IsFileName(name_) && FileRename(path_, name)) return true;
    ErrorBoxFromResources(GetHandle(), TextId::RenameFile, TextId::FileNotRenamed, name.c_str());
    return false;
}

bool FolderNameDialog::OnInitDialog() {
    Bind(kName, name_).SelectAll();
    return true;
}

bool FolderNameDialog::Accept() {
    if (IsFileName(name_)) return true;
    ErrorBoxFromResources(GetHandle(), TextId::Error, TextId::FolderNotRenamed, name_.c_str());
    return Refuse(kName);
}
