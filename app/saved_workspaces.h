#pragma once

#include <string>

#include "toolkit/windows/ok_cancel_dialog.h"

// Asks for the name under which the arrangement of the windows is saved.
class CRV_VexoSaveWorkspaceDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 299;
    explicit CRV_VexoSaveWorkspaceDialog(std::string& name)
        : CRV_OkCancelDialog(kTemplate), name_(name) {}

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    std::string& name_;
};

// Renames and deletes what was saved.
class CRV_VexoManageWorkspaceDialog : public Form {
public:
    static constexpr int kTemplate = 300;
    CRV_VexoManageWorkspaceDialog() : Form(kTemplate) {}

protected:
    bool OnInitDialog() override;
    bool OnChosen(int command) override;

private:
    void ShowNames(int selected);
    // -1 when none is.
    [[nodiscard]] int GetSelected() const;
    void Rename();
    void Delete();

    ListBox list_;
};
