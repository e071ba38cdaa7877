#include "cutdialogs/calibration_dialog.h"

#include "cutter/cutter.h"
#include "cutter/hpgl_device.h"
#include "platform/system/resources.h"
#include "toolkit/text_ids.h"

bool CRV_VexoCalibrationDialog::OnInitDialog() {
    constexpr int kPrintItem = 3673;
    CRV_VexoControllerDialogBase::OnInitDialog();
    SetTitle(LoadString(TextId::Calibrate));
    ShowItem(kPrintItem, false);
    StartAgain();
    return true;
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
    const CRV_IntPoint offset =
        dynamic_cast<const CRV_VexoDeviceHpgl&>(GetDevice()).MeasureLaserOffset();
    CRV_VexoCutterSettings& settings = cutter_.GetSettings();
    settings.laserOffsetX = offset.x;
    settings.laserOffsetY = offset.y;
    Disconnect();
    End(IDOK);
}
