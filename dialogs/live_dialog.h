#pragma once

#include "toolkit/windows/ok_cancel_dialog.h"

// A dialog that shows what its values come to while they are chosen. Since that may take long, it
// waits until the menu has closed and until the typing pauses.
class LiveDialog : public CRV_OkCancelDialog {
public:
    using CRV_OkCancelDialog::CRV_OkCancelDialog;

protected:
    // The values have been taken from the fields.
    virtual void ShowEffect() = 0;
    // The item whose value can't be; 0 when all can.
    [[nodiscard]] virtual int FindImpossible() const { return 0; }

    // For OnInitDialog, once all fields are bound, and for fields that aren't typed into.
    void ShowEffectSoon();
    bool Accept() override;
    void OnTyping() final;

private:
    static constexpr int kShortPause = 150, kLongPause = 1000;  // milliseconds
    int pause_ = kShortPause;
    bool is_open_ = false;
};
