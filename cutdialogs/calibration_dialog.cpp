#include "cutdialogs/calibration_dialog.h"

#include "cutter/cutter.h"
#include "cutter/hpgl_device.h"
#include "foundation/string_buffer.h"
#include "platform/system/resources.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kPrintItem = 3673, kOffsetsItem = 3674, kFactoryItem = 3675;

}  // namespace

bool CRV_VexoCalibrationDialog::OnInitDialog() {
    CRV_VexoControllerDialogBase::OnInitDialog();
    SetTitle(LoadString(TextId::Calibrate));
    ShowItem(kPrintItem, false);
    ShowItem(kFactoryItem, true);
    Bind(kFactoryItem, [this] {
        const CRV_VexoCutterSettings& settings = cutter_.GetSettings();
        Finish({settings.defaultLaserOffsetX, settings.defaultLaserOffsetY});
    });
    ShowOffsets();
    StartAgain();
    return true;
}

void CRV_VexoCalibrationDialog::ShowOffsets() {
    const CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    const auto length = [&](int steps) {
        return settings.FromSteps(steps, CutterUnit::Millimetres);
    };
    SetItemText(
        kOffsetsItem,
        FormatText(LoadString(TextId::PointerOffsets).c_str(), length(settings.laserOffsetX),
                   length(settings.laserOffsetY), length(settings.defaultLaserOffsetX),
                   length(settings.defaultLaserOffsetY)));
    ShowItem(kOffsetsItem, true);
    EnableItem(kFactoryItem, settings.laserOffsetX != settings.defaultLaserOffsetX ||
                                 settings.laserOffsetY != settings.defaultLaserOffsetY);
}

void CRV_VexoCalibrationDialog::StartAgain() {
    step_ = Step::Material;
    ShowStep(TextId::LoadMaterialForCross, TextId::Next);
    ShowPad(false);
}

void CRV_VexoCalibrationDialog::GoOn() {
    if (step_ == Step::Material) {
        if (!BeginControl(mat_)) return;
        step_ = Step::Cross;
        ShowStep(TextId::LeadBladeToFreePlace, TextId::CutCross);
        return ShowPad(true, Centre::Blade);
    }
    const auto cut = [this](CRV_VexoProgress& progress) {
        return GetDevice().CutCalibrationCross(&progress);
    };
    if (step_ != Step::Cross || LetWork(TextId::CutCross, cut) != Work::Done) return;
    step_ = Step::Pointer;
    auto& device = dynamic_cast<CRV_VexoDeviceHpgl&>(GetDevice());
    device.MoveLaserTo(device.crossX, device.crossY);
    ShowStep(TextId::LeadPointerToCross, 0);
    ShowPad(true, Centre::Laser);
}

void CRV_VexoCalibrationDialog::OnPlace() {
    if (step_ == Step::Cross) return GoOn();
    if (step_ != Step::Pointer) return;
    Finish(dynamic_cast<const CRV_VexoDeviceHpgl&>(GetDevice()).MeasureLaserOffset());
}

void CRV_VexoCalibrationDialog::Finish(CRV_IntPoint offset) {
    CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    settings.laserOffsetX = offset.x;
    settings.laserOffsetY = offset.y;
    Disconnect();
    End(IDOK);
}
