#include "cutdialogs/controller_dialog.h"

#include "cutdialogs/cut_outcome.h"
#include "cutdialogs/progress_dialog.h"
#include "cutter/hpgl_device.h"
#include "foundation/string_buffer.h"
#include "platform/system/resources.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kPadItem = 1461, kTextItem = 3671, kPositionItem = 3672;

}  // namespace

bool CRV_VexoControllerDialogBase::OnInitDialog() {
    Bind(pad_, kPadItem);
    Bind(next_, IDOK);
    ShowPad(false);
    return true;
}

bool CRV_VexoControllerDialogBase::OnDestroy() {
    EndControl();
    return Form::OnDestroy();
}

bool CRV_VexoControllerDialogBase::OnChosen(int command) {
    if (command == IDOK && can_go_on_) GoOn();
    if (command == IDCANCEL) {
        Disconnect();
        End(IDCANCEL);
    }
    return command == IDOK || command == IDCANCEL;
}

void CRV_VexoControllerDialogBase::ShowStep(int text, int button) {
    ShowStep(LoadString(text), button);
}

void CRV_VexoControllerDialogBase::ShowStep(const std::string& text, int button) {
    SetItemText(kTextItem, text);
    if (button != 0) SetItemText(IDOK, LoadString(button));
    can_go_on_ = button != 0;
    EnableItem(IDOK, can_go_on_);
}

void CRV_VexoControllerDialogBase::ShowPad(bool enabled, Centre centre) {
    pad_.SetCentre(centre);
    pad_.SetEnabled(enabled);
    if (enabled) GoToItem(kPadItem);
    ShowBladePosition();
}

void CRV_VexoControllerDialogBase::ShowBladePosition() {
    const auto* const device = dynamic_cast<const CRV_VexoDeviceHpgl*>(job_.device.get());
    if (device == nullptr || !head_) return SetItemText(kPositionItem, "");
    const double steps = device->GetStepsPerInch();
    SetItemText(kPositionItem,
                FormatText("(%.2f, %.2f)", device->headX / steps, device->headY / steps));
}

bool CRV_VexoControllerDialogBase::BeginControl(const CutMat& mat) {
    const WaitCursor cursor;
    CRV_VexoDevice& device = GetDevice();
    device.errorCode = CutError::None;
    if (device.Connect(mat, nullptr)) {
        head_ = TakeHead(device);
        KeepListening();
    }
    return CheckMachine();
}

void CRV_VexoControllerDialogBase::KeepListening() {
    constexpr int kEvery = 2000;
    StartTimer(kEvery, [this] {
        GetDevice().SendTerminator();
        CheckMachine();
    });
}

void CRV_VexoControllerDialogBase::EndControl() {
    if (!head_) return;
    const WaitCursor cursor;
    StopTimer();
    head_.reset();
}

void CRV_VexoControllerDialogBase::Disconnect() {
    EndControl();
    if (GetDevice().connected) GetDevice().Close();
}

CRV_VexoControllerDialogBase::Work CRV_VexoControllerDialogBase::LetWork(
    int title, const std::function<bool(CRV_VexoProgress&)>& work) {
    StopTimer();
    job_.work = work;
    const bool stopped = CRV_VexoProgressDialog(job_).Run(LoadString(title), window_) == IDCANCEL;
    KeepListening();
    if (!CheckMachine() || stopped) return Work::Stopped;
    return job_.succeeded ? Work::Done : Work::Failed;
}

bool CRV_VexoControllerDialogBase::CheckMachine() {
    const CutError error = GetDevice().errorCode;
    if (error == CutError::None) return true;
    Disconnect();
    ShowCutOutcome(window_, {false, false, error});
    StartAgain();
    return false;
}

void CRV_VexoControllerDialogBase::Jog(JogDirection direction, int step) {
    if (!head_) return;
    head_->Jog(direction, step);
    ShowBladePosition();
    CheckMachine();
}

void CRV_VexoControllerDialogBase::StopJog() {
    if (head_) head_->Stop();
}

void CRV_VexoControllerDialogBase::TakePlace() {
    if (head_) OnPlace();
}
