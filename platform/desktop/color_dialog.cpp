#include <QColorDialog>

#include "platform/desktop/common_dialogs.h"
#include "platform/desktop/desktop_frame.h"
#include "platform/drawing/drawing_objects.h"
#include "platform/windows/native_windows.h"

bool ChooseColorA(CHOOSECOLOR& request) {
    QWidget* parent = NativeWidget(request.hwndOwner);
    QColorDialog dialog(parent != nullptr ? parent->window() : nullptr);
    // The desktop's own dialog would show other colours than the user's sixteen.
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    if ((request.Flags & CC_RGBINIT) != 0) dialog.setCurrentColor(ToQColor(request.rgbResult));
    if (request.lpCustColors != nullptr) {
        for (int i = 0; i < 16; ++i)
            QColorDialog::setCustomColor(i, ToQColor((*request.lpCustColors)[i]));
    }
    const HWND focus = GetFocus();
    const int result = RunDialog(dialog);
    // The desktop would give the keys to the window that the dialog stood over.
    if (IsWindow(focus)) SetFocus(focus);
    if (request.lpCustColors != nullptr) {
        for (int i = 0; i < 16; ++i)
            (*request.lpCustColors)[i] = ToColorRef(QColorDialog::customColor(i));
    }
    if (result != QDialog::Accepted) return false;
    request.rgbResult = ToColorRef(dialog.currentColor());
    return true;
}
