#pragma once

#include <functional>
#include <memory>

#include "cutdialogs/cut_job_thread.h"
#include "cutdialogs/head_control.h"
#include "toolkit/windows/form.h"

// A wizard in whose steps the user leads the head of the machine: what is to be done, the pad, and
// a button that goes on.
class CRV_VexoControllerDialogBase : public Form, private JogTarget {
public:
    static constexpr int kTemplate = 595;

protected:
    explicit CRV_VexoControllerDialogBase(CutJobBlock& job)
        : Form(kTemplate), pad_(*this), job_(job) {}

    bool OnInitDialog() override;
    bool OnDestroy() override;
    bool OnChosen(int command) override;

    using Centre = CRV_VexoControlBladeMover::Centre;
    // The texts of the step and of its button; without a button only the pad's middle goes on.
    void ShowStep(int text, int button);
    void ShowStep(const std::string& text, int button);
    // What the pad leads; nothing greys it.
    void ShowPad(bool enabled, Centre centre = Centre::Plain);

    // Connects the machine and takes its head. The user is told when that fails.
    [[nodiscard]] bool BeginControl(const CutMat& mat);
    // The head goes home.
    void EndControl();
    // The same, and the machine is free for others.
    void Disconnect();
    enum class Work { Done, Failed, Stopped };
    // Lets the machine do something by itself. It is stopped by the user, or by a trouble that the
    // user has been told.
    [[nodiscard]] Work LetWork(int title, const std::function<bool(CRV_VexoProgress&)>& work);

    // The button was pressed.
    virtual void GoOn() = 0;
    // The middle of the pad was pressed: the head stands where the step wants it.
    virtual void OnPlace() {}
    // The machine is gone.
    virtual void StartAgain() = 0;

    [[nodiscard]] CRV_VexoDevice& GetDevice() const { return *job_.device; }

private:
    void Jog(JogDirection direction, int step) override;
    void StopJog() override;
    void TakePlace() override;
    void ShowBladePosition();
    // The machine would stop listening while the user thinks.
    void KeepListening();
    // False when the machine doesn't listen any more.
    bool CheckMachine();

    CRV_VexoControlBladeMover pad_;
    StepButton next_;
    CutJobBlock& job_;
    std::unique_ptr<HeadControl> head_;
    bool can_go_on_ = false;
};
