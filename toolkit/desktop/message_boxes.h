#pragma once

#include <string>

#include "platform/desktop/common_dialogs.h"

// How messages reach the user. Captions and texts come from the resources by their numbers, the
// texts as printf formats; only a text that is put together goes to ErrorBox. Each answers the
// pressed button (IDOK, IDYES, IDNO, IDCANCEL). A question that is closed without an answer gives
// IDCANCEL, also when it offers only "Yes" and "No".

// Enter answers a question with "No", unless it has this flag: where "No" loses the user's work.
inline constexpr UINT kYesIsDefault = 0x80000000;

int MessageBoxFromResources(HWND owner, UINT flags, int caption_id, int text_id, ...);

// What was done has no effect.
void Beep();

int ErrorBox(HWND owner, const std::string& caption, const std::string& text);
// A missing caption or text reads "Error".
int ErrorBoxFromResources(HWND owner, int caption_id, int text_id, ...);
