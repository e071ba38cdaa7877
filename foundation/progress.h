#pragma once

#include <atomic>
#include <string>

// What a long operation tells the user, and how it learns that the user wants it to pause or stop.
// The operation and the dialog that shows it run on different threads; the flags are all they
// share. The progress dialog overrides what it shows; here everything that shows does nothing.
class CRV_VexoProgress {
public:
    virtual ~CRV_VexoProgress() = default;

    // Makes the object ready for the next job.
    virtual void Reset();

    virtual void SetStatusTextId(int text_id) { (void)text_id; }
    virtual void SetStatusText(const std::string& text) { (void)text; }
    virtual void SetRange(int lowest, int highest) { (void)lowest, (void)highest; }
    [[nodiscard]] virtual int GetPosition() const { return 0; }
    virtual void SetPosition(int position) { (void)position; }
    virtual void StepBy(int count) { (void)count; }

    virtual void SetCancelled(bool value) { cancelled = value; }
    virtual void SetCancelAllowed(bool value) { cancel_allowed = value; }
    virtual void SetPauseAllowed(bool value) { pause_allowed = value; }
    virtual void SetOptionA(bool value) { option_a = value; }
    virtual void SetOptionB(bool value) { option_b = value; }
    // For machines that can't pause.
    virtual void HidePause();

    // Asks the user to put the pen into the machine; comes back when the user has answered.
    virtual void AskInsertPen(int pen) { (void)pen; }
    // The job is over.
    virtual void Finish() {}
    // The machine has followed the user's last Pause or Resume.
    virtual void ConfirmPause() {}

    std::atomic<bool> cancelled = false;
    std::atomic<bool> paused = false;
    std::atomic<bool> done = false;
    std::atomic<bool> cancel_allowed = false;
    std::atomic<bool> pause_allowed = false;
    std::atomic<bool> option_a = false;
    std::atomic<bool> option_b = false;
    std::atomic<bool> pause_pending = false;
    std::atomic<bool> pause_hidden = false;
};
