#include "toolkit/desktop/message_boxes.h"

#include <cstdarg>

#include "foundation/string_buffer.h"
#include "platform/system/resources.h"
#include "toolkit/windows/thread_windows.h"

namespace {

int ShowBox(HWND owner, UINT flags, const std::string& caption, const std::string& text) {
    const HWND focus = GetFocus();
    const UINT default_button = flags & kYesIsDefault ? 0 : MB_DEFBUTTON2;
    int answer = 0;
    {
        const ThreadWindowsDisabler disabler(owner);
        answer = MessageBoxA(owner, text, caption,
                             (flags & ~kYesIsDefault) | MB_TASKMODAL | default_button);
    }
    // During long work the desktop gives the keys back while the windows are still disabled.
    if (IsWindowVisible(focus))
        SetFocus(focus);
    else if (IsWindowVisible(owner))
        SetActiveWindow(owner);  // a file dialog closed just before, and its keys weren't back yet
    return answer;
}

}  // namespace

int MessageBoxFromResources(HWND owner, UINT flags, int caption_id, int text_id, ...) {
    const std::string format = LoadString(text_id);
    va_list arguments;
    va_start(arguments, text_id);
    const std::string text = FormatTextArguments(format.c_str(), arguments);
    va_end(arguments);
    return ShowBox(owner, flags, LoadString(caption_id), text);
}

void Beep() {
    MessageBeep(0);
}

int ErrorBox(HWND owner, const std::string& caption, const std::string& text) {
    return ShowBox(owner, MB_ICONERROR, caption, text);
}

int ErrorBoxFromResources(HWND owner, int caption_id, int text_id, ...) {
    const std::string caption = LoadString(caption_id);
    const std::string format = LoadString(text_id);
    va_list arguments;
    va_start(arguments, text_id);
    const std::string text = FormatTextArguments(format.c_str(), arguments);
    va_end(arguments);
    return ShowBox(owner, MB_ICONERROR, caption.empty() ? "Error" : caption,
                   format.empty() ? "Error" : text);
}
