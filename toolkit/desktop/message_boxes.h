#pragma once

#include <string>

#include "platform/desktop/common_dialogs.h"

// How messages reach the user. Texts are printf formats, of any length; those of the resources are
// named by number. Each answers the pressed button (IDOK, IDYES, IDNO, IDCANCEL). A question that
// is closed without an answer gives IDCANCEL, also when it offers only "Yes" and "No".

// Enter answers a question with "No", unless it has this flag: where "No" loses the user's work.
inline constexpr UINT kYesIsDefault = 0x80000000;

[[gnu::format(printf, 4, 5)]] int MessageBoxFormat(HWND owner, UINT flags,
                                                   const std::string& caption, const char* format,
                                                   ...);
int MessageBoxFromResources(HWND owner, UINT flags, int caption_id, int text_id, ...);

// What was done has no effect.
void Beep();

[[gnu::format(printf, 3, 4)]] int ErrorBoxFormat(HWND owner, const std::string& caption,
                                                 const char* format, ...);
// A missing caption or text reads "Error".
int ErrorBoxFromResources(HWND owner, int caption_id, int text_id, ...);
