#pragma once

#include <optional>
#include <string>

#include "platform/drawing/printer.h"
#include "toolkit/windows/window_ref.h"

class CRV_VexoDocument;

// The printer that the user has chosen, and the paper in it. Before that it is the system's own.
class CRV_Printer {
public:
    // Print Setup.
    void SelectPrinter(WindowRef owner);
    // Nothing without a printer.
    [[nodiscard]] const std::optional<PrinterPaper>& GetPaper();
    [[nodiscard]] const DEVMODE& GetMode();
    void SetMode(const DEVMODE& mode);

private:
    void UseDefaultPrinter();
    void ReadPrinterMetrics();

    DEVMODE mode_;
    std::optional<PrinterPaper> paper_;
    bool known_ = false;
};

struct PrintRequest {
    const CRV_VexoDocument& document;
    CRV_Printer& printer;
    std::string project_path;  // names the job
    WindowRef owner = nullptr;
    bool needs_marks = false;  // the sheet is cut afterwards
};

// Asks how the current page is to be printed, and prints it on one sheet. True when it has gone to
// the printer; the user is told when that failed.
[[nodiscard]] bool PrintPageWithDialog(const PrintRequest& request);
