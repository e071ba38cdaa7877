#pragma once

#include <string>
#include <vector>

#include "platform/windows/window_types.h"

// A printer and how it is set up. Paper sizes are tenths of a millimetre.
struct DEVMODE {
    std::string dmDeviceName;  // empty: the default printer
    int dmPaperWidth = 0;      // 0: the printer's own paper
    int dmPaperLength = 0;
    bool landscape = false;
    int dmCopies = 1;
    bool dmCollate = true;
    std::string output_file;  // prints into this PDF file instead
};

// Empty when there is no printer.
[[nodiscard]] std::string GetDefaultPrinter();
// What the printer is set to; false when there is no printer of that name.
[[nodiscard]] bool GetPrinterMode(const std::string& name, DEVMODE& out);
// A context that prints at 300 dots per inch; its (0, 0) is the paper's corner. Null when there is
// no such printer.
[[nodiscard]] HDC CreatePrinterDC(const DEVMODE& mode);

inline constexpr DWORD PD_PRINTSETUP = 0x40;
inline constexpr DWORD PD_RETURNDC = 0x100;
inline constexpr DWORD PD_ENABLEPRINTHOOK = 0x1000;
inline constexpr DWORD PD_USEDEVMODECOPIESANDCOLLATE = 0x40000;
inline constexpr DWORD PD_HIDEPRINTTOFILE = 0x100000;

// A check box that the print dialog shows besides its own.
struct PrintOption {
    std::string text;
    int id = 0;
    bool checked = false;
};

struct PRINTDLG {
    HWND hwndOwner = nullptr;
    DWORD Flags = 0;
    DEVMODE mode;                      // what the dialog starts from, then what was chosen
    std::vector<PrintOption> options;  // written back
    HDC hDC = nullptr;                 // with PD_RETURNDC; the caller deletes it
};
// False when cancelled.
[[nodiscard]] bool PrintDlg(PRINTDLG& request);

// Each answers whether the printer took it.
[[nodiscard]] bool StartDoc(HDC dc, const std::string& name);
[[nodiscard]] bool StartPage(HDC dc);
[[nodiscard]] bool EndPage(HDC dc);
[[nodiscard]] bool EndDoc(HDC dc);
