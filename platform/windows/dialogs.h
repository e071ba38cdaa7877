#pragma once

#include "platform/windows/dialog_template.h"
#include "platform/windows/windows.h"

// Dialogs: windows made from a template, with the keys that people know.

inline constexpr DWORD DS_SYSMODAL = 0x0002;
inline constexpr DWORD DS_SETFONT = 0x0040;
inline constexpr DWORD DS_MODALFRAME = 0x0080;
inline constexpr DWORD DS_CONTROL = 0x0400;
inline constexpr DWORD DS_CENTER = 0x0800;

inline constexpr int IDOK = 1;
inline constexpr int IDCANCEL = 2;
inline constexpr int IDYES = 6;
inline constexpr int IDNO = 7;

// Runs the dialog until EndDialog (or the end of its window) and returns that value; -1 when
// the template is missing. WM_INITDIALOG carries the parameter in lParam.
std::intptr_t DialogBoxParamA(HINSTANCE instance, int template_id, HWND owner, DLGPROC procedure,
                              LPARAM parameter);
std::intptr_t DialogBoxIndirectParamA(HINSTANCE instance, const DialogTemplate& dialog, HWND owner,
                                      DLGPROC procedure, LPARAM parameter);
// Makes the dialog and returns at once; null when the template is missing.
HWND CreateDialogParamA(HINSTANCE instance, int template_id, HWND parent, DLGPROC procedure,
                        LPARAM parameter);
HWND CreateDialogIndirectParamA(HINSTANCE instance, const DialogTemplate& dialog, HWND parent,
                                DLGPROC procedure, LPARAM parameter);
BOOL EndDialog(HWND dialog, std::intptr_t result);

// A further control, as if the template had it behind its last one.
void AddDialogItem(HWND dialog, const DialogItem& item);

HWND GetDlgItem(HWND dialog, int id);
int GetDlgCtrlID(HWND control);
BOOL SetDlgItemTextA(HWND dialog, int id, const char* text);
UINT GetDlgItemTextA(HWND dialog, int id, char* text, int size);
LRESULT SendDlgItemMessageA(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
BOOL CheckDlgButton(HWND dialog, int id, UINT check);
// The control that Tab or Shift+Tab leads to.
HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous);

// Handles the message when it is meant for the dialog or a control in it: Tab, arrows, Enter,
// Esc and shortcuts are acted on, everything else is dispatched.
BOOL IsDialogMessageA(HWND dialog, MSG* message);
LRESULT DefDlgProcA(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

// Width in the low word, height in the high word: 4 and 8 dialog units.
LONG GetDialogBaseUnits();
