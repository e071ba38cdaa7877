#pragma once

#include <mutex>
#include <string>

#include "cutdialogs/cut_job_thread.h"
#include "foundation/progress.h"
#include "toolkit/controls/buttons.h"
#include "toolkit/controls/slider.h"
#include "toolkit/controls/static_texts.h"
#include "toolkit/windows/form.h"

// What the cutting thread has told about its work; the dialog looks at it from time to time.
class CutProgress : public CRV_VexoProgress {
public:
    struct State {
        int text_id = 0;
        std::string text;  // where there is no number
        int lowest = 0, highest = 100, position = 0;
    };
    [[nodiscard]] State GetState() const;

    void SetStatusTextId(int text_id) override;
    void SetStatusText(const std::string& text) override;
    void SetRange(int lowest, int highest) override;
    [[nodiscard]] int GetPosition() const override;
    void SetPosition(int position) override;
    void StepBy(int count) override;
    void ConfirmPause() override { pause_pending = false; }

private:
    mutable std::mutex mutex_;
    State state_;
};

// Shows how the machine gets its job, with Cancel, and with Pause while the machine can. Ends when
// the thread has ended, which is soon after Cancel.
class CRV_VexoProgressDialog : public Form {
public:
    static constexpr int kTemplate = 591;

    explicit CRV_VexoProgressDialog(CutJobBlock& job) : Form(kTemplate), job_(job) {}

    // IDCANCEL when the user has stopped the work.
    std::intptr_t Run(const std::string& title, WindowRef owner);

protected:
    bool OnInitDialog() override;
    bool OnChosen(int command) override;

private:
    void ShowProgress();
    void ShowText(const std::string& text);
    void EndWhenDone();
    void Cancel();
    void TogglePause();

    CutJobBlock& job_;
    CutProgress progress_;
    std::string title_;
    std::string shown_text_;
    CRV_ControlStaticText status_;
    CRV_ControlProgressBar bar_;
    CRV_ControlButton pause_;
    CRV_ControlButton cancel_;
};
