#pragma once

#include <functional>

#include "foundation/point.h"
#include "toolkit/ok_cancel_dialog.h"

// A dialog whose values are tried out on the mat while they are typed. It opens beside the objects
// that it is about.
class PreviewedDialog : public CRV_OkCancelDialog {
public:
    using CRV_OkCancelDialog::CRV_OkCancelDialog;

    // `show` hears whether the values are possible, and then asks the dialog for them. The place is
    // one of the screen.
    void SetPreview(const CRV_IntRect& place, std::function<void(bool possible)> show);

protected:
    // The item whose value can't be; 0 when all can.
    [[nodiscard]] virtual int FindImpossible() const = 0;

    bool Accept() final;
    void OnTyping() final;
    // For OnInitDialog, once all fields are bound, and for boxes that are ticked.
    void ShowPreview();

private:
    CRV_IntRect place_;
    std::function<void(bool possible)> show_;
    bool is_shown_ = false;
};
