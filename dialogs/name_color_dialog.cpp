/*
 * Ties the two fields to the members that GetName and GetColor return.
 */
#include "dialogs/name_color_dialog.h"

namespace {

constexpr int kName = 3301;
constexpr int kColor = 3302;

}  // namespace

bool NameColorDialog::OnInitDialog() {
    Bind(kName, name_);
    Bind(kColor, color_);
    return true;
}
