#include "cutdialogs/preview_options_dialog.h"

namespace {

constexpr int kFirstItem = 3501;
constexpr bool PreviewOptions::*kOptions[] = {
    &PreviewOptions::nodes, &PreviewOptions::print_margins, &PreviewOptions::pen_colors,
    &PreviewOptions::reg_marks};

}  // namespace

bool CRV_VexoPreviewOptionsDialog::OnInitDialog() {
    for (std::size_t i = 0; i < boxes_.size(); ++i) {
        boxes_[i].Attach(kFirstItem + static_cast<int>(i), window_);
        boxes_[i].SetChecked(options_.*kOptions[i]);
    }
    return true;
}

bool CRV_VexoPreviewOptionsDialog::Accept() {
    for (std::size_t i = 0; i < boxes_.size(); ++i) options_.*kOptions[i] = boxes_[i].IsChecked();
    return true;
}
