#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "platform/windows/dialogs.h"

inline constexpr UINT MB_OK = 0;
inline constexpr UINT MB_OKCANCEL = 0x1;
inline constexpr UINT MB_YESNOCANCEL = 0x3;
inline constexpr UINT MB_YESNO = 0x4;
inline constexpr UINT MB_ICONERROR = 0x10;
inline constexpr UINT MB_ICONQUESTION = 0x20;
inline constexpr UINT MB_ICONEXCLAMATION = 0x30;
inline constexpr UINT MB_ICONINFORMATION = 0x40;
inline constexpr UINT MB_DEFBUTTON2 = 0x100;
inline constexpr UINT MB_DEFBUTTON3 = 0x200;
inline constexpr UINT MB_TASKMODAL = 0x2000;

// Shows a message and answers the pressed button. The text is shown as it is.
int MessageBoxA(HWND owner, const std::string& text, const std::string& caption, UINT flags);

inline constexpr DWORD CC_RGBINIT = 0x1;
inline constexpr DWORD CC_FULLOPEN = 0x2;
struct CHOOSECOLOR {
    HWND hwndOwner = nullptr;
    COLORREF rgbResult = 0;                            // the colour to start with, then the chosen
    std::array<COLORREF, 16>* lpCustColors = nullptr;  // the user's own colours, written back
    DWORD Flags = 0;
};
// False when cancelled.
[[nodiscard]] bool ChooseColorA(CHOOSECOLOR& request);

// One row of a file dialog's type list: "PNG (*.png)" and its patterns.
struct FileDialogFilter {
    std::string description;
    std::vector<std::string> patterns;
};

inline constexpr DWORD OFN_OVERWRITEPROMPT = 0x2;
inline constexpr DWORD OFN_HIDEREADONLY = 0x4;
inline constexpr DWORD OFN_ALLOWMULTISELECT = 0x200;
inline constexpr DWORD OFN_PATHMUSTEXIST = 0x800;
inline constexpr DWORD OFN_FILEMUSTEXIST = 0x1000;
inline constexpr DWORD OFN_EXPLORER = 0x80000;
inline constexpr DWORD OFN_ENABLESIZING = 0x800000;

struct OPENFILENAME {
    HWND hwndOwner = nullptr;
    std::string lpstrTitle;
    std::vector<FileDialogFilter> filters;
    int nFilterIndex = 1;  // the chosen type, counted from 1; written back
    std::string file;      // the name or path to start with
    std::string lpstrInitialDir;
    std::string lpstrDefExt;  // added to a name without an extension
    DWORD Flags = 0;
    std::vector<std::string> chosen;  // whole paths

    // With a pane or `on_type` the program's own dialog runs instead of the desktop's.
    HWND pane = nullptr;  // a window without a parent, shown beside the files while it runs
    std::function<void(const std::string& path)> on_selection;  // the marked file, or empty
    // Another type was chosen: answers what becomes of the typed name.
    std::function<std::string(int filter_index, const std::string& name)> on_type;
};
// False when cancelled or failed.
[[nodiscard]] bool GetOpenFileNameA(OPENFILENAME& request);
[[nodiscard]] bool GetSaveFileNameA(OPENFILENAME& request);

inline constexpr DWORD BIF_RETURNONLYFSDIRS = 0x1;
inline constexpr DWORD BIF_RETURNFSANCESTORS = 0x8;
struct BROWSEINFO {
    HWND hwndOwner = nullptr;
    std::string root;  // limits the choice to this folder and below; empty: everywhere
    std::string lpszTitle;
    DWORD ulFlags = 0;
    std::string path;  // the chosen folder
};
// False when cancelled.
[[nodiscard]] bool SHBrowseForFolderA(BROWSEINFO& request);
