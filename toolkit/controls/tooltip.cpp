#include "toolkit/controls/tooltip.h"

#include "platform/controls/controls.h"
#include "platform/system/resources.h"

bool TooltipCreate(HWND& tooltip, HWND owner) {
    tooltip = CreateWindowExA(WS_EX_TOPMOST, "tooltips_class32", "",
                              WS_POPUP | TTS_NOPREFIX | TTS_ALWAYSTIP, CW_USEDEFAULT, CW_USEDEFAULT,
                              CW_USEDEFAULT, CW_USEDEFAULT, owner, nullptr, nullptr, nullptr);
    if (!tooltip) return false;
    SendMessageA(tooltip, TTM_ACTIVATE, TRUE, 0);
    return true;
}

bool TooltipAddTool(HWND control, HWND tooltip, const std::string& text) {
    TOOLINFOA tool;
    tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
    tool.hwnd = GetParent(control);
    tool.uId = reinterpret_cast<std::uintptr_t>(control);
    tool.lpszText = text.c_str();
    return SendMessageA(tooltip, TTM_ADDTOOLA, 0, reinterpret_cast<LPARAM>(&tool)) != FALSE;
}

bool TooltipAddToolFromResource(int text_id, HWND control, HWND tooltip) {
    const std::string text = LoadString(text_id);
    return !text.empty() && TooltipAddTool(control, tooltip, text);
}

void TooltipDestroy(HWND tooltip) {
    SendMessageA(tooltip, TTM_ACTIVATE, FALSE, 0);
    DestroyWindow(tooltip);
}
