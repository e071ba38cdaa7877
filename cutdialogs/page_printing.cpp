/*
 * Prints the current page on one sheet and remembers the printer chosen for it.
 * PrintPageWithDialog shows the print dialog, stores the chosen mode in CRV_Printer, and lets
 * ConfirmSheet look for trouble in a coarse drawing of the page before Print renders the real one.
 * A refusal by the user ends it without an error message, while a failure in Print is reported.
 * CRV_Printer asks for the system's default printer only when a mode or paper is first needed and
 * none was set.
 */
#include "cutdialogs/page_printing.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "cutter/cutter_list.h"
#include "cutter/reg_marks.h"
#include "document/object/object_defaults.h"
#include "document/page/page_render.h"
#include "document/page/printed_picture.h"
#include "document/project/document.h"
#include "foundation/paths.h"
#include "raster/surface_image.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "toolkit/windows/ok_cancel_dialog.h"

namespace {

constexpr int kOutlinesOnly = 8888, kMarks = 8889;

class CRV_VexoRegMarksOutBoundsDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 564;
    CRV_VexoRegMarksOutBoundsDialog() : CRV_OkCancelDialog(kTemplate) {}
};

// Empty where the machine has none.
std::optional<CRV_VexoRegMarks> GetMarks(const CRV_VexoDocument& document) {
    const CRV_VexoCutter* const cutter = GetCurrentCutter();
    if (cutter == nullptr) return {};
    CRV_VexoRegMarks marks(*cutter, document, *document.current_page);
    if (marks.GetMarks().empty()) return {};
    return marks;
}

constexpr double kDots = 50;  // an inch, which show where the sheet stays bare

// Without marks.
CRV_Image DrawSheet(const CRV_VexoDocument& document, bool outlines_only) {
    const WaitCursor cursor;
    PageRenderOptions options;
    options.horizontal_resolution = options.vertical_resolution = kDots;
    options.outlines_only = outlines_only;
    options.coarse_pictures = true;
    PageRenderTarget page;
    CRV_Image sheet;
    if (RenderPageImage(page, document, document.current_page, options))
        DrawSurfaceToImage(sheet, page.surface);
    return sheet;
}

bool IsBare(const CRV_Image& sheet, int x, int y) {
    constexpr std::uint8_t kAlmostWhite = 0xF0;  // as the white of many photos is
    // Beyond the page nothing is printed, so a place out there counts as bare.
    if (x < 0 || y < 0 || x >= sheet.width || y >= sheet.height) return true;
    // Four bytes a pixel; the fourth is not looked at.
    const std::uint8_t* const pixel = sheet.Row(y) + 4 * x;
    return std::all_of(pixel, pixel + 3, [](std::uint8_t part) { return part >= kAlmostWhite; });
}

// Nothing is lost at the edges of the paper.
bool IsBareBeside(const CRV_Bounds& printable, const CRV_Image& sheet) {
    const auto is_beside = [](int dot, double from, double to) {
        // Only dots wholly outside count. With a printable range from 0.25 to 8.25 inches, which
        // is 12.5 to 412.5 dots, dots 11 and 413 are outside, while 12 and 412 lie across the
        // border and are passed over.
        return dot + 1 <= from * kDots || dot >= to * kDots;
    };
    for (int y = 0; y < sheet.height; ++y) {
        const bool row_beside = is_beside(y, printable.min_y, printable.max_y);
        for (int x = 0; x < sheet.width; ++x)
            if ((row_beside || is_beside(x, printable.min_x, printable.max_x)) &&
                !IsBare(sheet, x, y))
                return false;
    }
    return true;
}

// Machines with marks at the edges of the material find them only where nothing else is printed.
bool AreOnBarePaper(const CRV_VexoRegMarks& marks, const CRV_VexoDocument& document,
                    const CRV_Image& sheet) {
    // Half a dot, or 0.01 inch, so that a straight walk across a dot looks at it about twice.
    constexpr double kStep = 0.5 / kDots;  // inches
    PrintedPicture picture;
    picture.turned = document.orientation != MatOrientation::Vertical;
    picture.height = DocumentGetMatExtent(document).height;
    picture.units_x = picture.units_y = kDots;
    const auto is_bare = [&](CRV_Point place) {
        // The marks are in inches, and PositionOf takes internal units. What it gives are dots of
        // the sheet, as units_x and units_y are kDots.
        const CRV_Point at = picture.PositionOf(place * InternalUnitsPerInch);
        return IsBare(sheet, static_cast<int>(at.x), static_cast<int>(at.y));
    };
    const auto is_line_bare = [&](const std::vector<CRV_Point>& line) {
        for (std::size_t i = 1; i < line.size(); ++i) {
            const CRV_Point way = line[i] - line[i - 1];
            const double length = VectorLength(way);
            for (double along = 0; along <= length; along += kStep)
                if (!is_bare(line[i - 1] + way * (along / length))) return false;
        }
        return true;
    };
    return std::ranges::all_of(marks.GetMarks(), [&](const CRV_VexoRegMarks::Mark& mark) {
        return std::ranges::all_of(mark.lines, is_line_bare) && is_line_bare(mark.filled);
    });
}

bool PrintsAnyway(const PrintRequest& request, int caption, int problem) {
    return MessageBoxFromResources(request.owner, MB_YESNO | MB_ICONEXCLAMATION, caption,
                                   problem) == IDYES;
}

// The printer can print all of the page, and the marks can be found, or the user doesn't mind.
bool ConfirmSheet(const PrintRequest& request, const CRV_VexoRegMarks* marks, bool outlines_only) {
    const SizeInches mat = DocumentGetMatSizeOriented(request.document);
    const CRV_Image sheet = DrawSheet(request.document, outlines_only);
    // The marks must lie on the mat and, where the paper is known, in its printable part as well.
    // Without known paper the page counts as fitting.
    bool have_room = marks == nullptr || marks->AreInside({0, 0, mat.width, mat.height});
    bool fits = true;
    if (const std::optional<PrinterPaper>& paper = request.printer.GetPaper()) {
        const CRV_Bounds printable{paper->left, paper->top, paper->width - paper->right,
                                   paper->height - paper->bottom};
        // The marks have their places on the mat, so the printable part is carried over to it;
        // IsBareBeside takes it as it is.
        have_room = have_room && (marks == nullptr ||
                                  marks->AreInside(GetPlaceOnMat(request.document, printable)));
        fits = IsBareBeside(printable, sheet);
    }
    if (!have_room) {
        // It tells of the paper, too.
        if (!CRV_VexoRegMarksOutBoundsDialog().Ask(request.owner)) return false;
    } else if (!fits && !PrintsAnyway(request, TextId::Print, TextId::PageBeyondPaper)) {
        return false;
    }
    // A yes to the questions above doesn't settle this one: a mark can have room and still be
    // printed over.
    return marks == nullptr || AreOnBarePaper(*marks, request.document, sheet) ||
           PrintsAnyway(request, TextId::PrintedSheet, TextId::MarksCovered);
}

std::string GetJobName(const std::string& project_path) {
    constexpr std::size_t kLongest = 64;
    std::string name = project_path.empty() ? "Untitled" : PathGetFileName(project_path);
    if (name.size() <= kLongest) return name;
    // name[end] is the first byte to go. If it continues a UTF-8 character, the cut moves back to
    // where that character starts: one in bytes 63 and 64 goes as a whole, and 63 bytes stay.
    std::size_t end = kLongest;
    while (end > 0 && (name[end] & 0xC0) == 0x80) --end;  // within a character
    name.resize(end);
    return name;
}

bool Print(PrintJob& job, const PrintRequest& request, const PageRenderOptions& options,
           bool& has_all_pictures) {
    const WaitCursor cursor;
    if (!job.Start(GetJobName(request.project_path))) return false;
    cairo_surface_t* const paper = job.StartPage();
    if (paper == nullptr) return false;
    {
        // The inner block ends the life of this surface before EndPage is called for the page it
        // draws on.
        CRV_DrawSurface sheet;
        if (!DrawSurfaceCreateOver(sheet, paper, cairo_image_surface_get_width(paper),
                                   cairo_image_surface_get_height(paper)))
            return false;
        has_all_pictures =
            RenderPageOnSheet(sheet, request.document, *request.document.current_page, options);
    }
    // When pictures are missing, neither EndPage nor End is called.
    return has_all_pictures && job.EndPage() && job.End();
}

}  // namespace

void CRV_Printer::UseDefaultPrinter() {
    // Set first, so that a system without a default printer isn't asked again at each call.
    known_ = true;
    const std::string name = GetDefaultPrinter();
    if (!name.empty() && GetPrinterMode(name, mode_)) ReadPrinterMetrics();
}

void CRV_Printer::ReadPrinterMetrics() {
    PrinterPaper paper;
    // A failed reading then leaves no paper, instead of that of an earlier mode.
    paper_.reset();
    if (GetPrinterPaper(mode_, paper)) paper_ = paper;
}

const std::optional<PrinterPaper>& CRV_Printer::GetPaper() {
    if (!known_) UseDefaultPrinter();
    return paper_;
}

const DEVMODE& CRV_Printer::GetMode() {
    if (!known_) UseDefaultPrinter();
    return mode_;
}

void CRV_Printer::SetMode(const DEVMODE& mode) {
    known_ = true;
    mode_ = mode;
    mode_.dmCopies = 1;  // the number was meant for one page
    ReadPrinterMetrics();
}

void CRV_Printer::SelectPrinter(WindowRef owner) {
    PRINTDLG request;
    request.hwndOwner = owner;
    request.Flags = PD_PRINTSETUP;
    request.mode = GetMode();
    // A cancelled dialog leaves the chosen printer as it was.
    if (PrintDlg(request)) SetMode(request.mode);
}

bool PrintPageWithDialog(const PrintRequest& request) {
    const std::optional<CRV_VexoRegMarks> marks = GetMarks(request.document);
    PRINTDLG dialog;
    dialog.hwndOwner = request.owner;
    dialog.Flags =
        PD_RETURNDC | PD_ENABLEPRINTHOOK | PD_USEDEVMODECOPIESANDCOLLATE | PD_HIDEPRINTTOFILE;
    dialog.mode = request.printer.GetMode();
    constexpr double kTenthsPerInch = 254;  // of a millimetre
    const SizeInches material = DocumentGetMaterialSize(request.document);
    // A width of 8.5 inches becomes 2159.
    dialog.material_width = static_cast<int>(std::lround(material.width * kTenthsPerInch));
    dialog.material_length = static_cast<int>(std::lround(material.height * kTenthsPerInch));
    dialog.options = {{"Print outlines only", kOutlinesOnly, false}};
    const bool offers_marks = marks && !request.needs_marks;
    if (offers_marks)
        dialog.options.push_back({"Print registration marks", kMarks, GetRegMarkSettings().show});
    if (!PrintDlg(dialog)) return false;
    PrintJob job(dialog);
    // Kept from here on, even if the user turns down one of the questions in ConfirmSheet. Only
    // the stored mode is set back to one copy; the dialog's own is left alone.
    request.printer.SetMode(dialog.mode);
    if (offers_marks) ShowRegMarks(dialog.options[1].checked);

    PageRenderOptions options;
    options.printing = true;
    options.outlines_only = dialog.options[0].checked;
    // back() is the option for the marks here: it is read only when there are marks and the
    // request doesn't need them, which is just when offers_marks added it.
    options.show_registration_marks =
        marks && (request.needs_marks || dialog.options.back().checked);
    if (!ConfirmSheet(request, options.show_registration_marks ? &*marks : nullptr,
                      options.outlines_only))
        return false;
    // Stays true if Print fails before the page is rendered, so that the message then speaks of
    // the page and not of its pictures.
    bool has_all_pictures = true;
    if (Print(job, request, options, has_all_pictures)) return true;
    ErrorBoxFromResources(request.owner, TextId::Error,
                          has_all_pictures ? TextId::PageNotPrinted : TextId::PicturesNotPrinted);
    return false;
}
