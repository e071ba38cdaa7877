#include "platform/drawing/printer.h"

#include <cairo.h>

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QFile>
#include <QPageSize>
#include <QPrintDialog>
#include <QPrinterInfo>
#include <QPushButton>
#include <QTabWidget>
#include <QVBoxLayout>
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/drawing/device_context.h"
#include "platform/drawing/drawing_target.h"
#include "platform/windows/native_windows.h"

namespace {

// Nobody sees finer ones, and the page would need four times the memory.
constexpr int kMostDotsPerInch = 600;

void LimitResolution(QPrinter& printer) {
    printer.setResolution(std::min(printer.resolution(), kMostDotsPerInch));
}

int Tenths(double millimetres) {
    return static_cast<int>(std::lround(millimetres * 10));
}

void Apply(const DEVMODE& mode, QPrinter& printer) {
    if (!mode.dmDeviceName.empty())
        printer.setPrinterName(QString::fromStdString(mode.dmDeviceName));
    if (!mode.output_file.empty()) {
        printer.setOutputFormat(QPrinter::PdfFormat);
        printer.setOutputFileName(QString::fromStdString(mode.output_file));
    }
    LimitResolution(printer);
    printer.setFullPage(true);
    if (mode.dmPaperWidth > 0 && mode.dmPaperLength > 0) {
        printer.setPageSize(QPageSize(QSizeF(mode.dmPaperWidth / 10.0, mode.dmPaperLength / 10.0),
                                      QPageSize::Millimeter, QString(), QPageSize::FuzzyMatch));
    }
    printer.setPageOrientation(mode.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    printer.setCopyCount(std::max(mode.dmCopies, 1));
    printer.setCollateCopies(mode.dmCollate);
}

DEVMODE Describe(const QPrinter& printer) {
    DEVMODE mode;
    mode.dmDeviceName = printer.printerName().toStdString();
    const QSizeF paper = printer.pageLayout().pageSize().size(QPageSize::Millimeter);
    mode.dmPaperWidth = Tenths(paper.width());
    mode.dmPaperLength = Tenths(paper.height());
    mode.landscape = printer.pageLayout().orientation() == QPageLayout::Landscape;
    mode.dmCopies = printer.copyCount();
    mode.dmCollate = printer.collateCopies();
    mode.output_file = printer.outputFileName().toStdString();
    return mode;
}

HDC MakePrinterDC(std::unique_ptr<QPrinter> printer) {
    if (!printer->isValid()) return nullptr;
    DeviceContext context;
    context.printer = std::move(printer);
    return AddDeviceContext(std::move(context));
}

// Qt says nothing when the disk is full.
bool IsWritten(const QString& pdf) {
    constexpr qint64 kEnding = 32;
    if (pdf.isEmpty()) return true;
    QFile file(pdf);
    if (!file.open(QIODevice::ReadOnly) || file.size() < kEnding) return false;
    return file.seek(file.size() - kEnding) && file.readAll().contains("%%EOF");
}

// The program's own check boxes on a page of the dialog.
std::vector<QCheckBox*> AddOptions(QPrintDialog& dialog, const std::vector<PrintOption>& options) {
    std::vector<QCheckBox*> boxes;
    if (options.empty()) return boxes;
    auto* page = std::make_unique<QWidget>(&dialog).release();  // the dialog owns it
    page->setWindowTitle("Vexora");
    auto* column = std::make_unique<QVBoxLayout>(page).release();
    for (const PrintOption& option : options) {
        auto* box =
            std::make_unique<QCheckBox>(QString::fromStdString(option.text), page).release();
        box->setObjectName(QString::number(option.id));
        box->setChecked(option.checked);
        column->addWidget(box);
        boxes.push_back(box);
    }
    column->addStretch();
    dialog.setOptionTabs({page});
    // They are what the user looks for: the dialog opens with them.
    for (auto* const tabs : dialog.findChildren<QTabWidget*>())
        if (tabs->indexOf(page) >= 0) tabs->setCurrentWidget(page);
    const auto* const buttons = dialog.findChild<QDialogButtonBox*>();
    if (buttons == nullptr) return boxes;
    for (QAbstractButton* const button : buttons->buttons())
        if (buttons->buttonRole(button) == QDialogButtonBox::ResetRole) button->click();
    return boxes;
}

// Nothing is printed yet.
void BecomeSetup(QPrintDialog& dialog) {
    dialog.setWindowTitle("Print Setup");
    const auto* const buttons = dialog.findChild<QDialogButtonBox*>();
    if (buttons == nullptr) return;
    if (QPushButton* const button = buttons->button(QDialogButtonBox::Ok)) button->setText("OK");
}

}  // namespace

std::string GetDefaultPrinter() {
    const QString name = QPrinterInfo::defaultPrinterName();
    if (!name.isEmpty()) return name.toStdString();
    const QStringList all = QPrinterInfo::availablePrinterNames();
    return all.isEmpty() ? std::string() : all[0].toStdString();
}

bool GetPrinterMode(const std::string& name, DEVMODE& out) {
    const QPrinterInfo info = QPrinterInfo::printerInfo(QString::fromStdString(name));
    if (info.isNull()) return false;
    out = Describe(QPrinter(info));
    return true;
}

HDC CreatePrinterDC(const DEVMODE& mode) {
    if (mode.output_file.empty() &&
        QPrinterInfo::printerInfo(QString::fromStdString(mode.dmDeviceName)).isNull())
        return nullptr;
    auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    Apply(mode, *printer);
    return MakePrinterDC(std::move(printer));
}

bool GetPrinterPaper(const DEVMODE& mode, PrinterPaper& paper) {
    const HDC dc = CreatePrinterDC(mode);
    if (dc == nullptr) return false;
    const double dots_x = GetDeviceCaps(dc, LOGPIXELSX), dots_y = GetDeviceCaps(dc, LOGPIXELSY);
    paper.width = GetDeviceCaps(dc, PHYSICALWIDTH) / dots_x;
    paper.height = GetDeviceCaps(dc, PHYSICALHEIGHT) / dots_y;
    paper.left = GetDeviceCaps(dc, PHYSICALOFFSETX) / dots_x;
    paper.top = GetDeviceCaps(dc, PHYSICALOFFSETY) / dots_y;
    paper.right = paper.width - paper.left - GetDeviceCaps(dc, HORZRES) / dots_x;
    paper.bottom = paper.height - paper.top - GetDeviceCaps(dc, VERTRES) / dots_y;
    DeleteDC(dc);
    return true;
}

bool PrintDlg(PRINTDLG& request) {
    auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    Apply(request.mode, *printer);
    QWidget* parent = NativeWidget(request.hwndOwner);
    QPrintDialog dialog(printer.get(), parent != nullptr ? parent->window() : nullptr);
    // Without any printer a file is the only place to print to.
    const bool hide_file = (request.Flags & PD_HIDEPRINTTOFILE) != 0;
    dialog.setOption(QAbstractPrintDialog::PrintToFile,
                     !hide_file || QPrinterInfo::availablePrinterNames().isEmpty());
    dialog.setOption(QAbstractPrintDialog::PrintPageRange, false);
    if ((request.Flags & PD_PRINTSETUP) != 0) BecomeSetup(dialog);
    const std::vector<QCheckBox*> boxes = AddOptions(dialog, request.options);
    if (RunNativeLoop([&] { return dialog.exec(); }) != QDialog::Accepted) return false;
    for (std::size_t i = 0; i < boxes.size(); ++i)
        request.options[i].checked = boxes[i]->isChecked();
    request.mode = Describe(*printer);
    if ((request.Flags & PD_RETURNDC) == 0) return true;
    LimitResolution(*printer);
    printer->setFullPage(true);
    request.hDC = MakePrinterDC(std::move(printer));
    return request.hDC != nullptr;
}

bool StartDoc(HDC dc, const std::string& name) {
    DeviceContext* context = FindDeviceContext(dc);
    if (context == nullptr || context->printer == nullptr) return false;
    context->printer->setDocName(QString::fromStdString(name));
    context->page = std::make_unique<QPainter>();
    context->page_count = 0;
    return context->page->begin(context->printer.get());
}

bool StartPage(HDC dc) {
    DeviceContext* context = FindDeviceContext(dc);
    if (context == nullptr || context->page == nullptr || !context->page->isActive()) return false;
    return context->page_count++ == 0 || context->printer->newPage();
}

bool EndPage(HDC dc) {
    const DeviceContext* context = FindDeviceContext(dc);
    return context != nullptr && context->page != nullptr && context->page_count > 0;
}

bool EndDoc(HDC dc) {
    DeviceContext* context = FindDeviceContext(dc);
    if (context == nullptr || context->page == nullptr) return false;
    const bool ended = context->page->end();
    context->page.reset();
    return ended && context->printer->printerState() != QPrinter::Error &&
           IsWritten(context->printer->outputFileName());
}

PrintJob::PrintJob(PRINTDLG& chosen) : dc_(std::exchange(chosen.hDC, nullptr)) {}

PrintJob::~PrintJob() {
    ReleasePage();
    DeleteDC(dc_);
}

void PrintJob::ReleasePage() {
    if (page_ != nullptr) cairo_surface_destroy(page_);
    page_ = nullptr;
}

bool PrintJob::Start(const DEVMODE& mode, const std::string& name) {
    DeleteDC(dc_);
    dc_ = CreatePrinterDC(mode);
    return Start(name);
}

bool PrintJob::Start(const std::string& name) {
    return dc_ != nullptr && StartDoc(dc_, name);
}

cairo_surface_t* PrintJob::StartPage() {
    constexpr double kUnitsPerInch = 96.0;
    ReleasePage();
    if (!::StartPage(dc_)) return nullptr;
    const int width = GetDeviceCaps(dc_, PHYSICALWIDTH);
    const int height = GetDeviceCaps(dc_, PHYSICALHEIGHT);
    page_ = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    if (cairo_surface_status(page_) != CAIRO_STATUS_SUCCESS) {
        ReleasePage();
        return nullptr;
    }
    cairo_t* const cairo = cairo_create(page_);
    cairo_set_source_rgb(cairo, 1, 1, 1);
    cairo_paint(cairo);
    cairo_destroy(cairo);
    const double scale = GetDeviceCaps(dc_, LOGPIXELSX) / kUnitsPerInch;
    cairo_surface_set_device_scale(page_, scale, scale);
    return page_;
}

bool PrintJob::EndPage() {
    if (page_ == nullptr) return false;
    // The page has as many pixels as the paper has dots.
    cairo_surface_set_device_scale(page_, 1, 1);
    const HDC picture = CreateSurfaceDC(page_);
    const bool drawn = BitBlt(dc_, 0, 0, cairo_image_surface_get_width(page_),
                              cairo_image_surface_get_height(page_), picture, 0, 0, SRCCOPY);
    DeleteDC(picture);
    ReleasePage();
    return drawn && ::EndPage(dc_);
}

bool PrintJob::End() {
    ReleasePage();
    return EndDoc(dc_);
}
