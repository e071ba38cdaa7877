#include "cutdialogs/preview_options_dialog.h"

namespace {

constexpr int kNodes = 3501, kPrintMargins = 3502, kPenColors = 3503, kRegMarks = 3504;

}  // namespace

bool CRV_VexoPreviewOptionsDialog::OnInitDialog() {
    Bind(kNodes, options_.nodes);
    Bind(kPrintMargins, options_.print_margins);
    Bind(kPenColors, options_.pen_colors);
    Bind(kRegMarks, options_.reg_marks);
    return true;
}
