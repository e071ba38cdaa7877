#pragma once

#include "toolkit/dialog.h"

// A modal dialog that asks for something and has an OK and a Cancel button.
class CRV_OkCancelDialog : public CRV_Dialog {
protected:
    // Takes over what was entered; false keeps the dialog open.
    virtual bool Accept() { return true; }

    bool OnCommand(int command, const DialogMessage&) override {
        if (command != IDOK && command != IDCANCEL) return false;
        if (command == IDCANCEL || Accept()) EndDialog(window_, command);
        return true;
    }
};
