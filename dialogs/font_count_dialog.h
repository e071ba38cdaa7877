#pragma once

#include "toolkit/windows/form.h"

// Tells that the many fonts of this computer take their time.
class CRV_VexoFontMaxWarningDialog : public Form {
public:
    // `warn` becomes false when the user wants to hear no more of it.
    explicit CRV_VexoFontMaxWarningDialog(bool& warn) : Form(313), warn_(warn) {}

protected:
    bool OnInitDialog() override {
        constexpr int kNeverAgain = 3005;
        Bind(kNeverAgain, never_again_);
        return true;
    }
    bool OnChosen(int command) override {
        TakeValues();
        warn_ = !never_again_;
        End(command);
        return true;
    }

private:
    bool& warn_;
    bool never_again_ = false;
};
