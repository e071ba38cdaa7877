#include "toolkit/windows/message_loop.h"

#include <array>
#include <string_view>

#include "platform/controls/controls.h"
#include "platform/system/ascii.h"
#include "platform/system/resources.h"
#include "platform/windows/dialogs.h"
#include "toolkit/controls/number_box.h"

namespace {

// In a field F keys and Ctrl keys work as everywhere, but for those that the field has itself. It
// has none with Shift. Where Enter only led on to it after a number, the shape is copied.
bool MayTranslate(const MSG& message) {
    std::array<char, 128> name{};
    if (!GetClassNameA(message.hwnd, name.data(), static_cast<int>(name.size()))) return false;
    if (AsciiLower(name.data()) != "edit") return true;
    if (message.message != WM_KEYDOWN) return false;
    if (message.wParam >= VK_F1 && message.wParam <= VK_F12) return true;
    if (GetKeyState(VK_CONTROL) >= 0) return false;
    if (GetKeyState(VK_SHIFT) < 0 || message.wParam > 0x7F) return true;
    const auto* field = dynamic_cast<CRV_ControlEditBox*>(CRV_Control::FromWindow(message.hwnd));
    const std::string_view field_keys = field && field->IsUntouched() ? "A" : "ACVX";
    return field_keys.find(static_cast<char>(message.wParam)) == std::string_view::npos;
}

}  // namespace

void StartToolkit(int argc, char** argv) {
    StartWindowSystem(argc, argv);
    InitCommonControlsEx(ICC_COOL_CLASSES | ICC_BAR_CLASSES);
}

void EndToolkit() {
    ForgetEndedWindows();
}

void RunMessages(int keys_id, WindowRef (*main_window)(), void (*after_each)()) {
    const HACCEL keys = LoadAccelerators(keys_id);
    MSG message;
    for (; GetMessageA(&message, nullptr, 0, 0); after_each()) {
        const HWND window = main_window();
        if (window && MayTranslate(message) && TranslateAcceleratorA(window, keys, &message))
            continue;
        const HWND focus = GetFocus();
        if (focus && IsDialogMessageA(GetAncestor(focus, GA_ROOT), &message)) continue;
        if (const HWND active = GetActiveWindow(); active && IsDialogMessageA(active, &message))
            continue;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
}
