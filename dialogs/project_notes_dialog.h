#pragma once

#include "document/project/document.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Asks for what the user tells about a project. OK stores it in the notes.
class CRV_VexoProjectNotesDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 383;
    explicit CRV_VexoProjectNotesDialog(CRV_VexoProjectNotes& notes)
        : CRV_OkCancelDialog(kTemplate), notes_(notes) {}

protected:
    bool OnInitDialog() override;

private:
    CRV_VexoProjectNotes& notes_;
};
