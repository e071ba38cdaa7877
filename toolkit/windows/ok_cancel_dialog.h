#pragma once

#include "toolkit/desktop/message_boxes.h"
#include "toolkit/windows/form.h"

// A modal dialog that asks for something and has an OK and a Cancel button.
class CRV_OkCancelDialog : public Form {
public:
    using Form::Form;

    // False when cancelled.
    [[nodiscard]] bool Ask(WindowRef owner) { return Run(owner) == IDOK; }

protected:
    // Looks at what was entered; false keeps the dialog open.
    virtual bool Accept() { return true; }
    // What Accept answers to a value that can't be: a beep, and the keys go to its field.
    bool Refuse(int item) {
        Beep();
        GoToItem(item);
        return false;
    }

    bool OnChosen(int command) override {
        if (command != IDOK && command != IDCANCEL) return false;
        if (command == IDOK) {
            TakeValues();
            if (!Accept()) return true;
        }
        End(command);
        return true;
    }
};
