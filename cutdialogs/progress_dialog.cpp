#include "cutdialogs/progress_dialog.h"

#include "platform/system/resources.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kStatusItem = 3641, kBarItem = 3642, kPauseItem = 3643;
constexpr int kLookEvery = 40;  // ms

}  // namespace

CutProgress::State CutProgress::GetState() const {
    const std::lock_guard lock(mutex_);
    return state_;
}

void CutProgress::SetStatusTextId(int text_id) {
    const std::lock_guard lock(mutex_);
    state_.text_id = text_id;
}

void CutProgress::SetStatusText(const std::string& text) {
    const std::lock_guard lock(mutex_);
    state_.text_id = 0;
    state_.text = text;
}

void CutProgress::SetRange(int lowest, int highest) {
    const std::lock_guard lock(mutex_);
    state_.lowest = lowest;
    state_.highest = highest;
}

int CutProgress::GetPosition() const {
    return GetState().position;
}

void CutProgress::SetPosition(int position) {
    const std::lock_guard lock(mutex_);
    state_.position = position;
}

void CutProgress::StepBy(int count) {
    const std::lock_guard lock(mutex_);
    state_.position += count;
}

std::intptr_t CRV_VexoProgressDialog::Run(const std::string& title, WindowRef owner) {
    title_ = title;
    progress_.Reset();
    const std::intptr_t result = Form::Run(owner);
    // Also when the window has ended in another way, nobody goes on while the thread works.
    progress_.cancelled = true;
    JoinCutJobThread(job_);
    job_.work = nullptr;
    return result;
}

bool CRV_VexoProgressDialog::OnInitDialog() {
    Bind(status_, kStatusItem);
    Bind(bar_, kBarItem);
    Bind(pause_, kPauseItem, [this] { TogglePause(); });
    Bind(cancel_, IDCANCEL, [this] { Cancel(); });
    SetTitle(title_);
    StartTimer(kLookEvery, [this] {
        ShowProgress();
        EndWhenDone();
    });
    StartCutJobThread(job_, progress_);
    ShowProgress();
    return true;
}

void CRV_VexoProgressDialog::ShowText(const std::string& text) {
    if (text == shown_text_) return;
    shown_text_ = text;
    status_.SetText(text);
}

void CRV_VexoProgressDialog::ShowProgress() {
    const CutProgress::State state = progress_.GetState();
    bar_.SetRange(state.lowest, state.highest);
    bar_.SetValue(state.position);
    if (progress_.cancelled) {
        ShowText(LoadString(TextId::StoppingMachine));
    } else {
        ShowText(state.text_id != 0 ? LoadString(state.text_id) : state.text);
    }
    const bool can_pause = progress_.pause_allowed && !progress_.pause_hidden;
    if (can_pause != pause_.IsShown()) pause_.Show(can_pause);
    pause_.Enable(!progress_.pause_pending && !progress_.cancelled);
    cancel_.Enable(progress_.cancel_allowed && !progress_.cancelled);
}

void CRV_VexoProgressDialog::EndWhenDone() {
    if (!progress_.done) return;
    StopTimer();
    JoinCutJobThread(job_);
    End(progress_.cancelled ? IDCANCEL : IDOK);
}

void CRV_VexoProgressDialog::Cancel() {
    if (progress_.done || !progress_.cancel_allowed) return;
    progress_.cancelled = true;
    ShowProgress();
}

void CRV_VexoProgressDialog::TogglePause() {
    progress_.pause_pending = true;
    progress_.paused = !progress_.paused;
    pause_.SetTextFromResource(progress_.paused ? TextId::Resume : TextId::Pause);
    ShowProgress();
}

bool CRV_VexoProgressDialog::OnChosen(int) {
    return true;
}
