#include "cutdialogs/print_and_cut_dialog.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "cutter/cutter.h"
#include "cutter/hpgl_device.h"
#include "cutter/silhouette_device.h"
#include "document/object/object_defaults.h"
#include "document/project/document.h"
#include "foundation/string_buffer.h"
#include "platform/system/resources.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kPrintItem = 3673;

}  // namespace

CRV_VexoPrintAndCutDialog::CRV_VexoPrintAndCutDialog(const CRV_VexoDocument& document,
                                                     const CRV_VexoCutter& cutter, CutJobBlock& job,
                                                     CutMat& mat,
                                                     std::function<void(WindowRef)> print)
    : CRV_VexoControllerDialogBase(job),
      cutter_(cutter),
      marks_(cutter, document, *document.current_page),
      mat_(mat),
      print_(std::move(print)) {}

bool CRV_VexoPrintAndCutDialog::OnInitDialog() {
    CRV_VexoControllerDialogBase::OnInitDialog();
    Bind(kPrintItem, [this] { print_(window_); });
    StartAgain();
    return true;
}

void CRV_VexoPrintAndCutDialog::StartAgain() {
    step_ = Step::Sheet;
    found_.clear();
    mat_.alignment.reset();
    mat_.marks.reset();
    ShowStep(TextId::PrintSheet, TextId::Next);
    EnableItem(kPrintItem, print_ != nullptr);
    ShowPad(false);
}

void CRV_VexoPrintAndCutDialog::GoOn() {
    switch (step_) {
        case Step::Sheet:
            return FindMarks();
        case Step::Marks:
            return Search();
        case Step::Cut:
            return End(IDOK);
    }
}

void CRV_VexoPrintAndCutDialog::FindMarks() {
    const MarkFinder finder = cutter_.GetMarkFinder();
    if (marks_.GetMarks().empty()) {
        ErrorBoxFromResources(window_, TextId::PrintedSheet, TextId::NothingToCut);
        return;
    }
    if (finder == MarkFinder::Search || finder == MarkFinder::EveryJob)
        mat_.marks = marks_.GetPrintedMarks();
    if (finder == MarkFinder::EveryJob) {
        ShowFound();
        return;
    }
    if (!BeginControl(mat_)) return;
    step_ = Step::Marks;
    EnableItem(kPrintItem, false);
    if (finder == MarkFinder::User) return GoToMark();
    ShowStep(TextId::LetMachineSearch, TextId::FindMarks);
    ShowPad(true);
}

CRV_Point CRV_VexoPrintAndCutDialog::GetExpected(CRV_Point place) const {
    return CutMatMapping(cutter_, mat_).MapPoint(place * InternalUnitsPerInch);
}

void CRV_VexoPrintAndCutDialog::GoToMark() {
    constexpr int kSteps[] = {TextId::FindFirstMark, TextId::FindSecondMark, TextId::FindThirdMark};
    const std::size_t next = found_.size();
    const auto mark = std::ranges::find(marks_.GetMarks(), std::to_string(next + 1),
                                        &CRV_VexoRegMarks::Mark::label);
    const CRV_Point place = GetExpected(mark->place);
    auto& device = dynamic_cast<CRV_VexoDeviceHpgl&>(GetDevice());
    device.MoveLaserTo(static_cast<int>(std::lround(place.x)),
                       static_cast<int>(std::lround(place.y)));
    // A full sheet ends before the numbers.
    const int corner = mat_.upright ? TextId::TopLeft : TextId::BottomLeft;
    ShowStep(FormatText(LoadString(kSteps[next]).c_str(), LoadString(corner).c_str()), 0);
    ShowPad(true, Centre::Laser);
}

void CRV_VexoPrintAndCutDialog::OnPlace() {
    constexpr std::size_t kMarks = 3;
    if (step_ != Step::Marks || cutter_.GetMarkFinder() != MarkFinder::User) return;
    found_.push_back(dynamic_cast<const CRV_VexoDeviceHpgl&>(GetDevice()).GetLaserPlace());
    if (found_.size() == kMarks) {
        const std::optional<RegMarkCorrection> sheet =
            marks_.ComputeAlignment(cutter_, CRV_VexoRegMarks::FromLabelled(found_, mat_.upright));
        if (!sheet) ErrorBoxFromResources(window_, TextId::PrintedSheet, TextId::MarksDontFit);
        const bool fits = sheet && IsOfThisPage(*sheet);
        if (step_ != Step::Marks) return;  // the machine was pulled out meanwhile
        if (fits) {
            mat_.alignment = sheet;
            return ShowFound();
        }
        found_.clear();
    }
    GoToMark();
}

bool CRV_VexoPrintAndCutDialog::IsOfThisPage(const RegMarkCorrection& sheet) {
    // A printer is right to a hundredth, and a mark is found to a millimetre or two.
    constexpr double kMostOfPrinter = 0.015, kMostMissed = 0.06, kMost = 0.1, kPercent = 100;
    const auto get_off = [&](double factor, double side) {
        const double usual = std::clamp(kMostMissed / side, kMostOfPrinter, kMost);
        return std::abs(factor - 1) <= usual ? 0 : factor - 1;
    };
    const CRV_Bounds& corners = marks_.GetPrintedMarks().corners;
    const double off_x = get_off(sheet.factorX, corners.Width());
    const double off_y = get_off(sheet.factorY, corners.Height());
    const double off = std::abs(off_x) > std::abs(off_y) ? off_x : off_y;
    if (off == 0) return true;
    const double percent = std::abs(off) * kPercent;
    const std::string way = LoadString(off < 0 ? TextId::MarksCloser : TextId::MarksFurther);
    if (std::abs(off) <= kMost)
        return MessageBoxFromResources(window_, MB_YESNO | MB_ICONEXCLAMATION, TextId::PrintedSheet,
                                       TextId::MarksStandOtherwise, percent, way.c_str()) == IDYES;
    ErrorBoxFromResources(window_, TextId::PrintedSheet, TextId::MarksOfAnotherPage, percent,
                          way.c_str());
    return false;
}

void CRV_VexoPrintAndCutDialog::Search() {
    FoundMarks found;
    const Work work = LetWork(TextId::FindMarks, [&](CRV_VexoProgress& progress) {
        if (auto* const silhouette = dynamic_cast<CRV_VexoDeviceSilhouette*>(&GetDevice()))
            return silhouette->SearchRegMarks(&progress);
        auto& device = dynamic_cast<CRV_VexoDeviceHpgl&>(GetDevice());
        return device.ScanRegMarks(marks_.GetPrintedMarks(), found, &progress);
    });
    if (work == Work::Stopped) return;
    if (work == Work::Done && cutter_.GetMarkFinder() == MarkFinder::Scan) {
        const auto sheet = marks_.ComputeAlignment(cutter_, found);
        if (sheet && (!IsOfThisPage(*sheet) || step_ != Step::Marks)) return;
        mat_.alignment = sheet;
    }
    if (work == Work::Done && mat_.IsPrinted()) return ShowFound();
    ErrorBoxFromResources(window_, TextId::PrintedSheet, TextId::NoRegistrationMarks);
}

void CRV_VexoPrintAndCutDialog::ShowFound() {
    const bool searches_yet = cutter_.GetMarkFinder() == MarkFinder::EveryJob;
    EndControl();
    step_ = Step::Cut;
    ShowPad(false);
    ShowStep(searches_yet ? TextId::CutFindsMarks : TextId::MarksFound, TextId::CutNow);
}
