#pragma once

#include <string>
#include <vector>

#include "platform/windows/window_types.h"

struct _cairo_surface;

// A printer and how it is set up. Paper sizes are tenths of a millimetre.
struct DEVMODE {
    std::string dmDeviceName;  // empty: the default printer
    int dmPaperWidth = 0;      // 0: the printer's own paper
    int dmPaperLength = 0;
    std::string dmFormName;  // which of the printer's papers of that size; it may be empty
    bool own_paper = false;  // nobody has chosen the paper; another printer uses its own
    bool landscape = false;
    int dmCopies = 1;
    bool dmCollate = true;
    std::string output_file;  // prints into this PDF file instead
};

// Empty when there is no printer.
[[nodiscard]] std::string GetDefaultPrinter();
// What the printer is set to; false when there is no printer of that name.
[[nodiscard]] bool GetPrinterMode(const std::string& name, DEVMODE& out);
// A context that prints with the printer's own dots, but no more than 600 per inch; its (0, 0) is
// the paper's corner. Null when there is no such printer.
[[nodiscard]] HDC CreatePrinterDC(const DEVMODE& mode);

// The paper in a printer, in inches, with the edges that it can't print on.
struct PrinterPaper {
    double width = 1, height = 1;
    double left = 0, top = 0, right = 0, bottom = 0;
};
// False when there is no such printer.
[[nodiscard]] bool GetPrinterPaper(const DEVMODE& mode, PrinterPaper& paper);

struct PRINTDLG;

// Prints pages that are drawn with cairo, and shows no window.
class PrintJob {
public:
    PrintJob() = default;
    // On the printer that the dialog has opened, with all that was chosen there.
    explicit PrintJob(PRINTDLG& chosen);
    // A page that has not been ended isn't printed.
    ~PrintJob();
    PrintJob(const PrintJob&) = delete;
    PrintJob& operator=(const PrintJob&) = delete;

    // Each is false when the printer doesn't take it.
    [[nodiscard]] bool Start(const DEVMODE& mode, const std::string& name);
    [[nodiscard]] bool Start(const std::string& name);
    // A white page as large as the paper, whose unit is 1/96 inch; null on failure. It belongs to
    // the job, until the next page or the end.
    [[nodiscard]] _cairo_surface* StartPage();
    [[nodiscard]] bool EndPage();
    [[nodiscard]] bool End();

private:
    void ReleasePage();

    HDC dc_ = nullptr;
    std::string name_;
    bool is_started_ = false;
    _cairo_surface* page_ = nullptr;
};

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
    DEVMODE mode;            // what the dialog starts from, then what was chosen
    int material_width = 0;  // a PDF file begins with its size, if it is a paper's
    int material_length = 0;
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
