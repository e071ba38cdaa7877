#pragma once

#include <string>

#include "toolkit/number_box.h"
#include "toolkit/ok_cancel_dialog.h"

// Asks for the name under which the arrangement of the windows is saved.
class CRV_VexoSaveWorkspaceDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 299;

    explicit CRV_VexoSaveWorkspaceDialog(std::string& name) : name_(name) {}
    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    std::string& name_;
    CRV_ControlEditBox name_box_;
};

// Renames and deletes what was saved.
class CRV_VexoManageWorkspaceDialog : public CRV_Dialog {
public:
    static constexpr int kTemplate = 300;

    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }

protected:
    bool OnInitDialog() override;
    bool OnCommand(int command, const DialogMessage& message) override;

private:
    void ShowNames(int selected);
    // -1 when none is.
    [[nodiscard]] int GetSelected() const;
    void Rename();
    void Delete();
};
