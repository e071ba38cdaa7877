#include "toolkit/message_boxes.h"

#include <cstdarg>
#include <cstdio>

#include "platform/resources.h"
#include "toolkit/thread_windows.h"

namespace {

std::string FormatArguments(const char* format, va_list arguments) {
    va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    if (length <= 0) return {};
    std::string text(static_cast<std::size_t>(length), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}

int ShowBox(HWND owner, UINT flags, const std::string& caption, const std::string& text) {
    const ThreadWindowsDisabler disabler(owner);
    return MessageBoxA(owner, text, caption, flags | MB_TASKMODAL | MB_DEFBUTTON2);
}

}  // namespace

int MessageBoxFormat(HWND owner, UINT flags, const std::string& caption, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatArguments(format, arguments);
    va_end(arguments);
    return ShowBox(owner, flags, caption, text);
}

int MessageBoxFromResources(HWND owner, UINT flags, int caption_id, int text_id, ...) {
    const std::string format = LoadString(text_id);
    va_list arguments;
    va_start(arguments, text_id);
    const std::string text = FormatArguments(format.c_str(), arguments);
    va_end(arguments);
    return ShowBox(owner, flags, LoadString(caption_id), text);
}

int ErrorBoxFormat(HWND owner, const std::string& caption, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatArguments(format, arguments);
    va_end(arguments);
    return ShowBox(owner, MB_ICONERROR, caption, text);
}

int ErrorBoxFromResources(HWND owner, int caption_id, int text_id, ...) {
    const std::string caption = LoadString(caption_id);
    const std::string format = LoadString(text_id);
    va_list arguments;
    va_start(arguments, text_id);
    const std::string text = FormatArguments(format.c_str(), arguments);
    va_end(arguments);
    return ShowBox(owner, MB_ICONERROR, caption.empty() ? "Error" : caption,
                   format.empty() ? "Error" : text);
}
