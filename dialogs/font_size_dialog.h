/*
 * Edits one number: size_ begins as the caller's size, is bound to the field, and is what GetSize
 * hands back once the dialog is done.
 */
#pragma once

#include "toolkit/windows/ok_cancel_dialog.h"

// Asks for the size of letters, in inches.
class CRV_VexoFontSizeDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 343;
    explicit CRV_VexoFontSizeDialog(double size) : CRV_OkCancelDialog(kTemplate), size_(size) {}

    [[nodiscard]] double GetSize() const { return size_; }

protected:
    bool OnInitDialog() override {
        constexpr int kSize = 3321;
        Bind(kSize, size_);
        return true;
    }

private:
    double size_;
};
