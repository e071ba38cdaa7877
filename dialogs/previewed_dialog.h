#pragma once

#include <functional>

#include "dialogs/live_dialog.h"
#include "foundation/point.h"

// A dialog whose values are tried out on the mat while they are typed. It opens beside the objects
// that it is about.
class PreviewedDialog : public LiveDialog {
public:
    using LiveDialog::LiveDialog;

    // `show` hears whether the values are possible, and then asks the dialog for them. The place is
    // one of the screen.
    void SetPreview(const CRV_IntRect& place, std::function<void(bool possible)> show);

protected:
    [[nodiscard]] int FindImpossible() const override = 0;
    void ShowEffect() final;
    // For OnInitDialog, once all fields are bound, and for boxes that are ticked.
    void ShowPreview();

private:
    CRV_IntRect place_;
    std::function<void(bool possible)> show_;
    bool is_placed_ = false;
};
