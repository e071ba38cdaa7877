#include "platform/drawing/printer.h"

#include <cairo.h>

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QEvent>
#include <QFile>
#include <QGroupBox>
#include <QPageSize>
#include <QPrintDialog>
#include <QPrinterInfo>
#include <QPushButton>
#include <QTabWidget>
#include <QVBoxLayout>
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/desktop/desktop_frame.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/drawing_target.h"
#include "platform/windows/native_windows.h"

namespace {

// Nobody sees finer ones, and the page would need four times the memory. On a long paper the dots
// are larger, since no picture may have more of them along a side.
void LimitResolution(QPrinter& printer) {
    constexpr int kMostDotsPerInch = 600;
    constexpr double kMostDots = 32700;
    const QSizeF paper = printer.pageLayout().pageSize().size(QPageSize::Inch);
    const int most = static_cast<int>(kMostDots / std::max({paper.width(), paper.height(), 1.0}));
    printer.setResolution(std::min({printer.resolution(), kMostDotsPerInch, most}));
}

int Tenths(double millimetres) {
    return static_cast<int>(std::lround(millimetres * 10));
}

// In tenths of a millimetre; not valid without a size.
QPageSize PaperOf(int width, int length, const std::string& name = {}) {
    if (width <= 0 || length <= 0) return {};
    return QPageSize(QSizeF(width / 10.0, length / 10.0), QPageSize::Millimeter,
                     QString::fromStdString(name), QPageSize::FuzzyMatch);
}
QPageSize PaperOf(const DEVMODE& mode) {
    return PaperOf(mode.dmPaperWidth, mode.dmPaperLength, mode.dmFormName);
}

bool IsSame(const QPageSize& paper, const QPageSize& other) {
    constexpr int kRounding = 2;  // points
    const QSize gap = paper.sizePoints() - other.sizePoints();
    return other.isValid() && std::max(std::abs(gap.width()), std::abs(gap.height())) <= kRounding;
}

// Some have several of one size: without margins, or under other names. -1 for none.
int FindPaper(const QPageSize& paper, const QComboBox& papers) {
    for (const bool by_name : {true, false}) {
        for (int i = 0; i < papers.count(); ++i) {
            const auto other = papers.itemData(i).value<QPageSize>();
            if (IsSame(paper, other) && (!by_name || paper.name() == other.name())) return i;
        }
    }
    return -1;
}

void Apply(const DEVMODE& mode, QPrinter& printer) {
    if (!mode.dmDeviceName.empty())
        printer.setPrinterName(QString::fromStdString(mode.dmDeviceName));
    if (!mode.output_file.empty()) {
        printer.setOutputFormat(QPrinter::PdfFormat);
        printer.setOutputFileName(QString::fromStdString(mode.output_file));
    }
    printer.setFullPage(true);
    const QPageSize paper = PaperOf(mode);
    if (paper.isValid()) printer.setPageSize(paper);
    LimitResolution(printer);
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
    mode.dmFormName = printer.pageLayout().pageSize().name().toStdString();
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

// Qt's dialog always begins with the printer's own paper. This puts the one in its place that the
// user has chosen, now or for an earlier page.
class ChosenPaper : public QObject {
public:
    ChosenPaper(QPrinter& printer, const PRINTDLG& request) : printer_(printer) {
        const DEVMODE& mode = request.mode;
        if (!mode.own_paper) chosen_ = PaperOf(mode);
        const auto [width, length] = std::minmax(request.material_width, request.material_length);
        const QPageSize material = PaperOf(width, length);
        if (material.id() != QPageSize::Custom) material_ = material;
        QApplication::instance()->installEventFilter(this);
    }

    bool eventFilter(QObject* object, QEvent* event) override {
        auto* const dialog = qobject_cast<QDialog*>(object);
        if (event->type() != QEvent::Show || dialog == nullptr) return false;
        auto* const papers = dialog->findChild<QComboBox*>("pageSizeCombo");
        if (papers == nullptr) return false;
        const int place = FindPaper(Wanted(), *papers);
        if (place >= 0) papers->setCurrentIndex(place);
        connect(dialog, &QDialog::accepted, this, [this, papers] {
            chosen_ = papers->currentData().value<QPageSize>();
            is_custom_ = !chosen_.isValid();
        });
        return false;
    }

    // Once the dialog has been accepted. True when the user has chosen the paper.
    bool Use() {
        const QPageSize paper = Wanted();
        if (!paper.isValid() || !HasPaper(paper)) return is_custom_;
        printer_.setPageSize(paper);
        return chosen_.isValid();
    }

private:
    [[nodiscard]] bool IsFile() const { return printer_.outputFormat() == QPrinter::PdfFormat; }
    [[nodiscard]] QPageSize Wanted() const {
        return chosen_.isValid() || is_custom_ || !IsFile() ? chosen_ : material_;
    }
    [[nodiscard]] bool HasPaper(const QPageSize& paper) const {
        const QPrinterInfo info(printer_);
        const auto is_same = [&](const QPageSize& other) { return IsSame(paper, other); };
        return IsFile() || std::ranges::any_of(info.supportedPageSizes(), is_same) ||
               (paper.id() == QPageSize::Custom && info.supportsCustomPageSizes());
    }

    QPrinter& printer_;
    QPageSize chosen_;  // not valid before the user chooses one, or while it has a size of its own
    QPageSize material_;  // for files, which have no printer's paper
    bool is_custom_ = false;
};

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

// Nothing is printed yet, and copies are counted for each page.
void BecomeSetup(QPrintDialog& dialog) {
    dialog.setWindowTitle("Print Setup");
    const auto* const buttons = dialog.findChild<QDialogButtonBox*>();
    if (buttons == nullptr) return;
    for (QAbstractButton* const button : buttons->buttons())
        if (buttons->buttonRole(button) == QDialogButtonBox::ResetRole) button->hide();
    if (QPushButton* const button = buttons->button(QDialogButtonBox::Ok)) button->setText("OK");
    // Qt would ask whether the file may be overwritten.
    QObject::disconnect(buttons, &QDialogButtonBox::accepted, nullptr, nullptr);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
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
    out.own_paper = true;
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
    DEVMODE begin = request.mode;
    begin.dmPaperWidth = 0;
    Apply(begin, *printer);
    // On a full page the dialog refuses papers with broader margins.
    printer->setFullPage(false);
    ChosenPaper paper(*printer, request);
    QWidget* parent = NativeWidget(request.hwndOwner);
    QPrintDialog dialog(printer.get(), parent != nullptr ? parent->window() : nullptr);
    // Without any printer a file is the only place to print to.
    const bool hide_file = (request.Flags & PD_HIDEPRINTTOFILE) != 0;
    dialog.setOption(QAbstractPrintDialog::PrintToFile,
                     !hide_file || QPrinterInfo::availablePrinterNames().isEmpty());
    // There is one page. Qt shows the group once more as the dialog opens, so it lies in one that
    // stays hidden: a dialog that changes its size while it opens ends up in the screen's corner.
    dialog.setOption(QAbstractPrintDialog::PrintPageRange, false);
    QWidget hidden;
    if (auto* const range = dialog.findChild<QGroupBox*>("gbPrintRange")) range->setParent(&hidden);
    if ((request.Flags & PD_PRINTSETUP) != 0) BecomeSetup(dialog);
    const std::vector<QCheckBox*> boxes = AddOptions(dialog, request.options);
    if (RunDialog(dialog) != QDialog::Accepted) return false;
    for (std::size_t i = 0; i < boxes.size(); ++i)
        request.options[i].checked = boxes[i]->isChecked();
    const bool is_chosen = paper.Use();
    request.mode = Describe(*printer);
    request.mode.own_paper = !is_chosen;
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
    name_ = name;
    is_started_ = false;
    return dc_ != nullptr;
}

cairo_surface_t* PrintJob::StartPage() {
    constexpr double kUnitsPerInch = 96.0;
    ReleasePage();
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
    // Printers can't be stopped any more once they know of a document.
    is_started_ = is_started_ || StartDoc(dc_, name_);
    if (!is_started_ || !::StartPage(dc_)) return false;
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
