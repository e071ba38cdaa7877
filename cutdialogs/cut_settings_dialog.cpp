#include "cutdialogs/cut_settings_dialog.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <iterator>

#include "cutdialogs/calibration_dialog.h"
#include "cutdialogs/cut_outcome.h"
#include "cutdialogs/cutting_order_dialog.h"
#include "cutdialogs/progress_dialog.h"
#include "cutter/com_port.h"
#include "cutter/craftwell_settings.h"
#include "cutter/crossing_letters.h"
#include "document/project/document.h"
#include "document/project/ruler_units.h"
#include "foundation/string_buffer.h"
#include "platform/system/resources.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "toolkit/windows/ok_cancel_dialog.h"

namespace {

enum Item : int {
    kVerticalBarItem = 1502,
    kHorizontalBarItem = 1503,
    kPreviewItem = 3609,
    kZoomInItem = 3610,
    kZoomOutItem = 3611,
    kGroupsItem = 3612,
    kSendsSpeedItem = 3613,
    kToolItem = 3614,
    kPlaceItem = 3615,
    kBladeOffsetItem = 3616,
    kOvercutItem = 3617,
    kPortItem = 3618,
    kBaudRateItem = 3619,
    kTestItem = 3620,
    kPlaceLabel = 3621,
    kBaudRateLabel = 3622,
    kShiftXLabel = 3623,
    kShiftXItem = 3624,
    kShiftYLabel = 3625,
    kShiftYItem = 3626,
    kShiftUnit = 3627,
    kLanguageLabel = 3628,
    kLanguageItem = 3629,
    kPaperLabel = 3634,
    kPaperItem = 3635,
    kPrintAndCutItem = 3636,
    kCalibrateItem = 3637,
    kOrderItem = 3638,
    kPassesItem = 3639,
    kMaterialNote = 3640,
    kCopiesNote = 3644,
    kToolNote = 3645,
    kPlaceNote = 3646,
    kSidesNote = 3647,
    kBorderNote = 3648,
    kWeldNote = 3649,
    kLongSideNote = 3650,
    kLettersNote = 3653,
};

constexpr std::uint32_t kBaudRates[] = {9600, 14400, 19200, 28800, 38400, 57600};
constexpr double kLengthStep = 0.05;  // mm, as the ranges
constexpr RangeBox::Range kBladeOffsets{0, 5, kLengthStep}, kOvercuts{0, 10, kLengthStep};
constexpr RangeBox::Range kPasses{
    .least = 1, .most = CRV_VexoCutterSettings::kMostPasses, .decimals = 0};
constexpr double kZoomStep = 0.1;

class CRV_VexoTestConnectionDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 553;
    CRV_VexoTestConnectionDialog() : CRV_OkCancelDialog(kTemplate) {}
};

class CRV_VexoTestCutDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 594;
    CRV_VexoTestCutDialog() : CRV_OkCancelDialog(kTemplate) {}
};

// The length that the machine can keep to.
double OnWholeSteps(const CRV_VexoCutterSettings& settings, const RangeBox& millimetres) {
    const double steps = settings.ToSteps(millimetres.GetNumber(), CutterUnit::Millimetres);
    return settings.FromSteps(std::round(steps), CutterUnit::Millimetres);
}

double InUnitsOf(const CRV_VexoDocument& document, double inches) {
    // Sheets are cut to the millimetre.
    const double millimetres = std::round(inches * UnitsPerInch(MatUnits::Millimetres));
    return document.units == MatUnits::Inches        ? inches
           : document.units == MatUnits::Centimetres ? millimetres / 10
                                                     : millimetres;
}

const char* UnitOf(const CRV_VexoDocument& document) {
    return document.units == MatUnits::Inches ? "inches" : UnitName(document.units);
}

// As "210 x 297 mm".
std::string MaterialSizeText(const CRV_VexoDocument& document) {
    const SizeInches size = DocumentGetMaterialSizeOriented(document);
    return FormatText("%g x %g %s", InUnitsOf(document, size.width),
                      InUnitsOf(document, size.height), UnitOf(document));
}

// A pen that was chosen for the stroke is meant to draw.
bool IsCutInsteadOfDrawn(const CRV_VexoObject* outline) {
    const ObjectAppearance& look = outline->appearance;
    return look.cutdraw_type == CutDrawType::Cut && look.stroke_type == StrokeType::Pen;
}

template <class Dialog>
bool IsConfirmed(WindowRef owner) {
    Dialog dialog;
    return dialog.Run(owner) == IDOK;
}

}  // namespace

CRV_VexoCutSettingsDialog::CRV_VexoCutSettingsDialog(CRV_VexoDocument& document,
                                                     CRV_VexoCutter& cutter, CutJobBlock& block,
                                                     CutPlan& plan)
    : Form(kTemplate),
      document_(document),
      cutter_(cutter),
      choices_(cutter.brand.choices),
      block_(block),
      plan_(plan),
      put_settings_back_(cutter.KeepSettings()),
      preview_(document),
      presets_(cutter) {}

bool CRV_VexoCutSettingsDialog::OnInitDialog() {
    Bind(horizontal_bar_, kHorizontalBarItem);
    Bind(vertical_bar_, kVerticalBarItem);
    Bind(preview_, kPreviewItem);
    Bind(kZoomInItem, [this] { preview_.ZoomBy(kZoomStep); });
    Bind(kZoomOutItem, [this] { preview_.ZoomBy(-kZoomStep); });
    Bind(groups_, kGroupsItem, [this] {
        if (groups_.ReadBoxes(plan_.groups)) ShowPreview();
    });
    Bind(sends_speed_, kSendsSpeedItem);
    Bind(tool_, kToolItem, [this] { TakeTool(); });
    Bind(tool_note_, kToolNote);
    Bind(place_, kPlaceItem, [this] { ShowPreview(); });
    Bind(place_note_, kPlaceNote);
    Bind(blade_offset_, kBladeOffsetItem);
    Bind(overcut_, kOvercutItem);
    Bind(passes_, kPassesItem);
    Bind(port_, kPortItem);
    Bind(baud_rate_, kBaudRateItem);
    Bind(kOrderItem, [this] { ShowOrder(); });
    Bind(test_, kTestItem, [this] { TestConnection(); });
    Bind(kPrintAndCutItem, [this] { Confirm(true); });
    Bind(kCalibrateItem, [this] { Calibrate(); });
    Bind(language_, kLanguageItem);
    Bind(paper_, kPaperItem);
    Bind(shift_x_, kShiftXItem);
    Bind(shift_y_, kShiftYItem);
    SetTitle(LoadString(TextId::CutWith) + cutter_.GetMachineDisplayName());

    preview_.SetScrollBars(horizontal_bar_, vertical_bar_);
    if (plan_.clipped) ShowMaterialNote();
    ShowLongSideNote();
    if (FindRepeatedLines(plan_, plan_.groups.GetEnabledObjects()).count > 0)
        ShowNote(copies_note_, kCopiesNote, {&groups_});
    if (CountSharedSides(plan_, plan_.groups.GetEnabledObjects()) > 0)
        ShowNote(sides_note_, kSidesNote, {&groups_});
    if (CountLinesWithoutBorder(plan_) > 0) ShowNote(border_note_, kBorderNote, {&groups_});
    if (plan_.swallowed > 0) ShowNote(weld_note_, kWeldNote, {&groups_});
    if (AreLettersCutThrough(plan_.groups.GetEnabledObjects()))
        ShowNote(letters_note_, kLettersNote, {&preview_, &vertical_bar_});
    ShowTool();
    LeaveOutDrawn();
    groups_.ShowGroups(plan_.groups);
    presets_.BindTo(*this, [this](const auto& left) { ChangeTimes(left); });
    ShowMachine();
    ShowOwnFields();
    ShowPreview();
    // Not the list of materials: a letter that comes late would choose another one.
    preview_.TakeFocus();
    return true;
}

void CRV_VexoCutSettingsDialog::ShowMaterialNote() {
    const SizeInches material = DocumentGetMaterialSizeOriented(document_);
    const SizeInches mat = DocumentGetMatSizeOriented(document_);
    // Whole shapes beside the mat were put aside.
    const bool on_all_of_mat = material.width >= mat.width && material.height >= mat.height;
    if (on_all_of_mat && !plan_.cut_off) return;
    ShowNote(material_note_, kMaterialNote, {&preview_, &vertical_bar_});
    material_note_.SetText(FormatText(LoadString(TextId::BeyondMaterial).c_str(),
                                      MaterialSizeText(document_).c_str()));
}

void CRV_VexoCutSettingsDialog::ShowLongSideNote() {
    constexpr double kWidest = 25;  // inches, of mats and of the usual rolls
    const SizeInches mat = DocumentGetMatSize(document_);
    if (mat.height <= kWidest || mat.width > kWidest) return;
    ShowNote(long_side_note_, kLongSideNote, {&preview_, &vertical_bar_});
    const std::string side =
        FormatText("%g %s", InUnitsOf(document_, mat.height), UnitOf(document_));
    long_side_note_.SetText(FormatText(LoadString(TextId::LongSideFirst).c_str(), side.c_str()));
}

void CRV_VexoCutSettingsDialog::ShowNote(CRV_ControlStaticText& note, int item,
                                         std::initializer_list<CRV_Control*> below) {
    Bind(note, item);
    note.SetY((*below.begin())->GetY());
    note.Show(true);
    const int room = note.GetHeight();
    for (CRV_Control* const control : below) {
        control->SetY(control->GetY() + room);
        control->SetHeight(control->GetHeight() - room);
    }
}

void CRV_VexoCutSettingsDialog::ShowLineNotes() {
    CutObjectList cut = plan_.groups.GetEnabledObjects();
    std::erase_if(cut, [this](const CRV_VexoObject* object) { return !Cuts(IsDrawn(object)); });
    const auto show = [](CRV_ControlStaticText& note, int count, int one, int several) {
        note.SetText(count > 0 ? FormatText(LoadString(count == 1 ? one : several).c_str(), count)
                               : "");
    };
    if (copies_note_.GetHandle() != nullptr)
        show(copies_note_, FindRepeatedLines(plan_, cut).count, TextId::LineOnAnother,
             TextId::LinesOnOthers);
    if (sides_note_.GetHandle() != nullptr)
        show(sides_note_, CountSharedSides(plan_, cut), TextId::SideCutTwice,
             TextId::SidesCutTwice);
    if (border_note_.GetHandle() != nullptr)
        show(border_note_, Cuts(false) ? CountLinesWithoutBorder(plan_) : 0,
             TextId::LineWithoutBorder, TextId::LinesWithoutBorder);
    if (weld_note_.GetHandle() != nullptr)
        show(weld_note_, plan_.swallowed, TextId::ShapeSwallowed, TextId::ShapesSwallowed);
    if (letters_note_.GetHandle() != nullptr)
        letters_note_.SetText(AreLettersCutThrough(cut) ? LoadString(TextId::LettersCross) : "");
}

bool CRV_VexoCutSettingsDialog::Cuts(bool drawn) const {
    return cutter_.Cuts(tool_.GetSelectedItem(), drawn ? CutDrawType::Draw : CutDrawType::Cut);
}

void CRV_VexoCutSettingsDialog::TakeTool() {
    if (Cuts(true) != leaves_out_drawn_) {
        LeaveOutDrawn();
        groups_.ShowBoxes(plan_.groups);
    }
    ShowPreview();
}

void CRV_VexoCutSettingsDialog::LeaveOutDrawn() {
    std::vector<CRV_VexoCutColorGroup>& groups = plan_.groups.groups;
    leaves_out_drawn_ = Cuts(true);
    if (std::ranges::all_of(groups, &CRV_VexoCutColorGroup::is_drawn)) return;
    for (CRV_VexoCutColorGroup& group : groups)
        if (group.is_drawn) group.enabled = !leaves_out_drawn_;
}

void CRV_VexoCutSettingsDialog::ShowToolNote() {
    const CutObjectList chosen = plan_.groups.GetEnabledObjects();
    const auto mistakes = [&](bool drawn) {
        return Cuts(drawn) == drawn && std::ranges::any_of(chosen, [&](auto* outline) {
                   return IsDrawn(outline) == drawn;
               });
    };
    const bool cuts_pens = Cuts(false) && std::ranges::any_of(chosen, IsCutInsteadOfDrawn);
    tool_note_.SetText(mistakes(true) || cuts_pens ? LoadString(TextId::BladeCutsDrawn)
                       : mistakes(false)           ? LoadString(TextId::PenDrawsCut)
                                                   : std::string());
}

void CRV_VexoCutSettingsDialog::ShowPlaceNote() {
    const int chosen = plan_.groups.CountEnabledGroups();
    // Lines without a border are only printed then.
    const auto is_cut_later = [](const CRV_VexoCutColorGroup& group) {
        return !group.enabled && !group.lacks_border;
    };
    const bool leaves_out_colors = std::ranges::any_of(plan_.groups.groups, is_cut_later) &&
                                   GetPlacedOutlines(plan_) == plan_.groups.GetEnabledObjects();
    const bool rest_begins_elsewhere =
        choices_.place && static_cast<CutMode>(place_.GetSelectedItem()) == CutMode::Origin &&
        chosen > 0 && (leaves_out_colors || plan_.hides_lines);
    place_note_.SetText(rest_begins_elsewhere ? LoadString(TextId::RestOnSheet) : "");
}

void CRV_VexoCutSettingsDialog::ChangeTimes(const CRV_VexoCutMaterialPreset& left) {
    const CRV_VexoCutMaterialPreset& chosen = cutter_.GetCurrentPreset();
    times_[{left.name, left.locked}] = passes_.GetText();
    const auto known = times_.find({chosen.name, chosen.locked});
    passes_.SetText(known != times_.end() ? known->second : "1");
}

void CRV_VexoCutSettingsDialog::ShowTool() {
    const CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    for (const std::string& tool : cutter_.FillToolList()) tool_.AddItem(tool);
    tool_.SelectItem(cutter_.GetTool());
    place_.AddItemFromResource(TextId::PlaceOnMat);
    place_.AddItemFromResource(TextId::PlaceAtOrigin);
    place_.SelectItem(static_cast<int>(settings.cutMode));
    blade_offset_.ShowNumber(settings.GetBladeOffsetMm(), kBladeOffsets);
    overcut_.ShowNumber(settings.GetOvercutMm(), kOvercuts);
    passes_.ShowNumber(settings.passes, kPasses);
    blade_offset_.Enable(choices_.blade);
    overcut_.Enable(choices_.blade);
    const bool speed_if_wanted = choices_.speed == SpeedChoice::IfWanted;
    sends_speed_.SetChecked(speed_if_wanted ? settings.useSoftwareSpeedForce
                                            : choices_.speed == SpeedChoice::Always);
    sends_speed_.Enable(speed_if_wanted);
    if (speed_if_wanted) AddTip(sends_speed_, TextId::SendSpeedTip);
    place_.Enable(choices_.place);
}

void CRV_VexoCutSettingsDialog::ShowMachine() {
    const CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    ports_ = CRV_FtdiDeviceIO::ListComPorts();
    // The chosen port stays a choice while its cable is out.
    if (settings.port.number != 0) SerialPortListAdd(ports_, settings.port);
    port_.AddItemFromResource(TextId::AutomaticPort);
    port_.SelectItem(0);
    for (const CRV_SerialPortInfo& port : ports_) {
        const int place = port_.AddItem(SerialPortCaption(port));
        if (port.number == settings.port.number) port_.SelectItem(place);
    }
    // Many machines have one speed, whatever is set.
    const std::optional<unsigned> own_rate = cutter_.brand.connection.comLine.baudRate;
    int nearest = 0;
    for (const std::uint32_t rate : kBaudRates) {
        const int place = baud_rate_.AddItem(std::to_string(rate));
        if (rate <= own_rate.value_or(settings.serialParams.baudRate)) nearest = place;
    }
    baud_rate_.SelectItem(nearest);
    port_.Enable(choices_.serialPort);
    baud_rate_.Enable(choices_.serialPort && !own_rate);
    test_.Enable(choices_.test != TestChoice::None);
    const MarkFinder finder = cutter_.GetMarkFinder();
    EnableItem(kPrintAndCutItem, finder != MarkFinder::None);
    EnableItem(kCalibrateItem, finder == MarkFinder::User || finder == MarkFinder::Scan);
    if (choices_.test == TestChoice::Cut) test_.SetTextFromResource(TextId::TestCut);
}

void CRV_VexoCutSettingsDialog::ShowOwnFields() {
    const CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    const auto* const ecraft = dynamic_cast<const CRV_VexoCutterSettings_Craftwell*>(&settings);
    const auto replace = [this](std::initializer_list<int> useless,
                                std::initializer_list<int> own) {
        for (const int item : useless) ShowItem(item, false);
        for (const int item : own) ShowItem(item, true);
    };
    if (choices_.originOffset) {
        constexpr int kFarthest = 500;  // steps
        const auto length = [&](int steps) {
            return settings.FromSteps(steps, CutterUnit::Millimetres);
        };
        const RangeBox::Range shifts{length(-kFarthest), length(kFarthest), kLengthStep};
        shift_x_.ShowNumber(length(settings.originOffsetX), shifts);
        shift_y_.ShowNumber(length(settings.originOffsetY), shifts);
        replace({kPlaceLabel, kPlaceItem},
                {kShiftXLabel, kShiftXItem, kShiftYLabel, kShiftYItem, kShiftUnit});
    }
    if (choices_.language) {
        language_.AddItem("GPGL");
        language_.AddItem("HPGL");
        language_.SelectItem(settings.commandLanguage == CommandLanguage::Hpgl ? 1 : 0);
        replace({kBaudRateLabel, kBaudRateItem}, {kLanguageLabel, kLanguageItem});
    }
    if (ecraft != nullptr) {
        paper_.AddItemFromResource(TextId::PaperTray);
        paper_.AddItemFromResource(TextId::PaperRoll);
        paper_.SelectItem(static_cast<int>(ecraft->paperMode));
        replace({kBaudRateLabel, kBaudRateItem}, {kPaperLabel, kPaperItem});
    }
}

void CRV_VexoCutSettingsDialog::StoreOwnFields() {
    CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    const auto steps = [&settings](const RangeBox& box) {
        return static_cast<std::int32_t>(
            std::lround(settings.ToSteps(box.GetNumber(), CutterUnit::Millimetres)));
    };
    if (choices_.originOffset) {
        settings.originOffsetX = steps(shift_x_);
        settings.originOffsetY = steps(shift_y_);
    }
    if (choices_.language) {
        settings.commandLanguage =
            language_.GetSelectedItem() == 1 ? CommandLanguage::Hpgl : CommandLanguage::Gpgl;
    }
    if (auto* const ecraft = dynamic_cast<CRV_VexoCutterSettings_Craftwell*>(&settings)) {
        ecraft->paperMode = static_cast<PaperMode>(paper_.GetSelectedItem());
    }
}

bool CRV_VexoCutSettingsDialog::CheckNumbers() {
    return (!choices_.originOffset || (shift_x_.Check() && shift_y_.Check())) &&
           blade_offset_.Check() && overcut_.Check() && passes_.Check();
}

void CRV_VexoCutSettingsDialog::ShowPreview() {
    preview_.ShowPlan(plan_, static_cast<CutMode>(std::max(place_.GetSelectedItem(), 0)));
    ShowLineNotes();
    ShowToolNote();
    ShowPlaceNote();
}

void CRV_VexoCutSettingsDialog::StoreSettings() {
    CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    cutter_.SetTool(tool_.GetSelectedItem());
    StoreOwnFields();
    settings.cutMode = static_cast<CutMode>(std::max(place_.GetSelectedItem(), 0));
    settings.SetBladeOffsetMm(OnWholeSteps(settings, blade_offset_));
    settings.SetOvercutMm(OnWholeSteps(settings, overcut_));
    settings.passes = passes_.GetIntValue();
    if (choices_.speed == SpeedChoice::IfWanted) {
        settings.useSoftwareSpeedForce = sends_speed_.IsChecked();
    }
    if (!choices_.serialPort) return;
    const int port = port_.GetSelectedItem();
    settings.SetPort(port > 0 ? ports_[static_cast<std::size_t>(port) - 1] : CRV_SerialPortInfo{});
    const int rate = baud_rate_.GetSelectedItem();
    if (rate >= 0) settings.serialParams.baudRate = kBaudRates[rate];
}

bool CRV_VexoCutSettingsDialog::ReadColors() {
    groups_.ReadBoxes(plan_.groups);
    if (plan_.groups.CountEnabledGroups() > 0) return true;
    if (plan_.clipped && plan_.outlines.empty()) {
        ErrorBoxFromResources(window_, TextId::Error, TextId::AllBeyondMaterial,
                              MaterialSizeText(document_).c_str());
    } else {
        ErrorBoxFromResources(window_, TextId::Error, TextId::NothingToCut);
    }
    return false;
}

void CRV_VexoCutSettingsDialog::ShowOrder() {
    if (!ReadColors()) return;
    // The tool may change the order. It isn't chosen by a look at it.
    const std::function<void()> put_tool_back = cutter_.KeepSettings();
    cutter_.SetTool(tool_.GetSelectedItem());
    CRV_VexoCuttingOrderDialog(*block_.device, plan_, GetCutMat(document_).upright).Run(window_);
    put_tool_back();
}

void CRV_VexoCutSettingsDialog::TestConnection() {
    const bool cuts = choices_.test == TestChoice::Cut;
    if (!CheckNumbers() || !(cuts ? IsConfirmed<CRV_VexoTestCutDialog>(window_)
                                  : IsConfirmed<CRV_VexoTestConnectionDialog>(window_))) {
        return;
    }
    StoreSettings();
    block_.work = [&](CRV_VexoProgress& progress) {
        return block_.device->TestConnection(&progress);
    };
    CRV_VexoProgressDialog progress(block_);
    const int title = cuts ? TextId::TestCut : TextId::TestConnection;
    if (progress.Run(LoadString(title), window_) == IDCANCEL) return;
    if (block_.succeeded) {
        MessageBoxFromResources(window_, MB_ICONINFORMATION, title,
                                cuts ? TextId::CutTested : TextId::ConnectionTested);
    } else {
        ShowCutOutcome(window_, {false, false, block_.device->errorCode});
    }
}

void CRV_VexoCutSettingsDialog::Calibrate() {
    if (!CheckNumbers()) return;
    StoreSettings();
    if (CRV_VexoCalibrationDialog(cutter_, block_, GetCutMat(document_)).Run(window_) == IDOK)
        calibrated_ = true;
}

void CRV_VexoCutSettingsDialog::Confirm(bool for_printed_sheet) {
    if (!CheckNumbers() || !ReadColors()) return;
    StoreSettings();
    confirmed_ = true;
    for_printed_sheet_ = for_printed_sheet;
    End(IDOK);
}

void CRV_VexoCutSettingsDialog::Cancel() {
    CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    // What the calibration has found out stays true.
    const int laser_x = settings.laserOffsetX, laser_y = settings.laserOffsetY;
    put_settings_back_();
    settings.laserOffsetX = laser_x;
    settings.laserOffsetY = laser_y;
    presets_.PutBack();
    End(IDCANCEL);
}

bool CRV_VexoCutSettingsDialog::OnChosen(int command) {
    if (command == IDOK) Confirm(false);
    if (command == IDCANCEL) Cancel();
    return command == IDOK || command == IDCANCEL;
}
