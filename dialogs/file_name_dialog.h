#pragma once

#include <string>

#include "toolkit/windows/ok_cancel_dialog.h"

// Gives a file of the personal library another name; its extension stays.
class CRV_VexoSvgRenameFileDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 359;
    explicit CRV_VexoSvgRenameFileDialog(std::string path);

protected:
    bool OnInitDialog() override;
    // Renames the file, or tells why that can't be done.
    bool Accept() override;

private:
    std::string path_;
    std::string name_;
};

// Asks for the name of a folder, a new one or an old one.
class FolderNameDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 360;
    explicit FolderNameDialog(std::string name) : CRV_OkCancelDialog(kTemplate), name_(name) {}

    [[nodiscard]] const std::string& GetName() const { return name_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    std::string name_;
};
